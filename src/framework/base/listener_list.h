#pragma once

#include <cstddef>
#include <functional>
#include <vector>

namespace quor {

/// Who is called first.
enum class ListenerOrder { OldestFirst, NewestFirst };

/// What listener lists of every type have in common.
class BasicListenerList {
  protected:
    /// One running call of all listeners: hands them out one by one, whatever they do to the list.
    class Walk {
      public:
        Walk(BasicListenerList& list, ListenerOrder order);
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk();

        /// Null when none is left, or when the list is gone.
        void* next();

      private:
        friend class BasicListenerList;

        BasicListenerList* list; // null once the list is gone
        Walk* const outer;
        const ListenerOrder order;
        std::size_t position;
    };

    BasicListenerList() = default;
    /// Listeners chose the list that they know, not its copy.
    BasicListenerList(const BasicListenerList&) {}
    BasicListenerList& operator=(const BasicListenerList&) { return *this; }
    ~BasicListenerList();

    void addListener(void* listener) { listeners.push_back(listener); }
    void removeListener(const void* listener);
    bool containsListener(const void* listener) const;

  private:
    std::vector<void*> listeners; // the oldest first; null where one left during a walk
    Walk* innermostWalk = nullptr;
};

/// Listeners that an object calls but doesn't own. During a call they may add and remove listeners,
/// themselves included, call the list again, or destroy it. All calls belong on one thread.
template <class Listener, ListenerOrder order = ListenerOrder::OldestFirst>
class ListenerList : private BasicListenerList {
  public:
    /// A listener that is added twice is called twice.
    void add(Listener* listener) { addListener(listener); }
    /// Removes the listener however often it was added.
    void remove(const Listener* listener) { removeListener(listener); }
    bool contains(const Listener* listener) const { return containsListener(listener); }

    /// Calls a member function of each listener, or a callable with each: `call(&Listener::renamed, name)`.
    /// With the oldest first, a listener that is added meanwhile is called too.
    template <class Callable, class... Arguments>
    void call(Callable callable, Arguments&&... arguments) {
        Walk walk(*this, order);
        for (void* listener = walk.next(); listener; listener = walk.next()) {
            std::invoke(callable, *static_cast<Listener*>(listener), arguments...);
        }
    }
};

} // namespace quor
