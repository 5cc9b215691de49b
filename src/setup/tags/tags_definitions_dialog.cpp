/*
 * Lets the user define, remove and pick tags in a grid. The grid shows the shared definitions
 * through a proxy with one extra row, and a text committed in that row becomes a new tag. The
 * Remove button and the Delete key lead to the same method, which sets aside the tags that can't
 * be removed, asks for confirmation and removes the others in one undo scope. As the dialog may be
 * destroyed while a message is open, a guard is checked before the work goes on.
 */
#include "setup/tags/tags_definitions_dialog.h"

#include <algorithm>

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/in_use_question.h"
#include "setup/tags/tag_definitions_model.h"
#include "setup/tags/tag_list.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/bitmap_cell_renderer.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::StringList;
using quor::translate;
using Action = qwx::GenericModelEditor::Action;

namespace {

class TagNameValidator final : public qwx::Validator {
  public:
    qwx::ValidationState validate(const String& text) const override {
        // A blank text is a stage of typing and not an error. If it is committed, the handler in
        // `createEditor` ignores it.
        if (String::fromTrimmed(text).empty()) return qwx::ValidationState::Intermediate;
        // The text is checked before it is trimmed, so blanks at its ends count towards the
        // longest length.
        return isValidTagName(text) ? qwx::ValidationState::Acceptable : qwx::ValidationState::Invalid;
    }
};

} // namespace

