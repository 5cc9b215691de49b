/*
 * Lets the user edit shortcuts in `groups`, which reach the program's actions only when
 * TransferDataFromWindow() applies them. Selections drive the display: a chosen group fills the
 * action grid through showGroup(), and a chosen action updates the label and buttons through
 * onActionSelected(). Setting up and clearing a shortcut both end in changeShortcut(), while
 * choosing a scheme replaces the shortcuts in `groups`. Both ways finish with refresh(), which
 * brings the grid and the buttons up to date.
 */
#include "app/shortcuts/action_config_dialog.h"

#include "app/shortcuts/action_schemes_dialog.h"
#include "app/shortcuts/shortcut_capture.h"
#include "framework/base/translate.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

// The first items of the list of schemes.
constexpr int customItem = 0;
constexpr int defaultItem = 1;
// Item i stands for schemes[i - 2], so this must equal the number of fixed texts that
// fillSchemes() puts first.
constexpr int firstScheme = 2;

} // namespace

ActionConfigDialog::ActionConfigDialog(wxWindow* parent, MainFrameActions& actions)
    : Dialog(parent, translate("Configure Keyboard Shortcuts"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ShortcutsDialog"),
      groups(actions),
      schemeBox(new qwx::ComboBox(this)),
      groupGrid(new qwx::ModelGridAuto(this)),
      actionGrid(new qwx::ModelGridAuto(this)),
      shortcut(new qwx::Label(this, String())),
      setupButton(new qwx::Button(this, translate("&Setup..."))),
      clearButton(new qwx::Button(this, translate("C&lear"))) {
    setDestroyWhenEnded(true);
    shortcut->SetFont(shortcut->GetFont().Bold());
    for (qwx::ModelGridAuto* const grid : {groupGrid, actionGrid}) {
        grid->setSelectionMode(qwx::SelectionMode::Rows);
        grid->setDeleteKeyEnabled(false);
        qwx::addHeaderView(*grid);
    }
    groupGrid->setModel(&groups);
    layOut();

    groupGrid->gridSelectionChanged.connect(this, &ActionConfigDialog::showGroup);
    actionGrid->gridSelectionChanged.connect(this, &ActionConfigDialog::onActionSelected);
    actionGrid->activated.connect(this, &ActionConfigDialog::captureShortcut);
    setupButton->clicked.connect(this, &ActionConfigDialog::captureShortcut);
    clearButton->clicked.connect(this, [this] { changeShortcut({}); });
    fillSchemes();
    // Connected after the box has been filled for the first time, so that filling it can't count
    // as the user's choice.
    schemeBox->indexSignal.connect(this, &ActionConfigDialog::onSchemeChosen);
    // Comes last, because showGroup() must already be connected to fill the action grid in
    // response.
    groupGrid->setSelection(quor::ModelSelection(quor::ModelIndex(0, 0)));
}

void ActionConfigDialog::layOut() {
    auto* const schemesButton = new qwx::Button(this, translate("Confi&gure Schemes..."));
    schemesButton->clicked.connect(this, &ActionConfigDialog::configureSchemes);
    auto schemeRow = qwx::SizerChain::horizontal();
    schemeRow.add(schemeBox, 1, wxEXPAND).add(schemesButton);

    auto* const splitter = new qwx::Splitter(this);
    splitter->split(groupGrid, actionGrid, qwx::SplitDirection::SideBySide);
    splitter->panes().setPaneSizes(150, -1);
    actionGrid->setColumnFractions(std::array{0.7, 0.3});
    // By default the tab order follows the order of creation. These two were created after the
    // constructor's controls, so they are moved to match their places on screen.
    schemesButton->MoveAfterInTabOrder(schemeBox);
    splitter->MoveAfterInTabOrder(schemesButton);

    auto shortcutRow = qwx::SizerChain::horizontal();
    shortcutRow.add(new qwx::Label(this, translate("Keyboard Command:")), 0, wxALIGN_CENTER_VERTICAL)
        .add(shortcut, 1, wxALIGN_CENTER_VERTICAL)
        .add(setupButton)
        .add(clearButton);
    auto buttons = qwx::SizerChain::horizontal();
    // The stretching spacer pushes the buttons to the right edge.
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));

    auto content = qwx::SizerChain::vertical();
    content.add(new qwx::LabelDivider(this, translate("Scheme")), 0, wxEXPAND)
        .add(schemeRow, 0, wxEXPAND)
        .add(splitter, 1, wxEXPAND)
        .add(new qwx::LabelDivider(this, translate("Configure")), 0, wxEXPAND)
        .add(shortcutRow, 0, wxEXPAND)
        .add(new qwx::LabelDivider(this, String()), 0, wxEXPAND)
        .add(buttons, 0, wxEXPAND);
    SetMinSize(wxSize(300, 150));
    setContent(content, {700, 600}, "ActionConfigDialog/geometry");
}

// ---- Schemes

