#include "ecu/model/enumeration.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "framework/base/exception.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/text_encoding.h"
#include "setup/sensors/bit_string_table.h"

namespace quorcom {

namespace {

bool hasLowerValue(const Enumeration::Entry& left, const Enumeration::Entry& right) {
    return left.value < right.value;
}

/// True if a value needs more than `bits` bits. Old files don't store whether values are signed.
bool exceedsBits(const std::vector<Enumeration::Entry>& entries, unsigned bits) {
    return std::ranges::any_of(entries, [end = int64_t(1) << bits](const Enumeration::Entry& entry) {
        return entry.value < -end / 2 || entry.value >= end;
    });
}

} // namespace

int Enumeration::indexOf(const TaggedNumber& value) const {
    const auto found = std::ranges::find_if(entries, [&](const Entry& entry) {
        return entry.rangeEnd.tag == TaggedNumber::None ? entry.value == value
                                                        : value >= entry.value && value < entry.rangeEnd;
    });
    return found == entries.end() ? -1 : int(found - entries.begin());
}

int Enumeration::indexOfText(const String& text) const {
    const auto found = std::ranges::find(entries, text, &Entry::text);
    return found == entries.end() ? -1 : int(found - entries.begin());
}

TaggedNumber Enumeration::valueAt(int index) const {
    return entries.empty() ? TaggedNumber() : entries[isInvalidIndex(index) ? 0 : index].value;
}

String Enumeration::name() const {
    const String own = QinItem::name();
    return own.empty() ? givenName : own;
}

String Enumeration::displayName(const ICalibration*) const {
    if (name().empty() && index() != -1) givenName = String("Enumeration %1").arg(index() + 1).text();
    return name();
}

TaggedNumber::Tag Enumeration::rawType(const ICalibration*) const {
    return entries.empty() ? TaggedNumber::Int32 : entries.front().value.tag;
}

TaggedNumber Enumeration::stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                                  const ICalibration*) const {
    const int index = indexOf(raw);
    return valueAt(index < 0 ? 0 : int(std::clamp<int64_t>(int64_t(index) + steps, 0, count() - 1)));
}

ValueRange Enumeration::rawRange(const Dimensions& position, const ICalibration* calibration) const {
    return range(position, false, calibration);
}

ValueRange Enumeration::range(const Dimensions&, bool, const ICalibration* calibration) const {
    return {physicalMinimum(calibration), physicalMaximum(calibration)};
}

TaggedNumber Enumeration::physicalMinimum(const ICalibration*) const {
    return entries.empty() ? TaggedNumber() : std::ranges::min_element(entries, hasLowerValue)->value;
}

TaggedNumber Enumeration::physicalMaximum(const ICalibration*) const {
    if (entries.empty()) return {};
    const Entry& highest = *std::ranges::max_element(entries, hasLowerValue);
    return highest.rangeEnd.tag == TaggedNumber::None ? highest.value : highest.rangeEnd;
}

String Enumeration::rawToText(const TaggedNumber& raw, const Dimensions&, int, const ICalibration*) const {
    return textAt(indexOf(raw));
}

std::optional<TaggedNumber> Enumeration::textToRaw(const String& text, const Dimensions&,
                                                   const ICalibration*) const {
    const int index = indexOfText(text);
    return index < 0 ? std::nullopt : std::optional(valueAt(index));
}

BitStringTable Enumeration::toBitStringTable() const {
    std::vector<Entry> sorted = entries;
    std::ranges::stable_sort(sorted, {}, [](const Entry& entry) { return entry.value.payload; });
    BitStringTable table;
    table.matchOnValue = true;
    for (const Entry& entry : sorted)
        table.items.push_back({uint16_t(table.items.size()),
                               entry.value.convertedTo(TaggedNumber::UInt64).payload, entry.text});
    return table;
}

void Enumeration::serializeLegacy(QinArchive& archive) {
    auto stored = quor::narrow_cast<int16_t>(entries.size());
    archive.serialize(stored);
    for (int index = 0; index < stored; ++index) {
        const std::string text =
            archive.isLoading() ? std::string() : quor::toOem(entries[index].text.view());
        auto value = int16_t(valueAt(index).toInt64());
        auto length = quor::narrow_cast<int16_t>(text.size());
        archive.serialize(value, length);
        if (length < 0) throw quor::Exception("Enumeration: Invalid length value");
        if (archive.isLoading())
            addEntry(value, quor::fromOem(archive.read(size_t(length))));
        else
            archive.write(text);
    }
}

void Enumeration::serializeQin(QinArchive& archive) {
    if (archive.isStoring() && QinItem::name().empty()) setName(givenName);
    using enum QinVersion;
    if (archive.isStoring() && !archive.isFrom(V3_32) &&
        exceedsBits(entries, archive.isFrom(V3_18) ? 32 : 16))
        archive.warn("%0: Enumeration values are too large to be stored in this Qin file version",
                     displayName(nullptr));
    if (archive.isFrom(V3_18)) {
        serializeName(archive);
        archive.serializeList(entries, [&](Entry& entry) {
            archive.serialize(entry.text);
            if (!archive.isFrom(V3_32)) return archive.serializeAsInt32(entry.value);
            archive.serializeFull(entry.value);
            archive.serializeFull(entry.rangeEnd);
        });
    } else {
        serializeLegacy(archive);
    }
    if (archive.isFrom(V3_32)) archive.serialize(invalidString);
    if (archive.isFrom(V3_33)) serializeItem(archive);
    for (const Entry& entry : entries)
        if (!archive.isFrom(V3_32) && entry.rangeEnd.tag != TaggedNumber::None)
            archive.warn("Range based enumerations not supported in QIN versions prior to 3.32");
    archive.warnOfLosses({
        {V3_32, invalidString != "-",
         "Enumeration: invalid string not supported in QIN versions prior to 3.32"},
        {V3_33, !attributes().empty(), "Enumeration: Attributes not supported in Qin file versions < 3.33"},
        {V3_33, !identifier.empty(),
         "Enumeration: 'Identifier' field not supported in QIN versions prior to 3.33"},
        {V3_33, !longIdentifier.empty(),
         "Enumeration: 'LongIdentifier' field not supported in QIN versions prior to 3.33"},
        {V3_33, !displayIdentifier.empty(),
         "Enumeration: 'DisplayIdentifier' field not supported in QIN versions prior to 3.33"},
    });
}

} // namespace quorcom
