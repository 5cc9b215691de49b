#pragma once

#include <chrono>
#include <vector>

#include "devices/driver_factory.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"

namespace Display {

/// Finds the displays that are attached. All but `enumerate` belongs to the UI thread.
class DriverEnumerator : public quor::GuardedObject {
  public:
    struct Result {
        std::vector<DriverFactoryPtr> devices = {}; ///< each once
        quor::StringList messages = {};             ///< about links that couldn't be searched
    };

    /// Any thread may call it. It speaks to no display, so it disturbs no task.
    virtual Result enumerate() = 0;
    /// From now on `changed` is emitted.
    virtual void startDetection() {}
    /// Asks again for displays that don't announce themselves. `changed` tells what that finds.
    virtual void search() {}
    /// Most displays answer a search within it.
    static constexpr std::chrono::milliseconds timeToAnswer{300};

    /// A display may have come or gone.
    const quor::Signal<> changed;
};

} // namespace Display
