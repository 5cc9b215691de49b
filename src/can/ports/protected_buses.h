#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/guarded_object.h"
#include "setup/model/setup_update_listener.h"

class CanPortsManager;
class Setup;

/// Whether watching a bus would give away what the setup keeps secret.
bool hasProtectedCan(const Setup& setup, uint32_t port);

/// For as long as it lives, the ports are blocked as the current setup asks, whatever is opened, edited or
/// undone.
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
