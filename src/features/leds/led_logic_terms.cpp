#include "features/leds/led_logic_terms.h"

#include <algorithm>

#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

namespace {

/// Where an item keeps a term; 0 for what has no place.
struct TermPlace {
    uint16_t reference, comparator, limit, tolerance, logic;
};

constexpr TermPlace legacyPlaces[] = {{1, VID_COMPARATOR, VID_DOUBLE, 0, VID_LOGIC},
                                      {2, VID_COMPARATOR2, VID_DOUBLE2, 0, 0}};
constexpr TermPlace groupedPlace = {1, VID_COMPARATOR, VID_DOUBLE, VID_TOLERANCE, VID_LOGIC};

LEDLogicTerm readTerm(const SetupItem& item, const TermPlace& place) {
    return {item.getReference(place.reference), item.getValueOr<Comparator>(place.comparator, {}),
            item.getValueTP<double>(place.limit),
            place.tolerance ? item.getValueTP<double>(place.tolerance) : std::nullopt,
            place.logic ? item.getValueOr<LogicOperator>(place.logic, {}) : LogicOperator::None};
}

template <class Value>
void writeOrDelete(SetupItem& item, uint16_t vid, const std::optional<Value>& value) {
    if (vid) value ? item.changeValueT<Value>(vid, *value) : item.deleteValue(vid);
}

template <class Code>
std::optional<Code> unlessZero(Code code) {
    return code == Code{} ? std::nullopt : std::optional(code);
}

void writeTerm(SetupItem& item, const TermPlace& place, const LEDLogicTerm& term) {
    item.setReference(place.reference, term.channel);
    writeOrDelete(item, place.comparator, unlessZero(term.comparator));
    writeOrDelete(item, place.limit, term.limit);
    writeOrDelete(item, place.tolerance, term.tolerance);
    writeOrDelete(item, place.logic, unlessZero(term.logic));
}

bool fitsLegacyFormat(const LEDLogicTerms& terms) {
    const auto hasTolerance = [](const LEDLogicTerm& term) { return term.tolerance.has_value(); };
    return terms.size() <= 2 && std::ranges::none_of(terms, hasTolerance) &&
           (terms.size() < 2 || terms[1].logic == LogicOperator::None);
}

void writeLegacyTerms(SetupItem& condition, const LEDLogicTerms& terms) {
    const SetupUndoScope scope(condition, quor::translate("Convert LED Rule Logic to Legacy Format"));
    for (size_t index = 0; index < std::size(legacyPlaces); ++index)
        writeTerm(condition, legacyPlaces[index], index < terms.size() ? terms[index] : LEDLogicTerm());
    condition.deleteItems(TID_GROUP);
}

void writeGroupedTerms(SetupItem& condition, const LEDLogicTerms& terms) {
    const SetupUndoScope scope(condition, quor::translate("Convert LED Rule Logic to Grouped Format"));
    // A limit that the older format lacks counts as 0, and goes on doing so.
    const size_t converted = hasLegacyTerms(condition) ? std::size(legacyPlaces) : 0;
    const quor::RCPtr<SetupGroup> items = condition.getGroup(TID_GROUP);
    items->resize(uint32_t(terms.size()));
    for (uint32_t index = 0; index < terms.size(); ++index) {
        LEDLogicTerm term = terms[index];
        if (index < converted) term.limit = term.limit.value_or(0);
        writeTerm(*items->itemAt(index), groupedPlace, term);
    }
    for (const TermPlace& place : legacyPlaces) writeTerm(condition, place, {});
}

} // namespace

bool hasLegacyTerms(const SetupItem& condition) {
    return condition.itemCount(TID_GROUP) == 0;
}

LEDLogicTerms readLogicTerms(SetupItem& condition) {
    LEDLogicTerms terms;
    if (hasLegacyTerms(condition)) {
        for (const TermPlace& place : legacyPlaces) terms.push_back(readTerm(condition, place));
        if (terms.back() == LEDLogicTerm()) terms.pop_back();
    } else {
        for (const quor::RCPtr<SetupItem>& item : condition.getGroup(TID_GROUP)->items())
            terms.push_back(readTerm(*item, groupedPlace));
    }
    return terms;
}

void writeLogicTerms(SetupItem& condition, const LEDLogicTerms& terms) {
    fitsLegacyFormat(terms) ? writeLegacyTerms(condition, terms) : writeGroupedTerms(condition, terms);
}
