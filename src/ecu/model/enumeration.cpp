#include "ecu/model/enumeration.h"

#include <algorithm>

namespace quorcom {

namespace {

bool hasLowerValue(const Enumeration::Entry& left, const Enumeration::Entry& right) {
    return left.value < right.value;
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

String Enumeration::displayName(const ICalibration*) const {
    return name().empty() && index() != -1 ? String("Enumeration %1").arg(index() + 1).text() : name();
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

} // namespace quorcom
