#pragma once

#include <string_view>

#include "setup/panels/item_list_model.h"

/// The entries of a channel's sensor as a table: conditions or messages. It stays with the channel when that
/// gets another sensor, as it does with the first edit of a shared one.
class SensorEntryModel : public ItemListModel {
  public:
    /// The channel's item; null shows nothing. The setup may go first.
    void setChannel(const Row& newChannel);

    bool eraseSelection(const quor::ModelSelection& selection) override;

  protected:
    const Row& channel() const { return channelItem; }
    static uint32_t positionOf(const Row& entry) { return static_cast<uint32_t>(entry->indexInGroup()); }

    /// A column with the title of a help key. Without a sample of its widest text, the title is that.
    Column& addColumn(int id, std::string_view helpKey, const quor::String& sample, Column::TextFunction text,
                      PropertyOf propertyOf);
    /// The reference by which an entry has its input. The item may be null.
    struct InputPlace {
        Row item;
        uint16_t number;
    };
    /// The same for an input: `placeOf` answers where an entry has it.
    void addInputColumn(int id, std::string_view helpKey, std::function<InputPlace(const Row& entry)> placeOf,
                        std::function<void(const Row& entry, const Row& input)> set);

    /// Removes entries, whose positions ascend, in one undo step.
    virtual void removeEntries(const std::vector<uint32_t>& positions) = 0;

  private:
    void followSensor();

    Row channelItem;
    quor::SignalConnection eventsTold;
};
