/*
 * Finds the speed behind an average lap speed and passes its units on. The collator and the
 * average speeds are joined through the lap time sensor that they share, so each is found by going
 * from a channel to its sensor and back through the sensor's referrers. findAveragedSpeed goes
 * from an average to the collator's input, updateLapSpeedUnits from the collator to the averages.
 */
#include "setup/channels/lap_speeds.h"

#include <vector>

#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_units.h"
#include "setup/store/ids.h"

using quor::RCPtr;

namespace {

bool shows(const SetupItem& channel, LapValue value) {
    return channel.getTid() == TID_OUTPUT && channel.getValueTP<LapValue>(VID_LT_TYPE) == value;
}

/// Returns the channels with the same sensor.
std::vector<RCPtr<SetupItem>> channelsOfLapTiming(const SetupItem& channel) {
    std::vector<RCPtr<SetupItem>> channels;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // With another sensor, or none, the list stays empty and the loops over it do nothing.
    if (sensor && sensor->getTid() == TID_LAP_TIME_SSR)
        for (const RCPtr<SetupItem>& reference : sensor->getReferrers())
            channels.push_back(reference->getParent());
    return channels;
}

} // namespace

bool isAverageLapSpeed(const SetupItem& channel) {
    return shows(channel, LapValue::LastAverageSpeed) || shows(channel, LapValue::FastestAverageSpeed);
}

RCPtr<SetupItem> findAveragedSpeed(const SetupItem& channel) {
    if (!isAverageLapSpeed(channel)) return nullptr;
    for (const RCPtr<SetupItem>& other : channelsOfLapTiming(channel))
        if (shows(*other, LapValue::Collator)) return other->getReference(RID_INPUT);
    return nullptr;
}

void updateLapSpeedUnits(const RCPtr<SetupItem>& collator) {
    if (!shows(*collator, LapValue::Collator)) return;
    const quor::units::UnitID units = inputKind(collator).unit;
    // Units that already match are left alone, which avoids a needless change of the setup.
    for (const RCPtr<SetupItem>& channel : channelsOfLapTiming(*collator))
        if (isAverageLapSpeed(*channel) && getNamedUnits(*channel) != units)
            channel->changeString(VID_UNITS, units.toText());
}
