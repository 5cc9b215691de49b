/*
 * Manages the units of one quantity: searches them, converts between them and shows them as rows
 * of a flat list. A unit is scaled either from the root unit or from another unit that
 * `relativeTo` names. `conversion` computes directly when neither unit is relative, and otherwise
 * walks a temporary `UnitGraph`. `resolveRelativeUnits` fills in the scaling that is missing, and
 * `copyResolvedScales` takes such results over from another quantity. Searches return pointers
 * into the vector of units, which adding or removing units can invalidate.
 */
#include "framework/units/unit_quantity.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/translate.h"

namespace quor::units {

namespace {

// Returns the first match in the order of the list, or null. The pointer leads into the vector
// itself.
template <class Condition>
const Unit* firstUnit(const std::vector<Unit>& units, Condition condition) {
    const auto found = std::find_if(units.begin(), units.end(), condition);
    return found == units.end() ? nullptr : &*found;
}

bool isResolved(const Unit& unit) {
    return unit.scaling.isKnown() && unit.relativeScaling.isKnown();
}

/// True if `resolved` is the same unit with its missing scaling computed. An id may occur twice in a
/// quantity, so the known scaling is compared, too.
bool isResolvedFrom(const Unit& resolved, const Unit& unit) {
    // One equal scaling is enough, as the other may be the one that was missing.
    return resolved.id.unit == unit.id.unit && resolved.relativeTo == unit.relativeTo &&
           (resolved.scaling == unit.scaling || resolved.relativeScaling == unit.relativeScaling);
}

/// Knows to which unit each unit of a quantity is relative. The root is relative to itself.
class UnitGraph {
  public:
    // Throws if there is no root, or if a unit names a base that the quantity doesn't have.
    explicit UnitGraph(const UnitQuantity& quantity);

    std::optional<UnitScaling> pathConversion(const Unit& from, const Unit& to) const;

  private:
    using Path = std::vector<const Unit*>;

    /// Returns the units from this one up to the root, or once around a circle.
    Path pathFrom(const Unit& unit) const;
    /// Returns the conversion from the unit at `end` to the one at `begin`.
    static UnitScaling scalingAlong(Path::const_iterator begin, Path::const_iterator end);

