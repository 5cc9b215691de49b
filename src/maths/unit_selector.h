#pragma once

#include "framework/models/random_access_model.h"
#include "framework/units/unit_system.h"
#include "widgets/grid/auto_complete_handler.h"
#include "widgets/inputs/button_edit.h"

namespace qtr {

/// A unit that is offered while the user types. If `unit` is null, the suggestion stands for no unit.
struct UnitSuggestion {
    const quor::units::UnitQuantity* quantity = nullptr;
    const quor::units::Unit* unit = nullptr;
};
/// Returns a text such as "Speed: Kilometres / Hour [km/h]".
quor::String displayText(const UnitSuggestion& suggestion);

/// A field that contains a unit, or none. The user types its name or abbreviation, or selects it in a dialog.
class UnitSelector : public qwx::ButtonEdit {
  public:
    UnitSelector(wxWindow* parent, quor::units::UnitSystemImmutable units,
                 const quor::units::UnitID& shown = {}, long style = 0);

    /// Emitted when the unit has changed, but not by `showUnit`.
    const quor::Signal<const quor::units::UnitID&> unitChanged;

    quor::String dialogTitle;
    /// The quantity that the dialog shows first if there is no unit.
    quor::String defaultQuantity;
    /// Whether the user can enter a text that isn't a known unit.
    bool acceptsUnknown = false;

    /// `setUnits` and `setQuantity` set which units are offered. The present unit stays, even if it isn't
    /// offered.
    void setUnits(quor::units::UnitSystemImmutable units);
    /// An empty text stands for all quantities.
    void setQuantity(const quor::String& quantity);
    /// Sets whether the user can remove the unit.
    void setAllowsNone(bool allows);

    const quor::units::UnitID& unit() const { return current; }
    /// Returns the unit as it was passed to `showUnit`. `unit` may have another name for it.
    const quor::units::UnitID& givenUnit() const { return given; }
    void setUnit(const quor::units::UnitID& unit);
    /// Sets the unit without emitting `unitChanged`.
    void showUnit(const quor::units::UnitID& unit);
    /// Shows that several objects are selected whose units differ.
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
