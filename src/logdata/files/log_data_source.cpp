/*
 * Keeps a log's channels in an unchanging state that is replaced as a whole. A change copies the
 * lists under the exclusive lock, edits the copy and publishes a new state, so readers can go on
 * with the one they hold. Markers and laps are published in the same way. `open` loads the file
 * through the derived class, `updateActive` and `startChannels` set the channels to work, and
 * `close` stops them before their scripts are reset. The host, which may be null, is told when the
 * lists of channels change.
 */
#include "logdata/files/log_data_source.h"

#include <map>

#include "ecu/model/ecu_identity.h"
#include "framework/services/files.h"
#include "logdata/channels/adjustment_script.h"
#include "logdata/channels/channel_compilation.h"
#include "logdata/channels/limits_scheduler.h"
#include "logdata/channels/log_data_source_host.h"
#include "logdata/evaluation/math_program.h"
#include "logdata/files/channels_state.h"
#include "logdata/files/distance_channel.h"
#include "logdata/stf/log_notes.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

using ExclusiveLock = quor::RwMutex::ExclusiveLock;
using SharedLock = quor::RwMutex::SharedLock;

// Since this never returns, a function with a return type, such as `createLoggerSetup`, can
// consist of this call alone.
[[noreturn]] void failForThisKind() {
    throw quor::Exception(quor::translate("Not supported for this log file type."));
}

/// Copies the definition, and builds the script if it is an adjustment.
std::shared_ptr<LogChannelInfo> completed(const LogChannelInfo& definition) {
    const std::shared_ptr<LogChannelInfo> copy = definition.copyForChange();
    buildAdjustmentScript(*copy);
    return copy;
}

bool readsLayers(const quor::String& script, const std::shared_ptr<const MathInfo>& context) {
    try {
        MathProgram program(context, script);
        program.parse();
        return program.usesLayers();
    } catch (const MathVMException&) {
        // A script with an error counts as one that reads no layers. `updateMathChannels` thus
        // keeps it in a log's list and leaves it out of the global layer.
        return false;
    }
}

} // namespace

LogDataSource::LogDataSource(LogDataSourceHost* host)
    : owner(host), state(std::make_shared<const ChannelsState>()) {}

LogDataSource::~LogDataSource() = default;

void LogDataSource::beforeDelete() {
    for (const auto& channel : channels()) channel->markClosing(); // others may still hold the channels
}

quor::String LogDataSource::path() const {
    const LogDataSourceHost* const log = host();
    return log ? log->path() : quor::String();
}

std::shared_ptr<const MathInfo> LogDataSource::mathInfo() const {
    const LogDataSourceHost* const log = host();
    return log ? log->currentMathInfo() : nullptr;
}

std::shared_ptr<const quor::units::UnitSystem> LogDataSource::unitSystem() const {
    const std::shared_ptr<const MathInfo> context = mathInfo();
    return context && context->units ? context->units : std::make_shared<const quor::units::UnitSystem>();
}

void LogDataSource::open(const quor::String& path) {
    {
        std::shared_ptr<const ChannelsState> old; // its channels are destroyed after the lock is released
        const ExclusiveLock guard(lock);
        if (opened) throw quor::Exception(quor::translate("File is already open."));
        old = state.get();
        ChannelLists next = *old;
        opened = true;
        // A new source has `active` set. It must be cleared here while the source is suspended, or
        // a later `updateActive` would find nothing to change after `setSuspended(false)`, and
        // would not start the channels.
        if (suspended) active = false;
        try {
            // `load` comes first, since it fills what `info` returns, and `publishMarkers` takes
            // the beacon and the duration from there.
            LogDataMarkerInfo loaded = load(path);
            next.populate(*this);
            publishMarkers(std::move(loaded));
        } catch (...) {
            // Only the local copy of the lists has been filled so far, so the published channels
            // stay as they were.
            opened = false;
            unload();
            throw;
        }
        state.set(std::make_shared<const ChannelsState>(std::move(next)));
    }
    linkDerivedChannels();
    const std::shared_ptr<const ChannelsState> now = state.get();
    for (const auto& channel : now->all) startLimits(*channel);
}

void LogDataSource::linkDerivedChannels() {
    const std::shared_ptr<const ChannelsState> now = state.get();
    for (const auto& channel : now->all) {
        const quor::Uuid sourceId = channel->info()->sourceGuid();
        const quor::RCPtr<LogChannel> found = sourceId.isNil() ? nullptr : now->findById(sourceId);
        if (!found) continue;
        try {
            channel->linkSource(*found);
        } catch (const quor::Exception&) {
            // The exception has logged the failure. The channel keeps its source from the file.
        }
    }
}

