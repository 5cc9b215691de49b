/*
 * Copies a channel's sensor to the clipboard as XML and reads such a text back into a separate
 * store, so the setup isn't changed by reading. The XML holds the sensor and a TID_COPY_DATA item
 * with a copy of the channel, and both functions depend on this layout.
 */
#include "setup/pickers/sensor_clipboard.h"

#include <algorithm>

#include <wx/utils.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"
#include "setup/store/item_xml.h"
#include "widgets/desktop/clipboard_text.h"

namespace {

/// Reads the items on the clipboard. The session stays empty if the text can't be XML.
void readClipboard(const Velmora5::Session& session) {
    const quor::String text = qwx::clipboardText().value_or(quor::String());
    // Other text leaves the session without items, so the caller reports a sensor of the wrong
    // type instead of invalid data.
    if (!text.StartsWith(L"<")) return;
    try {
        Velmora5::readItemXml(session.root(), text.toUtf8());
    } catch (const quor::Exception&) {
        throw quor::Exception(quor::translate("Clipboard does not appear to contain valid sensor data."));
    }
}

} // namespace

bool copySensorToClipboard(const SetupItem& channel) {
    const quor::RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) return false;
    const wxBusyCursor busy;
    const Velmora5::Session session;
    sensor->copyInto(session.root());
    // This works on the copy in the session, so the sensor in the setup stays as it is.
    nameInputUnits(SetupItemAdaptor(session.root()).getItem(sensor->getTid(), 0), channel);
    channel.copyInto(SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA).storeItem());
    qwx::setClipboardText(Velmora5::storeItemToXml(session.root()));
    return true;
}

CopiedSensor readSensorFromClipboard(std::span<const uint16_t> acceptedTids) {
    const wxBusyCursor busy;
    CopiedSensor sensor;
    readClipboard(sensor.session);
    const std::vector<uint16_t> tids = Velmora5::getTypeList(sensor.session.root());
    // The order on the clipboard decides which sensor is taken, not the order of `acceptedTids`.
    const auto accepted = std::ranges::find_first_of(tids, acceptedTids);
    if (accepted == tids.end()) throw quor::Exception(quor::translate("Can't paste sensor of this type."));
    sensor.item = Velmora5::getItemAt(sensor.session.root(), *accepted, 0);
    // XML without TID_COPY_DATA is accepted too, and the channel is then empty.
    sensor.channel = SetupItemAdaptor(sensor.session.root()).getItem(TID_COPY_DATA, 0).getItem(TID_OUTPUT, 0);
    return sensor;
}
