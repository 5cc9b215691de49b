#pragma once

#include <vector>

#include "ecu/model/qin_item.h"

struct BitStringTable;

namespace quorcom {

/// Texts for the values of objects. For the enumeration itself, raw and physical values are the same.
class Enumeration : public ModelClass<Enumeration, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Enumeration;

    struct Entry {
        String text;
        TaggedNumber value;
        TaggedNumber rangeEnd{}; ///< unless it is empty, the entry covers all from its value to below this
    };

    using ModelClass::ModelClass;

    std::vector<Entry> entries;
    String invalidString = "-"; ///< the text of values without an entry

    int count() const { return int(entries.size()); }
    bool isInvalidIndex(int index) const { return index < 0 || index >= count(); }
    /// The first entry that fits, or -1.
    int indexOf(const TaggedNumber& value) const;
    int indexOfText(const String& text) const;
    const String& textAt(int index) const {
        return isInvalidIndex(index) ? invalidString : entries[index].text;
    }
    /// An invalid index means the first entry.
    TaggedNumber valueAt(int index) const;
    void addEntry(const TaggedNumber& value, const String& text) { entries.push_back({text, value}); }
    /// The same texts for a channel of a log, by ascending bits. Ranges count by their first values.
    BitStringTable toBitStringTable() const;

    ItemKind kind() const override { return itemKind; }
    /// Before V3.18 only its entries, with values of 16 bits; more than 32767 of them throw
    /// quor::narrow_cast_error.
    void serializeQin(QinArchive& archive) override;
    String name() const override;
    /// One without a name is called by its place in the definition, and keeps that name from then on.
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

    mutable String givenName; ///< for want of one of its own
};

} // namespace quorcom
