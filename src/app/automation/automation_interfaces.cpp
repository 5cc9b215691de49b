/*
 * Builds the member tables from which the server publishes objects. The application's table is
 * joined from those that several areas of the program supply, while the other objects bring their
 * own description. Registration walks the list of interfaces to describe them for developers'
 * tools.
 */
#include "app/automation/automation_interfaces.h"

#include "app/automation/automation_application.h"
#include "app/automation/automation_can_ports.h"
#include "app/automation/automation_devices.h"
#include "app/automation/automation_input.h"
#include "app/automation/automation_job.h"
#include "app/automation/automation_simulator.h"
#include "app/automation/automation_windows.h"
#include "app/automation/help_description.h"
#include "app/automation/screenshot.h"
#include "app/automation/view_properties.h"

const AutomationInterface& applicationInterface() {
    // Published handlers keep references to members of this table, so it is built once and must
    // not change afterwards.
    static const AutomationInterface interface = [] {
        AutomationInterface joined{"QuorVarneth.IVarnApplication", {}};
        for (const auto& table : {applicationMembers(), deviceMembers(), inputMembers(), helpMembers(),
                                  windowMembers(), screenshotMembers(), viewMembers(), simulatorMembers()})
            joined.members.insert(joined.members.end(), table.begin(), table.end());
        return joined;
    }();
    return interface;
}

std::vector<const AutomationInterface*> automationInterfaces() {
    return {&applicationInterface(), &AutomationDeviceList::description(), &AutomationDevice::description(),
            &AutomationJob::description(), &AutomationCanPorts::description()};
}

AutomationMember releaseMember() {
    // The plus sign turns the lambda into a function pointer, from which `method` can deduce the
    // parameters.
    const auto release = +[](AutomationCall& call) { call.releaseTarget(); };
    return AutomationMember::method("Release", {}, release, "Ends this object before its client leaves.")
        .keepingLastMessage();
}
