#pragma once

#include <gmock/gmock.h>

#include "can/receive/can_request_item.h"
#include "can/receive/can_setup_signal.h"
#include "checks/all_setup_checks.h"
#include "features/leds/led_program_builder.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_setup.h"
#include "features/logic/alarm_trigger_model.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_value_names.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"

using Texts = std::vector<std::string>;

/// Returns texts such as "E: text" for an error that the user has to correct, and "W+ text" for a warning
/// about a completed repair.
inline Texts messagesOf(const Setup& setup) {
    Texts texts;
    for (const auto& item : setup.getSetupCheck().rows())
        texts.push_back(std::string{" EWID"[int(item->severity)], item -> fixed ? '+' : ':', ' '} +
                        item->message.toUtf8());
    return texts;
}

/// A new setup with everything that checks look at, and short functions to damage it. Call these within
/// `edit`.
struct CheckedSetup : NewSetup {
    using Item = quor::RCPtr<SetupItem>;

    explicit CheckedSetup(uint16_t displayType = DISPLAY_JW24)
        : NewSetup(displayType, {plugInFonts, plugInGraphics, plugInScreens, plugInCanMessages,
                                 plugInLedSetup, plugInLedProgram, plugInAlarmTriggers, plugInSetupChecks}) {}

    void edit(const std::function<void()>& change) {
        const SetupUndoScope scope(*setup, "Edit");
        change();
    }
    /// Makes a change without checks, as another program might have done it in a file. Returns the setup
    /// after it was opened again.
    std::shared_ptr<::Setup> openedAfter(const std::function<void()>& change) {
        setup->getSetupCheck().setLive(false);
        edit(change);
        return setup->clone();
    }
    /// Returns the messages that a new setup doesn't have.
    Texts newMessages(const ::Setup& checked) const {
        Texts texts = messagesOf(checked);
        std::erase_if(texts, [&](const std::string& text) { return std::ranges::count(usual, text); });
        return texts;
    }

    Item item(const char* name) const { return setup->findChannelItem(name); }
    Item channel(uint16_t sensorTid, const char* name, const Item& input = {}) {
        const Item made = addChannelWithTID(*setup, sensorTid, name);
        made->setReference(RID_INPUT, input);
        return made;
    }
    /// Adds a scalar channel. Without `input`, it gets one that causes no messages.
    Item scalar(const char* name, const Item& input = {}) {
        return channel(TID_SCALAR, name, input ? input : setup->getEventManagerItem());
    }
    static Item sensorOf(const Item& channel) { return channel->getReference(RID_SENSOR); }
    /// Adds a received signal with 8 unsigned bits.
    CanSetupSignal received(const char* name, uint32_t port = 0) {
        const CanSetupSignal signal = CanSetupSignal::createNamed(*setup, port, name);
        signal.setCanId(quor::CanId::standard(0x4A0));
        signal.place().setBitLength(8);
        return signal;
    }
    Item logic(const char* name, const Item& input, Comparator comparator, double limit) {
        const Item made = addChannel(*setup, ChannelKind::Logic, name);
        made->setReference(RID_INPUT, input);
        conditionOf(made)->insertValueT<Comparator>(VID_COMPARATOR, comparator);
        conditionOf(made)->insertValueT<double>(VID_DOUBLE, limit);
        return made;
    }
    static Item conditionOf(const Item& logic) { return sensorOf(logic)->itemAt(TID_GROUP, 0); }
    /// Adds a rule that lights one LED. It applies to all screens, unless another group is given.
    Item ledRule(const char* name, unsigned led = 1, const Item& group = {}) {
        const Item made = addLedRule(group ? *group : *info->itemAt(TID_LED_GROUP, 0), name);
        edit([&] {
            made->changeValueT<uint64_t>(VID_BITMASK_64, ledBit(led));
            const Item state = made->itemAt(TID_CONDITION, 0)->appendItem(TID_STATE);
            state->insertValueT<uint16_t>(VID_IDNUM, uint16_t(led));
            state->insertValueT<uint16_t>(VID_FILL_COLOUR, 1);
        });
        return made;
    }
    Item gauge(uint16_t type, const char* name, const Item& input = {}, uint16_t page = 1) {
        const Item made = getPageItem(*setup, page)->appendItem(TID_GAUGE);
        made->insertValueT<uint16_t>(VID_GAUGE, type);
        made->setUtf8(VID_NAME, name);
        made->setReference(RID_CHANNEL, input);
        return made;
    }

    const Texts usual = messagesOf(*setup);
};
