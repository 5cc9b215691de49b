/*
 * Compiles outdated channels so that sources come before their readers. Each round walks from the
 * given channels to their sources and gives every visited channel one attempt, which is finished
 * once its sources, or the whole loop it belongs to, have been visited. Channels that changed
 * during the round are collected and go through a new round with fresh visits, until none is left.
 */
#include "logdata/channels/channel_compilation.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

#include "logdata/channels/log_channel.h"

namespace qtr {

namespace {

/// Visits channels and their sources depth first, and finds loops with Tarjan's algorithm. Doesn't use
/// recursion, since chains of channels may be too long for the stack.
class CompilationOrder {
  public:
    void compile(const quor::RCPtr<LogChannel>& channel) {
        if (mustVisit(*channel)) begin(channel);
        while (!path.empty()) {
            Visit& visit = visits[path.back()];
            if (visit.nextSource < visit.attempt->sources.size())
                follow(visit, visit.attempt->sources[visit.nextSource++]);
            else
                leave();
        }
    }

    /// Channels to compile again, since they or their sources have changed meanwhile.
    ChannelLinks::Channels changed;

  private:
    struct Visit {
        quor::RCPtr<LogChannel> channel;
        // The change count from before the attempt began. A different count later means that the
        // attempt used old settings.
        int changes;
        std::unique_ptr<ChannelCompilation> attempt;
        size_t earliest; ///< the earliest open visit that can be reached from this one
        size_t nextSource = 0;
        bool isOpen = true, readsItself = false, isToRepeat = false;
    };

    bool mustVisit(const LogChannel& channel) const {
        // A channel with a place has been visited in this round; it must not begin twice, even if
        // several readers share it.
        return channel.needsCompile() && !channel.isClosing() && !places.contains(&channel);
    }

    void begin(const quor::RCPtr<LogChannel>& channel) {
        // Read the count before the settings are taken. In the opposite order, a change between
        // the two steps would go unnoticed.
        const int changes = channel->links.changeCount();
        std::unique_ptr<ChannelCompilation> attempt = channel->beginCompilation();
        channel->links.setSources(attempt->sources);
        const size_t place = visits.size();
        places[channel.get()] = place;
        visits.push_back({channel, changes, std::move(attempt), place});
        path.push_back(place);
        open.push_back(place);
    }

    void follow(Visit& visit, const quor::RCPtr<LogChannel>& source) {
        visit.readsItself |= source == visit.channel;
        const auto known = places.find(source.get());
        if (known != places.end()) {
            // A source that is still open can reach this visit, so both may be in one loop. A
            // closed one belongs to a loop that is already finished.
            if (visits[known->second].isOpen) visit.earliest = std::min(visit.earliest, known->second);
        } else if (source->dataSource() == visit.channel->dataSource() && mustVisit(*source)) {
            begin(source);
        }
    }

    void leave() {
        const size_t place = path.back();
        path.pop_back();
        const size_t earliest = visits[place].earliest;
        if (!path.empty()) visits[path.back()].earliest = std::min(visits[path.back()].earliest, earliest);
        // Not the first channel of its loop, so it stays open. If A (place 0) reads B (place 1)
        // and B reads A, B leaves with `earliest` 0 and waits; A then leaves with 0, its own
        // place, and both are finished.
        if (earliest != place) return;
        const auto first = std::ranges::find(open, place);
        const std::vector<size_t> loop(first, open.end()); // usually of one channel
        open.erase(first, open.end());
        for (const size_t member : loop) {
            visits[member].isOpen = false;
            finish(visits[member], loop.size() > 1 || visits[member].readsItself);
        }
    }

    void finish(Visit& visit, bool isMadeOfItself) {
        ChannelLinks& links = visit.channel->links;
        // Channels of a loop can't wait for each other's results, so they finish without this
        // check.
        if (isMadeOfItself || links.areSourcesUpToDate())
            visit.attempt->finish(visit.changes, isMadeOfItself);
        else
            visit.isToRepeat = std::ranges::any_of(visit.attempt->sources, [this](const auto& source) {
                const auto known = places.find(source.get());
                return known != places.end() && visits[known->second].isToRepeat;
            });
        visit.attempt.reset();
        const bool hasChanged = links.changeCount() != visit.changes;
        // Other channels of the loop may count as up to date already, and would miss this change.
        if (hasChanged && isMadeOfItself) links.invalidateReaders();
        visit.isToRepeat |= hasChanged;
        if (visit.isToRepeat) changed.push_back(visit.channel);
    }

    std::unordered_map<const LogChannel*, size_t> places;
    // A deque, since `compile` holds a reference to a visit while `begin` appends another.
    std::deque<Visit> visits;
    // `path` leads from the starting channel to the current one; `open` also keeps visits that
    // were left before their loop was complete.
    std::vector<size_t> path, open;
};

} // namespace

void compileInOrder(const ChannelLinks::Channels& channels) {
    for (ChannelLinks::Channels next = channels; !next.empty();) {
        CompilationOrder order;
        for (const quor::RCPtr<LogChannel>& channel : next) order.compile(channel);
        next = std::move(order.changed);
    }
}

} // namespace qtr
