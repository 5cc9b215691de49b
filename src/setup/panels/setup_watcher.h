#pragma once

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"

/// Tells a window that something in a setup has changed: once for all changes that come together, from the
/// main loop, when they are over. The setup may go first.
class SetupWatcher final : public quor::GuardedObject, private SetupNodeListener {
  public:
    SetupWatcher() = default;
    SetupWatcher(const SetupWatcher&) = delete;
    SetupWatcher& operator=(const SetupWatcher&) = delete;
    ~SetupWatcher() override { watch(nullptr); }

    const quor::Signal<> changed;

    /// Null watches none.
    void watch(const Setup* setup);

  private:
    void onNodeEvent(const SetupNodeEvent&) override;

    quor::RCPtr<SetupNode> root;
    bool isPosted = false;
};
