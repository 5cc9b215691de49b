#include "features/events/add_effect_dialog.h"

#include <set>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"

AddEffectDialog::AddEffectDialog(wxWindow* parent, std::shared_ptr<Setup> setup)
    : Dialog(parent, quor::translate("Add Effect"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "AddEffectDialog"),
      searchRow(search.createUI(this)),
      grid(new qwx::ModelGridAuto(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      okButton(qwx::createOkButton(this)) {
    offered.setSetup(std::move(setup));
    found.setSourceModel(&offered);
    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&found);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setDeleteKeyEnabled(false);
    grid->look.setEllipsize(true);
    qwx::addHeaderView(*grid);
    okButton->Disable();
    grid->gridSelectionChanged.connect(
        this, [this](const quor::ModelSelection& selection) { okButton->Enable(!selection.isEmpty()); });
    grid->activated.connect(this, [this] { accept(); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(searchRow, 0, wxEXPAND).add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, {qwx::lengthForTexts(300), 500}, "AddEffectDialog/geometry");
    search.connectHideModel(&found);
    search.selectHits(*grid);
    search.focusSearchTextLater();
}

AddEffectDialog::~AddEffectDialog() {
    grid->setModel(nullptr);
}

std::vector<EventEffectEntry> AddEffectDialog::selectedEffects() const {
    std::vector<EventEffectEntry> effects;
    std::set<int> rows;
    for (const quor::ModelIndex& index : grid->selectionIn(offered)) rows.insert(index.row());
    for (const int row : rows) effects.push_back(offered.rows()[row]);
    return effects;
}
