/*
 * Asks in a modal task dialog whether something that is still in use may be removed, with Cancel
 * as the default button. Without users it answers yes and shows no dialog.
 */
#include "setup/panels/in_use_question.h"

#include "framework/base/translate.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"

bool mayRemoveUsed(wxWindow* parent, const InUseQuestion& question) {
    constexpr size_t mostListed = 5;
    const quor::StringList& users = question.users;
    if (users.empty()) return true;

    qwx::TaskDialogDescription description;
    description.title = question.title;
    description.icon = FindPngNamed("big_warning");
    description.mainInstruction = question.instruction;
    // Up to five users are listed by name, one per line. Six or more give only their number, as in
    // "Used by 6 items".
    description.content = users.size() <= mostListed
                              ? quor::join(users, "\n")
                              : quor::translate("Used by %0 items").arg(users.size()).text();
    description.commandLinks = {{wxID_IGNORE, question.removal, qwx::DialogButton::Plain, wxALIGN_LEFT,
                                 FindThemedPng("cross"), question.removalNote}};
    description.buttons = {{wxID_CANCEL, {}, qwx::DialogButton::Default}};
    return qwx::TaskDialog(parent, description).ShowModal() == wxID_IGNORE;
}
