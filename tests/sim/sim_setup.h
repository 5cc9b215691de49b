/*
 * Lets tests build a setup in single calls: a signal in a CAN frame, an input with a number, or a
 * gauge that puts a channel on a page. Signals and inputs are added within an undo scope. set()
 * then changes the value of the channel behind a signal.
 */
#pragma once

#include "can/receive/can_setup_signal.h"
#include "exchange/whole_setup.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"

/// A setup whose inputs are simulated.
struct SimSetup : WholeSetup {
    explicit SimSetup(uint16_t displayType = DISPLAY_JW6) : WholeSetup(displayType) {}

    CanSetupSignal addSignal(const char* name, quor::CanId id, quor::CanBitField field, uint32_t port = 0) {
        const SetupUndoScope scope(*setup, "Add signal");
        const CanSetupSignal signal = CanSetupSignal::createNamed(*setup, port, name);
        signal.setCanId(id);
        // Bits 0 to 63 fill the 8 bytes of a classic CAN frame, so a field that begins at bit 64
        // or later needs CAN FD.
        signal.setCanFd(field.offset > 63);
        signal.place().setByteOrder(field.endian);
        signal.place().setBitLength(uint16_t(field.length));
        signal.place().setBitOffset(uint16_t(field.offset));
        return signal;
    }

    /// Adds a signal of 8 bits in a frame of its own.
    CanSetupSignal addSignal(const char* name) { return addSignal(name, quor::CanId(++lastId), {0, 8}); }

    SetupChannel& addInput(uint16_t tid, const char* name, uint16_t number) {
        SetupUndoScope scope(*setup, "Add input");
        const auto item = addItem(tid, name);
        item->insertValueT<uint16_t>(VID_IDNUM, number);
        scope.end();
        return *item->getChannel();
    }

    void showOnPage(const quor::RCPtr<SetupItem>& channel, uint16_t pageId = 1) {
        // The gauge gets the channel's name and not the channel, so the name must be set before.
        addGauge(GAUGE_VALUE, channel->getString(VID_NAME).toUtf8().c_str(), pageId);
    }

    static void set(const CanSetupSignal& signal, double value) {
        setCurrentValue(*signal.channelItem()->getChannel(), value);
    }

    // Incremented before use, so the first signal without an id gets 0x101.
    uint32_t lastId = 0x100;
};
