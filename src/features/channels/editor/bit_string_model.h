#pragma once

#include <functional>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/model/setup_item.h"

/// An entry of a text sensor, or the sensor itself, or nothing. What is set on the sensor goes into a new
/// entry, for which the handle stands from then on. Each change is one undo step.
///
/// In the simple form an entry's value is the whole input, and the priorities follow the values. In the
/// advanced form it is a mask of bits that must be set.
class BitStringItem {
  public:
    BitStringItem() = default;
    explicit BitStringItem(quor::RCPtr<SetupItem> item) : held(std::move(item)) {}

    const quor::RCPtr<SetupItem>& item() const { return held; }
    bool isEntry() const;
    bool isSensor() const;
    BitStringItem sensor() const;

    // Of an entry; 0 or empty for all else.
    uint64_t value() const;
    uint16_t priority() const;
    quor::String text() const;
    /// Of a negative number, all 64 bits.
    void setValue(uint64_t value);
    void setPriority(uint16_t priority);
    void setText(const quor::String& text);

    // Of the sensor, also when an entry is asked.
    std::vector<BitStringItem> entries() const;
    /// Whether no entry has a greater value than one that is tried before it.
    bool canSimplify() const;
    bool matchOnValue() const;
    void setMatchOnValue(bool isSimple) const;
    /// Numbers the entries from the greatest value down, unless they are tried in that order already.
    void prioritize() const;
    BitStringItem append() const;
    BitStringItem appendEntry(const quor::String& text, uint32_t value) const;
    /// A sensor that doesn't tell its form stays in the one that it has before the change.
    void changeInStep(const char* stepName, const std::function<void()>& change) const;

  private:
    std::vector<BitStringItem> entriesByPriority() const;
    void ensureEntry();

    quor::RCPtr<SetupItem> held;
};

/// The entries of a text sensor, and an empty row behind them in which the user begins another one.
class BitStringRows : public quor::Model, private SetupNodeListener {
  public:
    using Row = BitStringItem;

    ~BitStringRows() override;

    /// Null has no rows.
    void setSensor(const quor::RCPtr<SetupItem>& item);
    const BitStringItem& sensor() const { return shown; }
    void setAdvanced(bool isAdvanced);

    /// The sensor for the empty row.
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
    std::vector<quor::RCPtr<SetupItem>> known; ///< the entries, as views know them
};

/// The columns Value and Text of the simple form, or Mask, Priority and Text of the advanced one.
class BitStringModel final
    : public quor::ModelAddTraits<BitStringRows, quor::FieldTraitsColumns<BitStringItem>> {
  public:
    enum class Form { Simple, Advanced };
    explicit BitStringModel(Form form);
};
