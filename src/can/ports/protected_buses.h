#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_update_listener.h"

class CanPortsManager;
class Setup;

/// True if nobody may watch this bus, as the setup hides some of its signals.
bool hasProtectedCan(const Setup& setup, uint32_t port);

/// Keeps exactly those ports blocked whose buses nobody may watch with the current setup.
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
