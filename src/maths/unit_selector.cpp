/*
 * Keeps a unit in step with a text field, a popup of suggestions and a dialog. `offered` holds the
 * rows that the settings allow, and the popup shows a filtered view of them, so its indexes must
 * be mapped to and from `offered`. `findTyped` gives typed text its meaning, both for highlighting
 * and for committing. Accepted choices end in `showUnit`, which sets the unit, text and tooltip
 * together, while `setUnit` and `browse` add the signal. The rows point into the unit system, so
 * they are rebuilt when it changes.
 */
#include "maths/unit_selector.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "maths/unit_selector_dialog.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/unread_text.h"

namespace qtr {

using quor::ModelIndex;
using quor::String;
using quor::units::Unit;
using quor::units::UnitID;

namespace {

constexpr int leastWidth = 250;
constexpr int leastListWidth = 320; // enough for whole labels, even below a narrow cell

bool startsWith(const String& text, const String& beginning) {
    // Ignores case. A text shorter than the beginning doesn't match, and an empty beginning
    // matches everything.
    return text.Left(beginning.length()).IsSameAs(beginning, false);
}

} // namespace

String displayText(const UnitSuggestion& suggestion) {
    if (!suggestion.unit) return {};
    return String("%0: %1 [%2]")
        .arg(suggestion.quantity->displayText())
        .arg(suggestion.unit->name)
        .arg(suggestion.unit->abbreviation);
}

UnitSelector::UnitSelector(wxWindow* parent, quor::units::UnitSystemImmutable units, const UnitID& shown,
                           long style)
    : ButtonEdit(parent, {}, "...", style),
      dialogTitle(quor::translate("Select Units")),
      suggestions(edit, this) {
    suggestions.filter = qwx::SuggestionFilter::AllWithoutText;
    suggestions.selectsAtOnce = false;
    suggestions.matches = [this](const String& text, const ModelIndex& index) {
        return matches(text, index);
    };
    bindEvents();
    // The units must be set before `showUnit`, which looks the unit up in them.
    setUnits(std::move(units));
    showUnit(shown);
    SetMinSize({leastWidth, -1});
}

void UnitSelector::bindEvents() {
    edit->edited.connect(this, &UnitSelector::suggest);
    edit->isComplete = [this](const String& text) {
        // The field's own text is always complete, even if its unit is unknown. An empty text
        // otherwise needs `allowsNone`.
        return text == unitText() || (text.empty() ? allowsNone : acceptsUnknown || findTyped(text));
    };
    edit->committed.connect(this, &UnitSelector::commitText);
    edit->focusLost.connect(this, [this] { suggestions.close(); });
    edit->Bind(wxEVT_KEY_DOWN, &UnitSelector::onKeyDown, this);
    edit->Bind(wxEVT_MOUSEWHEEL, &qwx::AutoCompleteHandler::onMouseWheel, &suggestions);
    suggestions.accepted.connect(this, [this](const ModelIndex& index) {
        const Unit* const accepted = offered.rowAt(index).unit;
        setUnit(accepted ? accepted->id : UnitID());
    });
    button->setAcceptsFocus(false); // Tab leads from the text to the next field
    button->clicked.connect(this, &UnitSelector::browse);
}

// ---- What is offered

void UnitSelector::setUnits(quor::units::UnitSystemImmutable newUnits) {
    if (newUnits == units) return;
    // The old system must no longer rebuild the list of this selector. There is none on the first
    // call; the new one must not be null.
    if (units) units->changed.disconnect(this);
    units = std::move(newUnits);
    units->changed.connect(this, &UnitSelector::listSuggestions);
    listSuggestions();
}

void UnitSelector::setQuantity(const String& newQuantity) {
    if (quantity == newQuantity) return;
    quantity = newQuantity;
    listSuggestions();
}

void UnitSelector::setAllowsNone(bool allows) {
    allowsNone = allows;
    listSuggestions();
}

void UnitSelector::listSuggestions() {
    // The popup lets go of the rows before they are replaced, as its indexes refer to them.
    suggestions.setModel(nullptr);
    std::vector<UnitSuggestion> rows;
    // The row for no unit has a null `unit` and must come first: `highlightBest` relies on it.
    if (allowsNone) rows.emplace_back();
    for (const auto& group : units->effective().rows()) {
        if (!quantity.empty() && group->id != quantity) continue;
        for (const Unit& unit : group->units)
            if (!unit.id.isEmpty()) rows.push_back({group.get(), &unit}); // an empty id stands for no unit
    }
    offered.assign(std::move(rows));
    suggestions.setModel(&offered);
}

bool UnitSelector::matches(const String& text, const ModelIndex& index) const {
    const auto& [group, unit] = offered.rowAt(index);
    // The row for no unit matches any text. Adding "s" lets a plural match, and still covers the
    // singular, which is its beginning.
    return !unit || startsWith(unit->id.unit, text) || startsWith(unit->id.quantity, text) ||
           startsWith(unit->name + "s", text) || startsWith(unit->abbreviation, text) ||
           startsWith(group->displayText(), text);
}

wxRect UnitSelector::listAnchor() const {
    wxRect anchor = GetScreenRect();
    anchor.width = std::max(anchor.width, leastListWidth);
    return anchor;
}

void UnitSelector::suggest(const String& text) {
    suggestions.showSuggestions(text, listAnchor());
    if (suggestions.isPopupShown()) highlightBest(text);
}

ModelIndex UnitSelector::offeredRow(const Unit* unit) const {
    // Compares addresses, so the unit must come from the present system. Null finds the row for no
    // unit, if there is one.
    const auto row = std::ranges::find(offered.rows(), unit, &UnitSuggestion::unit);
    return row == offered.rows().end() ? ModelIndex() : ModelIndex(int(row - offered.rows().begin()), 0);
}

/// Returns the unit that the suggestion's name stands for, as several units can be named "Celsius".
ModelIndex UnitSelector::sameNamed(const ModelIndex& suggestion) {
    // The suggestion must stand for a unit, as its pointer is followed. If the popup's filter
    // hides the unit that the name means, the suggestion itself is kept.
    const auto& list = *suggestions.popupGrid().model();
    const Unit& unit = *offered.rowAt(list.mapToRoot(suggestion)).unit;
    const ModelIndex meant = list.mapFromRoot(offeredRow(findTyped(unit.name)));
    return meant.isValid() ? meant : suggestion;
}

/// Highlights the suggestion that Enter will accept.
void UnitSelector::highlightBest(const String& text) {
    qwx::AbstractModelGrid& list = suggestions.popupGrid();
    const Unit* const named = text.empty() ? nullptr : findTyped(text);
    const ModelIndex row = offeredRow(named);
    ModelIndex best;
    // An unknown text also gives a null unit, and thus the row for no unit. The second condition
    // keeps that from being highlighted unless the text is empty.
    if (row.isValid() && (named || text.empty())) best = list.model()->mapFromRoot(row);
    const int firstUnit = allowsNone ? 1 : 0;
    // Otherwise the first unit is proposed, after the row for no unit. If unknown texts are
    // accepted, nothing is, so that Enter keeps what was typed.
    if (!best.isValid() && !text.empty() && !acceptsUnknown && firstUnit < list.rowCount())
        best = sameNamed({firstUnit, 0});
    if (!best.isValid()) return list.clearSelection();
    list.setSelection(quor::ModelSelection(best));
    list.ensureIndexVisible(best);
}

// ---- The unit

void UnitSelector::setUnit(const UnitID& unit) {
    // A copy, as `showUnit` overwrites `current`.
    const UnitID before = current;
    const bool wasMultiple = multiple;
    showUnit(unit);
    given = current;
    const UnitID now = current; // a slot may destroy the selector
    // With several units shown, `current` is empty, so choosing no unit would look like no change
    // without `wasMultiple`.
    if (wasMultiple || now != before) unitChanged.emit(now);
}

void UnitSelector::showUnit(const UnitID& unit) {
    multiple = false;
    given = unit;
    // Different names of one unit get the same id here, while `given` keeps the caller's. An empty
    // id isn't looked up.
    current = unit.isEmpty() ? unit : units->effective().canonicalUnitId(unit);
    setText(unitText());
    const UnitSuggestion shown{units->findQuantity(current.quantity), units->findUnit(current)};
    edit->SetToolTip(current.isEmpty() ? quor::translate("No Selection") : displayText(shown));
}

void UnitSelector::setMultiple() {
    multiple = true;
    current = given = {};
    ButtonEdit::setMultiple();
    edit->UnsetToolTip();
}

String UnitSelector::unitText() const {
    if (current.isEmpty()) return {};
    const Unit* const unit = units->effective().lookupUnit(current);
    return unit ? String("%0 [%1]").arg(unit->name).arg(unit->abbreviation) : current.toText();
}

/// Returns the offered unit that the text names, or null.
const Unit* UnitSelector::findTyped(const String& text) const {
    const UnitID typed = UnitID::fromText(text);
    const Unit* found = nullptr;
    // With a quantity set, a text that names another quantity isn't looked up as an id.
    if (quantity.empty()) {
        found = units->effective().lookupUnit(typed);
    } else if (typed.quantity.empty() || typed.quantity == quantity) {
        if (const auto* const group = units->effective().findQuantity(quantity))
            found = group->findUnit(typed);
    }
    if (found) return found;
    // Ids take precedence over names. If several units share a name, the first one offered is
    // found. Case is ignored, and a final "s" is allowed.
    const auto named = std::ranges::find_if(offered.rows(), [&](const UnitSuggestion& row) {
        return row.unit &&
               (row.unit->name.IsSameAs(text, false) || (row.unit->name + "s").IsSameAs(text, false));
    });
    return named == offered.rows().end() ? nullptr : named->unit;
}

void UnitSelector::commitText(const String& text) {
    // Leaving the field unchanged must neither emit a signal nor replace `given`. With several
    // units shown, even an empty text is a choice.
    if (!multiple && text == unitText()) return;
    if (text.empty() && allowsNone) return setUnit({});
    const Unit* const found = text.empty() ? nullptr : findTyped(text);
    if (found) {
        setUnit(found->id);
    } else if (acceptsUnknown && !text.empty()) {
        setUnit(UnitID::fromText(text));
    } else {
        // The text stands for nothing usable, so the previous state is restored. Passing `given`
        // instead of `current` keeps the name that the caller used.
        qwx::noteUnreadText(*edit, text);
        if (multiple)
            setMultiple();
        else
            showUnit(given);
    }
}

// ---- The user

void UnitSelector::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isEnter = key == WXK_RETURN || key == WXK_NUMPAD_ENTER;
    const Unit* const held = current.isEmpty() ? nullptr : units->effective().lookupUnit(current);
    // The list opens at the present unit, or at no row if several are shown.
    if (suggestions.openByArrow(event, listAnchor(), multiple ? ModelIndex() : offeredRow(held)))
        return edit->SelectAll(); // so that typing replaces the text
    if (key == WXK_TAB) {
        event.Skip(); // leaves the field, and accepts no suggestion
    } else if (isEnter && !suggestions.currentSuggestion().isValid()) {
        suggestions.close();
        event.Skip(); // the typed text is used
    } else {
        suggestions.onKeyDown(event);
    }
}

void UnitSelector::browse() {
    const quor::Guard self(this);
    // Finishing the edit can commit the typed text, and a slot of `unitChanged` may then destroy
    // the selector.
    edit->finish();
    if (!self.isAlive()) return;
    UnitSelectorDialog dialog(this, dialogTitle, units->effective(), quantity);
    UnitID first = current;
    // Only the quantity is filled in, so the dialog opens there without a unit.
    if (first.isEmpty()) first.quantity = defaultQuantity;
    dialog.setSelection(first);
    if (multiple) dialog.clearSelection();
    // The selector can also disappear while the dialog handles events.
    if (dialog.ShowModal() != wxID_OK || !self.isAlive()) return;
    showUnit(dialog.unitId());
    // Emitted even if the same unit was chosen. The copy stays valid if `current` is destroyed
    // with the selector.
    unitChanged.emit(UnitID(current)); // a slot may destroy the selector
    if (self.isAlive()) qwx::tellChoice(*this);
}

} // namespace qtr