void LogDataSource::close() {
    {
        // The order matters. With `opened` false, `startLimits` queues nothing more, and recorded
        // channels marked as closing stop asking the source for samples before `unload` takes the
        // file away.
        const ExclusiveLock guard(lock);
        opened = false;
        for (const auto& channel : channels()) channel->markClosing();
        unload();
    }
    changeChannels([](ChannelLists& next) { next.layers = {}; });
    const std::vector<quor::RCPtr<LogChannel>> all = channels();
    // This waits for running searches, so it must not happen under the exclusive lock: a search
    // that needs the shared lock to read samples could never end. Scripts are reset in a second
    // loop, after the searches of all these channels have been withdrawn, since one channel's
    // search may read another channel.
    for (const auto& channel : all) LimitsScheduler::instance().withdrawAndWait(*channel);
    for (const auto& channel : all) channel->resetEvaluation();
}

void LogDataSource::setSuspended(bool isSuspended) {
    const ExclusiveLock guard(lock);
    suspended = isSuspended;
}

void LogDataSource::setKeepFileMapped(bool isMapped) {
    const ExclusiveLock guard(lock);
    keepFileMapped(isMapped);
}

void LogDataSource::updateActive() {
    {
        const ExclusiveLock guard(lock);
        if (active == !suspended) return;
        active = !suspended;
    }
    loadIntoMemory(active);
    // Compiling comes before the loop below, since `startLimits` skips a channel that still needs
    // it.
    if (active) startChannels();
    for (const auto& channel : channels()) {
        if (active) {
            startLimits(*channel);
        } else {
            stopLimits(*channel);
            channel->releaseEvaluation();
        }
    }
}

void LogDataSource::startChannels() {
    if (!mayWork()) return;
    const std::shared_ptr<const ChannelsState> now = state.get();
    if (const auto context = mathInfo())
        for (const auto& channel : now->all) channel->setMathsContext(context);
    compileInOrder(now->all);
    if (!now->distance) return;
    LogChannel& distance = *now->distance;
    distance.prioritiseLimits();
    // An automatic range that is still empty is computed here and now, so that the index is built
    // after this attempt and not before it.
    if (const auto settings = distance.info(); settings->autoRange && settings->dataRange.isEmpty()) {
        distance.computeLimitsNow();
        distance.queueLimits(); // `computeLimitsNow` has cancelled the search for peak data
    }
    distance.setValueIndex(buildValueIndex(distance));
}

bool LogDataSource::hasChannelWithoutRange() const {
    // The scheduler serves other sources as well, hence the test of `dataSource`. A channel with
    // an empty range counts only while its search is pending.
    return LimitsScheduler::instance().isAnyPending([this](const LogChannel& channel) {
        return channel.dataSource() == this && channel.info()->limits.range.isEmpty();
    });
}

// `change` runs under the exclusive lock and edits a private copy. If it throws, nothing has been
// published. `followList` is called after the lock is released, for the channels that are then in
// the lists.
void LogDataSource::changeChannels(const std::function<void(ChannelLists&)>& change) {
    {
        std::shared_ptr<const ChannelsState> old; // its channels are destroyed after the lock is released
        const ExclusiveLock guard(lock);
        old = state.get();
        ChannelLists next = *old;
        change(next);
        state.set(std::make_shared<const ChannelsState>(std::move(next)));
    }
    for (const auto& channel : channels()) channel->followList();
}

// Returns a copy, so a caller can loop over it while the lists are replaced, and its pointers keep
// the channels alive.
std::vector<quor::RCPtr<LogChannel>> LogDataSource::channels() const {
    return state.get()->all;
}

quor::RCPtr<LogChannel> LogDataSource::findChannel(const quor::String& name) const {
    return state.get()->find(name);
}

quor::RCPtr<LogChannel> LogDataSource::findChannelByGuid(const quor::Uuid& id) const {
    return state.get()->findById(id);
}

quor::RCPtr<LogChannel> LogDataSource::distanceChannel() const {
    return state.get()->distance;
}

quor::RCPtr<LogChannel> LogDataSource::finestChannel() const {
    return state.get()->finest;
}

void LogDataSource::addChannel(const quor::RCPtr<LogChannel>& channel) {
    changeChannels([&](ChannelLists& next) {
        if (std::ranges::count(next.external, channel) == 0) next.external.push_back(channel);
    });
    tellHost(&LogDataSourceHost::notifyChannelsChanged);
}

void LogDataSource::removeChannel(const quor::RCPtr<LogChannel>& channel) {
    changeChannels([&](ChannelLists& next) { std::erase(next.external, channel); });
    retire(*channel);
    tellHost(&LogDataSourceHost::notifyChannelsChanged);
}

