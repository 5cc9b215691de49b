#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "setup/displaytypes/display_type_info.h"
#include "setup/store/setup_item_adaptor.h"

class Setup;
class SetupCheckModel;

namespace qtr {
struct MathOperatorEntry;
}

/// Adds the items that a setup needs for its type of display: screens, hidden gauges, and predefined sensors
/// and channels. Keeps existing items, so a second run changes nothing.
///
/// Throws VelmoraError if a write fails.
class PredefinedChannelBuilder {
  public:
    using Item = SetupItemAdaptor;
    struct Found {
        Item item;
        bool isNew = false;
    };

    /// `infoItem` holds the setup's contents. Replaced values are reported to `checks`, if it isn't null.
    PredefinedChannelBuilder(Item infoItem, const DisplayTypeInfo& type, SetupCheckModel* checks = nullptr)
        : type(type), info(std::move(infoItem)), checks(checks) {}

    void buildNewSetup();
    /// Adds the items that an existing setup lacks.
    void update();

    const DisplayTypeInfo& type;
    /// True if new screens show their numbers.
    bool hasScreenLabels = true;

    // Building blocks. If no parent is given, the items are children of the info item.

    const Item& infoItem() const { return info; }
    /// Finds a channel by its name, or by the name of its companion for other units.
    Item findChannel(const std::string& name) const;
    /// True if the item's reference leads to the target, or to the target's companion for other units.
    bool refersTo(const Item& item, uint16_t number, const Item& target) const;
    Item find(const Item& parent, uint16_t tid, const std::string& name) const;

    Found ensureNamed(Item parent, uint16_t tid, const std::string& name) const;
    Found ensureSensor(uint16_t tid, const std::string& name) const { return ensureNamed(info, tid, name); }
    /// Returns the first item of this TID, or creates it. Empty if the display doesn't support the TID.
    Item ensureSingleton(uint16_t tid, const std::string& name) const;
    /// Finds or creates a channel, and marks it as predefined. In older setups, a channel of the user may
    /// have the name: that one is renamed, and keeps its readers.
    Found ensureChannel(const std::string& name, uint16_t outputType = numeric) const;
    /// Finds or creates a channel. A new channel gets the sensor and inputs.
    Found ensureChannel(const std::string& name, const Item& sensor,
                        std::initializer_list<Item> inputs) const;
    /// Like `ensureChannel`, but the display computes a new channel even if no gauge shows it.
    Found ensureHeldChannel(const std::string& name, const Item& sensor,
                            std::initializer_list<Item> inputs) const;
    /// Returns a sensor that doesn't change values.
    Item identityScalar();

    /// Renames an item if it exists, and updates all references to it.
    void rename(uint16_t tid, const std::string& oldName, const std::string& newName) const;

    Item appendItem(Item parent, uint16_t tid) const;
    void setName(Item item, const std::string& name) const { setText(std::move(item), VID_NAME, name); }
    /// The functions that write return true if they changed something.
    bool setText(Item item, uint16_t vid, const std::string& text) const;
    /// Writes an integer or a real number, depending on the VID.
    bool set(Item item, uint16_t vid, double number) const;
    /// Writes the number if the item lacks the value.
    void setDefault(const Item& item, uint16_t vid, double number) const {
        if (!item.hasValue(vid)) set(item, vid, number);
    }
    /// Sets a reference. If the target is missing, the reference stays unchanged.
    bool refer(Item item, uint16_t number, const Item& target) const;
    /// Adds or removes entries until the item has `count` of them.
    bool setEntryCount(Item item, uint16_t tid, size_t count) const;
    void appendFormula(const Item& sensor, std::span<const qtr::MathOperatorEntry> steps) const;

    /// Reports that one of the user's values was replaced.
    void report(const quor::String& message) const;

    // Values of VID_OUTPUT_TYPE
    static constexpr uint16_t numeric = 1;
    static constexpr uint16_t text = 2;

  private:
    void requireWritten(bool isWritten) const;
    void ensureSingletons(bool isNewSetup) const;
    void migrateSensorNames() const;
    void migrateSensor(uint16_t tid, const std::string& oldName, const std::string& newName) const;
    void buildDeviceChannels();
    void tidyIdentityScalars() const;
    void markPredefinedNames() const;
    bool belongsToUser(const Item& channel, const std::string& name) const;
    void renameOutOfTheWay(const Item& channel, const std::string& name) const;

    Item info;
    SetupCheckModel* const checks;
    bool areScalarsTidy = false;
};

/// Makes every setup get its predefined items, except for previews.
void plugInPredefinedChannels();
