/*
 * Runs a log on a thread of its own and reports the results to the UI thread. `run` loads the
 * source and then repeats `workOnce`, which takes the orders collected in `pending` and lets the
 * follower carry them out. Setters and questions add orders under `mutex` and wake the thread.
 * Results collect in `news`, until `postNews` posts a message and `deliverNews` emits the signals.
 * If the source needs the user or an ECU definition, `askUiThread` posts a question and waits on
 * the same condition variable. `close` has to stop and join the thread before it lets go of the
 * source.
 */
#include "logdata/files/log_file.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <unordered_set>
#include <utility>

#include <wx/thread.h>

#include "ecu/model/ecu_identity.h"
#include "ecu/model/qin.h"
#include "ecu/qin/definition_provider.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "logdata/access/setup_acl_password_dialog.h"
#include "logdata/channels/log_channel_info.h"
#include "logdata/files/channels_state.h"
#include "logdata/files/log_data_source_global.h"
#include "logdata/files/log_data_source_itlog.h"
#include "logdata/files/log_data_source_stf.h"
#include "logdata/files/log_file_kind.h"
#include "logdata/stf/log_keys.h"
#include "maths/built_in_functions.h"
#include "platform/thread_name.h"
#include "platform/thread_priority.h"

namespace qtr {

using quor::String;
using quor::translate;

namespace {

// After this time `workOnce` goes on without a notification, so that an old distance, which isn't
// part of its wait condition, is still noticed.
constexpr auto longestSleep = std::chrono::seconds(2);

quor::RCPtr<LogDataSource> makeSourceOf(const String& path, LogDataSourceHost* host) {
    switch (detectLogFileKind(path)) {
        case LogFileKind::StoreLog:
        case LogFileKind::StoreLogKlx:
            return new LogDataSourceStf(host);
        case LogFileKind::ITLog:
            return new LogDataSourceITLog(host);
        default:
            // `load` catches this and keeps the message as the reason for the failure.
            throw quor::Exception(translate("Unrecognised file type for '%1'").arg(path));
    }
}

/// Removes repeated channels, and keeps the order of the others.
void dropRepetitions(std::vector<LogFile::Channel>& channels) {
    std::unordered_set<LogFile::Channel> known;
    // The first occurrence stays: A, B, A, C becomes A, B, C.
    std::erase_if(channels, [&](const LogFile::Channel& channel) { return !known.insert(channel).second; });
}

} // namespace

// `postNews` posts nothing while this is false, so a new field of News must be tested here too.
bool LogFile::News::isAny() const {
    return loaded || distance || cursors || laps || units || channels || limits || !changed.empty() ||
           !peaks.empty() || !answers.empty();
}

void LogFile::Worker::wake() {
    {
        const std::lock_guard lock(log.mutex);
        // Without the lock, a thread that is just about to wait would miss the notification.
    }
    // Wakes all, since a thread in `askUiThread` waits on `changed` as well.
    log.changed.notify_all();
}

LogFile::LogFile(Options given)
    : options(std::move(given)),
      isSuspendedNow(options.isSuspended),
      follower(options.distance, {[this](const String& name) { return findChannel(name); },
                                  [this] { return channelNames(); }}) {
    if (options.language) options.language->mathInfoChanged.connect(this, &LogFile::unitsChanged);
    stf::LogKeys::ofProgram(); // reads the settings on this thread, not on the log's
    updateMathInfo();
    // Comes last, because `run` uses the members that are prepared above.
    worker.start();
}

LogFile::~LogFile() {
    close();
}

// The destructor calls this again after an explicit call; there is no source left to close then.
void LogFile::close() {
    closing.emit();
    // Must come before `source` is read. `openSource` sets `source` first and tests for the stop
    // afterwards, so either this method finds the source and abandons it, or the thread notices
    // the stop.
    worker.requestStop();
    quor::RCPtr<LogDataSource> opened, closed; // the last reference must not be released under the lock
    {
        const std::lock_guard lock(mutex);
        opened = source;
    }
    if (opened) {
        // Work that tests for this, such as copying samples into memory, ends early, so that
        // `join` needn't wait for all of it.
        opened->abandon();
        for (const Channel& channel : opened->channels()) channel->markClosing();
    }
    worker.join();
    // Cleared after the join, since the loading thread sets both.
    isReady = isVisible = false;
    {
        const std::lock_guard lock(mutex);
        // Null if a failed `load` has already taken the source out and closed it.
        closed = std::exchange(source, nullptr);
    }
    if (closed) {
        closed->close();
        // Others may still hold references to the source, so it must not keep its pointer to this
        // log.
        closed->forgetHost();
    }
    follower.release();
}

// The log's thread

void LogFile::run() {
    const std::string name =
        isGlobalLayer() ? "Global Layer Thread" : "LogFile Thread: " + quor::fileName(options.path).toUtf8();
    platform::setCurrentThreadName(name);
    if (options.loadsQuietly) {
        // Loads on another thread, since a thread whose priority was lowered can't raise it again.
        std::thread([&] {
            platform::setCurrentThreadName(name);
            platform::lowerCurrentThreadPriority();
            load();
        }).join();
    } else {
        load();
    }

    while (isReady && worker.isRunning()) workOnce();
}

// Does one round of work. A change between active and suspended comes first and takes the whole
// round; orders for a suspended log stay in `pending` until it is active again.
void LogFile::workOnce() {
    std::unique_lock lock(mutex);
    // Active and suspended are opposites, so equal values mean that a change is due. If both are
    // true, the log still runs but should be suspended.
    const auto isActivityWrong = [this] { return source->isActive() == isSuspendedNow; };
    changed.wait_for(lock, longestSleep, [&] {
        return !worker.isRunning() || isActivityWrong() || (source->isActive() && pending.isAny());
    });
    if (!worker.isRunning()) return;
    if (isActivityWrong()) {
        const bool isSuspended = isSuspendedNow;
        // The source may call the notify methods of this log, which lock `mutex`, so it is
        // released first.
        lock.unlock();
        source->setSuspended(isSuspended);
        attempt([this] { source->updateActive(); });
        return;
    }
    if (!source->isActive()) return;
    // Takes all orders at once; those that arrive during the work go into the empty `pending` and
    // wait for the next round.
    LogWork work = std::exchange(pending, {});
    lock.unlock();
    work.distance |= follower.hasOldDistance();
    if (!work.isAny()) return;
    isWorking = true;
    workOn(std::move(work));
    // Must be cleared before `postNews`, which does nothing while it is true.
    isWorking = false;
    postNews();
}

// Ends either with a source that is ready, or with no source and a reason in `error`. Both are
// told as `loaded`.
void LogFile::load() {
    std::optional<String> failure;
    try {
        openSource();
    } catch (const quor::Exception& reason) {
        failure = reason.message();
    } catch (const std::exception& reason) {
        failure = String(reason.what());
    }
    // A stop counts as a failure even if the opening succeeded, and replaces any other reason.
    if (!worker.isRunning()) failure = translate("Aborted loading");
    if (failure) {
        // Taken out under the lock, but closed and released after it.
        quor::RCPtr<LogDataSource> dropped;
        {
            const std::lock_guard lock(mutex);
            dropped = std::exchange(source, nullptr);
            error = failure->empty() ? translate("Failed to load file") : *failure;
        }
        isVisible = false;
        if (dropped) {
            dropped->close();
            dropped->forgetHost();
        }
    }
    isReady = !failure;
    // Comes after `isReady`, so that whoever sees the end of loading finds the final result, and
    // before `postNews`, which holds news back until then.
    isLoading = false;
    tell([](News& told) { told.loaded = true; });
    postNews();
}

void LogFile::openSource() {
    const quor::RCPtr<LogDataSource> opened =
        isGlobalLayer() ? new LogDataSourceGlobal(this) : makeSourceOf(options.path, this);
    {
        const std::lock_guard lock(mutex);
        // Set before opening, so that `close` can abandon a source that is still being opened.
        // Channel lookups don't see it until `isVisible` is set.
        source = opened;
    }
    throwIfClosing(); // `close` may have been called before `source` was set
    // If `setSuspended` is called during loading, the first `workOnce` catches up with it.
    opened->setSuspended(options.isSuspended);
    // The file stays mapped until access is granted. The option applies only after that, so a
    // refused log isn't moved to memory first.
    opened->setKeepFileMapped(true);
    opened->open(options.path);
    throwIfClosing(); // `close` may have been called before the source had channels
    requireAccess(opened);
    // The follower finds channels by name through `visibleSource`, so this has to precede
    // `workOn`, although `isReady` is still false.
    isVisible = true;
    opened->setKeepFileMapped(options.keepsFileMapped);
    if (options.lapBeacon && opened->selectLapBeacon(*options.lapBeacon))
        opened->setMarkers(*opened->markerInfo());

    LogWork work;
    {
        const std::lock_guard lock(mutex);
        // Orders given during loading are carried out with the first calculation.
        work = std::exchange(pending, {});
    }
    // Nothing has been calculated yet, so all four are due, whatever was ordered.
    work.channels = work.distance = work.laps = work.cursors = true;
    workOn(std::move(work));
    for (const Channel& channel : channels()) {
        // Tested for each channel, so that `close` waits for one cache at most.
        throwIfClosing();
        channel->loadCache();
    }
}

void LogFile::throwIfClosing() const {
    // `load` reports this as aborted loading, since the worker has stopped.
    if (!worker.isRunning()) throw quor::OperationAbortedException();
}

void LogFile::requireAccess(const quor::RCPtr<LogDataSource>& opened) {
    const SetupAclInterface* const access = opened->accessControl();
    // A source without access control is open to everyone.
    if (!access || access->hasRight(SetupAclInterface::viewLog)) return;
    // Captures `opened`, since the dialog may outlast this thread's wait.
    const auto ask = [this, opened, access] {
        const String message =
            translate("A password is required to open %0").arg(quor::fileName(options.path));
        return SetupAclPasswordDialog::requestAccess(*access, SetupAclInterface::viewLog, message, &closing);
    };
    // No answer, because the log is closing or the question failed, counts as a refusal.
    if (!askUiThread<bool>(ask).value_or(false)) throw quor::Exception(translate("Access denied"));
}

void LogFile::workOn(LogWork work) {
    // The follower gets a test for the stop, so that it can end a long calculation early.
    LogFollower::Changes changes =
        follower.follow(*source, std::move(work), [this] { return !worker.isRunning(); });
    tell([&](News& told) {
        // Adds to the news instead of replacing them, since earlier ones may not be delivered yet.
        told.channels |= changes.channels;
        told.distance |= changes.distance;
        told.laps |= changes.laps;
        told.cursors |= changes.cursors;
        std::ranges::move(changes.answers, std::back_inserter(told.answers));
    });
}

// Orders for the thread

template <class Change>
void LogFile::demand(Change change) {
    {
        const std::lock_guard lock(mutex);
        // Runs under the lock, so `change` must not call anything that locks `mutex`.
        change();
    }
    changed.notify_all();
}

void LogFile::setSuspended(bool isSuspended) {
    demand([&] { isSuspendedNow = isSuspended; });
}

void LogFile::setCursors(LogCursors given) {
    // Replaces cursors that the thread hasn't taken yet; only the latest count.
    demand([&] { pending.newCursors = std::move(given); });
}

void LogFile::setMarkers(LogDataMarkerInfo markers, MarkerEdit edit) {
    demand([&] {
        // Edits wait in their order, but a replacement makes the earlier ones pointless. After two
        // edits and a Replace, only the Replace is left.
        if (edit == MarkerEdit::Replace) pending.markers.clear();
        pending.markers.push_back({std::move(markers), edit});
    });
}

void LogFile::setReferencePoints(std::vector<double> metres) {
    demand([&] { pending.referencePoints = std::move(metres); });
}

void LogFile::setMathChannels(size_t list, Definitions definitions) {
    // Each list waits on its own, so new definitions for one list don't discard those of another.
    demand([&] { pending.maths.at(list) = std::move(definitions); });
}

void LogFile::unitsChanged() {
    // The new info is in place before listeners and channels hear of it.
    updateMathInfo();
    mathInfoChanged.emit();
    for (const Channel& channel : channels()) channel->refreshMathsContext();
}

LogFile::Future LogFile::ask(DistanceQuestion question) {
    // Copied first, since the question is moved into `pending`.
    const Future future = question.future;
    demand([&] { pending.questions.push_back(std::move(question)); });
    return future;
}

LogFile::Future LogFile::requestDistance(LogTime first, LogTime second, const quor::GuardedObject* receiver,
                                         std::function<void(double)> report) {
    return ask({receiver, DistanceQuestion::between(first, second, std::move(report))});
}

LogFile::Future LogFile::requestDistances(LogTime reference, LogTimeRange times,
                                          const quor::GuardedObject* receiver,
                                          std::function<void(DistanceRange)> report) {
    return ask({receiver, DistanceQuestion::rangeFrom(reference, times, std::move(report))});
}

LogFile::Future LogFile::requestTimes(LogTime reference, DistanceRange metres,
                                      const quor::GuardedObject* receiver,
                                      std::function<void(LogTimeRange)> report) {
    return ask({receiver, DistanceQuestion::timesFrom(reference, metres, std::move(report))});
}

// State and channels

String LogFile::errorMessage() const {
    const std::lock_guard lock(mutex);
    return error;
}

bool LogFile::isBusy() const {
    const quor::RCPtr<LogDataSource> opened = dataSource();
    // `dataSource` gives null during loading, so `isLoading` has to cover that time.
    return isLoading || isWorking || (opened && opened->hasChannelWithoutRange());
}

// Null until loading has succeeded; `visibleSource` gives the source out earlier, once access is
// granted.
quor::RCPtr<LogDataSource> LogFile::dataSource() const {
    const std::lock_guard lock(mutex);
    return isReady ? source : nullptr;
}

quor::RCPtr<LogDataSource> LogFile::visibleSource() const {
    const std::lock_guard lock(mutex);
    return isVisible ? source : nullptr;
}

LogFile::Channel LogFile::findChannel(const String& name) const {
    const quor::RCPtr<LogDataSource> opened = visibleSource();
    const Channel found = opened ? opened->findChannel(name) : nullptr;
    // The log's own channel hides one of the same name in the global layer.
    return found || !options.globalLayer ? found : options.globalLayer->findChannel(name);
}

std::vector<LogFile::Channel> LogFile::channels() const {
    const quor::RCPtr<LogDataSource> opened = visibleSource();
    std::vector<Channel> all = opened ? opened->channels() : std::vector<Channel>();
    if (options.globalLayer) {
        const std::vector<Channel> shared = options.globalLayer->channels();
        // Shared channels are added even if the log has a channel of that name, unlike in
        // `channelNames`.
        all.insert(all.end(), shared.begin(), shared.end());
    }
    return all;
}

// Own names come first, then the shared ones that aren't among them: A, B with a global B, C gives
// A, B, C.
std::vector<String> LogFile::channelNames() const {
    const quor::RCPtr<LogDataSource> opened = visibleSource();
    std::vector<String> names = opened ? opened->channelsState()->names() : std::vector<String>();
    if (options.globalLayer)
        for (const std::unordered_set<String> own(names.begin(), names.end());
             const String& name : options.globalLayer->channelNames())
            if (!own.contains(name)) names.push_back(name);
    return names;
}

// Notifications

template <class Change>
void LogFile::tell(Change change) {
    // Only collects. The news wait for `postNews`, and the log's thread isn't woken.
    const std::lock_guard lock(mutex);
    change(news);
}

void LogFile::postNews() {
    {
        const std::lock_guard lock(mutex);
        // Changes during the work are reported together, at its end.
        if (isLoading || isWorking || areNewsPosted || !news.isAny()) return;
        // One message at a time is enough, because `deliverNews` takes everything that has
        // collected by then.
        areNewsPosted = true;
    }
    // The log may be gone when the message arrives; the guarded pointer is null then.
    quor::MessageDelegateServer::instance().post([log = quor::GuardedPtr<LogFile>(this)] {
        if (log) log->deliverNews();
    });
}

void LogFile::deliverNews() {
    News told;
    String reason;
    {
        const std::lock_guard lock(mutex);
        // Cleared under the same lock that takes the news, so a later change posts a new message
        // and isn't lost.
        areNewsPosted = false;
        told = std::exchange(news, {});
        reason = error;
    }
    dropRepetitions(told.changed);
    dropRepetitions(told.peaks);
    const Pointer self(this); // a slot may release the log
    const bool areChannelsOthers = told.channels || !told.changed.empty();
    // Done before the signals, so that their slots already find the current channels in the math
    // info.
    if (areChannelsOthers) updateMathInfo();
    // A log that loaded well may still bring a reason, since `threadOpenQin` stores there why a
    // definition wasn't found.
    if (told.loaded) loaded.emit(isReady, !isReady && reason.empty() ? translate("Failed to load.") : reason);
    if (told.distance) distanceChanged.emit();
    if (told.cursors) cursorDataChanged.emit();
    if (told.laps) lapsChanged.emit();
    for (const Channel& channel : told.changed) channelChanged.emit(channel);
    for (const Channel& channel : told.peaks) peakDataChanged.emit(channel);
    if (told.units) baseUnitsChanged.emit();
    if (areChannelsOthers) {
        mathInfoChanged.emit();
        channelsChanged.emit();
    }
    // Follows the signals for distance and channels, so receivers know of those changes before
    // they get an answer.
    for (const std::function<void()>& answer : told.answers) answer();
    if (told.limits) limitsChanged.emit();
}

void LogFile::notifyChannelsChanged() {
    demand([&] { pending.channels = true; });
}

void LogFile::notifyChannelChanged(LogChannel& channel) {
    // One lock covers the news and the order. The thread is woken too, because a change of the
    // distance channel means new work for it.
    demand([&] {
        news.changed.emplace_back(&channel);
        if (source && source->distanceChannel() == &channel) pending.distanceScale = true;
    });
    postNews();
}

void LogFile::notifyBaseUnitsChanged() {
    tell([](News& told) { told.units = true; });
    postNews();
}

void LogFile::notifyLimitsChanged() {
    tell([](News& told) { told.limits = true; });
    postNews();
}

void LogFile::notifyPeakDataChanged(LogChannel& channel) {
    tell([&](News& told) { told.peaks.emplace_back(&channel); });
    postNews();
}

// Requests of the data source

template <class Answer>
std::optional<Answer> LogFile::askUiThread(std::function<Answer()> question) const {
    struct Conversation {
        // Also true if the question threw, so that the wait ends with an empty `answer`.
        bool isOver = false;
        std::optional<Answer> answer;
    };
    // The UI thread can't wait for itself, so it answers directly; exceptions of the question
    // reach the caller then.
    if (wxIsMainThread()) return question();
    const auto conversation = std::make_shared<Conversation>(); // this thread may stop waiting first
    quor::MessageDelegateServer::instance().post(
        [log = quor::GuardedPtr<const LogFile>(this), conversation, question = std::move(question)] {
            // The thread that asked no longer waits once the worker has stopped, so the user isn't
            // bothered.
            if (!log || !log->worker.isRunning()) return;
            std::optional<Answer> answer;
            try {
                answer = question();
            } catch (const std::exception&) { // there is no answer then
            }
            // The question may have shown a dialog, and the log may have been released meanwhile.
            if (!log) return;
            {
                const std::lock_guard lock(log->mutex);
                conversation->answer = std::move(answer);
                conversation->isOver = true;
            }
            log->changed.notify_all();
        });
    std::unique_lock lock(mutex);
    // The stop must end the wait: a UI thread that is inside `close` waits in `join` and can't
    // answer.
    changed.wait(lock, [&] { return conversation->isOver || !worker.isRunning(); });
    return conversation->answer;
}

void LogFile::updateMathInfo() {
    const std::shared_ptr<const MathInfo> before = mathInfo.get(),
                                          language =
                                              options.language ? options.language->getMathInfo() : nullptr;
    // Works on a copy, so neither the language's info nor the one that others still hold is
    // changed.
    const auto info = language ? std::make_shared<MathInfo>(*language) : std::make_shared<MathInfo>();
    // Points to the built-in functions without owning them, so they are never deleted through this
    // pointer.
    if (!info->functions) info->functions = {std::shared_ptr<void>(), &builtInFunctions()};
    if (!info->units)
        info->units = before ? before->units : std::make_shared<const quor::units::UnitSystem>();
    // The copy may bring channels from the language's info; only this log's belong here.
    info->channels.clear();
    for (const Channel& channel : channels())
        info->channels.push_back({channel->name(), channel->info()->units()});
    mathInfo.set(info);
}

std::shared_ptr<const LogDataLapInfo> LogFile::lapInfo() const {
    const std::lock_guard lock(mutex);
    // Doesn't ask for `isReady` or `isVisible`, so the laps can be read while the log is still
    // loading.
    return source ? source->ownLapInfo() : nullptr;
}

quor::RefCountedGuardedPtr<quorcom::Qin> LogFile::threadOpenQin(const quorcom::EcuIdentity& identity) {
    using Definition = quor::RefCountedGuardedPtr<quorcom::Qin>;
    // Captures a copy of the identity, since the asking thread may stop waiting before this runs.
    const auto find = [this, identity]() -> Definition {
        try {
            return quorcom::definitionForIdentity(identity);
        } catch (const std::exception& reason) {
            const auto* const told = dynamic_cast<const quor::Exception*>(&reason);
            const std::lock_guard lock(mutex);
            error = told ? told->message() : String(reason.what());
            // A failed lookup is an answer too, namely null. So `found` is empty only if the wait
            // was broken off, and that ends the loading with an exception.
            return nullptr;
        }
    };
    const std::optional<Definition> found = askUiThread<Definition>(find);
    if (!found) throw quor::OperationAbortedException();
    return *found;
}

} // namespace qtr