// Call this only after the channel has left the lists, or a lookup could still return it. Its
// readers are invalidated last, when its search is withdrawn and its evaluation reset.
void LogDataSource::retire(LogChannel& dropped) {
    dropped.markClosing();
    LimitsScheduler::instance().withdraw(dropped);
    dropped.resetEvaluation();
    dropped.links.invalidateReaders();
}

// Matches definitions with present channels by id. An enabled match is updated and leaves
// `present`, an enabled definition without a match gets a new channel, and whatever stays in
// `present` is retired. With channels 1 and 2 and definitions 1 and 3, channel 1 is kept, 3 is
// created and 2 is retired.
bool LogDataSource::updateMathChannels(size_t list,
                                       std::span<const std::shared_ptr<LogChannelInfo>> definitions) {
    const std::shared_ptr<const ChannelsState> before = state.get();
    // A multimap, since an id may occur twice: each definition then takes one of the channels with
    // its id.
    std::multimap<quor::Uuid, quor::RCPtr<MathChannel>> present;
    for (const auto& channel : before->maths.at(list)) present.emplace(channel->id(), channel);
    const std::shared_ptr<const MathInfo> context = mathInfo();
    ChannelsState::MathChannels next;
    bool isChanged = false;
    for (const auto& given : definitions) {
        const std::shared_ptr<LogChannelInfo> definition = completed(*given);
        // A channel whose script has changed to the other kind stays in `present`, and is retired
        // below.
        if (readsLayers(definition->script, context) != isGlobalLayer()) continue;
        const auto known = present.find(definition->guid);
        quor::RCPtr<MathChannel> channel = known != present.end() ? known->second : nullptr;
        // Even a definition that is disabled updates its channel, which then stays in `present`
        // and is retired.
        if (channel) isChanged |= channel->updateDefinition(*definition);
        if (!definition->isEnabled) continue;
        if (channel) {
            present.erase(known);
        } else {
            channel = new MathChannel(*definition, this);
            isChanged = true;
        }
        channel->setLayers(before->layers);
        next.push_back(channel);
    }
    // Comparing the lists finds what `isChanged` doesn't: a channel that was removed, or an order
    // such as 2, 1 instead of 1, 2.
    if (!isChanged && next == before->maths[list]) return false;

    changeChannels([&](ChannelLists& changed) { changed.maths[list] = next; });
    for (const auto& [id, dropped] : present) retire(*dropped);
    tellHost(&LogDataSourceHost::notifyChannelsChanged);
    return true;
}

void LogDataSource::setLayers(const MathLayers& layers) {
    // Kept in the lists too, so that `updateMathChannels` can pass the layers to channels it
    // creates later.
    changeChannels([&](ChannelLists& next) { next.layers = layers; });
    const std::shared_ptr<const ChannelsState> now = state.get();
    for (const auto& list : now->maths)
        for (const auto& channel : list) channel->setLayers(layers);
    tellHost(&LogDataSourceHost::notifyChannelsChanged);
}

quor::RCPtr<LogChannel> LogDataSource::selectDistanceChannel(const DistanceSettings& settings) {
    const DistanceChannel found = prepareDistanceChannel(*this, settings);
    const std::shared_ptr<const ChannelsState> before = state.get();
    const quor::RCPtr<MathChannel> known = before->calculatedDistance;
    // Two calculated channels count as the same if their scripts are equal, though they may be
    // different objects. The one just found is then dropped, and the present one stays.
    const bool isSame = found.calculated && known ? found.calculated->script() == known->script()
                                                  : found.channel == before->distance;
    if (isSame) return before->distance;

    changeChannels([&](ChannelLists& next) {
        next.distance = found.channel;
        next.calculatedDistance = found.calculated;
    });
    if (known) retire(*known);
    tellChannels(&LogChannel::onDistanceChanged);
    if (found.channel) {
        found.channel->refreshMathsContext();
        found.channel->compile();
    }
    return found.channel;
}

void LogDataSource::tellHost(void (LogDataSourceHost::*news)()) {
    if (LogDataSourceHost* const log = host()) (log->*news)();
}

void LogDataSource::tellChannels(bool (LogChannel::*news)()) {
    for (const auto& channel : channels()) (*channel.*news)();
}

void LogDataSource::notifyChannelChanged(LogChannel& channel) {
    if (LogDataSourceHost* const log = host()) log->notifyChannelChanged(channel);
}

void LogDataSource::notifyUnitsChanged(LogChannel&) {
    tellHost(&LogDataSourceHost::notifyBaseUnitsChanged);
}

