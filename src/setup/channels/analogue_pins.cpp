#include "setup/channels/analogue_pins.h"

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_names.h"
#include "setup/sensors/sensor_items.h"

using quor::RCPtr;

bool isAnaloguePin(const RCPtr<SetupItem>& channel) {
    RCPtr<SetupItem> item = primaryChannelItem(channel);
    // Some displays tell volts. Their other voltages and temperatures are their own.
    const bool isInVolts =
        item && item->isPredefined() && channelBaseName(*item).StartsWith(quor::String("Analogue"));
    // Between them may be one more that changes nothing.
    for (int count = 0; count < 2 && item && item->getTid() == TID_OUTPUT; ++count) {
        const bool isAsItIs = isInVolts || isIdentityScalar(item->getReference(RID_SENSOR).get());
        if (!item->isPredefined() || !isAsItIs) return false;
        item = item->getReference(RID_INPUT);
    }
    return item && item->getTid() == TID_A2D;
}
