#pragma once

#include <memory>
#include <mutex>
#include <utility>

namespace qtr {

/// A value that a thread can replace while others read it. Readers keep the value that they got.
template <class Value>
class Published {
  public:
    using Pointer = std::shared_ptr<const Value>;

    explicit Published(Pointer first = {}) : current(std::move(first)) {}

    Pointer get() const {
        const std::lock_guard lock(mutex);
        return current;
    }
    void set(Pointer next) {
        const std::lock_guard lock(mutex);
        current.swap(next); // the old value is destroyed after the mutex has been unlocked
    }

  private:
    mutable std::mutex mutex;
    Pointer current;
};

} // namespace qtr
