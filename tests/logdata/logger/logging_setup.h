/*
 * Prepares a setup for logger tests: the constructor creates three inputs numbered from 200, each
 * read by a scalar channel with the same base name. Tests then look items up by these names, read
 * log rates through `logged`, or add channels with several inputs through `addDerived`. An input
 * is found by its channel's name plus " Input", so "Oil" leads to "Oil Input".
 */
#pragma once

#include "logdata/logger/logger_channel.h"
#include "support/new_setup.h"

/// A new setup, by default of a display with a logger. It has three inputs, each with a scaled channel.
struct LoggingSetup : NewSetup {
    using Item = quor::RCPtr<SetupItem>;

    explicit LoggingSetup(uint16_t displayType = DISPLAY_JW35) : NewSetup(displayType) {
        uint16_t number = 200;
        for (const char* name : {"Oil", "Water", "Fuel"}) {
            const SetupUndoScope scope(*setup, "Add input");
            const Item input = addItem(TID_A2D, (std::string(name) + " Input").c_str());
            input->insertValueT<uint16_t>(VID_IDNUM, number++);
            add(ChannelKind::Scalar, name).item()->setReference(RID_INPUT, input);
        }
    }

    Item item(const quor::String& name) const { return setup->findChannelItem(name); }
    Item input(const std::string& name) const {
        return info->findLocalUtf8(TID_A2D, VID_NAME, name + " Input");
    }
    LoggerChannel logged(const quor::String& name) const { return LoggerChannel(channels.findByName(name)); }
    /// Returns the rates of the three channels.
    std::vector<int> rates() const {
        return {logged("Oil").rate(), logged("Water").rate(), logged("Fuel").rate()};
    }

    void addDerived(const char* name, uint16_t sensorTid, std::initializer_list<const char*> inputs) {
        const SetupUndoScope scope(*setup, "Add channel");
        const Item channel = add(ChannelKind::Numeric, name).item();
        channel->setReference(RID_SENSOR, addItem(sensorTid, (std::string(name) + " Sensor").c_str()));
        // Successive inputs take successive reference ids from RID_INPUT on, so the order of
        // `inputs` decides the id of each.
        uint16_t number = RID_INPUT;
        for (const char* read : inputs) channel->setReference(number++, item(read));
    }
};
