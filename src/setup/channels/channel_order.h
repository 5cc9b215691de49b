#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

/// Functions for lists of channels in the setup's order. The lists are sorted by the ranks of the channels.
namespace ChannelOrder {

inline constexpr auto rankOf = [](const auto& channel) { return channel->rank(); };

/// Returns -1 if the channel isn't in the list.
template <class Pointer, class ChannelType>
int rowOf(const std::vector<Pointer>& list, const ChannelType& channel) {
    const auto found = std::ranges::lower_bound(list, channel.rank(), {}, rankOf);
    return found != list.end() && &**found == &channel ? static_cast<int>(found - list.begin()) : -1;
}

/// Adds channels at their places, and moves each row only once.
template <class Pointer>
void insert(std::vector<Pointer>& list, std::vector<Pointer> added) {
    std::ranges::sort(added, {}, rankOf);
    added.erase(std::unique(added.begin(), added.end()), added.end());
    list.resize(list.size() + added.size());
    auto filled = list.end();
    auto unmoved = list.end() - std::ssize(added);
    for (auto channel = added.rbegin(); channel != added.rend(); ++channel) {
        const auto place = std::ranges::upper_bound(list.begin(), unmoved, rankOf(*channel), {}, rankOf);
        filled = std::move_backward(place, unmoved, filled);
        *--filled = std::move(*channel);
        unmoved = place;
    }
}

/// Removes channels, and returns those that were in the list.
template <class Pointer, class Channels>
std::vector<Pointer> take(std::vector<Pointer>& list, const Channels& leaving) {
    std::vector<int> rows;
    for (const auto& channel : leaving)
        if (const int row = rowOf(list, *channel); row >= 0) rows.push_back(row);
    if (rows.empty()) return {};
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    rows.push_back(static_cast<int>(list.size()));

    std::vector<Pointer> taken;
    auto filled = list.begin() + rows.front();
    for (size_t each = 0; each + 1 < rows.size(); ++each) {
        taken.push_back(std::move(list[rows[each]]));
        filled = std::move(list.begin() + rows[each] + 1, list.begin() + rows[each + 1], filled);
    }
    list.erase(filled, list.end());
    return taken;
}

} // namespace ChannelOrder
