#pragma once

#include <chrono>
#include <vector>

#include "devices/driver_factory.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"

namespace Display {

/// Finds the attached displays. Only the UI thread may use it, except for `enumerate`.
class DriverEnumerator : public quor::GuardedObject {
  public:
    struct Result {
        std::vector<DriverFactoryPtr> devices = {}; ///< without duplicates
        quor::StringList messages = {};             ///< about links that couldn't be searched
    };

    /// Returns the attached displays. Any thread may call it. It doesn't communicate with displays, so that
    /// it disturbs no task.
    virtual Result enumerate() = 0;
    /// Starts to emit `changed`.
    virtual void startDetection() {}
    /// Searches for displays that don't announce themselves. Emits `changed` if it finds something new.
    virtual void search() {}
    /// Most displays answer a search within this time.
    static constexpr std::chrono::milliseconds timeToAnswer{300};

    /// Emitted when a display may have been attached or removed.
    const quor::Signal<> changed;
};

} // namespace Display
