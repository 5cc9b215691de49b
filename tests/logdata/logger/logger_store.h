/*
 * Builds a small setup in memory, item by item, for tests that export it for a logger. The members
 * create the fixed frame of display, screen, logger and scalar, and the constructor then adds the
 * buses and the values that identify display and screen. Tests extend it with addInput() for plain
 * inputs or addSignal() for a CAN signal together with the channel that reads it.
 */
#pragma once

#include "framework/base/can_bit_field.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

/// A small setup that can be exported for a logger: three buses, and a display with its screen 0.
struct LoggerStore {
    using Item = SetupItemAdaptor;

    LoggerStore() {
        root.setItemCount(EQUIP_EXTERNAL, 3);
        display.insertValueT<uint16_t>(VID_DISPLAY_TYPE, DISPLAY_KLX_JW7);
        screen.insertValueT<uint16_t>(VID_IDNUM, 0);
    }

    static Item add(Item parent, uint16_t tid, const std::string& name) {
        Item item = parent.appendItem(tid);
        item.setUtf8(VID_NAME, name);
        return item;
    }
    Item bus(uint32_t index) const { return root.getItem(EQUIP_EXTERNAL, index); }

    Item addInput(uint16_t tid, int number, int rate, const std::string& name = "Input") {
        // Sources belong to a bus and go to the first one; other types go directly below the
        // display.
        Item input = add(tid == TID_SOURCE ? bus(0) : display, tid, name);
        input.insertValueT<uint16_t>(VID_IDNUM, uint16_t(number));
        input.insertValueT<uint8_t>(VID_ABS_RATE, uint8_t(rate));
        return input;
    }

    /// Adds a signal, and a scaled channel of this name that reads it. A negative rate stands for none.
    Item addSignal(const std::string& name, uint32_t busIndex, uint32_t id, quor::CanBitField bits,
                   int rate) {
        // The suffix keeps the names of signal and channel apart: "Oil" reads "Oil Source".
        Item source = add(bus(busIndex), TID_SOURCE, name + " Source");
        writeCanId(source, canOutputId, quor::CanId::extended(id));
        source.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, uint8_t(bits.offset));
        source.insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, uint8_t(bits.length));
        source.insertValueT<uint8_t>(VID_CAN_DBC_DATA_TYPE, 1);
        source.insertValueT<uint8_t>(VID_BOOL, bits.endian == quor::CanEndian::Little);
        if (rate >= 0) source.insertValueT<uint8_t>(VID_ABS_RATE, uint8_t(rate));
        // The channel refers to the source, but the caller gets the source back, since that is
        // where bits and rate are stored.
        addOutput(display, name, scalar).createReference(RID_INPUT, VID_NAME, source);
        return source;
    }

    static Item addOutput(const Item& parent, const std::string& name, const Item& sensor) {
        Item output = add(parent, TID_OUTPUT, name);
        output.insertValueT<uint16_t>(VID_OUTPUT_TYPE, 1);
        // An empty sensor item gives an output without a sensor reference.
        if (sensor) output.createReference(RID_SENSOR, VID_NAME, sensor);
        return output;
    }

    // The order of these members matters: each item is made from one declared above it, and the
    // session is destroyed last.
    Velmora5::Session session;
    Item root = session.root();
    Item display = root.appendItem(EQUIP_JW24);
    Item screen = display.appendItem(TID_SCREEN_PAGES);
    Item logger = add(screen, TID_GAUGE, "LOGGER");
    Item scalar = add(display, TID_SCALAR, "Identity");
};
