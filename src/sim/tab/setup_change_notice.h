#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "framework/base/signal.h"
#include "setup/model/setup_node.h"
#include "setup/model/setup_update_listener.h"

class Setup;
namespace qwx {
class Notification;
}

/// Tells the user that the setup has changed since it was sent to the simulator, and offers to restart the
/// simulator.
class SetupChangeNotice final : public quor::GuardedObject,
                                private SetupUpdateListener,
                                private SetupNodeListener {
  public:
    /// Changes are only reported while `isSimulating` returns true.
    explicit SetupChangeNotice(std::function<bool()> isSimulating) : isSimulating(std::move(isSimulating)) {}
    ~SetupChangeNotice() override;

    /// Emitted when the user has chosen to restart or to stop the simulator.
    const quor::Signal<> restartChosen;
    const quor::Signal<> stopChosen;

    /// Reports changes of this setup from now on; null for none.
    void follow(const std::shared_ptr<Setup>& next);
    /// Forgets all changes so far, so that they aren't reported. Call it when the simulator gets the present
    /// setup.
    void forget();

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    void tellOfChange();

    const std::function<bool()> isSimulating;
    std::shared_ptr<Setup> followed;
    bool hasSetupChanged = false; // true if there are changes that `tellOfChange` hasn't handled yet
    uint64_t knownState = 0;      // the setup's change count when its changes were last handled
    std::weak_ptr<qwx::Notification> notice;
};
