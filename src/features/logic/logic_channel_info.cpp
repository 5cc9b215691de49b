/*
 * Gives access to the timing and latch settings of one logic channel, in seconds where the setup
 * stores whole milliseconds. The delays are in the first condition of the channel's sensor, so
 * they are changed through editOwnSensor, whereas the latch values and the reset reference are in
 * the channel's own item. The setters first compare with what is stored and return if nothing
 * would change, so that no empty undo step appears.
 */
#include "features/logic/logic_channel_info.h"

#include "features/channels/milliseconds.h"
#include "features/logic/sensor_entries.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel.h"
#include "setup/channels/channel_links.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

template <class Stored>
double readSeconds(const RCPtr<SetupItem>& item, uint16_t vid) {
    // A stored 1500 gives 1.5. A missing item or value gives 0.
    return item ? item->getValueOr<Stored>(vid, 0) / 1000.0 : 0;
}

} // namespace

LogicChannelInfo::LogicChannelInfo(Channel* channel) {
    if (!channel) return;
    if (!(channel->flags() & ChannelFlag::Alarm))
        throw quor::InternalException("LogicChannelInfo: Expected a logic channel");
    item = channel->item();
}

RCPtr<SetupItem> LogicChannelInfo::timingItem() const {
    return item ? getSensorEntry(*item, 0) : nullptr;
}

String LogicChannelInfo::channelName() const {
    return item ? item->getString(VID_NAME) : String();
}

// ---- Delays

template <class Stored>
void LogicChannelInfo::setTiming(uint16_t vid, double seconds, const char* stepName) const {
    // The comparison is made in the stored type, so a change too small to alter the milliseconds
    // makes no undo step. For example, 0.5 becomes 500.
    const auto time = toMilliseconds<Stored>(seconds);
    const RCPtr<SetupItem> timing = timingItem();
    if (!timing || timing->getValueOr<Stored>(vid, 0) == time) return;
    // The group item is fetched from the sensor passed in and not taken from `timing`, which may
    // belong to a sensor shared with other channels.
    editOwnSensor(*item, translate(stepName).arg(channelName()),
                  [&](SetupItem& sensor) { sensor.itemAt(TID_GROUP, 0)->insertValueT<Stored>(vid, time); });
}

double LogicChannelInfo::preDelaySeconds() const {
    return readSeconds<uint16_t>(timingItem(), VID_TIME_DELAY_MS);
}

void LogicChannelInfo::setPreDelayTime(double seconds) const {
    // This value has 16 bits, so it ends at 65,535 ms or 65.535 s, while the retrigger time has
    // 32. The type must be the same as in the getter.
    setTiming<uint16_t>(VID_TIME_DELAY_MS, seconds, "Set logic channel pre-delay time (%0)");
}

double LogicChannelInfo::retriggerSeconds() const {
    return readSeconds<uint32_t>(timingItem(), VID_LONG);
}

void LogicChannelInfo::setRetriggerTime(double seconds) const {
    setTiming<uint32_t>(VID_LONG, seconds, "Set logic channel retrigger time (%0)");
}

// ---- The latch

bool LogicChannelInfo::latch() const {
    return item && item->getValueOr<uint8_t>(VID_LATCH, 0) != 0;
}

void LogicChannelInfo::setLatch(bool latches) const {
    // channelItem() is also null if the item exists but is no longer valid, so nothing is written
    // to a removed channel.
    if (!channelItem() || latches == latch()) return;
    const SetupUndoScope scope(
        *item,
        translate("Set logic channel '%0' latch = %1").arg(channelName()).arg(latches ? "true" : "false"));
    item->insertValueT<uint8_t>(VID_LATCH, latches);
}

double LogicChannelInfo::latchTimeoutSeconds() const {
    // The timeout is read from the channel's item, not from the condition that holds the delays.
    return readSeconds<uint32_t>(item, VID_TIMEOUT_MS_32);
}

void LogicChannelInfo::setLatchTimeout(double seconds) const {
    const uint32_t time = toMilliseconds<uint32_t>(seconds);
    if (!channelItem() || item->getValueOr<uint32_t>(VID_TIMEOUT_MS_32, 0) == time) return;
    const SetupUndoScope scope(*item, translate("Set logic channel latch timeout (%0)").arg(channelName()));
    item->insertValueT<uint32_t>(VID_TIMEOUT_MS_32, time);
}

RCPtr<SetupItem> LogicChannelInfo::latchResetChannel() const {
    return channelItem() ? item->getReference(RID_RESET_SOURCE) : nullptr;
}

void LogicChannelInfo::setLatchResetChannel(const RCPtr<SetupItem>& reset) const {
    if (!channelItem()) return;
    // A null or invalid channel means that the reference is to be cleared.
    if (reset && reset->isValid()) {
        runAsStep(item->getSetup(),
                  translate("Set logic channel '%0' latch reset channel '%1'")
                      .arg(channelName())
                      .arg(reset->getString(VID_NAME)),
                  [&] { setSourceItem(item, RID_RESET_SOURCE, reset); });
    } else if (item->hasReference(RID_RESET_SOURCE)) {
        const SetupUndoScope scope(
            *item, translate("Clear logic channel '%0' latch reset channel").arg(channelName()));
        item->removeReference(RID_RESET_SOURCE);
    }
}