void ActionConfigDialog::fillSchemes() {
    schemes = findActionSchemes();
    std::vector<String> texts = {translate("Custom"), translate("Default")};
    // Used if no scheme has the current name, for instance because it was deleted.
    int selected = groups.isDefault() ? defaultItem : customItem;
    for (const ActionScheme& scheme : schemes) {
        // The size is read before the name is added, so it is the index the name is about to get:
        // 2 for the first scheme.
        if (scheme.name == groups.schemeName) selected = int(texts.size());
        texts.push_back(scheme.name);
    }
    schemeBox->clear();
    schemeBox->appendItems(texts);
    schemeBox->setValue(texts[selected]);
}

// Choosing "Custom" changes no shortcut, as it merely stands for the present ones. Item 3 loads
// schemes[1].
void ActionConfigDialog::onSchemeChosen(int index) {
    if (index == defaultItem) {
        groups.resetToDefaults();
    } else if (index >= firstScheme) {
        const ActionScheme scheme = schemes[index - firstScheme];
        runGuarded(this, [&] {
            // The name is taken over only after a successful load, so a scheme that can't be read
            // isn't recorded as the current one.
            if (groups.load(scheme.path)) groups.schemeName = scheme.name;
        });
    }
    refresh();
}

void ActionConfigDialog::configureSchemes() {
    ActionSchemesConfigDialog(this, groups, schemes).ShowModal();
    // Builds the list anew, since the schemes may have changed in the dialog.
    fillSchemes();
}

// ---- Shortcuts

void ActionConfigDialog::showGroup() {
    const quor::ModelIndex index = groupGrid->selection().first();
    // Points into `groups`, or is null if no valid row is selected; the action grid then has no
    // model.
    shownGroup = groups.isValid(index) ? groups.rowAt(index) : nullptr;
    actionGrid->setModel(shownGroup ? &shownGroup->actions : nullptr);
    if (shownGroup && shownGroup->actions.rowCount() > 0)
        actionGrid->setSelection(quor::ModelSelection(quor::ModelIndex(0, 0)));
    // Called directly because an empty group selects no action, and the label and buttons would
    // otherwise still describe the previous one.
    onActionSelected();
}

// Returns a pointer into the shown group's list, so that callers can edit the entry in place. It
// is null without a group or a valid row, which every caller has to check.
ActionInfo* ActionConfigDialog::selectedAction() const {
    const quor::ModelIndex index = actionGrid->selection().first();
    return shownGroup && shownGroup->actions.isValid(index) ? &shownGroup->actions.rowAt(index) : nullptr;
}

void ActionConfigDialog::onActionSelected() {
    const ActionInfo* const info = selectedAction();
    setupButton->Enable(info);
    // A key code of 0 means that the action has no shortcut, so there is nothing to clear.
    clearButton->Enable(info && info->accelerator.GetKeyCode());
    shortcut->SetLabel(info ? shortcutText(info->accelerator) : String());
}

void ActionConfigDialog::refresh() {
    // The entries are edited directly, without the model noticing, so the grid has to be told.
    if (shownGroup) shownGroup->actions.notifyChanged();
    onActionSelected();
}

// An empty entry clears the shortcut. After an edit the shortcuts no longer match the scheme they
// came from, so its name is dropped and the box shows "Custom".
void ActionConfigDialog::changeShortcut(const wxAcceleratorEntry& newShortcut) {
    ActionInfo* const info = selectedAction();
    if (!info) return;
    info->accelerator = newShortcut;
    groups.schemeName.clear();
    schemeBox->setValue(translate("Custom"));
    refresh();
}

void ActionConfigDialog::captureShortcut() {
    const ActionInfo* const selected = selectedAction();
    if (!selected) return;
    const std::optional<wxAcceleratorEntry> captured =
        askForShortcut(this, selected->action->defaultAccelerator());
    // Leaving here for an unchanged shortcut also keeps the search below from finding the selected
    // action itself and asking whether to clear it.
    if (!captured || isSameShortcut(*captured, selected->accelerator)) return;
    const auto [owner, group] = groups.findByAccelerator(*captured);
    if (owner) {
        const String question = translate(
                                    "The shortcut \"%1\" is in use by the action: %2 > %3.\n\nClear the "
                                    "existing entry and set up this item?")
                                    .arg(shortcutText(*captured))
                                    .arg(group->name)
                                    .arg(String(wxStripMenuCodes(owner->action->label())));
        // "No" is the default button, and any answer but "Yes" leaves both actions as they were.
        if (showAppMessageBox(question, wxYES_NO | wxNO_DEFAULT, this) != wxID_YES) return;
        // Frees the shortcut first, so that two actions don't share it. The owner may be in a
        // group that isn't shown; its grid entry is then read when that group is selected.
        owner->accelerator = {};
    }
    changeShortcut(*captured);
}

// Runs when the dialog is confirmed; returning false keeps it open. Saving comes first, so if it
// throws, the new shortcuts aren't applied and the user can try again or cancel.
bool ActionConfigDialog::TransferDataFromWindow() {
    return !runGuarded(this, [this] {
        groups.save(userActionSchemePath(), groups.schemeName);
        groups.apply();
    });
}
