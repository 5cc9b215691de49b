/*
 * Matches the messages of a database with those of its former version, greedily and one to one.
 * Pairs with a telling trait (same name, signals that no other message has, same key) are
 * collected and ranked first, and take() accepts them from the best down. What is left over is
 * matched by the number of shared signals, among former messages without a name. Both steps share
 * `found` and `isTaken`, so whatever the first one takes is out of reach for the second.
 */
#include "can/database/former_messages.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <unordered_map>

using quor::String;

namespace {

using Messages = std::vector<KnownCanMessage>;
using Holders = std::unordered_map<String, std::vector<size_t>>;

// The places of a signal stand in rising order. A message that lists a signal twice is entered
// twice, and the signal then no longer counts as the message's own.
Holders indexSignals(const Messages& messages) {
    Holders holders;
    for (size_t index = 0; index < messages.size(); ++index)
        for (const String& signal : messages[index].signals) holders[signal].push_back(index);
    return holders;
}

size_t countCommon(const KnownCanMessage& message, const KnownCanMessage& former) {
    return size_t(std::ranges::count_if(message.signals, [&](const String& signal) {
        return std::ranges::find(former.signals, signal) != former.signals.end();
    }));
}

bool areAlike(const KnownCanMessage& message, const KnownCanMessage& former) {
    // More than half of the shorter list must be shared: of 3 and 10 signals, 2 are enough (4 >
    // 3), but 1 isn't. With an empty list the result is false, as 0 > 0 fails.
    return countCommon(message, former) * 2 > std::min(message.signals.size(), former.signals.size());
}

struct Pair {
    size_t message, former;
    bool isSameName = false;
    size_t ownSignals = 0; // that both have, and no other message
    bool isSameKey = false;
    size_t commonSignals = 0; // of the same key

    auto rank() const {
        // Smaller ranks come first. As false sorts before true, the flags are negated, and the
        // counts are negative so that more signals win. The cast to int is needed because negating
        // a size_t would wrap.
        return std::tuple(!isSameName, -int(ownSignals), !isSameKey, -int(commonSignals), message);
    }
};

class Matching {
  public:
    Matching(const Messages& messages, const Messages& former)
        : messages(messages),
          former(former),
          formerHolders(indexSignals(former)),
          found(messages.size()),
          isTaken(former.size()) {}

    std::vector<std::optional<size_t>> run() {
        matchTellingPairs();
        for (size_t message = 0; message < messages.size(); ++message)
            if (!found[message]) matchAlike(message);
        return std::move(found);
    }

  private:
    void take(size_t message, size_t index) {
        if (found[message] || isTaken[index]) return;
        found[message] = index;
        isTaken[index] = true;
    }

    void matchTellingPairs() {
        const Holders holders = indexSignals(messages);
        std::unordered_map<String, size_t> names;
        std::unordered_map<uint32_t, std::vector<size_t>> formerKeys;
        for (size_t index = 0; index < former.size(); ++index) {
            // emplace() keeps the first of several former messages with one name. Empty names stay
            // out, so a nameless message finds nothing here.
            if (!former[index].name.empty()) names.emplace(former[index].name, index);
            formerKeys[former[index].key].push_back(index);
        }
        std::vector<Pair> pairs;
        for (size_t message = 0; message < messages.size(); ++message) {
            std::map<size_t, Pair> candidates;
            const auto pairWith = [&](size_t index) -> Pair& {
                return candidates.try_emplace(index, Pair{message, index}).first->second;
            };
            if (const auto named = names.find(messages[message].name); named != names.end())
                pairWith(named->second).isSameName = true;
            // Signals that were left out later stay under the name that the message had then.
            for (const size_t index : formerKeys[messages[message].key])
                if (messages[message].name.empty() || former[index].name.empty() ||
                    areAlike(messages[message], former[index])) {
                    pairWith(index).isSameKey = true;
                    pairWith(index).commonSignals = countCommon(messages[message], former[index]);
                }
            for (const String& signal : messages[message].signals) {
                const auto known = formerHolders.find(signal);
                const bool isOwn = known != formerHolders.end() && known->second.size() == 1 &&
                                   holders.at(signal).size() == 1;
                if (isOwn && former[known->second.front()].name.empty())
                    ++pairWith(known->second.front()).ownSignals;
            }
            for (const auto& [index, pair] : candidates) pairs.push_back(pair);
        }
        std::ranges::stable_sort(pairs, {}, &Pair::rank);
        for (const Pair& pair : pairs) take(pair.message, pair.former);
    }

    /// Several messages may have the same signals. Their order mostly stays.
    void matchAlike(size_t message) {
        std::map<size_t, size_t> common;
        for (const String& signal : messages[message].signals)
            if (const auto known = formerHolders.find(signal); known != formerHolders.end())
                for (const size_t index : known->second)
                    if (!isTaken[index] && former[index].name.empty()) ++common[index];
        // The map is sorted by place and max_element() returns the first maximum, so of equal
        // candidates the earliest free one wins. Two messages with the same signals thus get their
        // former places in turn.
        const auto best = std::ranges::max_element(common, {}, [](const auto& each) { return each.second; });
        if (best != common.end() && areAlike(messages[message], former[best->first]))
            take(message, best->first);
    }

    const Messages& messages;
    const Messages& former;
    const Holders formerHolders;
    std::vector<std::optional<size_t>> found;
    std::vector<bool> isTaken;
};

} // namespace

std::vector<std::optional<size_t>> findFormerMessages(const Messages& messages, const Messages& former) {
    return Matching(messages, former).run();
}