void LogDataSource::startLimits(LogChannel& channel) {
    // Without the lock, a search for limits could begin just after `updateActive` has stopped all searches.
    const SharedLock guard(lock);
    // A channel that has to be compiled calls this function again after compiling.
    if (opened && mayWork() && !channel.needsCompile()) LimitsScheduler::instance().enqueue(channel);
}

void LogDataSource::stopLimits(LogChannel& channel) {
    LimitsScheduler::instance().withdraw(channel);
}

void LogDataSource::prioritiseLimits(LogChannel& channel) {
    LimitsScheduler::instance().prioritise(channel);
}

void LogDataSource::publishMarkers(LogDataMarkerInfo newMarkers) {
    // The caller holds the exclusive lock. Markers are sorted, then timed, and only then made into
    // laps, since each step builds on the one before. A table that replaces another gets the next
    // version, 5 after 4 for example, so that the two can be told apart.
    const Info summary = info();
    sortMarkers(newMarkers);
    timeMarkers(newMarkers, summary.lapBeacon);
    LogDataLapInfo table = buildLapTable(newMarkers, summary.lapBeacon, summary.duration);
    if (const std::shared_ptr<const LogDataLapInfo> before = laps.get()) table.version = before->version + 1;
    markers.set(std::make_shared<const LogDataMarkerInfo>(std::move(newMarkers)));
    laps.set(std::make_shared<const LogDataLapInfo>(std::move(table)));
}

void LogDataSource::setMarkers(LogDataMarkerInfo newMarkers) {
    {
        const ExclusiveLock guard(lock);
        publishMarkers(std::move(newMarkers));
    }
    tellChannels(&LogChannel::onLapsChanged);
}

bool LogDataSource::selectLapBeacon(uint8_t beacon) {
    const ExclusiveLock guard(lock);
    return std::exchange(lapBeacon, beacon) != beacon;
}

std::shared_ptr<const LogDataLapInfo> LogDataSource::currentLapInfo() const {
    const LogDataSourceHost* const log = host();
    return log ? log->lapInfo() : ownLapInfo();
}

void LogDataSource::setLapInfo(const LogDataLapInfo& info) {
    {
        const ExclusiveLock guard(lock);
        const std::shared_ptr<const LogDataLapInfo> before = laps.get();
        if (before && before->laps == info.laps) return;
        LogDataLapInfo next = info;
        next.version = before ? before->version + 1 : 0;
        // The end stays that of this log, whatever `info` says, since `lapRange` uses it for the
        // whole log.
        if (before) next.endTime = before->endTime;
        laps.set(std::make_shared<const LogDataLapInfo>(std::move(next)));
    }
    tellChannels(&LogChannel::onLapsChanged);
}

LogDataSource::Info LogDataSource::getSummary() const {
    const SharedLock guard(lock);
    return info();
}

// From here to `endTime`, a source answers as one without recorded channels would. Kinds of logs
// that have some override these.
std::shared_ptr<const LogChannelInfo> LogDataSource::channelInfo(size_t) const {
    return nullptr;
}

std::shared_ptr<const LogChannelInfo> LogDataSource::outputInfo(size_t) const {
    return nullptr;
}

size_t LogDataSource::readSamples(size_t, SampleBlock&, uint64_t) {
    return 0;
}

std::optional<uint64_t> LogDataSource::findSample(size_t, LogTime) {
    return std::nullopt;
}

LogTime LogDataSource::sampleTime(size_t, uint64_t) {
    return 0;
}

LogTime LogDataSource::endTime(const LogChannel&) {
    return 0;
}

quor::DateTime LogDataSource::loggedDate() const {
    LogNotes notes;
    notes.fromText(notesXml());
    return notes.loggedDate();
}

quor::DateTime LogDataSource::createdDate() const {
    LogNotes notes;
    if (!notes.fromText(notesXml())) return {};
    for (const quor::DateTime& date : {notes.loggedDate(), notes.createdDate()})
        if (date != quor::DateTime()) return date;
    return quor::DateTime::fromFileTime(quor::getFileModifiedTime(path()));
}

void LogDataSource::exportChannels(const ExportRequest&, quor::WorkProgress&) {
    failForThisKind();
}

void LogDataSource::extractSetupInto(stf::File&) {
    failForThisKind();
}

std::unique_ptr<LoggerSetupStu> LogDataSource::createLoggerSetup() {
    failForThisKind();
}

quorcom::EcuIdentity LogDataSource::ecuIdentity() const {
    return {};
}

void LogDataSource::loadCalibration() {
    failForThisKind();
}

void LogDataSource::saveCalibration(const quor::String&) {
    failForThisKind();
}

} // namespace qtr
