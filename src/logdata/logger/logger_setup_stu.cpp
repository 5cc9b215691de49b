/*
 * Keeps the channels of a logger setup as sources and outputs of an stf::File. `create` starts a
 * fresh file, fills it from the defaults of the logger type and ends with `finish`, which rebuilds
 * the public lists from the file. `addChannel` changes the file alone, so the lists stay as they
 * were until `finish` runs.
 */
#include "logdata/logger/logger_setup_stu.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "logdata/logger/logger_defaults.h"

namespace qtr {

LoggerSetupStu::LoggerSetupStu() : setupFile(std::make_unique<stf::File>()) {
    setupFile->makeLogItem();
}

void LoggerSetupStu::create(uint16_t loggerType, const quorcom::ICalibration* calibration,
                            const quorcom::Qin* definition) {
    // Fetched before the old file is replaced, so an exception from here leaves the setup as it
    // was.
    const LoggerDefaults defaults = LoggerDefaults::of(loggerType, calibration, definition);
    setupFile = std::make_unique<stf::File>();
    setupFile->setLoggerType(defaults.loggerType);
    setupFile->makeLogItem();
    setupFile->options = defaults.options;
    for (const auto& group : defaults.ecuGroups) addChannel(group);
    for (const auto& channel : defaults.channels) addChannel(channel);
    finish();
}

void LoggerSetupStu::addChannel(const std::shared_ptr<LogChannelInfo>& channel) {
    const std::shared_ptr<LogChannelInfo> group = channel->input.loggingGroup.lock();
    if (!group) return setupFile->addSource(channel);
    setupFile->addOutput(channel);
    // The group must already be in the file, which is why `create` adds the ECU groups first.
    setupFile->outputs.back()->setUpstream(setupFile->channelOfInfo(*group));
    if (channel->sensor()) setupFile->addSensor(channel->sensor());
}

std::shared_ptr<LogChannelInfo> LoggerSetupStu::findChannel(const quor::String& name) const {
    const auto isNamed = [&](const auto& channel) { return channel->info->name == name; };
    // Outputs are searched first, so an output wins over a source of the same name.
    const auto output = std::ranges::find_if(setupFile->outputs, isNamed);
    if (output != setupFile->outputs.end()) return (*output)->info;
    const auto source = std::ranges::find_if(setupFile->sources, isNamed);
    return source == setupFile->sources.end() ? nullptr : (*source)->info;
}

void LoggerSetupStu::finish() {
    channels.clear();
    sensors.clear();
    xcpGroups.clear();
    for (const auto& source : setupFile->sources) {
        channels.append(source->info);
        try {
            // If this fails, the error text goes to the channel, and the loop goes on with the
            // next source.
            xcpGroups.addChannel(source->info);
        } catch (const quor::Exception& error) {
            source->info->message = error.message();
        }
    }
    for (const auto& output : setupFile->outputs) channels.append(output->info);
    for (const auto& sensor : setupFile->sensors) sensors.append(sensor);
    changed.emit();
}

} // namespace qtr
