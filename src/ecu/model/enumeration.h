#pragma once

#include <vector>

#include "ecu/model/qin_item.h"

struct BitStringTable;

namespace quorcom {

/// Texts for the values of objects.
class Enumeration : public ModelClass<Enumeration, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Enumeration;

    struct Entry {
        String text;
        TaggedNumber value;
        TaggedNumber rangeEnd{}; ///< if set, the entry is for all numbers from `value` to below this
    };

    using ModelClass::ModelClass;

    std::vector<Entry> entries;
    String invalidString = "-"; ///< the text of values without an entry

    int count() const { return int(entries.size()); }
    bool isInvalidIndex(int index) const { return index < 0 || index >= count(); }
    /// Returns the index of the first entry that fits, or -1.
    int indexOf(const TaggedNumber& value) const;
    int indexOfText(const String& text) const;
    const String& textAt(int index) const {
        return isInvalidIndex(index) ? invalidString : entries[index].text;
    }
    /// Returns the value of the first entry if the index is invalid.
    TaggedNumber valueAt(int index) const;
    void addEntry(const TaggedNumber& value, const String& text) { entries.push_back({text, value}); }
    /// Returns the texts in the form that channels of a log use. For a range, only the first value is
    /// included.
    BitStringTable toBitStringTable() const;

    ItemKind kind() const override { return itemKind; }
    /// Before V3.18, files contain only the entries, with values of 16 bits.
    void serializeQin(QinArchive& archive) override;
    String name() const override;
    /// Returns the name. If there is none, makes one from the index, such as "Enumeration 1".
    String displayName(const ICalibration*) const override;
    TaggedNumber::Tag rawType(const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override {
        return value;
    }
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    ValueRange rawRange(const Dimensions&, const ICalibration*) const override;
    ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const override;
    TaggedNumber physicalMinimum(const ICalibration*) const override;
    TaggedNumber physicalMaximum(const ICalibration*) const override;
    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;

  private:
    void serializeLegacy(QinArchive& archive);

    mutable String givenName; ///< the name that `displayName` has made from the index
};

} // namespace quorcom
