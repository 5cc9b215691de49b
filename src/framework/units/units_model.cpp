/*
 * Searches a list of quantities for units, and derives full ids, abbreviations and conversions
 * from the unit found. An id with a quantity is looked up in that quantity alone; an id without
 * one goes through the quantities in the order of their rows. Quantities are held by pointer, so
 * copying a model duplicates each of them.
 */
#include "framework/units/units_model.h"

#include <utility>

namespace quor::units {

UnitQuantityFieldTraits::UnitQuantityFieldTraits() {
    columns.emplace_back().textGetter = [](const auto& quantity) { return quantity->displayText(); };
}

UnitsModel::UnitsModel(const UnitsModel& other) : UnitsModel() {
    *this = other;
}

UnitsModel::UnitsModel(UnitsModel&& other) noexcept : UnitsModel() {
    *this = std::move(other);
}

UnitsModel& UnitsModel::operator=(const UnitsModel& other) {
    if (this == &other) return *this;
    // The copies are complete before the rows are replaced, so a failure while copying leaves this
    // model as it was.
    Container copies;
    copies.reserve(other.rows().size());
    for (const auto& quantity : other.rows()) copies.push_back(std::make_unique<UnitQuantity>(*quantity));
    rows() = std::move(copies);
    return *this;
}

UnitsModel& UnitsModel::operator=(UnitsModel&& other) noexcept {
    // Swapping hands the old rows to `other` instead of destroying them here.
    rows().swap(other.rows());
    return *this;
}

UnitQuantity& UnitsModel::addQuantity(const String& id, const String& name) {
    return addQuantity(UnitQuantity(id, name));
}

UnitQuantity& UnitsModel::addQuantity(UnitQuantityData quantity) {
    // The quantity has its own place on the heap, so the returned reference survives when the list
    // of rows grows.
    auto row = std::make_unique<UnitQuantity>(std::move(quantity));
    UnitQuantity& added = *row;
    append(std::move(row));
    return added;
}

const UnitQuantity* UnitsModel::findQuantity(const String& id) const {
    const int row = indexOfQuantity(id);
    return row < 0 ? nullptr : rows()[row].get();
}

UnitQuantity* UnitsModel::findQuantity(const String& id) {
    const int row = indexOfQuantity(id);
    return row < 0 ? nullptr : rows()[row].get();
}

int UnitsModel::indexOfQuantity(const String& id) const {
    for (int row = 0; row < rowCount(); ++row)
        if (rows()[row]->id == id) return row;
    return -1;
}

const Unit* UnitsModel::findInAll(Search search, const String& text) const {
    for (const auto& quantity : rows())
        if (const Unit* unit = ((*quantity).*search)(text)) return unit;
    return nullptr;
}

const Unit* UnitsModel::findUnit(const UnitID& id) const {
    if (!id.quantity.empty()) {
        const UnitQuantity* const quantity = findQuantity(id.quantity);
        return quantity ? quantity->findUnitById(id.unit) : nullptr;
    }
    // Ids are tried in all quantities before names, so an id in a later quantity beats a name in
    // an earlier one.
    const Unit* const unit = findInAll(&UnitQuantity::findUnitById, id.unit);
    return unit ? unit : findInAll(&UnitQuantity::findUnitByName, id.unit);
}

const Unit* UnitsModel::lookupUnit(const UnitID& id) const {
    if (!id.quantity.empty()) {
        const UnitQuantity* const quantity = findQuantity(id.quantity);
        if (!quantity) return nullptr;
        // Within a known quantity, an id beats an abbreviation, and names are not tried.
        const Unit* const unit = quantity->findUnitById(id.unit);
        return unit ? unit : quantity->findUnitByAbbreviation(id.unit);
    }
    // Without a quantity, abbreviations come first: if "x" is the abbreviation of one unit and the
    // id of another, the first of these is returned, even from a later quantity.
    for (const Search search :
         {&UnitQuantity::findUnitByAbbreviation, &UnitQuantity::findUnitById, &UnitQuantity::findUnitByName})
        if (const Unit* unit = findInAll(search, id.unit)) return unit;
    return nullptr;
}

UnitID UnitsModel::canonicalize(UnitID id) const {
    if (const Unit* unit = lookupUnit(id)) {
        id.unit = unit->id.unit;
        id.quantity = unit->id.quantity;
    }
    return id;
}

UnitID UnitsModel::canonicalUnitId(const UnitID& id) const {
    const Unit* const unit = lookupUnit(id);
    return unit ? unit->id : id;
}

String UnitsModel::abbreviationOf(const UnitID& id) const {
    const Unit* unit = findUnit(id);
    if (!unit) unit = lookupUnit(id); // for example, "kph" for "km/h"
    return unit ? unit->abbreviation : id.unit;
}

StringList UnitsModel::quantitiesOfUnit(const UnitID& id) const {
    // A given quantity is returned as it stands, without a test whether it has the unit.
    if (!id.quantity.empty()) return {id.quantity};
    StringList quantities;
    for (const auto& quantity : rows())
        if (quantity->findUnit(id)) quantities.push_back(quantity->id);
    return quantities;
}

std::optional<UnitScaling> UnitsModel::convert(const UnitID& from, const UnitID& to) const {
    return from.quantity == to.quantity ? conversion(from.quantity, from, to) : std::nullopt;
}

std::optional<UnitScaling> UnitsModel::conversion(const String& quantity, const UnitID& from,
                                                  const UnitID& to) const {
    const UnitQuantity* const found = findQuantity(quantity);
    if (!found) return std::nullopt;
    // These searches ignore the quantity in the ids and also accept abbreviations, aliases and
    // names.
    const Unit* const source = found->findUnit(from);
    const Unit* const target = found->findUnit(to);
    return source && target ? found->conversion(*source, *target) : std::nullopt;
}

} // namespace quor::units
