/*
 * Keeps the replies in a vector, with one map from each reply's identity to its place and another
 * that counts the replies of each address. A new reply is first sought among the known ones, then
 * among those of restarted displays, and only then measured against the limits. Whatever moves or
 * replaces entries must call index() afterwards, as both maps would otherwise describe the former
 * list.
 */
#include "devices/links/presence_list.h"

#include <algorithm>

#include "devices/display_commands.h"

/// True if the replies differ only in the port at which the display accepts tasks.
static bool isRestarted(const quor::EthernetPresenceInfo& before, quor::EthernetPresenceInfo now) {
    // `now` is a copy, so it can take over the former port; the comparison then sees just the
    // other differences.
    std::copy_n(before.reply.begin() + Display::presence::tcpPortAt, sizeof(uint16_t),
                now.reply.begin() + Display::presence::tcpPortAt);
    return before.isSameReply(now);
}

PresenceList::Outcome PresenceList::add(const Presence& reply) {
    const auto place = places.find(identityOf(reply));
    if (place != places.end()) {
        // The identity leaves out the time, so a repeated reply is found here. Its new time keeps
        // removeBefore() from dropping it.
        replies[place->second].time = reply.time;
        return Outcome::Known;
    }
    const auto former =
        std::ranges::find_if(replies, [&](const Presence& each) { return isRestarted(each, reply); });
    if (former != replies.end()) {
        *former = reply;
        // The replaced reply has another identity, so its old key must go. The list doesn't grow,
        // which is why the limits aren't checked here.
        index();
        return Outcome::New;
    }
    if (replies.size() >= most) return Outcome::Refused;
    const auto count = countsOfAddresses.find(reply.address);
    // A ninth different reply from one address is refused even while the list has room for other
    // addresses.
    if (count != countsOfAddresses.end() && count->second >= mostOfOneAddress) return Outcome::Refused;
    replies.push_back(reply);
    places.emplace(identityOf(reply), replies.size() - 1);
    ++countsOfAddresses[reply.address];
    return Outcome::New;
}

// Keeps the order of both groups. With the times 5, 9 and 7 and `oldest` 7, the replies of 9 and 7
// stay and that of 5 is returned; an equal time stays.
std::vector<PresenceList::Presence> PresenceList::removeBefore(std::chrono::milliseconds oldest) {
    const auto firstRemoved =
        std::ranges::stable_partition(replies, [=](const Presence& each) { return each.time >= oldest; });
    std::vector<Presence> removed(firstRemoved.begin(), firstRemoved.end());
    replies.erase(firstRemoved.begin(), firstRemoved.end());
    if (!removed.empty()) index();
    return removed;
}

void PresenceList::index() {
    places.clear();
    countsOfAddresses.clear();
    for (size_t place = 0; place < replies.size(); ++place) {
        places.emplace(identityOf(replies[place]), place);
        ++countsOfAddresses[replies[place].address];
    }
}
