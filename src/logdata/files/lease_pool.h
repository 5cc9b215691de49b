#pragma once

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace qtr {

/// A pool of objects that are costly to make, such as buffers and streams. Each object is lent to one thread
/// at a time, and then kept for the next. The pool must outlive its leases.
template <class Type>
class LeasePool {
    struct Return {
        LeasePool* pool = nullptr;
        int generation = 0;

        void operator()(Type* object) const { pool->takeBack(std::unique_ptr<Type>(object), generation); }
    };

  public:
    /// A lent object. The destructor returns it to the pool.
    using Lease = std::unique_ptr<Type, Return>;

    LeasePool() = default;
    LeasePool(const LeasePool&) = delete;
    LeasePool& operator=(const LeasePool&) = delete;

    /// Returns an idle object as its last user has left it, or a new one made with these arguments.
    template <class... Arguments>
    Lease lease(Arguments&&... arguments) {
        {
            const std::lock_guard lock(mutex);
            if (!idle.empty()) {
                Lease found(idle.back().release(), {this, generation});
                idle.pop_back();
                return found;
            }
        }
        auto made = std::make_unique<Type>(std::forward<Arguments>(arguments)...);
        const std::lock_guard lock(mutex);
        return {made.release(), {this, generation}};
    }

    /// Deletes all idle objects, and the others as soon as they are returned.
    void clear() {
        std::vector<std::unique_ptr<Type>> freed; // deleted after the mutex has been unlocked
        const std::lock_guard lock(mutex);
        freed.swap(idle);
        ++generation;
    }

  private:
    void takeBack(std::unique_ptr<Type> object, int itsGeneration) {
        const std::lock_guard lock(mutex);
        if (itsGeneration == generation) idle.push_back(std::move(object));
    }

    std::mutex mutex;
    std::vector<std::unique_ptr<Type>> idle;
    int generation = 0;
};

} // namespace qtr
