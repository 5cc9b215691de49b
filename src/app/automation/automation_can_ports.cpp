/*
 * Lists the computer's CAN ports for clients, which read them by position. A search runs on a
 * background worker, and the client's call stays unanswered until it ends. Success replaces the
 * stored list before the answer goes out; a failure is answered with an error and leaves the
 * earlier list in place.
 */
#include "app/automation/automation_can_ports.h"

#include "framework/base/translate.h"

namespace {

/// Returns a function that tells the client why the ports can't be listed.
quor::AsyncService::FailureHandler failureOf(const AutomationAnswer& answer) {
    // Holds a copy of the answer, since it is called after the client's function has returned.
    return [answer](const quor::Exception& error) {
        answer.fail(AutomationError(AutomationError::Kind::Unexpected, error.message()));
    };
}

} // namespace

void AutomationCanPorts::refresh(std::function<void()> done, quor::AsyncService::FailureHandler failed) {
    // The search gets its own copy of the exclusions, so changing an option while it runs doesn't
    // affect it.
    worker.post(
        this, [exclusions = exclusions] { return quor::listCanPorts(exclusions); },
        [this, done = std::move(done)](std::vector<quor::CanPortID> found) {
            ports = std::move(found);
            done();
        },
        std::move(failed));
}

void AutomationCanPorts::refreshForClient(const AutomationAnswer& answer) {
    refresh([answer] { answer.succeed(); }, failureOf(answer));
}

const quor::CanPortID& AutomationCanPorts::at(uint32_t index) const {
    // With three ports, 0 to 2 are valid and 3 throws. Before the first successful search the list
    // is empty, so any index throws.
    if (index < ports.size()) return ports[index];
    throw AutomationError(AutomationError::Kind::InvalidArgument,
                          quor::translate("The list has no port %0.").arg(index));
}

const AutomationInterface& AutomationCanPorts::description() {
    using Member = AutomationMember;
    using Ports = AutomationCanPorts;
    // Built on the first call and shared by all lists.
    static const AutomationInterface interface{
        "QuorVarneth.IVarnCANPorts",
        {
            Member::method("Refresh", {}, &Ports::refreshForClient,
                           "Refresh the CAN ports list.  Blocks execution until complete."),
            Member::property("Count", &Ports::count, "Get number of detected ports.").keepingLastMessage(),
            Member::method("NameAt", {"index"}, &Ports::nameAt,
                           "Get friendly name of the port at the specified index in the list."),
            Member::method("IdentifierAt", {"index"}, &Ports::identifierAt,
                           "Get internal 'memento' of the port at the specified index in the list."),
            Member::property("IncludePCAN_ISA", &Ports::includesPcanIsa, &Ports::includePcanIsa,
                             "Include ISA PCAN ports in the list.")
                .keepingLastMessage(),
            Member::property("IncludeKvaserVirtual", &Ports::includesVirtualKvaser,
                             &Ports::includeVirtualKvaser, "Include Kvaser Virtual CAN ports in the list.")
                .keepingLastMessage(),
            releaseMember(),
        },
    };
    return interface;
}

void listAutomationCanPorts(AutomationCall& call, const AutomationAnswer& answer) {
    const auto list = std::make_shared<AutomationCanPorts>();
    // The path is obtained before the search starts, but the client receives it only after the
    // list is filled. If the search fails, it gets the error instead.
    list->refresh([answer, path = call.give(list)] { answer.succeed({path}); }, failureOf(answer));
}
