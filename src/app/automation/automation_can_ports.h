#pragma once

#include "app/automation/automation_interfaces.h"
#include "can/ports/can_port_id_model.h"
#include "framework/services/async_service.h"

/// The CAN ports of this computer when the list was last refreshed. Clients may store the ports' identifiers.
class AutomationCanPorts final : public AutomationObject, public quor::GuardedObject {
  public:
    static const AutomationInterface& description();
    const AutomationInterface& interface() const override { return description(); }

    /// Searches for the ports in the background, and then calls `done` or `failed`.
    void refresh(std::function<void()> done, quor::AsyncService::FailureHandler failed);

  private:
    void refreshForClient(const AutomationAnswer& answer);
    uint32_t count() const { return uint32_t(ports.size()); }
    /// Throws InvalidArgument for a position outside of the list.
    const quor::CanPortID& at(uint32_t index) const;
    quor::String nameAt(uint32_t index) const { return at(index).name; }
    quor::String identifierAt(uint32_t index) const { return at(index).identifier(); }

    // These options take effect with the next refresh.
    int32_t includesPcanIsa() const { return !exclusions.pcanIsa; }
    void includePcanIsa(int32_t isIncluded) { exclusions.pcanIsa = !isIncluded; }
    int32_t includesVirtualKvaser() const { return !exclusions.virtualKvaser; }
    void includeVirtualKvaser(int32_t isIncluded) { exclusions.virtualKvaser = !isIncluded; }

    quor::CanPortExclusions exclusions{.virtualKvaser = true, .pcanIsa = true};
    std::vector<quor::CanPortID> ports;
    quor::AsyncService worker{nullptr, 1}; // the last member, so that its thread ends first
};

/// Makes a list of the CAN ports, and answers the client once the ports have been found.
void listAutomationCanPorts(AutomationCall& call, const AutomationAnswer& answer);
