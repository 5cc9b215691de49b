/*
 * Moves lengths and highlights step by step, by shares of a whole movement that the caller passes
 * in, and finds tabs in a group.
 */
#include "widgets/tabs/tab_item.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace qwx {

namespace {

template <class Matches>
int findTab(const TabGroup& group, Matches matches) {
    const auto found = std::ranges::find_if(group.tabs, matches);
    return found == group.tabs.end() ? -1 : static_cast<int>(found - group.tabs.begin());
}

} // namespace

void GlidingLength::jumpTo(int length) {
    current = start = end = length;
    progress = 1;
}

void GlidingLength::glideTo(int length) {
    // Asking again for the same target must not restart a running glide. After `drag`, the length
    // differs from its target, so the same target starts a new glide.
    if (length == end && (isMoving() || length == current)) return;
    start = current;
    end = length;
    progress = 0;
}

void GlidingLength::drag(int length) {
    current = length;
    progress = 1;
}

void GlidingLength::advance(double share) {
    if (!isMoving()) return;
    progress = std::min(1.0, progress + share);
    // Falls from 1 to 0, quickly at first. Halfway from 0 to 100, it is about 0.29, which gives
    // 70.
    const double rest = std::cos((progress + 1) * std::numbers::pi / 2) + 1;
    current = isMoving() ? static_cast<int>(rest * (start - end) + end) : end;
}

void HoverFade::advance(double share) {
    current = target > current ? std::min(target, current + share) : std::max(target, current - share);
}

int TabGroup::indexOf(const TabPage& page) const {
    return findTab(*this, [&](const auto& tab) { return tab->page == page; });
}

int TabGroup::indexOf(const TabItem* tab) const {
    return findTab(*this, [&](const auto& other) { return other.get() == tab; });
}

TabItem* TabGroup::find(const TabPage& page) const {
    const int index = indexOf(page);
    return index < 0 ? nullptr : tabs[index].get();
}

} // namespace qwx
