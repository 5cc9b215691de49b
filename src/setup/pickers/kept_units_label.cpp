/*
 * Shows the units of an input in a label, or hides it. showInput() finds the units, and
 * showUnits() turns them into text and touches the window only if something changes.
 */
#include "setup/pickers/kept_units_label.h"

#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;
using quor::units::UnitID;

KeptUnitsLabel::KeptUnitsLabel(wxWindow* parent) : Label(parent) {
    SetToolTip(
        translate("The input keeps the units it had when it was chosen. To use its present units, empty the "
                  "field and choose the channel again."));
    Hide();
}

void KeptUnitsLabel::showInput(const quor::RCPtr<SetupItem>& reader, uint16_t number) {
    if (!reader || !reader->isValid()) return void(Hide());
    showUnits(reader->getSetup(), keptInputUnits(reader, number));
}

void KeptUnitsLabel::showUnits(const Setup& setup, const UnitID& units) {
    const String text = keptUnitsText(setup, units);
    // Nothing is done if the text is the same and the label is visible exactly when it has text.
    // This spares the parent a new layout.
    if (text == String(GetLabelText()) && IsShown() != text.empty()) return;
    SetLabel(wxControl::EscapeMnemonics(text));
    Show(!text.empty());
    GetParent()->Layout();
}

String keptUnitsText(const Setup& setup, const UnitID& units) {
    const String name = setup.getUnitSystem()->abbreviationOf(units);
    // Units without an abbreviation give an empty text, which hides the label.
    return name.empty() ? name : translate("in %0").arg(name).text();
}
