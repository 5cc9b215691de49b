/*
 * Asks the user how to resolve a name conflict during an import. The texts of the conflict become
 * a modal task dialog with up to three command links, and the identifier that ends the dialog is
 * translated into an ItemConflictChoice. The state of "Apply to all" is returned with every
 * answer, also with Cancel.
 */
#include "can/database/item_conflict_dialog.h"

#include "framework/base/translate.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"

using quor::translate;

ResolveDuplicateResult showItemConflictDialog(const ResolveDuplicateOptions& conflict) {
    qwx::TaskDialogDescription description{
        .title = conflict.title,
        .mainInstruction = conflict.caption,
        .content = conflict.message,
        .commandLinks = {{.id = wxID_REPLACE,
                          .label = translate("Replace the item"),
                          .icon = FindThemedPng("arrow-forward"),
                          .note = translate("Everything that uses the channel will read the new signal.")},
                         {.id = wxID_COPY,
                          .label = translate("Keep the existing item"),
                          .icon = FindThemedPng("copy"),
                          .note =
                              translate("The new item will be called \"%0\".").arg(conflict.suggestedName)},
                         {.id = wxID_IGNORE,
                          .label = translate("Skip this item"),
                          .flags = qwx::DialogButton::Default,
                          .icon = FindThemedPng("skip")}},
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}},
        .checkBoxLabel = translate("Apply to all")};
    // Removes the link by its position, so "Replace the item" must stay first in the list above.
    // Keeping, skipping and cancelling remain.
    if (!conflict.canReplace) description.commandLinks.erase(description.commandLinks.begin());

    qwx::TaskDialog dialog(conflict.parent, description);
    const int answer = dialog.ShowModal();
    using enum ItemConflictChoice;
    // An identifier that belongs to none of the three links counts as Cancel, which ends the whole
    // import.
    return {answer == wxID_REPLACE  ? Replace
            : answer == wxID_COPY   ? Rename
            : answer == wxID_IGNORE ? Skip
                                    : Cancel,
            dialog.isChecked()};
}
