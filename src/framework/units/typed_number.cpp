/*
 * Reads numbers that users type with or without a unit, and converts them to the unit of the
 * field. `TypedNumber::read` splits off the digits, and `convert` looks up the text behind them in
 * the field's quantity only. Digits remain text throughout, so a number that needs no conversion
 * keeps what was typed.
 */
#include "framework/units/typed_number.h"

#include <algorithm>
#include <string>

#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/written_number.h"
#include "framework/units/built_in_units.h"
#include "framework/units/unit_system.h"

namespace quor::units {

namespace {

/// As people write it: in any case, and with the names in the plural.
const Unit* findTypedUnit(const UnitQuantity& quantity, const String& text) {
    // The exact search comes first, so that "mW" and "MW" are told apart when typed correctly.
    if (const Unit* const unit = quantity.findUnit({text})) return unit;
    const Unit* found = nullptr;
    for (const Unit& unit : quantity.units) {
        const auto isMeant = [&](const String& sign) { return sign.CmpNoCase(text) == 0; };
        if (!isMeant(unit.id.unit) && !isMeant(unit.abbreviation) && !isMeant(unit.name) &&
            !isMeant(unit.name + "s") && !std::ranges::any_of(unit.aliases, isMeant))
            continue;
        if (found) return nullptr; // mW or MW
        found = &unit;
    }
    return found;
}

// The reference belongs to the kind's system, so the kind must outlive its use.
const UnitsModel& unitsOf(const NumberKind& kind) {
    return kind.system ? kind.system->effective() : builtInUnits();
}

std::optional<std::string> convert(const std::string& digits, const String& unit, const NumberKind& kind) {
    constexpr int exactDigits = 8; // the units' factors have one more
    const UnitsModel& units = unitsOf(kind);
    const Unit* const own = units.lookupUnit(kind.unit);
    // A unit that the system doesn't know can't be converted, but its own text is still accepted.
    if (!own) return !kind.unit.unit.empty() && unit == kind.unit.unit ? std::optional(digits) : std::nullopt;
    const UnitQuantity* const quantity = units.findQuantity(own->id.quantity);
    const Unit* const typed = quantity ? findTypedUnit(*quantity, unit) : nullptr;
    if (!typed) return {};
    // Returns the digits untouched, without the rounding below.
    if (typed == own) return digits;
    const auto scaling = quantity->conversion(*typed, *own);
    const auto number = parseNumber<double>(digits);
    if (!scaling || !number) return {};
    // A distance takes only the factor: a tolerance of 10 K is 18 °F, without the offset.
    const double converted = kind.isDistance ? *number * scaling->m : scaling->apply(*number);
    // Rounding hides the inexact last digits of the factors.
    const auto rounded = stringToDouble(formatDouble(converted, 'g', exactDigits));
    return rounded ? std::optional(shortestText(*rounded, std::chars_format::fixed)) : std::nullopt;
}

} // namespace

String NumberKind::abbreviation() const {
    const Unit* const known = unitsOf(*this).lookupUnit(unit);
    return known ? known->abbreviation : unit.unit;
}

NumberKindGetter commonKindOf(std::vector<NumberKindGetter> kinds) {
    // Copies of a std::function copy what it captures, so the list is shared.
    const auto all = std::make_shared<const std::vector<NumberKindGetter>>(std::move(kinds)); // may be many
    return [all] {
        const NumberKind common = all->empty() ? NumberKind() : all->front()();
        const auto isSame = [&](const NumberKindGetter& kind) { return kind().unit == common.unit; };
        // An empty list passes as well and gives a kind without a unit.
        return std::ranges::all_of(*all, isSame) ? common : NumberKind{.isMixed = true};
    };
}

std::optional<TypedNumber> TypedNumber::read(const String& text, const NumberKind& kind) {
    auto written = WrittenNumber::read(text, hasDecimalCommas());
    if (!written) return {};
    const bool isWhole = kind.isWhole && (written->rest.empty() || written->rest == kind.abbreviation());
    // Reads again without the locale's decimal comma, since a whole number has no fraction. This
    // is done only if no other unit would convert it.
    if (isWhole) written = WrittenNumber::read(text);
    const TypedNumber number{written->digits, written->isDoubtful && !isWhole};
    if (written->rest.empty()) return number;
    const auto converted = convert(written->digits.toUtf8(), written->rest, kind);
    return converted ? std::optional(TypedNumber{String(*converted), number.isDoubtful}) : std::nullopt;
}

UnitID unitOfLabel(const String& label) {
    // Takes the last opening bracket, so "Rate [ms]" gives "ms".
    const size_t begin = label.rfind('['), end = label.find(']', begin);
    if (begin == String::npos || end == String::npos) return {};
    const String text = label.substr(begin + 1, end - begin - 1);
    if (text.empty()) return {};
    // An exact match in any quantity comes before one that ignores case.
    if (const Unit* const unit = builtInUnits().lookupUnit({text})) return unit->id;
    for (const auto& quantity : builtInUnits().rows())
        if (const Unit* const unit = findTypedUnit(*quantity, text)) return unit->id;
    return {};
}

} // namespace quor::units
