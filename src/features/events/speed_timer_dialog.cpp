/*
 * Builds a form with a unit and two speeds, which the caller reads from the public fields once the
 * dialog was confirmed. The speed fields hold no unit of their own but ask the unit selector for
 * it.
 */
#include "features/events/speed_timer_dialog.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/layout/sizer_chain.h"

SpeedTimerDialog::SpeedTimerDialog(wxWindow* parent, const Setup& setup)
    : Dialog(parent, quor::translate("Speed Timer"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "SpeedTimerDialog"),
      units(new qtr::UnitSelector(this, setup.getUnitSystem(), {"mph", "speed"})),
      from(new qwx::DoubleEdit(this, 0)),
      to(new qwx::DoubleEdit(this, 60)) {
    units->setQuantity("speed");
    // The speeds are meaningless without a unit, so the user can't clear it.
    units->setAllowsNone(false);
    // The unit is looked up whenever the function is called, so both fields follow a later choice
    // in the selector.
    for (qwx::DoubleEdit* const speed : {from, to})
        qwx::setNumberKind(*speed, [this] { return quor::units::NumberKind{.unit = units->unit()}; });

    auto fields = qwx::SizerChain::flex(0, 2);
    // Each call fills one row of the two-column grid, label first, so the order of the calls is
    // the order on screen.
    const auto addField = [&](const char* labelKey, const char* key, wxWindow* field) {
        auto* const label = new qwx::Label(this);
        quor::AssignHelpId(labelKey, label);
        quor::AssignHelpId(key, field);
        fields.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(field, 0, wxEXPAND);
    };
    addField("SpeedTimerDialog/unitsLabel", "SpeedTimerDialog/units", units);
    addField("SpeedTimerDialog/fromLabel", "SpeedTimerDialog/from", from);
    addField("SpeedTimerDialog/toLabel", "SpeedTimerDialog/to", to);
    fields.growColumn(1);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(fields, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize, "SpeedTimerDialog/geometry");
}
