/*
 * Finds a channel's limits and peak data, from the cache file where that works and otherwise in
 * one pass over the samples. run() chooses between the two, and scan() feeds each sample to both
 * the statistics and the peak data. scan() passes its stop token along with each result, so the
 * channel drops results that arrive after a cancellation.
 */
#include "logdata/channels/limits_task.h"

#include "framework/base/translate.h"
#include "logdata/channels/channel_statistics.h"
#include "logdata/channels/math_channel_reader.h"

namespace qtr {

LimitThreadTask::LimitThreadTask(LogChannel& channel)
    : channel(&channel), progress(quor::translate("Calculate Limits: %0").arg(channel.name())) {}

void LimitThreadTask::run(const Clock& now) {
    if (isCancelled() || channel->needsCompile()) return; // compiling queues the channel again
    if (!channel->loadCache()) scan(now);
    if (!isCancelled()) progress.setProgress(1);
}

void LimitThreadTask::scan(const Clock& now) {
    // This snapshot stays as it was before the scan. Interim results replace the channel's info,
    // but the tests of `dataRange` below still see the old one.
    const LogChannelInfoPtr settings = channel->info();
    const std::stop_token token = stop.get_token();
    MathChannelReader reader(channel, MathChannelReader::Leading::Omitted,
                             settings->wantsLimitsFirst ? 1024 : 512);
    const uint64_t total = reader.sampleCount();
    if (!settings->autoRange && total != 0)
        channel->setLimits(
            {.range = ChannelRange::between(settings->minimum, settings->maximum), .decimals = 0}, false,
            token);
    PeakDataBuilder peaks(total);
    // With a range set by the user and too few samples for peak data, there is nothing to read.
    if (!settings->autoRange && !peaks.isNeeded()) return channel->installPeakData({}, token);

    ChannelStatistics statistics;
    ChannelRange toldRange;
    std::optional<std::chrono::steady_clock::time_point> toldAt;
    uint64_t done = 0;
    // Cancellation is tested between windows, so a cancelled task still finishes the window it has
    // begun.
    for (bool hasWindow = reader.seek(0); hasWindow; hasWindow = !isCancelled() && reader.nextWindow()) {
        for (const quor::TaggedNumber& sample : reader.valuesFromCursor()) {
            statistics.add(realOfSample(sample));
            peaks.add(realOfSample(sample));
        }
        done += reader.valuesFromCursor().size();
        progress.setProgress(double(done) / double(total));
        const ChannelLimits limits = statistics.limits();
        // If the range of all samples is known already, only the peak data is needed.
        if (!settings->autoRange || !settings->dataRange.isEmpty() || limits.range == toldRange ||
            (toldAt && now() - *toldAt <= interimInterval))
            continue;
        // If the range grows in each window, the first is stored at once, one exactly 6 s later is
        // skipped, and one after 6.1 s is stored.
        if (!isCancelled() && !channel->needsCompile()) channel->setLimits(limits, false, token);
        toldRange = limits.range;
        toldAt = now();
    }
    // A calculated channel that ends early has failed, so its partial results are dropped. A
    // recorded channel that ends early keeps what was read.
    const bool hasFailed = channel->isCalculated() && done < total;
    if (isCancelled() || hasFailed || channel->needsCompile()) return;
    if (settings->autoRange) channel->setLimits(statistics.limits(), true, token);
    channel->installPeakData(peaks.finish(), token);
    // This comes last because saveCache() takes the limits and peak data from the channel.
    if (!isCancelled()) channel->saveCache();
}

} // namespace qtr
