/*
 * Shows two sorted grids side by side and moves channels between them through a selector. The
 * panel holds no channels itself: it translates the selected rows into rows of the selector's
 * models and leaves the move to the selector. What the grids show afterwards comes from those
 * models. Until setSelector is called, both grids are empty and the buttons do nothing.
 */
#include "setup/pickers/channel_selector_panel.h"

#include "framework/base/translate.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::ModelSelection;
using quor::translate;

// The sort proxies are declared before the grids, so they already exist when createGrid connects
// them.
ChannelSelectorPanel::ChannelSelectorPanel(wxWindow* parent)
    : Panel(parent),
      available(createGrid(availableSort, "ChannelSelectorPanel/availableGrid")),
      selected(createGrid(selectedSort, "ChannelSelectorPanel/selectedGrid")) {
    auto* const availableLabel = new qwx::Label(this, translate("Available"));
    auto* const selectedLabel = new qwx::Label(this, translate("Selected"));
    auto* const select = new qwx::Button(this, FindThemedPng("chevron-right"));
    auto* const deselect = new qwx::Button(this, FindThemedPng("chevron-left"));
    quor::AssignHelpId("ChannelSelectorPanel/availableLabel", availableLabel);
    quor::AssignHelpId("ChannelSelectorPanel/selectedLabel", selectedLabel);
    quor::AssignHelpId("ChannelSelectorPanel/moveToSelectedButton", select);
    quor::AssignHelpId("ChannelSelectorPanel/moveToAvailableButton", deselect);
    // Both grids are created before the buttons, which would put the buttons last in the tab
    // order. This gives the order on the screen: available channels, the two buttons, selected
    // channels.
    selected->MoveAfterInTabOrder(deselect);

    auto buttons = qwx::SizerChain::vertical();
    buttons.addSpacer(0, 1).add(select).add(deselect).addSpacer(0, 1);
    auto table = qwx::SizerChain::flex(2, 3);
    table.add(availableLabel).addSpacer(0).add(selectedLabel);
    table.add(available, 1, wxEXPAND).add(buttons, 0, wxEXPAND).add(selected, 1, wxEXPAND);
    // Only the grids' columns 0 and 2 and their row 1 grow. The buttons in column 1 keep their
    // width.
    table.growColumn(0, 1).growColumn(2, 1).growRow(1, 1);
    SetSizer(table.build());

    select->clicked.connect(this, &ChannelSelectorPanel::moveToSelected);
    deselect->clicked.connect(this, &ChannelSelectorPanel::moveToAvailable);
    available->activated.connect(this, [this] { moveToSelected(); });
    selected->activated.connect(this, [this] { moveToAvailable(); });
}

ChannelSelectorPanel::~ChannelSelectorPanel() {
    // The grids are child windows and are destroyed after the sort proxies, which are members.
    // They must not keep pointers to them.
    available->setModel(nullptr);
    selected->setModel(nullptr);
}

qwx::AbstractModelGrid* ChannelSelectorPanel::createGrid(quor::ModelProxySort& sorted, const char* helpKey) {
    auto* const grid = new qwx::ModelGridAuto(this, wxVSCROLL | wxBORDER_THEME);
    sorted.setSorted(true);
    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&sorted);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setDeleteKeyEnabled(false);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    quor::AssignHelpId(helpKey, grid);
    return grid;
}

void ChannelSelectorPanel::setSelector(ChannelSelectorInterface* newSelector) {
    // Only a plain pointer is kept, so the owner must set another selector or null before
    // destroying this one while the panel is still in use.
    selector = newSelector;
    availableSort.setSourceModel(selector ? &selector->availableModel() : nullptr);
    selectedSort.setSourceModel(selector ? &selector->selectedModel() : nullptr);
}

void ChannelSelectorPanel::moveToSelected() {
    if (!selector) return;
    // The grid's rows are in sorted order, but the selector expects rows of its own model. If the
    // first visible row is row 4 of that model, the selector gets 4. An empty selection is passed
    // on as well, so each implementation must accept one.
    const ModelSelection rows = available->selectionIn(selector->availableModel());
    runGuarded(this, [&] { selector->moveToSelected(rows); });
}

void ChannelSelectorPanel::moveToAvailable() {
    if (!selector) return;
    // Rows of `selectedModel` are needed here, the counterpart of the model used in
    // moveToSelected.
    const ModelSelection rows = selected->selectionIn(selector->selectedModel());
    runGuarded(this, [&] { selector->moveToAvailable(rows); });
}
