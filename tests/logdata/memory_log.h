/*
 * Provides logs in memory, so that tests of channels, limits and maths need no file. A MemoryLog
 * owns a host, which counts notifications, and a source, which answers reads from its recordings.
 * A channel finds its samples by its position in `recordings`, so a recording has to be added
 * before its channel, as `record` does. Times are in nanoseconds.
 */
#pragma once

#include <algorithm>
#include <cstring>
#include <deque>
#include <functional>

#include "ecu/model/qin.h"
#include "logdata/channels/limits_scheduler.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/files/channels_state.h"
#include "logdata/files/log_data_channel.h"
#include "logdata/files/log_data_source.h"
#include "maths/built_in_functions.h"

namespace qtr {

constexpr LogTime millisecond = 1'000'000, second = nanosecondsPerSecond;

// Counts what the source reports. The counters are atomic so that other threads can report too,
// and a counter goes up before its callback runs, so the callback sees the new count.
struct CountingHost : LogDataSourceHost {
    static std::shared_ptr<const MathInfo> wholeLanguage() {
        // The pointer to the functions shares ownership with an empty pointer, so it never deletes
        // the built-in functions, which it doesn't own. All hosts share the one static object.
        static const auto info = std::make_shared<const MathInfo>(
            MathInfo{.functions = {std::shared_ptr<void>(), &builtInFunctions()},
                     .units = std::make_shared<quor::units::UnitSystem>()});
        return info;
    }

    std::shared_ptr<const MathInfo> context = wholeLanguage();
    std::shared_ptr<const LogDataLapInfo> laps;
    quor::String file;
    std::atomic<int> listChanges = 0, unitChanges = 0, limitChanges = 0, definitionsAsked = 0;
    std::function<void()> onLimitsChanged, onChannelsChanged;

    std::shared_ptr<const MathInfo> getMathInfo() const override { return context; }
    void notifyChannelsChanged() override {
        ++listChanges;
        if (onChannelsChanged) onChannelsChanged();
    }
    void notifyChannelChanged(LogChannel&) override {}
    void notifyBaseUnitsChanged() override { ++unitChanges; }
    void notifyLimitsChanged() override {
        ++limitChanges;
        if (onLimitsChanged) onLimitsChanged();
    }
    void notifyPeakDataChanged(LogChannel&) override {}
    std::shared_ptr<const LogDataLapInfo> lapInfo() const override { return laps; }
    quor::String path() const override { return file; }
    // Returns no definition, but counts the request, so a test can tell whether one was asked for.
    quor::RefCountedGuardedPtr<quorcom::Qin> threadOpenQin(const quorcom::EcuIdentity&) override {
        ++definitionsAsked;
        return {};
    }
};

/// A data source with samples from the test. Looks for limits only if `findsLimits` is set.
class MemorySource final : public LogDataSource {
  public:
    // A recording has either `values` or `raw` bytes, and either `times` or a fixed `period`.
    // `describe` fills in `count`.
    struct Recording {
        std::vector<double> values{};
        std::vector<uint8_t> raw{};
        std::vector<LogTime> times{};
        LogTime period = 0;
        uint64_t count = 0;
    };

    using LogDataSource::LogDataSource;

    // Appending to a deque leaves references to its elements valid, which a vector wouldn't do
    // when it grows.
    std::deque<Recording> recordings;
    LogTime duration = 0;
    bool findsLimits = false;
    std::atomic<int> reads = 0;
    std::function<void(size_t position)> onRead;

    /// The channels, maths channels and markers that `open` finds. `recordings` has the order of
    /// `fileChannels`.
    std::vector<LogChannelInfoPtr> fileChannels, fileOutputs;
    LogDataMarkerInfo fileMarkers;
    quor::String notes;
    std::function<void()> onLoad;

    Info info() const override { return {fileChannels.size(), fileOutputs.size(), duration, lapBeacon}; }
    LogChannelInfoPtr channelInfo(size_t position) const override { return fileChannels[position]; }
    LogChannelInfoPtr outputInfo(size_t position) const override { return fileOutputs[position]; }
    size_t readSamples(size_t position, SampleBlock& block, uint64_t first) override {
        ++reads;
        if (onRead) onRead(position);
        const Recording& recording = recordings[position];
        // Limiting `first` to the count keeps the unsigned subtraction from wrapping. With 10
        // samples, a block of 4 from sample 8 gets 2, and one from sample 12 gets 0.
        const size_t count = std::min(block.size(), recording.count - std::min(first, recording.count));
        // Has to come before the copying, which indexes the recording at `first`.
        if (count == 0) return 0;
        if (block.hasRaw())
            std::memcpy(block.raw.data(), &recording.raw[first * block.layout.rawBytes()],
                        count * block.layout.rawBytes());
        else
            std::copy_n(&recording.values[first], count, block.cells.begin());
        // The block may have room for fewer times than samples, or for none, so only those that
        // fit are filled in.
        for (size_t index = 0; index < std::min(count, block.times.size()); ++index)
            block.times[index] = sampleTime(position, first + index);
        return count;
    }
    std::optional<uint64_t> findSample(size_t position, LogTime time) override {
        const std::vector<LogTime>& times = recordings[position].times;
        // Finds the last sample at or before `time`. For times 10, 20 and 30, both 20 and 25 give
        // sample 1, and 9 gives none. The times must be ascending. A recording with a fixed period
        // has no times, so it gives none either.
        const auto next = uint64_t(std::ranges::upper_bound(times, time) - times.begin());
        return next == 0 ? std::nullopt : std::optional(next - 1);
    }
    LogTime sampleTime(size_t position, uint64_t index) override {
        const Recording& recording = recordings[position];
        // Without times, a sample lies at its index times the period: sample 3 at 10 ms is at 30
        // ms.
        return index < recording.times.size() ? recording.times[index] : LogTime(index) * recording.period;
    }
    LogTime endTime(const LogChannel&) override { return duration; }

