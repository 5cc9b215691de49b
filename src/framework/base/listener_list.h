#pragma once

#include <cstddef>
#include <functional>
#include <vector>

namespace quor {

enum class ListenerOrder { OldestFirst, NewestFirst };

/// The common part of all listener lists.
class BasicListenerList {
  protected:
    /// One running call of all listeners. It returns them one by one, even if they change the list.
    class Walk {
      public:
        Walk(BasicListenerList& list, ListenerOrder order);
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk();

        /// Returns null if no listener is left, or if the list is gone.
        void* next();

      private:
        friend class BasicListenerList;

        BasicListenerList* list; // null once the list is gone
        Walk* const outer;
        const ListenerOrder order;
        std::size_t position;
    };

    BasicListenerList() = default;
    /// A copy has no listeners.
    BasicListenerList(const BasicListenerList&) {}
    BasicListenerList& operator=(const BasicListenerList&) { return *this; }
    ~BasicListenerList();

    void addListener(void* listener) { listeners.push_back(listener); }
    void removeListener(const void* listener);
    bool containsListener(const void* listener) const;

  private:
    std::vector<void*> listeners; // the oldest first; null where one was removed during a call
    Walk* innermostWalk = nullptr;
};

/// Listeners that an object calls but doesn't own. During a call, they may change the list, call it again, or
/// destroy it. Use a list on one thread only.
template <class Listener, ListenerOrder order = ListenerOrder::OldestFirst>
class ListenerList : private BasicListenerList {
  public:
    /// A listener that is added twice is called twice.
    void add(Listener* listener) { addListener(listener); }
    /// Removes the listener completely, even if it was added several times.
    void remove(const Listener* listener) { removeListener(listener); }
    bool contains(const Listener* listener) const { return containsListener(listener); }

    /// Calls a member function of each listener, or a callable with each: `call(&Listener::renamed, name)`.
    template <class Callable, class... Arguments>
    void call(Callable callable, Arguments&&... arguments) {
        Walk walk(*this, order);
        for (void* listener = walk.next(); listener; listener = walk.next()) {
            std::invoke(callable, *static_cast<Listener*>(listener), arguments...);
        }
    }
};

} // namespace quor
