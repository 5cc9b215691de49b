/*
 * Lets listeners change or destroy a list while it is being walked. Running walks form a chain,
 * and the list points to the innermost. While one runs, removal only blanks a slot, so that all
 * positions stay valid, and the outermost walk erases the blanks at its end.
 */
#include "framework/base/listener_list.h"

#include <algorithm>

namespace quor {

BasicListenerList::~BasicListenerList() {
    for (auto* walk = innermostWalk; walk; walk = walk->outer) walk->list = nullptr;
}

void BasicListenerList::removeListener(const void* listener) {
    if (innermostWalk) {
        std::ranges::replace(listeners, const_cast<void*>(listener), nullptr);
    } else {
        std::erase(listeners, listener);
    }
}

bool BasicListenerList::containsListener(const void* listener) const {
    return std::ranges::find(listeners, listener) != listeners.end();
}

BasicListenerList::Walk::Walk(BasicListenerList& list, ListenerOrder order)
    : list(&list),
      outer(list.innermostWalk),
      order(order),
      position(order == ListenerOrder::OldestFirst ? 0 : list.listeners.size()) {
    list.innermostWalk = this;
}

BasicListenerList::Walk::~Walk() {
    if (!list) return;
    list->innermostWalk = outer;
    if (!outer) std::erase(list->listeners, nullptr);
}

void* BasicListenerList::Walk::next() {
    while (list) {
        const auto& listeners = list->listeners;
        // The size is read afresh, so an oldest-first walk also reaches listeners added meanwhile.
        // A newest-first walk counts down and doesn't.
        const bool atEnd = order == ListenerOrder::OldestFirst ? position == listeners.size() : position == 0;
        if (atEnd) return nullptr;
        void* listener = order == ListenerOrder::OldestFirst ? listeners[position++] : listeners[--position];
        if (listener) return listener;
    }
    return nullptr;
}

} // namespace quor
