#include "setup/channels/channel_advice.h"

#include <algorithm>

#include "setup/channels/channel_links.h"

bool isAlwaysOn(const Channel& channel) {
    constexpr const char* neverZero[] = {"temperature", "pressure", "voltage", "angular_speed", "afr"};
    return std::ranges::count(neverZero, channel.displayUnits().quantity) != 0;
}

const char* usualFormat(const quor::RCPtr<SetupItem>& channel) {
    if (!isShownAsTime(*channel)) return "#";
    const quor::RCPtr<SetupItem> sensor = getRootSourceItem(channel)->getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_TIME_OF_DAY ? "HMs" : "mss.ff";
}
