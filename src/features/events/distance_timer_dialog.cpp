/*
 * Pairs a number field with a list of length units, which start at 0.25 and "mi". Callers read the
 * number from the public field, and `speedUnit` derives a unit of speed from the selected symbol.
 */
#include "features/events/distance_timer_dialog.h"

#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

DistanceTimerDialog::DistanceTimerDialog(wxWindow* parent)
    : Dialog(parent, translate("Distance Timer"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "DistanceTimerDialog"),
      distance(new qwx::DoubleEdit(this, 0.25)),
      units(new qwx::DataBoundComboBox<quor::String>(this)) {
    // The shown texts are translated, but the symbols are the same in each language, so
    // `selectValue` and `speedUnit` can rely on them.
    units->appendItems({{translate("Metres"), "m"},
                        {translate("Kilometers"), "km"},
                        {translate("Miles"), "mi"},
                        {translate("Feet"), "ft"}});
    units->selectValue("mi");
    auto* const label = new qwx::Label(this);
    quor::AssignHelpId("DistanceTimerDialog/distanceLabel", label);
    quor::AssignHelpId("DistanceTimerDialog/distance", distance);
    quor::AssignHelpId("DistanceTimerDialog/units", units);

    constexpr int gap = 10;
    auto row = qwx::SizerChain::horizontal(gap);
    row.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(distance, 1, wxEXPAND).add(units, 1, wxEXPAND);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical(gap);
    // The spacer takes the spare height, so the buttons stay at the bottom when the user enlarges
    // the dialog.
    content.add(row, 0, wxEXPAND).addSpacer(0, 1).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize, "DistanceTimerDialog/geometry");
}

quor::units::UnitID DistanceTimerDialog::speedUnit() const {
    // Selecting "km" gives "km/s". A unit must be selected, which the constructor provides for at
    // the start.
    return {units->value().value() + "/s", "speed"};
}
