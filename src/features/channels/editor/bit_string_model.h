#pragma once

#include <functional>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/model/setup_item.h"

/// An entry of a text sensor, the sensor itself, or nothing. Setting a value on the sensor adds an entry, and
/// the object then refers to the new entry. Each change is one undo step.
///
/// In the simple form, an entry's value is compared with the whole input. In the advanced form, the value is
/// a mask of bits that must all be set.
class BitStringItem {
  public:
    BitStringItem() = default;
    explicit BitStringItem(quor::RCPtr<SetupItem> item) : held(std::move(item)) {}

    const quor::RCPtr<SetupItem>& item() const { return held; }
    bool isEntry() const;
    bool isSensor() const;
    BitStringItem sensor() const;

    // The entry's values; 0 or empty if this isn't an entry.
    uint64_t value() const;
    uint16_t priority() const;
    quor::String text() const;
    void setValue(uint64_t value);
    void setPriority(uint16_t priority);
    void setText(const quor::String& text);

    // These functions work on the sensor: this item, or the sensor to which this entry belongs.
    std::vector<BitStringItem> entries() const;
    /// True if the priorities order the entries from the greatest value down, as the simple form needs.
    bool canSimplify() const;
    bool matchOnValue() const;
    void setMatchOnValue(bool isSimple) const;
    /// Gives each entry its own priority, so that the greatest value comes first.
    void prioritize() const;
    BitStringItem append() const;
    BitStringItem appendEntry(const quor::String& text, uint32_t value) const;
    /// Runs a change as one undo step, and keeps the sensor in its form.
    void changeInStep(const char* stepName, const std::function<void()>& change) const;

  private:
    std::vector<BitStringItem> entriesByPriority() const;
    void ensureEntry();

    quor::RCPtr<SetupItem> held;
};

/// The entries of a text sensor, followed by an empty row for a new entry.
class BitStringRows : public quor::Model, private SetupNodeListener {
  public:
    using Row = BitStringItem;

    ~BitStringRows() override;

    /// Without an item, there are no rows.
    void setSensor(const quor::RCPtr<SetupItem>& item);
    const BitStringItem& sensor() const { return shown; }
    void setAdvanced(bool isAdvanced);

    /// Returns the entry of a row. For the empty row, returns the sensor.
    Row rowAt(const quor::ModelIndex& index) const;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    void insertNew(const quor::ModelSelection&) override;
    bool eraseSelection(const quor::ModelSelection& selection) override;
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    void onNodeEvent(const SetupNodeEvent&) override;
    std::vector<quor::RCPtr<SetupItem>> entries() const;
    int entryCount() const;
    std::vector<int> entryRows(const quor::ModelSelection& selection) const;

    BitStringItem shown;
    std::vector<quor::RCPtr<SetupItem>> known; ///< the entries that views have been told about
};

/// The columns Value and Text of the simple form, or Mask, Priority and Text of the advanced one.
class BitStringModel final
    : public quor::ModelAddTraits<BitStringRows, quor::FieldTraitsColumns<BitStringItem>> {
  public:
    enum class Form { Simple, Advanced };
    explicit BitStringModel(Form form);
};
