/*
 * Keeps the graph of sources and readers, and passes changes along it. One mutex guards both
 * directions of the links, so they always match. A change raises the counters of the channels it
 * reaches and then notifies the hosts of their logs, still under the mutex. A channel is up to
 * date again when `settle` stores the count that its compilation began with.
 */
#include "logdata/channels/channel_links.h"

#include <algorithm>
#include <mutex>

#include "logdata/channels/i_log_data_source.h"
#include "logdata/channels/log_channel.h"
#include "logdata/channels/log_data_source_host.h"

namespace qtr {

namespace {

/// Returns the mutex of all links. There is only one, since channels may read channels of other logs.
std::mutex& linksMutex() {
    static std::mutex mutex;
    return mutex;
}

void tellHostOf(const ILogDataSource& log) {
    if (LogDataSourceHost* const host = log.host()) host->notifyChannelsChanged();
}

} // namespace

void ChannelLinks::spread(std::vector<ChannelLinks*> reached) {
    std::unordered_set<const ILogDataSource*> logs;
    // Uses an index because the vector grows meanwhile. A channel in a loop may be reached again,
    // but is out of date by then and adds no readers, so the walk ends.
    for (size_t place = 0; place < reached.size(); ++place) {
        ChannelLinks& next = *reached[place];
        // If a channel was out of date already, so are its readers.
        if (!next.isOutOfDate()) reached.insert(reached.end(), next.readers.begin(), next.readers.end());
        ++next.changes;
        if (const ILogDataSource* const log = next.channel.dataSource()) logs.insert(log);
    }
    // Collected in a set, so that a log with many changed channels is notified once.
    for (const ILogDataSource* const log : logs) tellHostOf(*log);
}

void ChannelLinks::invalidate() {
    const std::lock_guard lock(linksMutex());
    spread({this});
}

void ChannelLinks::invalidateReaders() {
    const std::lock_guard lock(linksMutex());
    spread({readers.begin(), readers.end()});
}

void ChannelLinks::leaveSources() {
    for (ChannelLinks* const source : sources) source->readers.erase(this);
    sources.clear();
}

void ChannelLinks::setSources(const Channels& next) {
    const std::lock_guard lock(linksMutex());
    leaveSources();
    // A source that is listed twice is linked once.
    for (const quor::RCPtr<LogChannel>& source : next)
        if (source->links.readers.insert(this).second) sources.push_back(&source->links);
}

bool ChannelLinks::areSourcesUpToDate() const {
    const std::lock_guard lock(linksMutex());
    return std::ranges::none_of(sources, [](const ChannelLinks* source) {
        // A closing source doesn't hold its readers back.
        return source->isOutOfDate() && !source->channel.isClosing();
    });
}

bool ChannelLinks::settle(int changesFollowed) {
    const std::lock_guard lock(linksMutex());
    // Checked under the mutex, so that `spread` can't mark the channel between the check and the
    // next line.
    if (!awaits(changesFollowed)) return false;
    followed = changesFollowed;
    const ILogDataSource* const own = channel.dataSource();
    for (const ChannelLinks* const reader : readers) {
        const ILogDataSource* const log = reader->isOutOfDate() ? reader->channel.dataSource() : nullptr;
        if (log && log != own) tellHostOf(*log); // its channel may have waited for this one
    }
    return true;
}

void ChannelLinks::unlink() {
    const std::lock_guard lock(linksMutex());
    leaveSources();
    // Removes the pointers from the other side too; they would dangle once this object is gone.
    for (ChannelLinks* const reader : readers) std::erase(reader->sources, this);
    readers.clear();
}

void ChannelLinks::awaitNews() {
    // Hosts are notified with this mutex locked, so getting it means that any notification under
    // way has ended.
    const std::lock_guard lock(linksMutex());
}

} // namespace qtr
