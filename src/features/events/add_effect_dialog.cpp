/*
 * The dialog owns the model that its grid shows, so the row numbers in the grid's selection index
 * straight into the model's list. Selecting rows switches the OK button on or off, and activating
 * a row accepts at once. The caller then copies the chosen entries out with `selectedEffects`.
 */
#include "features/events/add_effect_dialog.h"

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"

AddEffectDialog::AddEffectDialog(wxWindow* parent, std::shared_ptr<Setup> setup)
    : Dialog(parent, quor::translate("Add Effect"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "AddEffectDialog"),
      grid(new qwx::ModelGridAuto(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      okButton(qwx::createOkButton(this)) {
    offered.setSetup(std::move(setup));
    grid->setModel(&offered);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setDeleteKeyEnabled(false);
    grid->look.setEllipsize(true);
    qwx::addHeaderView(*grid);
    // The handler below runs when the selection changes, so the button has to start disabled while
    // nothing is selected.
    okButton->Disable();
    grid->selectionChanged.connect(this, [this] { okButton->Enable(!grid->selection().isEmpty()); });
    grid->activated.connect(this, [this] { accept(); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {qwx::lengthForTexts(300), 500}, "AddEffectDialog/geometry");
    grid->SetFocus();
}

std::vector<EventEffectEntry> AddEffectDialog::selectedEffects() const {
    std::vector<EventEffectEntry> effects;
    // A selected row past the end of the list is skipped: with 5 offered effects, rows 1 and 7
    // give just the entry of row 1.
    for (const int row : grid->selection().rows())
        if (row < offered.rowCount()) effects.push_back(offered.rows()[row]);
    return effects;
}
