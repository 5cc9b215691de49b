/*
 * Provides the setup that tests of logic and notification channels start from, with short helpers
 * to edit and read it. Its members are built in the order they are declared, on top of `NewSetup`:
 * the channels first, then `logic` around `low`, then `conditions` around `logic`. That order must
 * be kept, since each uses the one before.
 */
#pragma once

#include <string>
#include <vector>

#include "features/leds/led_setup.h"
#include "features/logic/alarm_trigger_model.h"
#include "features/logic/logic_channel_info.h"
#include "features/logic/logic_condition_list.h"
#include "features/logic/notification_messages.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_group.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"

/// A setup with three measured channels, "Oil", "Water" and "Fuel", and a logic channel "Low".
struct LogicSetup : NewSetup {
    using Item = quor::RCPtr<SetupItem>;
    using Names = std::vector<std::string>;

    explicit LogicSetup(uint16_t displayType = DISPLAY_KLX_JW7)
        : NewSetup(displayType, {plugInLedSetup, plugInAlarmTriggers}) {}

    const Item oil = add(ChannelKind::Scalar, "Oil").item();
    const Item water = add(ChannelKind::Scalar, "Water").item();
    const Item fuel = add(ChannelKind::Scalar, "Fuel").item();
    UnifiedChannel& low = add(ChannelKind::Logic, "Low");
    const LogicChannelInfo logic{&low};
    const LogicConditionList conditions{logic};

    static std::string nameOf(const Item& item) { return item ? item->getUtf8String(VID_NAME) : ""; }
    // The history row with the number of the current position is the step done last. After an undo
    // it is the step before.
    std::string lastStep() const { return history.getText({int(history.position()), 0}).toUtf8(); }
    void change(const std::function<void()>& edit) { runAsStep(*setup, "Change", edit); }
    /// Makes the second channel use the sensor of the first.
    static void share(const Channel& owner, const Channel& other) {
        // The arguments swap places here: the channel that borrows comes first, then the sensor it
        // gets.
        setSharedSensor(*other.item(), *owner.sensorItem());
    }
    static Names inputsOf(const LogicConditionList& list) {
        Names names;
        for (uint32_t position = 0; position < list.count(); ++position)
            names.push_back(nameOf(list.input(position)));
        return names;
    }
};