    void setDistance(const quor::RCPtr<LogChannel>& channel) {
        changeChannels([&](ChannelLists& next) { next.distance = channel; });
    }
    quor::String notesXml() const override { return notes; }
    /// Adds a proxy to those of the file. A search by name finds it, not its channel.
    void addProxy(const quor::RCPtr<LogChannel>& proxy) {
        changeChannels([&](ChannelLists& next) { next.proxies.push_back(proxy); });
    }
    void save(const quor::String&) override {}
    void startLimits(LogChannel& channel) override {
        if (findsLimits) LimitsScheduler::instance().enqueue(channel);
    }

  private:
    LogDataMarkerInfo load(const quor::String&) override {
        // Runs before the markers are copied, so the callback can still change them.
        if (onLoad) onLoad();
        return fileMarkers;
    }
};

/// A data source and its host.
struct MemoryLog {
    using Channel = quor::RCPtr<LogChannel>;
    using Edit = std::function<void(LogChannelInfo&)>;

    CountingHost host;
    // The source keeps a pointer to the host, so the host is declared first and is destroyed last.
    const quor::RCPtr<MemorySource> source = new MemorySource(&host);

    // Closes the source while the host still exists, as others may hold references to the source
    // for longer than this log lives.
    ~MemoryLog() { source->close(); }

    /// Adds a recording, and returns the info for its channel. Doesn't add a channel.
    std::shared_ptr<LogChannelInfo> describe(const quor::String& name, MemorySource::Recording recording,
                                             const Edit& edit = {}) {
        const auto info = std::make_shared<LogChannelInfo>();
        info->name = name;
        if (recording.raw.empty()) info->setDoubleLayout();
        info->ownRate = recording.times.empty() ? LogRate{LogRateKind::Fixed, {recording.period, second}}
                                                : LogRate{LogRateKind::Variable};
        // Comes after the defaults, so that an edit can replace the layout and rate, but before
        // the count, which needs the final `rawSize`. A sample count set by the edit is
        // overwritten.
        if (edit) edit(*info);
        // One of the two terms is zero. 12 raw bytes with a `rawSize` of 2 are 6 samples.
        // `rawSize` must not be 0, even if there are only values.
        info->sampleCount = recording.count =
            recording.values.size() + recording.raw.size() / info->layout.rawSize;
        // The log ends with its longest recording. Five samples of 10 ms last 50 ms. With times,
        // the end is 1 ns after the last sample, so that this lies before the end.
        source->duration =
            std::max(source->duration, recording.times.empty() ? LogTime(recording.count) * recording.period
                                                               : recording.times.back() + 1);
        source->recordings.push_back(std::move(recording));
        return info;
    }
    Channel record(const quor::String& name, MemorySource::Recording recording, const Edit& edit = {}) {
        const LogChannelInfoPtr info = describe(name, std::move(recording), edit);
        // The recording that `describe` just appended is the last one.
        const size_t position = source->recordings.size() - 1;
        const Channel channel = info->isFixedRate() ? new LogDataChannelFixedRate(*source, info, position)
                                                    : new LogDataChannel(*source, info, position);
        source->addChannel(channel);
        return channel;
    }
    Channel fixed(const quor::String& name, LogTime period, std::vector<double> values,
                  const Edit& edit = {}) {
        return record(name, {.values = std::move(values), .period = period}, edit);
    }
    // `times` must be ascending and as long as `values`, since the sample count comes from the
    // values alone.
    Channel timed(const quor::String& name, std::vector<LogTime> times, std::vector<double> values,
                  const Edit& edit = {}) {
        return record(name, {.values = std::move(values), .times = std::move(times)}, edit);
    }
    /// Adds a maths channel, which isn't compiled yet.
    quor::RCPtr<MathChannel> maths(const quor::String& name, const quor::String& script,
                                   const Edit& edit = {}) {
        LogChannelInfo info;
        info.name = name;
        info.script = script;
        if (edit) edit(info);
        const quor::RCPtr channel = new MathChannel(info, source.get());
        // Gives the channel its context before the source, and so the host, gets to know of it.
        channel->refreshMathsContext();
        source->addChannel(channel);
        return channel;
    }
    void setLaps(const std::vector<LogTime>& edges) {
        const auto info = std::make_shared<LogDataLapInfo>();
        // Each pair of neighbouring edges is a lap: 0, 10 and 25 give 0 to 10 and 10 to 25. Fewer
        // than two edges give no laps.
        for (size_t lap = 1; lap < edges.size(); ++lap) info->laps.push_back({edges[lap - 1], edges[lap]});
        // Replaces the whole object, so a reader that still holds the former laps sees no change
        // in them.
        host.laps = info;
    }
};

inline std::vector<double> valuesBy(size_t count, const std::function<double(double index)>& valueOf) {
    std::vector<double> values(count);
    for (size_t index = 0; index < count; ++index) values[index] = valueOf(double(index));
    return values;
}

// Reads all samples of a channel in order, as a maths script would, through a reader of its own.
// If there is no sample to start from, the result is empty.
inline std::vector<double> valuesOf(const quor::RCPtr<LogChannel>& channel) {
    std::vector<double> values;
    MathChannelReader reader(channel, MathChannelReader::Leading::Omitted);
    for (bool hasSample = reader.seek(0); hasSample; hasSample = reader.advance(1))
        values.push_back(realOfSample(reader.valueAtCursor()));
    return values;
}

} // namespace qtr
