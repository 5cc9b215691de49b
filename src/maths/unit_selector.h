#pragma once

#include "framework/models/random_access_model.h"
#include "framework/units/unit_system.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/button_edit.h"

namespace qtr {

/// One of the units that are offered while the user types. Without one, it stands for no unit.
struct UnitSuggestion {
    const quor::units::UnitQuantity* quantity = nullptr;
    const quor::units::Unit* unit = nullptr;
};
/// "Speed: Kilometres / Hour [km/h]"
quor::String displayText(const UnitSuggestion& suggestion);

/// A box with a unit, or none. The user types its name or abbreviation, or chooses it in a dialog.
class UnitSelector : public qwx::ButtonEdit {
  public:
    UnitSelector(wxWindow* parent, quor::units::UnitSystemImmutable units,
                 const quor::units::UnitID& shown = {}, long style = 0);

    /// The selector has another unit, whoever gave it, or the user has chosen the same one in the dialog.
    const quor::Signal<const quor::units::UnitID&> unitChanged;

    /// Of the dialog.
    quor::String dialogTitle;
    /// The one that the dialog shows first while there is no unit.
    quor::String defaultQuantity;
    /// Whether texts that name no unit become one.
    bool acceptsUnknown = false;

    /// These two change what is offered. The unit stays, whether or not it is.
    void setUnits(quor::units::UnitSystemImmutable units);
    /// Empty for all quantities.
    void setQuantity(const quor::String& quantity);
    /// Without it, the user can't take the unit away.
    void setAllowsNone(bool allows);

    const quor::units::UnitID& unit() const { return current; }
    /// The unit by the name that it was given by, which may be another one.
    const quor::units::UnitID& givenUnit() const { return given; }
    void setUnit(const quor::units::UnitID& unit);
    /// The same without telling anybody.
    void showUnit(const quor::units::UnitID& unit);
    /// For a selection of units that differ.
    void setMultiple();

  private:
    void bindEvents();
    void listSuggestions();
    bool matches(const quor::String& text, const quor::ModelIndex& index) const;
    void suggest(const quor::String& text);
    wxRect listAnchor() const;
    quor::ModelIndex offeredRow(const quor::units::Unit* unit) const;
    quor::ModelIndex sameNamed(const quor::ModelIndex& suggestion);
    void highlightBest(const quor::String& text);
    const quor::units::Unit* findTyped(const quor::String& text) const;
    quor::String unitText() const;
    void commitText(const quor::String& text);
    void onKeyDown(wxKeyEvent& event);
    void browse();

    quor::units::UnitSystemImmutable units;
    quor::String quantity;
    bool allowsNone = true;
    quor::units::UnitID current;
    quor::units::UnitID given;
    bool multiple = false;
    quor::VectorModel<UnitSuggestion> offered;
    qwx::AutoCompleteHandler suggestions;
};

} // namespace qtr
