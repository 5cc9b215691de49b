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

/// Tells the user that the setup has changed since it was sent to the simulator, and offers to start that
/// again.
class SetupChangeNotice final : public quor::GuardedObject,
                                private SetupUpdateListener,
                                private SetupNodeListener {
  public:
    /// Changes count while it answers true.
    explicit SetupChangeNotice(std::function<bool()> isSimulating) : isSimulating(std::move(isSimulating)) {}
    ~SetupChangeNotice() override;

    /// What the user has chosen.
    const quor::Signal<> restartChosen;
    const quor::Signal<> stopChosen;

    /// Of the setup that is followed from now on; it may be null.
    void follow(const std::shared_ptr<Setup>& next);
    /// The simulator gets all that has changed so far.
    void forget();

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    void tellOfChange();

    const std::function<bool()> isSimulating;
    std::shared_ptr<Setup> followed;
    bool hasSetupChanged = false; // since the program was idle
    uint64_t knownState = 0;      // the setup's change count then
    std::weak_ptr<qwx::Notification> notice;
};
