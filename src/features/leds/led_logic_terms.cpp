/*
 * Reads and writes the logic terms of an LED rule's condition in two storage formats. The legacy
 * format keeps up to two terms in the condition itself, the grouped one has a child item for each
 * term. Tables of ids describe where a term's parts are, so one pair of functions reads and writes
 * both. The number of child items tells the formats apart, so each writer also clears what the
 * other format would have left.
 */
#include "features/leds/led_logic_terms.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

namespace {

/// The numbers under which an item stores a term; 0 for values that it can't store.
struct TermPlace {
    uint16_t reference, comparator, limit, tolerance, logic;
};

// The second term has no place for an operator, as the first term's operator joins the two.
// Neither has one for a tolerance.
constexpr TermPlace legacyPlaces[] = {{1, VID_COMPARATOR, VID_DOUBLE, 0, VID_LOGIC},
                                      {2, VID_COMPARATOR2, VID_DOUBLE2, 0, 0}};
// Every term has an item of its own here, so all of them can use the same ids.
constexpr TermPlace groupedPlace = {1, VID_COMPARATOR, VID_DOUBLE, VID_TOLERANCE, VID_LOGIC};

LogicTerm readTerm(const SetupItem& item, const TermPlace& place) {
    return {item.getReference(place.reference),
            item.getValueOr<Comparator>(place.comparator, {}),
            item.getValueTP<double>(place.limit),
            place.tolerance ? item.getValueTP<double>(place.tolerance) : std::nullopt,
            place.logic ? item.getValueOr<LogicOperator>(place.logic, {}) : LogicOperator::None,
            findLostChannel(item, place.reference),
            ReferenceLabels::of(item.findReferenceItem(place.reference).get())};
}

template <class Value>
void writeOrDelete(SetupItem& item, uint16_t vid, const std::optional<Value>& value) {
    // A missing value is deleted rather than stored as a default. An id of 0 means that the format
    // has no such field, and nothing is touched.
    if (vid) value ? item.changeValueT<Value>(vid, *value) : item.deleteValue(vid);
}

template <class Code>
std::optional<Code> unlessZero(Code code) {
    // Turns the zero code into a missing value, which readTerm() reads as zero again.
    return code == Code{} ? std::nullopt : std::optional(code);
}

void writeTerm(SetupItem& item, const TermPlace& place, const LogicTerm& term) {
    // A lost channel is written back by its name, so that converting the format doesn't forget
    // what the term referred to.
    if (const std::optional<LostChannel>& lost = term.lostChannel)
        setReferenceByName(item, place.reference, lost->tid, lost->name);
    else
        item.setReference(place.reference, term.channel);
    // Has to follow the lines above, as the labels are stored in the reference that they create.
    if (const quor::RCPtr<SetupItem> reference = item.findReferenceItem(place.reference))
        term.labels.writeTo(reference.get());
    writeOrDelete(item, place.comparator, unlessZero(term.comparator));
    writeOrDelete(item, place.limit, term.limit);
    writeOrDelete(item, place.tolerance, term.tolerance);
    writeOrDelete(item, place.logic, unlessZero(term.logic));
}

bool fitsLegacyFormat(const LogicTerms& terms) {
    const auto hasTolerance = [](const LogicTerm& term) { return term.tolerance.has_value(); };
    // Two terms joined by the first one's operator fit. A third term, any tolerance or an operator
    // on the second term needs the grouped format.
    return terms.size() <= 2 && std::ranges::none_of(terms, hasTolerance) &&
           (terms.size() < 2 || terms[1].logic == LogicOperator::None);
}

void writeLegacyTerms(SetupItem& condition, const LogicTerms& terms) {
    const SetupUndoScope scope(condition, quor::translate("Convert LED Rule Logic to Legacy Format"));
    // Writes both places even for fewer terms: the empty term clears what an earlier second one
    // has left.
    for (size_t index = 0; index < std::size(legacyPlaces); ++index)
        writeTerm(condition, legacyPlaces[index], index < terms.size() ? terms[index] : LogicTerm());
    // Without this, the remaining items would make the condition count as grouped, and the terms
    // just written would be ignored.
    condition.deleteItems(TID_GROUP);
}

void writeGroupedTerms(SetupItem& condition, const LogicTerms& terms) {
    const SetupUndoScope scope(condition, quor::translate("Convert LED Rule Logic to Grouped Format"));
    const quor::RCPtr<SetupGroup> items = condition.getGroup(TID_GROUP);
    // Reached with at least one term, as an empty list fits the legacy format. The group is thus
    // never empty, and the condition is recognised as grouped.
    items->resize(uint32_t(terms.size()));
    for (uint32_t index = 0; index < terms.size(); ++index)
        writeTerm(*items->itemAt(index), groupedPlace, terms[index]);
    // Clears the condition's own fields, so that the terms aren't stored twice.
    for (const TermPlace& place : legacyPlaces) writeTerm(condition, place, {});
}

} // namespace

bool hasLegacyTerms(const SetupItem& condition) {
    // A condition without any terms counts as legacy too.
    return condition.itemCount(TID_GROUP) == 0;
}

LogicTerms readLogicTerms(const SetupItem& condition) {
    LogicTerms terms;
    if (!hasLegacyTerms(condition)) {
        for (const quor::RCPtr<SetupItem>& item : condition.findGroup(TID_GROUP)->items())
            terms.push_back(readTerm(*item, groupedPlace));
        return terms;
    }
    for (const TermPlace& place : legacyPlaces) terms.push_back(readTerm(condition, place));
    // Without a channel, the second term counts if an operator joins it and it holds something.
    // "And" with just a limit of 5 keeps it; the same limit without an operator drops it.
    const bool hasSecond = terms[1].channel || terms[1].lostChannel ||
                           (terms[0].logic != LogicOperator::None && terms[1] != LogicTerm());
    if (!hasSecond) terms.pop_back();
    // Must come after the test above, since a limit of 0 would make an empty second term differ
    // from `LogicTerm()`. The first term stays even if it is empty.
    for (LogicTerm& term : terms) term.limit = term.limit.value_or(0); // as displays do
    return terms;
}

void writeLogicTerms(SetupItem& condition, const LogicTerms& terms) {
    fitsLegacyFormat(terms) ? writeLegacyTerms(condition, terms) : writeGroupedTerms(condition, terms);
}

quor::RCPtr<SetupItem> termReference(const SetupItem& condition, uint32_t position) {
    // Positions count from 0. The legacy format has two, and a position beyond them gives null.
    if (hasLegacyTerms(condition))
        return position < std::size(legacyPlaces)
                   ? condition.findReferenceItem(legacyPlaces[position].reference)
                   : nullptr;
    const quor::RCPtr<SetupItem> term = condition.itemAt(TID_GROUP, position);
    return term ? term->findReferenceItem(groupedPlace.reference) : nullptr;
}