TagsDefinitionsDialog::TagsDefinitionsDialog(wxWindow* parent, Setup& setup)
    : Dialog(parent, translate("Edit Tag Definitions"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "TagsDefinitionsDialog"),
      setup(setup),
      definitions(getTagDefinitionsModel(setup)) {
    using Editor = qwx::GenericModelEditor;
    auto* const list = editor.create(this, Editor::AddButton | Editor::RemoveButton | Editor::Header |
                                               Editor::Sortable | Editor::EditOnTyping);
    rows.setSourceModel(&definitions);
    editor.setModel(&rows);
    // The dialog is its own factory: `createEditor` supplies the text field for the extra row and
    // refuses all rows of existing tags.
    editor.setEditorFactory(this);
    editor.setCellRenderer(new qwx::BitmapGridCellRenderer);

    // A double click picks a tag. The Delete key removes definitions, and not just rows.
    qwx::AbstractModelGrid& grid = editor.grid();
    grid.setEditTriggers(qwx::EditTrigger::AfterDoubleClick | qwx::EditTrigger::Key);
    grid.setDeleteKeyEnabled(false);
    grid.viewport().Bind(wxEVT_KEY_DOWN, &TagsDefinitionsDialog::onGridKeyDown, this);
    grid.activatedSource.connect(this, [this](const quor::ModelIndex& index) {
        // An index that isn't a tag, such as one past the last definition, picks nothing.
        if (definitions.isValid(index)) tagChosen.emit(definitions.nameAt(index.row()));
    });
    editor.button(Action::Add)->clicked.connect(this, &TagsDefinitionsDialog::beginNewEntry);
    editor.button(Action::Remove)->clicked.connect(this, &TagsDefinitionsDialog::removeSelectedTags);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(list, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {320, 540}, "TagsDefinitionsDialog/geometry");
}

StringList TagsDefinitionsDialog::selectedNames() const {
    StringList names;
    for (const int row : editor.grid().selectionIn(definitions).rowsInOrder())
        if (row < definitions.rowCount()) names.push_back(definitions.nameAt(row));
    return names;
}

// Adding.

wxWindow* TagsDefinitionsDialog::createEditor(wxWindow* parent, quor::Model*, const quor::ModelIndex& index,
                                              const quor::ModelEditorStyle&, quor::ModelEditorHost*) {
    if (definitions.isValid(index)) return nullptr; // the name of an existing tag can't be changed
    auto* const edit = new qwx::TextEdit(parent, {}, wxBORDER_THEME);
    edit->setValidator(new TagNameValidator);
    // Notes that Enter was pressed, for the `committed` handler below. Only then does another
    // entry follow, and a commit without Enter leaves the grid alone.
    edit->enterPressed.connect(this, [this] { startsNextEntry = true; });
    edit->committed.connect(this, [this](const String& text) {
        // The flag is cleared before the early return, so that Enter on a blank or refused name
        // has no effect on a later commit.
        const bool isEntered = std::exchange(startsNextEntry, false);
        const String name = String::fromTrimmed(text);
        if (name.empty() || !addNewTag(name)) return;
        // Selects the extra row again, which the new tag has moved.
        editor.grid().setSelectionFrom(quor::ModelSelection(rows.extraRowIndex()), rows);
        // Opens the next editor at once, so that several tags can be typed one after another.
        if (isEntered) beginNewEntry();
    });
    return edit;
}

void TagsDefinitionsDialog::beginNewEntry() {
    qwx::AbstractModelGrid& grid = editor.grid();
    // The extra row has to be selected first, as the next call edits whichever cell is current.
    grid.setSelectionFrom(quor::ModelSelection(rows.extraRowIndex()), rows);
    grid.editCurrentCell(true);
}

bool TagsDefinitionsDialog::addNewTag(const String& name) {
    // Ends the editing before a message can take the focus or the new tag can move the rows.
    // `name` is a local variable of the caller, so it doesn't depend on the text field.
    editor.grid().endEdit(false);
    // The comparison is exact, so "race" can be defined beside "Race".
    if (definitions.contains(name)) {
        showErrorMessageBox(translate("The tag '%0' has already been defined.").arg(name), this);
        return false;
    }
    return !runGuarded(this, [&] { definitions.defineTag(name); });
}

// Removing.

void TagsDefinitionsDialog::onGridKeyDown(wxKeyEvent& event) {
    // Other keys are passed on, as the grid needs them for moving and typing.
    if (event.GetKeyCode() != WXK_DELETE) return event.Skip();
    removeSelectedTags();
}

void TagsDefinitionsDialog::removeSelectedTags() {
    StringList names = selectedNames();
    // Moves the removable names to the front and returns the range of the others, both in the
    // order of the rows. If only B of A, B, C can't be removed, `names` becomes A, C, B and
    // `common` holds B.
    const auto common = std::ranges::stable_partition(
        names, [this](const String& name) { return definitions.isRemovable(name); });
    // Copied before the next line erases the range.
    const StringList commonNames(common.begin(), common.end());
    names.erase(common.begin(), common.end());

    const quor::Guard guard(this);
    if (!commonNames.empty()) explainCommonTags(commonNames);
    // The guard is tested after each message and before members are used again. If only common
    // tags were selected, `names` is empty and the explanation is all that happens.
    if (!guard.isAlive() || names.empty() || !confirmRemoval(names) || !guard.isAlive()) return;
    editor.grid().clearSelection(); // otherwise the next tag would get selected
    runGuarded(this, [&] {
        // One scope around the loop lets the user undo all removals together in the setup. The
        // user's file isn't restored by undo.
        SetupUndoScope scope(setup, translate("Remove Tags: %0").arg(quor::join(names, ";")));
        // `removeTag` tests again whether the tag is removable, so one that has disappeared while
        // the question was open is skipped.
        for (const String& name : names) definitions.removeTag(name);
        scope.end();
    });
}

void TagsDefinitionsDialog::explainCommonTags(const StringList& names) {
    AppMessageBox(translate("These tags are defined for all users of this computer and can't be removed: %0")
                      .arg(quor::join(names, ", ")),
                  wxOK | wxICON_INFORMATION, this);
}

bool TagsDefinitionsDialog::confirmRemoval(const StringList& names) {
    // The users of all selected tags are collected first, so that a single question covers the
    // whole removal.
    StringList users;
    for (const String& name : names) {
        const StringList found = definitions.findUsers(name);
        users.insert(users.end(), found.begin(), found.end());
    }
    return mayRemoveUsed(
        this,
        {.title = translate("Tags are in use"),
         .instruction = translate("The tag(s) selected for removal are being used by items in the setup:"),
         .users = std::move(users),
         .removal = translate("Remove tags anyway"),
         .removalNote = translate("Remove the tag definitions and any references in the setup.")});
}
