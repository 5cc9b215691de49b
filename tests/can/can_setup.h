#pragma once

#include "can/receive/can_port_setup.h"
#include "can/receive/can_request_item.h"
#include "framework/base/exception.h"
#include "setup/model/setup_group.h"
#include "support/new_setup.h"
#include "support/thrown_message.h"

/// A new setup. By default, its display has two CAN FD ports and the port of its model processor.
struct CanSetup : NewSetup {
    explicit CanSetup(uint16_t displayType = DISPLAY_JW6) : NewSetup(displayType, {plugInCanMessages}) {}

    quor::String lastStep() const { return history.getText(history.currentIndex()); }
    CanPortSetup port(uint32_t number = 0) const { return {*setup, number}; }
    /// Returns a signal by its name. Undo replaces items, so tests have to find their signals again.
    CanSetupSignal signal(const quor::String& name) const {
        return CanSetupSignal(setup->findChannelItem(name));
    }
    std::vector<CanRequestItem> requests() const {
        std::vector<CanRequestItem> found;
        for (const quor::RCPtr<SetupItem>& output : info->getGroup(TID_OUTPUT)->items())
            if (CanRequestItem::isOnPort(*output, 0)) found.emplace_back(output);
        return found;
    }
    CanSetupSignal addSignal(const quor::String& name, uint32_t id = 0x400, uint32_t portNumber = 0) {
        const SetupUndoScope scope(*setup, "Add signal");
        const CanSetupSignal added = CanSetupSignal::createNamed(*setup, portNumber, name);
        added.setCanId(quor::CanId(id));
        return added;
    }
    /// Runs a change as one undo step.
    void edit(const std::function<void()>& change) {
        const SetupUndoScope scope(*setup, "Edit");
        change();
    }
    /// Returns the message of the exception from an edit. The edit must not change anything.
    quor::String refusalOf(const std::function<void()>& refused) {
        quor::String text;
        EXPECT_TRUE(changesNothing(*setup, [&] { text = messageThrownBy(refused); }));
        return text;
    }
};
