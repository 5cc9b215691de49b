/*
 * Implements what channels of all kinds share: locking, changes of the info, limits, the cache
 * file and notifications. Changes follow one pattern: take the lock, publish a changed copy of the
 * info, release the lock, then notify the host. Background work goes through the data source,
 * which queues the channel and later has its results stored by setLimits() and installPeakData().
 * Once the channel is closing, dataSource() returns null, and the calls that need it do nothing.
 */
#include "logdata/channels/log_channel.h"

#include "logdata/channels/channel_cache_file.h"
#include "logdata/channels/channel_compilation.h"
#include "logdata/channels/channel_statistics.h"
#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/channels/math_channel_reader.h"

namespace qtr {

namespace {

[[noreturn]] void failLockOrder() {
    throw quor::Exception("Lock ordering violation");
}

} // namespace

// The data source comes after the channel in the lock order, so a thread that has locked the
// source already could deadlock here. The test precedes the locking, so the exception leaves
// nothing locked.
LogChannel::Lock::Lock(const LogChannel& channel) : channel(channel) {
    const ILogDataSource* const log = channel.dataSource();
    if (log && log->isLockedHere()) failLockOrder();
    channel.mutex.lock();
    // Nested locks restore each other's state. The outermost one gets an empty id here, and an
    // inner one gets this thread's own id, so `holder` is cleared when the outermost lock ends.
    outerHolder = channel.holder.exchange(std::this_thread::get_id());
}

LogChannel::Lock::~Lock() {
    // This must precede the unlocking. Afterwards another thread may have entered its own id,
    // which would be overwritten.
    channel.holder = outerHolder;
    channel.mutex.unlock();
}

// Needs no lock: a thread's id is entered and removed by that thread itself, so the comparison
// can't change while it runs.
void LogChannel::requireUnlocked() const {
    if (holder == std::this_thread::get_id()) failLockOrder();
}

std::shared_ptr<const quor::units::UnitSystem> LogChannel::unitSystem() const {
    const ILogDataSource* const log = dataSource();
    return log ? log->unitSystem() : std::make_shared<const quor::units::UnitSystem>();
}

// Copying and publishing happen under one lock, since two simultaneous changes would otherwise
// start from the same info and one would be lost. Readers that hold the old info keep it
// unchanged. The mutex is recursive, so callers may hold the lock already.
void LogChannel::changeInfo(const std::function<void(LogChannelInfo&)>& change) {
    const Lock lock(*this);
    const std::shared_ptr<LogChannelInfo> copy = info()->copyForChange();
    change(*copy);
    setInfo(copy);
}

bool LogChannel::setDefaultUnits(const quor::units::UnitID& units) {
    {
        // The test and the change share one lock, so of two threads only one can set the units.
        // The block ends before the notifications, which must run unlocked.
        const Lock lock(*this);
        if (!info()->units().isEmpty() || units.unit.empty()) return false;
        changeInfo([&](LogChannelInfo& copy) { copy.displayUnits = units; });
    }
    links.invalidateReaders();
    if (ILogDataSource* const log = dataSource()) log->notifyUnitsChanged(*this);
    return true;
}

void LogChannel::markAsDistanceChannel() {
    if (!info()->isDistance) changeInfo([](LogChannelInfo& copy) { copy.isDistance = true; });
}

void LogChannel::linkSource(const LogChannel& channel) {
    const Lock lock(*this);
    // If B is derived from A, linking A to B would close a circle, and a search for the root
    // source would not end.
    if (&channel == this || channel.info()->isDerivedFrom(*info()))
        throw quor::InternalException("Cyclic channel source graph detected.");
    changeInfo([&](LogChannelInfo& copy) { copy.fixupSource(channel); });
}

std::optional<uint64_t> LogChannel::lookupValue(const quor::TaggedNumber& value) const {
    // The local pointer keeps the index alive if notifyCompiled() removes it meanwhile.
    const std::shared_ptr<const ValueIndex> index = valueIndex.get();
    return index ? index->find(value) : std::nullopt;
}

void LogChannel::queueLimits() {
    if (ILogDataSource* const log = dataSource()) log->startLimits(*this);
}

void LogChannel::withdrawLimits() {
    if (ILogDataSource* const log = dataSource()) log->stopLimits(*this);
}

void LogChannel::prioritiseLimits() {
    // The flag is for later tasks of this channel, and the call below is for one that is queued
    // now.
    if (!info()->wantsLimitsFirst) changeInfo([](LogChannelInfo& copy) { copy.wantsLimitsFirst = true; });
    if (ILogDataSource* const log = dataSource()) log->prioritiseLimits(*this);
}

void LogChannel::computeLimitsNow() {
    // Cancels the background task first, so that it doesn't repeat this work or replace the result
    // by an interim range.
    withdrawLimits();
    const LogChannelInfoPtr settings = info();
    if (!settings->autoRange || !settings->dataRange.isEmpty()) return;
    ChannelStatistics statistics;
    MathChannelReader reader(this, MathChannelReader::Leading::Omitted, 4096);
    for (bool hasWindow = reader.seek(0); hasWindow && !closing; hasWindow = reader.nextWindow())
        for (const quor::TaggedNumber& sample : reader.valuesFromCursor())
            statistics.add(realOfSample(sample));
    // A scan cut short by closing has seen just some of the samples, so its range must not be
    // stored as that of all.
    if (!closing) setLimits(statistics.limits(), true);
}

bool LogChannel::setLimits(const ChannelLimits& limits, bool isDataRange, const std::stop_token& stop) {
    {
        const Lock lock(*this);
        const LogChannelInfoPtr old = info();
        // An equal range can still be news. After an interim 0 to 5, `dataRange` is empty, so a
        // final 0 to 5 is stored. An interim 0 to 5 after that final one changes nothing and
        // leaves `dataRange` alone.
        const bool isKnown = old->limits == limits && (!isDataRange || old->dataRange == limits.range);
        if (isKnown || stop.stop_requested()) return false;
        changeInfo([&](LogChannelInfo& copy) {
            copy.limits = limits;
            copy.dataRange = isDataRange ? limits.range : ChannelRange();
            // Decimals chosen for the old limits may not suit the new ones.
            copy.shownDecimals = -1;
        });
    }
    notifyLimitsChanged();
    return true;
}

void LogChannel::installPeakData(PeakData data, const std::stop_token& stop) {
    {
        const Lock lock(*this);
        if (stop.stop_requested()) return;
        peaks.set(std::make_shared<const PeakData>(std::move(data)));
    }
    notifyPeakDataChanged();
}

bool LogChannel::hasCacheFile() const {
    // Calculated channels have no cache file, since the digest of their settings doesn't cover their sources.
    // Proxies would use the file of the channel with the same name.
    const LogChannelInfoPtr settings = info();
    return !settings->hasOwnData && !settings->isProxy && !isCalculated();
}

// Reads the file of `recorded` but stores the result in this channel, which may be another one.
// The user's fixed range replaces that of the file, and `dataRange` then isn't set from it.
bool LogChannel::loadCacheOf(const LogChannel& recorded) {
    const ILogDataSource* const log = dataSource();
    if (!log || !recorded.hasCacheFile()) return false;
    const LogChannelInfoPtr settings = recorded.info();
    std::optional<ChannelCacheFile::Content> content = ChannelCacheFile(log->path(), *settings).load();
    if (!content) return false;
    if (!settings->autoRange)
        content->limits.range = ChannelRange::between(settings->minimum, settings->maximum);
    setLimits(content->limits, settings->autoRange);
    installPeakData(std::move(content->peaks));
    return true;
}

void LogChannel::saveCache() {
    const ILogDataSource* const log = dataSource();
    if (!log || !hasCacheFile()) return;
    const LogChannelInfoPtr settings = info();
    ChannelLimits limits = settings->limits;
    // The shown range may be the user's, so the file gets the range of the samples instead.
    limits.range = settings->dataRange;
    ChannelCacheFile(log->path(), *settings).save(limits, *peakData());
}

// The channel's own message wins. Without one, the root source's message explains the failure, and
// if both are empty the status is ok.
LogChannel::MathsState LogChannel::mathsState() const {
    const LogChannelInfoPtr own = info(), root = own->rootSource();
    const quor::String& message = own->message.empty() && root ? root->message : own->message;
    return {message, message, {.ok = message.empty()}};
}

MathParseResult LogChannel::compile() {
    compileInOrder({this});
    return mathsState().status;
}

std::unique_ptr<ChannelCompilation> LogChannel::beginCompilation() {
    return nullptr;
}

void LogChannel::notifyChanged() {
    // Dependent channels are marked first, so that a receiver of the notification finds them out
    // of date.
    links.invalidateReaders();
    notifyCompiled();
}

void LogChannel::notifyCompiled() {
    const quor::RCPtr<LogChannel> self(this); // a receiver may release the channel
    if (ILogDataSource* const log = dataSource()) log->notifyChannelChanged(*this);
    valueIndex.set(nullptr);
}

// Call this without the channel's lock, since the host may run code that takes other locks.
void LogChannel::notifyLimitsChanged() {
    const ILogDataSource* const log = dataSource();
    if (log && log->host()) log->host()->notifyLimitsChanged();
}

void LogChannel::notifyPeakDataChanged() {
    const ILogDataSource* const log = dataSource();
    if (log && log->host()) log->host()->notifyPeakDataChanged(*this);
}

} // namespace qtr
