/*
 * Chooses the placeholder text for a gauge whose channel gives texts instead of numbers. The
 * gauge's channel leads to a sensor, and the sensor's type decides the text. For sensors with a
 * list of states, the longest state text is taken, with sample values filled in. Other types give
 * a fixed word, and a broken link gives a message in place of a text.
 */
#include "gauges/types/default_text.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/channels/gauge_format.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Returns the length as displays count it.
size_t utf16Length(const String& text) {
    // A character above 0xFFFF takes two UTF-16 units, so it counts twice: "A" followed by one
    // such character gives 3.
    return text.length() +
           std::ranges::count_if(text.view(), [](wchar_t character) { return character > 0xFFFF; });
}

/// Returns the text of a state. A sample value stands for an "@" that the display replaces by a value.
String stateText(const SetupItem& channel, const SetupItem& state) {
    String text = state.getString(VID_VARSTR);
    // The channel has its own group for a state, found by the state's position among its siblings.
    // Only a group with an input lets the "@" be replaced; otherwise the "@" stays in the text.
    const RCPtr<SetupItem> links =
        channel.findLocal<uint16_t>(TID_GROUP, VID_IDNUM, uint16_t(state.indexInGroup()));
    if (links && links->hasReference(RID_INPUT))
        text.Replace(L"@", GaugeFormat(state.getString(VID_FORMAT), &state.getSetup()).sampleText(), false);
    return text;
}

String longestStateText(const SetupItem& channel, const SetupItem& sensor) {
    String longest;
    for (uint32_t state = 0; state < sensor.itemCount(TID_GROUP); ++state) {
        const String text = stateText(channel, *sensor.itemAt(TID_GROUP, state));
        // The comparison is strict, so the first of several equally long texts wins.
        if (utf16Length(text) > utf16Length(longest)) longest = text;
    }
    // This is empty if the sensor has no states or if all their texts are empty.
    return longest.empty() ? translate("Error in Input") : longest;
}

String statusText(const SetupItem& sensor) {
    if (!sensor.hasValue(VID_STATUS_FLAGS)) return translate("Error in Input");
    const uint16_t status = sensor.getValueOr<uint16_t>(VID_STATUS_FLAGS, 0);
    switch (status) {
        case 0:
        case 1:
            // The flags count from 0 but the text counts from 1, so 0 gives "CAN 1 OK" and 1 gives
            // "CAN 2 OK".
            return translate("CAN %0 OK").arg(status + 1);
        case 2:
            return translate("Serial");
        case 3:
            return translate("Log Status");
        case 4:
            return translate("Ethernet Status");
        default:
            return translate("Unknown Flag");
    }
}

} // namespace

String getDefaultStringText(const SetupItem& gauge) {
    const RCPtr<SetupItem> channel = gauge.getReference(RID_CHANNEL);
    if (!channel) return translate("No input");
    const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
    if (!sensor) return translate("No sensor");
    switch (sensor->getTid()) {
        case TID_OUTPUT_ERROR_STR:
            return translate("ErrorStr");
        case TID_BIT_STRING:
        case TID_ERROR_STRING:
            return longestStateText(*channel, *sensor);
        case TID_FLAGS:
            return statusText(*sensor);
        case TID_COMSTR:
            return translate("ECUString");
        case TID_HISTORY_STRING:
            return translate("History string");
        case TID_TXT_MSG_SSR:
            return translate("Last Text Message");
        default:
            return translate("Error in Input");
    }
}
