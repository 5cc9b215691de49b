#pragma once

#include <string_view>

#include "setup/panels/item_list_model.h"

/// The entries of a channel's sensor as a table: conditions or messages.
class SensorEntryModel : public ItemListModel {
  public:
    /// Shows the entries of a channel's item, or none if it is null.
    void setChannel(const Row& newChannel);

    bool eraseSelection(const quor::ModelSelection& selection) override;

  protected:
    const Row& channel() const { return channelItem; }
    static uint32_t positionOf(const Row& entry) { return static_cast<uint32_t>(entry->indexInGroup()); }

    /// Adds a column with the title of a help key. Its width fits `sample`, or else the title.
    Column& addColumn(int id, std::string_view helpKey, const quor::String& sample, Column::TextFunction text,
                      PropertyOf propertyOf);
    /// Where an entry's input is stored. The item may be null.
    struct InputPlace {
        Row item;
        uint16_t number;
    };
    /// Adds a column for an input.
    void addInputColumn(int id, std::string_view helpKey, std::function<InputPlace(const Row& entry)> placeOf,
                        std::function<void(const Row& entry, const Row& input)> set);

    /// Removes entries in one undo step. Their positions are in ascending order.
    virtual void removeEntries(const std::vector<uint32_t>& positions) = 0;

  private:
    void followSensor();

    Row channelItem;
    quor::SignalConnection eventsTold;
};
