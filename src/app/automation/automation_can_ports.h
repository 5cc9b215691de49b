#pragma once

#include "app/automation/automation_interfaces.h"
#include "can/ports/can_port_id_model.h"
#include "framework/services/async_service.h"

/// The CAN ports of this machine, as they were when the list was refreshed. Their identifiers stay valid.
class AutomationCanPorts final : public AutomationObject, public quor::GuardedObject {
  public:
    static const AutomationInterface& description();
    const AutomationInterface& interface() const override { return description(); }

    /// Looks for them in the background.
    void refresh(std::function<void()> done, quor::AsyncService::FailureHandler failed);

  private:
    void refreshForClient(const AutomationAnswer& answer);
    uint32_t count() const { return uint32_t(ports.size()); }
    /// Throws InvalidArgument for a position outside of the list.
    const quor::CanPortID& at(uint32_t index) const;
    quor::String nameAt(uint32_t index) const { return at(index).name; }
    quor::String identifierAt(uint32_t index) const { return at(index).identifier(); }

    // Count from the next refresh on.
    int32_t includesPcanIsa() const { return !exclusions.pcanIsa; }
    void includePcanIsa(int32_t isIncluded) { exclusions.pcanIsa = !isIncluded; }
    int32_t includesVirtualKvaser() const { return !exclusions.virtualKvaser; }
    void includeVirtualKvaser(int32_t isIncluded) { exclusions.virtualKvaser = !isIncluded; }

    quor::CanPortExclusions exclusions{.virtualKvaser = true, .pcanIsa = true};
    std::vector<quor::CanPortID> ports;
    quor::AsyncService worker{nullptr, 1}; // the last member: its thread ends first
};

/// Answers a new list once it is filled.
void listAutomationCanPorts(AutomationCall& call, const AutomationAnswer& answer);
