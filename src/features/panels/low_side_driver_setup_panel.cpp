/*
 * Lists the display's low side drivers in a grid and the properties of the selected ones in a
 * form. leaveSetup() refills the list from the current setup. A new selection runs
 * showSelection(), which hands the items of the selected rows to the form, and the form gets their
 * properties from defineProperties().
 */
#include "features/panels/low_side_driver_setup_panel.h"

#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/item_form.h"
#include "widgets/grid/model_grid.h"

LowSideDriverSetupPanel::LowSideDriverSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "LowSideDriverSetupPanel"),
      grid(controls.make<qwx::ModelGridAuto>("channelGrid", wxVSCROLL | wxBORDER_THEME)),
      form(controls.make<ItemForm>("propertyForm", [this](Properties& set, const ItemForm::Item& item) {
          defineProperties(set, item);
      })) {
    grid->setModel(&outputs);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->setDeleteKeyEnabled(false);
    grid->selectionChanged.connect(this, [this] { showSelection(); });

    constexpr int listWidth = 200;
    auto page = qwx::SizerChain::vertical();
    page.add(new qwx::LabelDivider(body(), "Low Side Driver Setup"), 0, wxEXPAND);
    page.add(controls.label("labelInfo"), 0, wxEXPAND);
    page.add(controls.split("splitter", PageControls::paneOf(grid), PageControls::paneOf(form),
                            qwx::SplitDirection::SideBySide, listWidth),
             1, wxEXPAND);
    controls.setContent(page);
}

/// The windows are deleted after the model, so they have to release it here.
LowSideDriverSetupPanel::~LowSideDriverSetupPanel() {
    grid->selectionChanged.disconnect(this);
    grid->setModel(nullptr);
}

// The drivers' gauges are items of this page, so it's the node that covers them all.
quor::RCPtr<SetupNode> LowSideDriverSetupPanel::findNode(Setup& setup) {
    return getPageItem(setup, PAGE_ALL_SCREENS);
}

bool LowSideDriverSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    // A null node ends the loop at once. Otherwise it would match the first output without a
    // gauge, whose item() is null too.
    for (int row = 0; node && row < outputs.rowCount(); ++row) {
        if (outputs.rows()[row].item().get() != node.get()) continue;
        grid->setModelSelection(quor::ModelSelection(quor::ModelIndex(row, -1)));
        return true;
    }
    return false;
}

void LowSideDriverSetupPanel::leaveSetup() {
    // The form lets go of its items before the outputs they came from are replaced.
    form->setItem(nullptr);
    outputs.assign(getSetup() ? DriverOutput::listAll(*getSetup()) : LowSideDriverModel::Container());
    // Selects the first row only if nothing is selected, so an existing selection is kept.
    if (outputs.rowCount() > 0 && grid->modelSelection().isEmpty())
        grid->setModelSelection(quor::ModelSelection(quor::ModelIndex(0, -1)));
}

void LowSideDriverSetupPanel::showValues(Setup&) {
    // The outputs look up their values at each call, so it's enough to announce a change without
    // rebuilding the list.
    outputs.notifyChanged();
    showSelection();
}

void LowSideDriverSetupPanel::showSelection() {
    std::vector<ItemForm::Item> items;
    // The selection may still name rows of a longer list, and these are skipped.
    for (const int row : grid->modelSelection().rows())
        if (outputs.isValid({row, 0})) items.push_back(outputs.rows()[row].item());
    form->setItems(items);
}

void LowSideDriverSetupPanel::defineProperties(Properties& set, const quor::RCPtr<SetupItem>& item) const {
    for (const DriverOutput& output : outputs.rows())
        if (output.item() == item) output.defineProperties(set);
}
