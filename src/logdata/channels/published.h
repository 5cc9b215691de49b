#pragma once

#include <memory>
#include <mutex>
#include <utility>

namespace qtr {

/// A value that threads read while another replaces it. Who has got it keeps it as it was.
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
        current.swap(next); // the old one dies outside of the lock
    }

  private:
    mutable std::mutex mutex;
    Pointer current;
};

} // namespace qtr
