/*
 * Works out from the setup which values a channel can have and which format suits it.
 * rangeThatNeverMeets() relies on hasValueRange(), which walks back through the inputs, before it
 * tries a comparison on the bounds.
 */
#include "setup/channels/channel_advice.h"

#include <algorithm>
#include <unordered_set>

#include "framework/base/numbers.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/item_references.h"
#include "setup/sensors/sensor_types.h"

/// True if the range of the sensor's values can be computed from that of its only input.
static bool followsInputRange(uint16_t sensorTid) {
    return sensorTid == TID_SCALAR || sensorTid == TID_FUNCTION || sensorTid == TID_BITMASK ||
           (isFilterSensorType(sensorTid) && !isInstanceBoundSensorType(sensorTid));
}

bool hasValueRange(const SetupChannel& channel) {
    std::unordered_set<quor::RCPtr<SetupItem>> known;
    quor::RCPtr<SetupItem> item = channel.item();
    while (item && item->getTid() == TID_OUTPUT) {
        const uint16_t sensorTid = getReferenceTid(*item, RID_SENSOR);
        if (sensorTid == TID_ALARM) return true;
        // insert() fails for an item that was already visited, so channels that form a loop end
        // the walk with false.
        if (!followsInputRange(sensorTid) || !known.insert(item).second) return false;
        item = item->getReference(RID_INPUT);
    }
    return item && item->getChannel() && isSimulatable(*item->getChannel());
}

quor::String rangeThatNeverMeets(SetupChannel& channel, double limit,
                                 const std::function<bool(double value)>& isMet) {
    if (!hasValueRange(channel)) return {};
    const ValueRange range = getValueRange(channel);
    if (!range.low.isNumber() || !range.high.isNumber()) return {};
    const double low = range.low.toDouble(), high = range.high.toDouble();
    // The two bounds and the value nearest to the limit stand for the whole range. With 0 to 255
    // and "greater than 300", the values 0, 255 and 255 are tried. None meets it, so the range is
    // returned.
    if (low > high || isMet(low) || isMet(high) || isMet(std::clamp(limit, low, high))) return {};
    return quor::formatDouble(low) + " ... " + quor::formatDouble(high);
}

const char* usualFormat(const quor::RCPtr<SetupItem>& channel) {
    if (!isShownAsTime(*channel)) return "#";
    const quor::RCPtr<SetupItem> sensor = getRootSourceItem(channel)->getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_TIME_OF_DAY ? "HMs" : "mss.ff";
}
