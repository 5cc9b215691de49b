#include "logdata/files/log_data_source.h"

#include "logdata/channels/limits_scheduler.h"
#include "logdata/channels/log_channel.h"
#include "logdata/files/log_data_source_host.h"

namespace qtr {

quor::String LogDataSource::path() const {
    return owner ? owner->path() : quor::String();
}

std::shared_ptr<const MathInfo> LogDataSource::mathInfo() const {
    return owner ? owner->currentMathInfo() : nullptr;
}

std::shared_ptr<const quor::units::UnitSystem> LogDataSource::unitSystem() const {
    const std::shared_ptr<const MathInfo> context = mathInfo();
    return context && context->units ? context->units : std::make_shared<const quor::units::UnitSystem>();
}

LogDataSource::Info LogDataSource::getSummary() const {
    const quor::RwMutex::SharedLock guard(lock);
    return info();
}

std::shared_ptr<const LogDataLapInfo> LogDataSource::currentLapInfo() const {
    return owner ? owner->lapInfo() : nullptr;
}

void LogDataSource::tellChannels(LogChannel& changed) {
    for (const quor::RCPtr<LogChannel>& channel : channels()) channel->onChannelChanged(changed);
}

void LogDataSource::notifyChannelChanged(LogChannel& channel) {
    tellChannels(channel);
    if (owner) owner->notifyChannelChanged(channel);
}

void LogDataSource::notifyUnitsChanged(LogChannel& channel) {
    tellChannels(channel);
    if (owner) owner->notifyBaseUnitsChanged();
}

void LogDataSource::startLimits(LogChannel& channel) {
    LimitsScheduler::instance().enqueue(channel);
}

void LogDataSource::stopLimits(LogChannel& channel) {
    LimitsScheduler::instance().withdraw(channel);
}

void LogDataSource::prioritiseLimits(LogChannel& channel) {
    LimitsScheduler::instance().prioritise(channel);
}

void LogDataSource::retireChannels() {
    const std::vector<quor::RCPtr<LogChannel>> all = channels();
    for (const auto& channel : all) channel->markClosing();
    for (const auto& channel : all) LimitsScheduler::instance().withdrawAndWait(*channel);
    for (const auto& channel : all) channel->resetEvaluation();
}

} // namespace qtr
