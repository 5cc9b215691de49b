/*
 * Shows the entries of a channel's sensor as table rows and keeps them current while the setup
 * changes. `setChannel` picks the group and subscribes to the setup's events, and `followSensor`
 * picks the group again after each event, since an edit can give the channel another sensor.
 * Derived models supply the columns, the places of the inputs and the removal.
 */
#include "features/logic/sensor_entry_model.h"

#include <algorithm>

#include "features/logic/sensor_entries.h"
#include "framework/services/help_ids.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/panels/cell_property.h"
#include "setup/pickers/channel_cell_editor.h"
#include "setup/pickers/input_channel_property.h"

void SensorEntryModel::setChannel(const Row& newChannel) {
    // Disconnects first, so that events of the former setup can't reach the model while it shows
    // another channel, or none.
    eventsTold.disconnect();
    channelItem = newChannel;
    if (channelItem && channelItem->isValid())
        eventsTold = channelItem->getSetup().eventsTold.connect(this, &SensorEntryModel::followSensor);
    const auto entries = channelItem ? getSensorEntries(*channelItem) : nullptr;
    if (entries == getGroup())
        refresh(); // channels that share a sensor have inputs of their own
    else
        setGroup(entries);
}

void SensorEntryModel::followSensor() {
    // Updating the edited cell can destroy this model, so the guard is checked before members are
    // used again. `channelItem` isn't null here, as the connection exists only for a valid item.
    const quor::Guard self(this);
    followEdited(); // the inputs are stored outside the group
    if (self.isAlive()) setGroup(getSensorEntries(*channelItem));
}

bool SensorEntryModel::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<uint32_t> positions;
    for (const Row& entry : itemsOf(selection)) positions.push_back(positionOf(entry));
    // False tells the caller that nothing was removed.
    if (positions.empty() || !isEditable()) return false;
    removeEntries(positions);
    return true;
}

SensorEntryModel::Column& SensorEntryModel::addColumn(int id, std::string_view helpKey,
                                                      const quor::String& sample, Column::TextFunction text,
                                                      PropertyOf propertyOf) {
    Column& column = ItemListModel::addColumn(quor::helpId(helpKey).title, std::move(text));
    column.columnId = id;
    column.helpId = std::string(helpKey);
    // An empty sample falls back to the title.
    column.sizeText = sample.empty() ? column.text : sample;
    editProperty(column, std::move(propertyOf));
    return column;
}

void SensorEntryModel::addInputColumn(int id, std::string_view helpKey,
                                      std::function<InputPlace(const Row&)> placeOf,
                                      std::function<void(const Row&, const Row&)> set) {
    // The place is looked up at each call, since the item that holds an input can be replaced by
    // an edit.
    const auto get = [placeOf](const Row& entry) {
        const InputPlace place = placeOf(entry);
        return InputChannel::ofReference(place.item, place.number);
    };
    const auto text = [placeOf](const Row& entry) {
        const InputPlace place = placeOf(entry);
        if (!place.item) return quor::String();
        return channelCellText(place.item->getReference(place.number),
                               findLostChannel(*place.item, place.number));
    };
    addColumn(id, helpKey, "Long-ish Channel Name", text, [this, get, set](const Row& entry) {
        // Built when a cell's property is requested, so it uses the channel shown at that time and
        // not the one shown when the column was added.
        InputChannelPolicy inputs(entry->getSetup(), ChannelFlag::Numeric, channelOfItem(channelItem));
        inputs.offersNone = false;
        return makeCellProperty(
            *this, entry, [get, entry] { return get(entry); },
            [set, entry](const InputChannel& chosen) { set(entry, chosen ? chosen->item() : nullptr); },
            inputs);
    });
}
