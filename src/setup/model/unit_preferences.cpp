/*
 * Keeps the preferred units as rows below one item of the setup, each with a text such as
 * "speed:kph", and tells in which unit a value is shown. The traits turn these texts into two
 * columns, and the editor of the unit column writes back through setUnits. A new unit or preset is
 * first stored by writeUnits. Then apply converts the channels, but only while isActive is true.
 */
#include "setup/model/unit_preferences.h"

#include "framework/base/translate.h"
#include "maths/unit_selector.h"
#include "maths/units_editor.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

// Both lists have the same quantities, so that switching the preset replaces each unit that the
// other one set.
constexpr const char* siUnits[] = {"afr:LA",      "temperature:C", "speed:kph",
                                   "distance:km", "pressure:kPa",  "pressure_gauge:kPa(g)"};
constexpr const char* usUnits[] = {"afr:LA",      "temperature:F", "speed:mph",
                                   "distance:mi", "pressure:psi",  "pressure_gauge:psi(g)"};

UnitID unitsOf(const SetupItem& preference) {
    return UnitID::fromText(preference.getString(VID_UNITS));
}

/// True for units that aren't suitable for short distances, such as the travel of a damper.
bool isLengthOfRoads(const UnitID& units) {
    return units.quantity == "distance" && (units.unit == "km" || units.unit == "mi" || units.unit == "nmi");
}

} // namespace

UnitPreferenceTraits::UnitPreferenceTraits(quor::units::UnitSystemImmutable units) {
    Column& quantityColumn = columns.emplace_back();
    quantityColumn.text = translate("Quantity");
    quantityColumn.textGetter = [units](const auto& preference) {
        const String id = unitsOf(*preference).quantity;
        const quor::units::UnitQuantity* const quantity = units->findQuantity(id);
        return quantity ? quantity->displayText() : id;
    };
    Column& unitColumn = columns.emplace_back();
    unitColumn.text = translate("Unit");
    unitColumn.textGetter = [units](const auto& preference) {
        const UnitID id = unitsOf(*preference);
        const quor::units::Unit* const unit = units->findUnit(units->canonicalize(id));
        return unit ? unit->name : id.unit;
    };
    unitColumn.editorFactory = [units](const auto& preference, const auto& cell) -> wxWindow* {
        const UnitID id = unitsOf(*preference);
        // A null editor keeps the cell from being edited, as an unknown quantity has no units to
        // offer.
        if (!units->findQuantity(id.quantity)) return nullptr;
        // The cast relies on these traits being used only by UnitPreferences.
        auto& preferences = static_cast<UnitPreferences&>(*cell.model);
        auto* const selector = qtr::createUnitsEdit(
            cell, id, units, [&preferences](const UnitID& chosen) { preferences.setUnits(chosen); });
        selector->setQuantity(id.quantity);
        selector->setAllowsNone(false);
        return selector;
    };
    closeAfterEdit = true;
}

UnitPreferences::UnitPreferences(Setup& setup)
    : ModelAddTraits(setup.getUnitSystem()),
      setup(setup),
      list(setup.getInfoItem()->firstItem(TID_UNIT_PREFERENCES)) {
    setGroup(list->getGroup(TID_UNIT_PREFERENCES));
    // Listens to the list's item instead of the group, as the item also gets the events of the group.
    getGroup()->removeListener(this);
    list->addListener(this);

    // Must come before the loop, which adds rows. Only a list that has no rows yet gets auto-apply
    // switched off.
    if (rowCount() == 0) setAutoApply(false);
    // Example: a list with just "speed:mph" keeps that row and gains the other five SI units.
    for (const char* const text : siUnits)
        if (const UnitID units = UnitID::fromText(text); !findPreference(units.quantity)) writeUnits(units);
}

UnitPreferences::~UnitPreferences() {
    list->removeListener(this);
}

// Compares the exact text of the quantity. If two rows have the same quantity, the first one
// counts, here and in writeUnits.
UnitPreferences::Row UnitPreferences::findPreference(const String& quantity) const {
    for (int row = 0; row < rowCount(); ++row)
        if (Row preference = itemAt(row); unitsOf(*preference).quantity == quantity) return preference;
    return nullptr;
}

UnitID UnitPreferences::preferredUnit(const UnitID& units) const {
    const Row preference = isAutoApplied() ? findPreference(units.quantity) : nullptr;
    if (!preference) return units;
    // A unit may have several names, such as "kph" and "km/h".
    const UnitID preferred = unitsOf(*preference);
    const quor::units::UnitSystem& system = *setup.getUnitSystem();
    const bool isSame = system.canonicalize(preferred) == system.canonicalize(units);
    // Example: with "distance:km" preferred, "distance:mi" becomes km, but "distance:mm" stays, as
    // km doesn't suit short distances. With "speed:kph" preferred, "speed:km/h" stays as it is
    // written.
    return isSame || (isLengthOfRoads(preferred) && !isLengthOfRoads(units)) ? units : preferred;
}

void UnitPreferences::setUnits(const UnitID& units) {
    if (units.isEmpty()) return;
    const quor::units::Unit* const unit = setup.getUnitSystem()->findUnit(units);
    // Opened before the write, so that undoing reverts the preference and the converted channels
    // together.
    const SetupUndoScope scope(
        setup, translate("Change unit preference: %0").arg(unit ? unit->name : units.toText()));
    writeUnits(units);
    apply();
}

void UnitPreferences::applyPreset(Preset preset) {
    const bool isSi = preset == Preset::SI;
    const SetupUndoScope scope(
        setup, isSi ? translate("Set units preset (SI)") : translate("Set units preset (US)"));
    for (const char* const text : isSi ? siUnits : usUnits) writeUnits(UnitID::fromText(text));
    apply();
}

// Reuses the row of the quantity, which keeps one row for each. Opens no undo scope, so setUnits
// and applyPreset do that first.
void UnitPreferences::writeUnits(const UnitID& units) {
    const Row preference = findPreference(units.quantity);
    (preference ? preference : appendItem())->setString(VID_UNITS, units.toText());
}

bool UnitPreferences::isAutoApplied() const {
    return list->getBool(VID_AUTO, false);
}

// Stores the flag without calling apply. Until it is stored, isAutoApplied returns false.
void UnitPreferences::setAutoApply(bool isOn) {
    const SetupUndoScope scope(setup, translate("Auto-apply unit preferences: %0").arg(isOn));
    list->insertValueT<uint8_t>(VID_AUTO, isOn);
}

bool UnitPreferences::isActive() const {
    return !setup.isBatch() && isAutoApplied();
}

void UnitPreferences::apply() const {
    // Returns before the scope is opened, so that an inactive call makes no undo step.
    if (!isActive()) return;
    const SetupUndoScope scope(setup, translate("Apply unit preferences"));
    runSetupStages(setup, SetupStage::PreferredUnits, SetupStage::PreferredUnits);
}
