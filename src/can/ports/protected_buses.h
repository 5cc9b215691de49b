#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_update_listener.h"

class CanPortsManager;
class Setup;

/// True if the setup has protected CAN on this bus. Nobody may watch such a bus.
bool hasProtectedCan(const Setup& setup, uint32_t port);

/// Keeps those ports blocked on whose buses the current setup has protected CAN. Updates them whenever the
/// setup changes or another one becomes the current one.
class ProtectedBusWatcher final : public quor::GuardedObject, private SetupUpdateListener {
  public:
    explicit ProtectedBusWatcher(CanPortsManager& ports);
    ~ProtectedBusWatcher() override;

  private:
    void follow(const std::shared_ptr<Setup>& next);
    void onEndUpdate(bool hadEvents) override;

    CanPortsManager& ports;
    std::weak_ptr<Setup> followed;
};
