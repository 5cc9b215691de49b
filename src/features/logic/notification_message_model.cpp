/*
 * Builds the table of messages from two columns for inputs and two for texts. A row stands for a
 * message by its position, which the callbacks work out from the row when they run instead of
 * storing it. Values are read and written through NotificationMessages.
 */
#include "features/logic/notification_message_model.h"

#include "setup/panels/cell_property.h"
#include "widgets/properties/string_policies.h"

NotificationMessageModel::NotificationMessageModel() {
    addInput(Input, "NotificationMessageModel/Input", NotificationMessages::Input::Condition);
    addText(Label, "NotificationMessageModel/Label", "A relatively long warning text",
            NotificationMessages::Text::Label);
    addInput(LabelInput, "NotificationMessageModel/LabelInput", NotificationMessages::Input::Label);
    addText(LabelInputFormat, "NotificationMessageModel/LabelInputFormat", "########.######",
            NotificationMessages::Text::Format);
}

void NotificationMessageModel::addInput(Place place, std::string_view helpKey,
                                        NotificationMessages::Input which) {
    const auto placeOf = [this, which](const Row& row) {
        const auto position = uint16_t(positionOf(row));
        return InputPlace{
            channel() ? channel()->findLocal<uint16_t>(TID_GROUP, VID_IDNUM, position) : nullptr,
            uint16_t(which)};
    };
    addInputColumn(place, helpKey, placeOf, [this, which](const Row& row, const Row& input) {
        messages().setInput(positionOf(row), which, input);
    });
}

void NotificationMessageModel::addText(Place place, std::string_view helpKey, const quor::String& sample,
                                       NotificationMessages::Text which) {
    const auto get = [this, which](const Row& row) { return messages().text(positionOf(row), which); };
    addColumn(place, helpKey, sample, get, [this, get, which](const Row& row) {
        // The setter keeps the list that was made with the property, so it writes to that channel
        // even if the model is given another one. `get` is copied, as it is local to this method.
        return makeCellProperty(
            *this, row, [get, row] { return get(row); },
            [list = messages(), row, which](const quor::String& text) {
                list.setText(positionOf(row), which, text);
            },
            quor::StringPropertyPolicy());
    });
}

void NotificationMessageModel::removeEntries(const std::vector<uint32_t>& positions) {
    messages().removeMessages(positions);
}
