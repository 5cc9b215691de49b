#pragma once

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"

/// Notifies a window that a setup has changed. All changes made together cause one notification, which comes
/// later from the main loop. The setup may be destroyed before this object.
class SetupWatcher final : public quor::GuardedObject, private SetupNodeListener {
  public:
    SetupWatcher() = default;
    SetupWatcher(const SetupWatcher&) = delete;
    SetupWatcher& operator=(const SetupWatcher&) = delete;
    ~SetupWatcher() override { watch(nullptr); }

    const quor::Signal<> changed;

    /// Sets the setup to watch, or none if it is null.
    void watch(const Setup* setup);

  private:
    void onNodeEvent(const SetupNodeEvent&) override;

    quor::RCPtr<SetupNode> root;
    bool isPosted = false;
};
