#include "app/automation/automation_interfaces.h"

#include "app/automation/automation_application.h"
#include "app/automation/automation_devices.h"
#include "app/automation/automation_job.h"

const AutomationInterface& applicationInterface() {
    static const AutomationInterface interface = [] {
        AutomationInterface joined{"QuorVarneth.IVarnApplication", {}};
        for (const auto& table : {applicationMembers(), deviceMembers()})
            joined.members.insert(joined.members.end(), table.begin(), table.end());
        return joined;
    }();
    return interface;
}

std::vector<const AutomationInterface*> automationInterfaces() {
    return {&applicationInterface(), &AutomationDeviceList::description(), &AutomationDevice::description(),
            &AutomationJob::description()};
}

AutomationMember releaseMember() {
    const auto release = +[](AutomationCall& call) { call.releaseTarget(); };
    return AutomationMember::method("Release", {}, release, "Ends this object before its client leaves.")
        .keepingLastMessage();
}
