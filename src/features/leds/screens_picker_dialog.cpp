/*
 * Keeps the ids of the chosen screens in a set of its own, so that a choice outlives the rows that
 * the list shows. `showChosen` writes this set into the list, and `readSelection` takes the user's
 * changes back, but only for listed screens. Selection signals that come from the dialog itself or
 * from a changed filter are ignored.
 */
#include "features/leds/screens_picker_dialog.h"

#include "framework/base/value_scope.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;
using qwx::SizerChain;

ScreensPickerDialog::ScreensPickerDialog(wxWindow* parent, const std::shared_ptr<Setup>& setup)
    : Dialog(parent, translate("Select Screens"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ScreensPickerDialog") {
    auto content = SizerChain::vertical();
    content.add(list.create(this), 1, wxEXPAND);
    list.setSetup(setup);
    selectAll = new qwx::CheckBox(this, translate("Select All"), wxCHK_3STATE);
    auto buttons = SizerChain::horizontal();
    buttons.add(selectAll, 0, wxALIGN_CENTRE_VERTICAL).addSpacer(0, 1);
    buttons.add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    setContent(content.add(buttons, 0, wxEXPAND), {400, 600}, "ScreensPickerDialog/geometry",
               {list.showUnusedSetting("ScreensPickerDialog/showUnused")});

    list.selectionChanged.connect(this, &ScreensPickerDialog::readSelection);
    list.showUnusedBox().clicked.connect(this, &ScreensPickerDialog::showChosen);
    list.showUnusedBox().valueChanged.connect(this, &ScreensPickerDialog::showChosen);
    selectAll->clicked.connect(this, &ScreensPickerDialog::toggleAll);
    showChosen();
}

// Goes through the list's own model and not the grid's, so a hidden screen can be chosen too. Ids
// without a row are dropped.
void ScreensPickerDialog::setSelectedScreens(const ScreenIds& screens) {
    chosen.clear();
    for (int row = 0; row < list.model().rowCount(); ++row)
        if (const uint16_t id = list.model().itemAt(row)->pageId(); screens.contains(id)) chosen.insert(id);
    showChosen();
}

ScreenIds ScreensPickerDialog::listedScreens() const {
    const quor::Model& shown = *list.grid().model();
    ScreenIds screens;
    // A row of the grid's model may have another number in the list's model, so it is mapped back
    // first.
    for (int row = 0; row < shown.rowCount(); ++row)
        screens.insert(list.model().itemAt(shown.rootIndexAt(row, 0).row())->pageId());
    return screens;
}

void ScreensPickerDialog::showChosen() {
    const quor::ValueScope selecting(isSelecting, true);
    showsUnused = list.showUnusedBox().GetValue();
    list.selectPageIds({chosen.begin(), chosen.end()});
    updateSelectAll();
}

void ScreensPickerDialog::readSelection() {
    // Once the box has been switched, the filter may have changed the selection before
    // `showChosen` runs. Reading it then would erase screens that the user still wants.
    if (isSelecting || showsUnused != list.showUnusedBox().GetValue()) return;
    // With 1, 2 and 9 chosen and 9 hidden, deselecting 2 leaves 1 and 9.
    for (const uint16_t screen : listedScreens()) chosen.erase(screen);
    for (const uint16_t screen : list.selectedPageIds()) chosen.insert(screen);
    updateSelectAll();
}

void ScreensPickerDialog::toggleAll() {
    // Goes by the list, since the click has already changed the box. A partial selection is
    // cleared, not completed.
    const bool selects = list.selectedPageIds().empty();
    for (const uint16_t screen : listedScreens()) chosen.erase(screen);
    if (selects) chosen.merge(listedScreens());
    showChosen();
}

void ScreensPickerDialog::updateSelectAll() {
    const size_t selected = list.selectedPageIds().size();
    selectAll->Set3StateValue(selected == listedScreens().size() ? wxCHK_CHECKED
                              : selected > 0                     ? wxCHK_UNDETERMINED
                                                                 : wxCHK_UNCHECKED);
}
