#include "features/logic/sensor_entry_model.h"

#include <algorithm>

#include "features/logic/sensor_entries.h"
#include "framework/services/help_ids.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_cell_editor.h"

void SensorEntryModel::setChannel(const Row& newChannel) {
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
    setGroup(getSensorEntries(*channelItem));
}

bool SensorEntryModel::eraseSelection(const quor::ModelSelection& selection) {
    std::vector<uint32_t> positions;
    for (const Row& entry : itemsOf(selection)) positions.push_back(positionOf(entry));
    if (positions.empty() || !isEditable()) return false;
    const quor::Guard self(this);
    removeEntries(positions);
    const int next = int(positions.back() + 1 - positions.size()); // the one behind the last one
    if (self.isAlive()) erased.emit(std::min(next, rowCount() - 1));
    return true;
}

SensorEntryModel::Column& SensorEntryModel::addColumn(int id, std::string_view helpKey,
                                                      const quor::String& sample, Column::TextFunction text) {
    Column& column = ItemListModel::addColumn(quor::helpId(helpKey).title, std::move(text));
    column.columnId = id;
    column.helpId = std::string(helpKey);
    column.sizeText = sample.empty() ? column.text : sample;
    return column;
}

void SensorEntryModel::addInputColumn(int id, std::string_view helpKey,
                                      std::function<InputPlace(const Row&)> placeOf,
                                      std::function<std::function<void(const Row&)>(const Row&)> setterOf) {
    const auto get = [placeOf](const Row& entry) {
        const InputPlace place = placeOf(entry);
        return place.item ? place.item->getReference(place.number) : nullptr;
    };
    Column& column = addColumn(id, helpKey, "Long-ish Channel Name", [get, placeOf](const Row& entry) {
        const InputPlace place = placeOf(entry);
        return channelCellText(get(entry),
                               place.item ? findLostChannel(*place.item, place.number) : std::nullopt);
    });
    column.editorFactory = [this, get, placeOf, setterOf = std::move(setterOf)](const Row& entry,
                                                                                const auto& cell) {
        const InputPlace place = placeOf(entry);
        return createChannelEdit(
            cell, entry->getSetup(), get(entry), setterOf(entry),
            {.offersNone = false,
             .excluded = channelItem,
             .lost = place.item ? findLostChannel(*place.item, place.number) : std::nullopt});
    };
}