    // The keys are addresses of units in the quantity, so the graph is valid only until its vector
    // changes, and a copy of a unit isn't found.
    std::map<const Unit*, const Unit*> bases;
};

UnitGraph::UnitGraph(const UnitQuantity& quantity) {
    const Unit* const root = quantity.rootUnit();
    if (!root)
        throw Exception(translate("UnitGraph: Root (identity scaled) unit not defined for quantity "
                                  "'%1' (\"%2\")")
                            .arg(quantity.id)
                            .arg(quantity.displayText()));
    for (const Unit& unit : quantity.units) {
        const UnitID baseId{unit.relativeTo, unit.id.quantity};
        const Unit* const base =
            unit.relativeTo.empty()
                ? root
                : firstUnit(quantity.units, [&](const Unit& other) { return other.id == baseId; });
        if (!base)
            throw Exception(translate("UnitGraph: Relative unit '%0' not found for quantity '%1' (\"%2\")")
                                .arg(baseId.toText())
                                .arg(quantity.id)
                                .arg(quantity.displayText()));
        bases[&unit] = base;
    }
}

UnitGraph::Path UnitGraph::pathFrom(const Unit& unit) const {
    Path path;
    // Stops at the first unit that is already in the path. The root ends it this way, being its
    // own base, and a circle can't run forever.
    for (const Unit* step = &unit; std::find(path.begin(), path.end(), step) == path.end();
         step = bases.at(step))
        path.push_back(step);
    return path;
}

UnitScaling UnitGraph::scalingAlong(Path::const_iterator begin, Path::const_iterator end) {
    UnitScaling scaling;
    while (end != begin) {
        // Starts at the unit nearest to the root and goes down, since each scaling applies to the
        // result of the one above it. The unit at `end` itself isn't included.
        const Unit& unit = **--end;
        // A unit below the root may have only its absolute scaling, which is then the same
        // conversion.
        const bool isAbsolute = unit.relativeTo.empty() && !unit.relativeScaling.isKnown();
        scaling = scaling.then(isAbsolute ? unit.scaling : unit.relativeScaling);
    }
    return scaling;
}

std::optional<UnitScaling> UnitGraph::pathConversion(const Unit& from, const Unit& to) const {
    if (!bases.contains(&from) || !bases.contains(&to)) return std::nullopt;
    const Path start = pathFrom(from);
    const Path target = pathFrom(to);
    // Finds the nearest common unit. What lies above it isn't needed, so an unknown scaling there
    // does no harm. Paths without a common unit end in a circle.
    const auto meeting = std::find_first_of(target.begin(), target.end(), start.begin(), start.end());
    if (meeting == target.end())
        throw Exception(translate("UnitGraph::pathConversion: Infinite loop detected converting %0 to %1")
                            .arg(from.id.toText())
                            .arg(to.id.toText()));
    const UnitScaling toStart = scalingAlong(start.begin(), std::find(start.begin(), start.end(), *meeting));
    const UnitScaling toTarget = scalingAlong(target.begin(), meeting);
    if (!toStart.isKnown() || !toTarget.isKnown()) return std::nullopt;
    // Goes back from `from` to the common unit, then on to `to`. With the factors 2 and 5, 10
    // becomes 5 and then 25.
    return toStart.inverse().then(toTarget);
}

} // namespace

UnitQuantity::UnitQuantity(const String& id, const String& name) {
    this->id = id;
    this->name = name;
}

void UnitQuantity::addUnit(Unit unit) {
    // The unitless unit keeps its empty id, by which it is recognised.
    if (!unit.id.isEmpty()) unit.id.quantity = id;
    units.push_back(std::move(unit));
    const int row = rowCount() - 1;
    // Announced after the insertion, so that listeners find the new row in place.
    announceRowsInserted(ModelIndex(), row, row);
    notifyChanged();
}

bool UnitQuantity::removeUnit(const Unit& unit) {
    // Only the id counts, so the argument may be a copy. If the id occurs twice, the first unit is
    // removed.
    const Unit* const found = findUnitById(unit.id.unit);
    if (found) eraseUnit(narrow_cast<int>(found - units.data()));
    // After the removal the pointer is only compared with null, not followed.
    return found;
}

void UnitQuantity::eraseUnit(int row) {
    // Ignores a row that doesn't exist, and then announces nothing.
    if (row < 0 || row >= rowCount()) return;
    units.erase(units.begin() + row);
    announceRowsRemoved(ModelIndex(), row, row);
    notifyChanged();
}

const Unit* UnitQuantity::findUnitById(const String& text) const {
    return firstUnit(units, [&](const Unit& unit) { return unit.id.unit == text; });
}

const Unit* UnitQuantity::findUnitByAbbreviation(const String& text) const {
    // Goes through the abbreviations of all units before any alias, so an alias can't hide another
    // unit's abbreviation.
    const Unit* const unit = firstUnit(units, [&](const Unit& unit) { return unit.abbreviation == text; });
    if (unit) return unit;
    return firstUnit(units, [&](const Unit& unit) {
        return std::find(unit.aliases.begin(), unit.aliases.end(), text) != unit.aliases.end();
    });
}

const Unit* UnitQuantity::findUnitByName(const String& text) const {
    return firstUnit(units, [&](const Unit& unit) { return unit.name == text; });
}

// Looks for the text as an id, then as an abbreviation or alias, then as a name. The quantity and
// qualifier in the argument are ignored.
const Unit* UnitQuantity::findUnit(const UnitID& id) const {
    if (const Unit* unit = findUnitById(id.unit)) return unit;
    if (const Unit* unit = findUnitByAbbreviation(id.unit)) return unit;
    return findUnitByName(id.unit);
}

const Unit* UnitQuantity::rootUnit() const {
    const auto isCandidate = [](const Unit& unit) {
        return unit.scaling.isIdentity() && unit.relativeTo.empty();
    };
    // A user's unit with the same scaling may stand earlier in the list, but becomes the root only
    // if no built-in unit qualifies.
    const Unit* const builtIn =
        firstUnit(units, [&](const Unit& unit) { return isCandidate(unit) && !unit.fromUserFile; });
    return builtIn ? builtIn : firstUnit(units, isCandidate);
}

std::optional<UnitScaling> UnitQuantity::conversion(const Unit& from, const Unit& to) const {
    // Both units must be elements of this quantity here, as the graph knows them by address. This
    // path can throw.
    if (!from.relativeTo.empty() || !to.relativeTo.empty()) return UnitGraph(*this).pathConversion(from, to);
    if (!from.scaling.isKnown() || !to.scaling.isKnown()) return std::nullopt;
    // Back to the root unit, then on to the target: 5 kPa are 5000 Pa and so 0.05 bar.
    return from.scaling.inverse().then(to.scaling);
}

void UnitQuantity::checkRelativeUnits() const {
    // Building the graph does the checks and throws if one fails; the result isn't needed.
    static_cast<void>(UnitGraph(*this));
}

bool UnitQuantity::resolveRelativeUnits() {
    const Unit* const root = rootUnit();
    if (!root) return false;

    // Points into the vector, so no unit may be added or removed until the end.
    std::vector<Unit*> missing;
    for (Unit& unit : units)
        if (!isResolved(unit)) missing.push_back(&unit);
    const bool wereMissing = !missing.empty();

    const auto isDone = [&](Unit* unit) {
        const Unit* const base = unit->relativeTo.empty() ? root : findUnitById(unit->relativeTo);
        // With an unknown base there is nothing to wait for: the unit leaves the list with its
        // scaling still missing.
        if (!base) return true;
        // Waits for the base, which a later pass may complete.
        if (unit != root && !isResolved(*base)) return false; // the root is relative to itself
        // Computes whichever scaling is missing from the base. With a base factor of 0.001 and a
        // relative factor of 10, the absolute factor is 0.01.
        if (!unit->relativeScaling.isKnown())
            unit->relativeScaling = base->scaling.inverse().then(unit->scaling);
        else
            unit->scaling = base->scaling.then(unit->relativeScaling);
        return true;
    };
    // Repeats this, since a unit may stand before the unit to which it is relative.
    while (std::erase_if(missing, isDone) != 0) continue;
    // Tells whether there was anything to compute, not whether it succeeded. Units in a circle
    // stay unresolved, as the loop ends after a pass that completes none.
    return wereMissing;
}

void UnitQuantity::copyResolvedScales(const UnitQuantity& source) {
    for (Unit& unit : units) {
        // Complete units keep their own values, even if the source has others.
        if (isResolved(unit)) continue;
        const Unit* const resolved =
            firstUnit(source.units, [&](const Unit& other) { return isResolvedFrom(other, unit); });
        if (!resolved) continue;
        unit.scaling = resolved->scaling;
        unit.relativeScaling = resolved->relativeScaling;
    }
}

const Unit* UnitQuantity::unitAt(const ModelIndex& index) const {
    // Null for a row out of range, which the callers answer with an empty value.
    return index.row() >= 0 && index.row() < rowCount() ? &units[index.row()] : nullptr;
}

String UnitQuantity::getText(const ModelIndex& index, ValueRole role) const {
    const Unit* const unit = unitAt(index);
    if (!unit) return {};
    switch (role) {
        case ValueRole::Text:
            return unit->name + " [" + unit->abbreviation + "]";
        case ValueRole::SecondText:
            return unit->id.toText();
        case ValueRole::Name:
            return unit->id.unit;
        default:
            return {};
    }
}

Variant UnitQuantity::getValue(const ModelIndex& index, ValueRole role) const {
    const Unit* const unit = unitAt(index);
    if (!unit || role != ValueRole::Icon) return {};
    return String(unit->fromUserFile ? "units-user" : "units");
}

int UnitQuantity::rowCount(const ModelIndex& parent) const {
    // The list is flat: only the null parent has rows.
    return parent.isNull() ? narrow_cast<int>(units.size()) : 0;
}

int UnitQuantity::getFlags(const ModelIndex&) const {
    return ModelFlag::ReadOnlyCell;
}

} // namespace quor::units
