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

/// Brings a setup's store up to date with what its display type defines: screens, hidden gauges, sensors and
/// channels that no user makes. What is there already is found again, so that a second run writes nothing.
///
/// It works on the store before the setup's nodes are made: nothing can be undone, and nobody is told. Where
/// the store refuses a write, VelmoraError is thrown.
class PredefinedChannelBuilder {
  public:
    using Item = SetupItemAdaptor;
    /// What was looked for, and whether it had to be made.
    struct Found {
        Item item;
        bool isNew = false;
    };

    /// The info item holds the setup's contents. Without a list of checks, no changes are reported.
    PredefinedChannelBuilder(Item infoItem, const DisplayTypeInfo& type, SetupCheckModel* checks = nullptr)
        : type(type), info(std::move(infoItem)), checks(checks) {}

    /// Fills the contents of a new setup.
    void buildNewSetup();
    /// Adds what a setup lacks.
    void update();

    const DisplayTypeInfo& type;
    /// New screens tell their numbers, unless the user is about to fill them.
    bool hasScreenLabels = true;

    // What the groups of channels are made of. Without a parent, items stand in the info item.

    const Item& infoItem() const { return info; }
    /// Where a channel is shown in other units, a companion has its name. This finds the channel itself.
    Item findChannel(const std::string& name) const;
    /// Whether a reference leads to an item, or to the companion that has its name.
    bool refersTo(const Item& item, uint16_t number, const Item& target) const;
    Item find(const Item& parent, uint16_t tid, const std::string& name) const;

    Found ensureNamed(Item parent, uint16_t tid, const std::string& name) const;
    Found ensureSensor(uint16_t tid, const std::string& name) const { return ensureNamed(info, tid, name); }
    /// The first item of its TID, whatever its name. Empty when the display doesn't support it.
    Item ensureSingleton(uint16_t tid, const std::string& name) const;
    /// An existing one keeps all but its mark as predefined.
    Found ensureChannel(const std::string& name, uint16_t outputType = numeric) const;
    /// The same with a sensor and inputs for a new one.
    Found ensureChannel(const std::string& name, const Item& sensor,
                        std::initializer_list<Item> inputs) const;
    /// The same for a channel that the display computes although no gauge shows it.
    Found ensureHeldChannel(const std::string& name, const Item& sensor,
                            std::initializer_list<Item> inputs) const;
    /// The sensor that leaves values as they are.
    Item identityScalar();

    /// Renames an item, if there is one, and all references to it.
    void rename(uint16_t tid, const std::string& oldName, const std::string& newName) const;

    Item appendItem(Item parent, uint16_t tid) const;
    void setName(Item item, const std::string& name) const { setText(std::move(item), VID_NAME, name); }
    /// These write only what differs, and answer whether they did.
    bool setText(Item item, uint16_t vid, const std::string& text) const;
    /// An integer or a real number, as the value is one.
    bool set(Item item, uint16_t vid, double number) const;
    /// The same where there is no such value yet.
    void setDefault(const Item& item, uint16_t vid, double number) const {
        if (!item.hasValue(vid)) set(item, vid, number);
    }
    /// A missing target leaves the reference as it is.
    bool refer(Item item, uint16_t number, const Item& target) const;
    /// Makes the item's entries as many as there are.
    bool setEntryCount(Item item, uint16_t tid, size_t count) const;
    void appendFormula(const Item& sensor, std::span<const qtr::MathOperatorEntry> steps) const;

    /// Tells the user that a value of theirs was replaced.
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

    Item info;
    SetupCheckModel* const checks;
    bool areScalarsTidy = false;
};

/// Has every new and every opened setup built. Called at program start.
void plugInPredefinedChannels();
