/*
 * Edits an LED group's name and screens, writing changes to the setup while the dialog is open.
 * The starting values are kept so that cancelling can write them back as a further undo step. The
 * screen list is a view of the group: picking and removing change the group, and update() refills
 * the list from it. Screens are handled as a set of page ids that is replaced as a whole.
 */
#include "features/leds/led_rule_group_dialog.h"

#include "features/leds/led_rule_items.h"
#include "features/leds/screens_picker_dialog.h"
#include "screens/library/screen_library_model_renderer.h"
#include "screens/library/screen_library_source_setup.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

// The model is built from the source, so the source has to stay declared before it in the class.
// The screens at the start are optional, which keeps a missing value distinct from an empty one.
LEDRuleGroupDialog::LEDRuleGroupDialog(wxWindow* parent, const Item& group)
    : LEDItemDialog(parent, translate("Edit Group"), "LEDRuleGroupDialog", group),
      name(withHelpId("LEDRuleGroupDialog/name", new qwx::TextEdit(this))),
      nameAtStart(group->getString(VID_NAME)),
      screensAtStart(group->findString(VID_CONNECTOR_JSON)),
      source(std::make_shared<ScreenLibrarySourceSetupSelection>(qwx::CacheContext::current(),
                                                                 group->getSetup().shared_from_this())),
      model(source) {
    const auto isFree = [group](const quor::String& wanted) {
        return isGroupNameFree(*group->getParent(), wanted, group.get());
    };
    editNameIn(name, {isFree, translate("Set LED Group Name"),
                      translate("A group with the name '%1' already exists.")});

    auto nameRow = SizerChain::horizontal();
    nameRow.add(withHelpId("LEDRuleGroupDialog/nameLabel", new qwx::Label(this)), 0, wxALIGN_CENTRE_VERTICAL);
    auto content = SizerChain::vertical();
    content.add(nameRow.add(name, 1), 0, wxEXPAND);
    content.add(withHelpId("LEDRuleGroupDialog/screensLabel", new qwx::Label(this)));
    content.add(createList(), 1, wxEXPAND);
    auto buttons = SizerChain::horizontal();
    buttons.add(withHelpId("LEDRuleGroupDialog/ok", qwx::createOkButton(this)));
    buttons.add(withHelpId("LEDRuleGroupDialog/cancel", qwx::createCancelButton(this)));
    setContent(content.add(buttons, 0, wxALIGN_RIGHT), {400, 500}, "LEDRuleGroupDialog/geometry");

    // A predefined group can be looked at, but neither its name nor its list accepts input.
    name->Enable(!group->isPredefined());
    screens.setEnabled(!group->isPredefined());
    update();
}

wxSizer* LEDRuleGroupDialog::createList() {
    using Editor = qwx::GenericModelEditor;
    // The button opens a picker for the whole set of screens, in which they can also be
    // deselected, hence a pencil.
    screens.setIcon(Editor::Action::Add, FindThemedPng("pencil"));
    wxSizer* const layout = screens.create(this, Editor::AddButton | Editor::RemoveButton);
    qwx::AbstractModelGrid& grid = *withHelpId("LEDRuleGroupDialog/screensGrid", &screens.grid());
    grid.setCellRenderer(new ScreenLibraryModelRenderer);
    grid.setRowHeight(ScreenLibraryModelRenderer::compactRowHeight);
    grid.setResizeMargin(0);
    grid.setSelectionMode(qwx::SelectionMode::Rows);
    grid.setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid.setDeleteKeyEnabled(false); // it would remove screens from the list, and not from the group
    grid.viewport().Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        const bool removes = event.GetKeyCode() == WXK_DELETE && !event.HasAnyModifiers();
        // A plain Delete is consumed here. Other keys, and Delete with a modifier, are skipped and
        // so go on to the grid.
        event.Skip(!removes);
        if (removes) removeScreens();
    });
    screens.setModel(&model);
    // The selection needs both the grid, which exists only after create(), and the model.
    // removeScreens() relies on it.
    selection = std::make_unique<ScreenLibrarySelection>(grid, model);
    screens.button(Editor::Action::Add)->clicked.connect(this, &LEDRuleGroupDialog::pickScreens);
    screens.button(Editor::Action::Remove)->clicked.connect(this, &LEDRuleGroupDialog::removeScreens);
    return layout;
}

// This is the one place that fills the list, so the list follows what the group stores.
void LEDRuleGroupDialog::update() {
    source->setPageIds(screensOfGroup(*item()));
}

void LEDRuleGroupDialog::pickScreens() {
    // The modal picker runs its own event loop, in which this dialog can be destroyed or the group
    // removed. The guard is therefore asked before item() is touched.
    const quor::Guard self(this);
    ScreensPickerDialog picker(this, source->getSetup());
    picker.setSelectedScreens(screensOfGroup(*item()));
    if (picker.ShowModal() != wxID_OK || !self.isAlive() || !item()->isValid()) return;
    // The picker started with the group's current screens, so its result replaces them all.
    runGuarded(this, [&] { setScreensOfGroup(*item(), picker.selectedScreens()); });
}

void LEDRuleGroupDialog::removeScreens() {
    const std::vector<uint16_t> removed = selection->pageIds();
    // The Delete key gets here without the Remove button, so a predefined group has to be refused
    // here as well.
    if (removed.empty() || !item()->isValid() || item()->isPredefined()) return;
    ScreenIds left = screensOfGroup(*item());
    for (const uint16_t screen : removed) left.erase(screen);
    // The ids were copied above, so the selection can be cleared before its rows disappear.
    // Removing 2 from 1, 2 and 5 leaves 1 and 5.
    screens.grid().clearSelection();
    runGuarded(this, [&] { setScreensOfGroup(*item(), left); });
}

// A second call does nothing. The name field is reverted before the stored values are put back,
// and the base class ends the dialog last. If the group has left the setup, there is nothing to
// restore but the dialog still closes.
void LEDRuleGroupDialog::cancel() {
    if (hasEnded()) return;
    name->revert();
    if (item()->isValid()) runGuarded(this, [this] { restore(); });
    LEDItemDialog::cancel();
}

void LEDRuleGroupDialog::restore() {
    SetupItem& group = *item();
    const SetupUndoScope scope(group, translate("Cancel LED Group Changes"));
    // Another group may have taken the old name in the meantime, and then the new one stays. The
    // group itself isn't excepted: if its name never changed, it counts as taken and the write is
    // skipped.
    if (isGroupNameFree(*group.getParent(), nameAtStart)) group.changeString(VID_NAME, nameAtStart);
    // A group that had no stored screens gets the value deleted, not an empty text.
    screensAtStart ? group.changeString(VID_CONNECTOR_JSON, *screensAtStart)
                   : group.deleteValue(VID_CONNECTOR_JSON);
}
