#pragma once

#include "can/can_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/model/can_port_items.h"

/// A setup with the channels "Oil Temp" and "Fuel", for tests of sent messages.
struct TransmitSetup : CanSetup {
    using Item = quor::RCPtr<SetupItem>;
    using Type = CanTransmitType;
    using Format = CanTransmitFormat;

    explicit TransmitSetup(uint16_t displayType = DISPLAY_JW6) : CanSetup(displayType) {
        add(ChannelKind::Scalar, "Oil Temp");
        add(ChannelKind::Scalar, "Fuel");
    }

    Item channel(const quor::String& name) const { return setup->findChannelItem(name); }
    /// Returns a message by its name. Undo replaces items, so tests have to find their messages again.
    CanTransmitMsg message(const quor::String& name = "CAN Tx1-1") const {
        return CanTransmitMsg(channel(name));
    }
    CanTransmitMsg addMessage(Format format = Format::Dbc, uint32_t portNumber = 0) {
        const CanTransmitMsg added = CanTransmitMsg::createOnPort(*setup, {}, portNumber);
        added.setFormat(format);
        return added;
    }
    void protectModelPort() {
        edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    }
};
