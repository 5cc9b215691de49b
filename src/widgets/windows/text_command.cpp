/*
 * Looks up the focused text field anew for each call, so a command acts on the field that has the
 * focus at that moment, and no field is remembered between the check and the run.
 */
#include "widgets/windows/text_command.h"

#include <wx/textentry.h>
#include <wx/window.h>

namespace qwx {

namespace {

wxTextEntryBase* focusedEntry() {
    // This is a cast across the class hierarchy, as the text interface isn't a base of `wxWindow`.
    // It gives null for other controls and if nothing has the focus.
    return dynamic_cast<wxTextEntryBase*>(wxWindow::FindFocus());
}

} // namespace

std::optional<bool> canRunInText(TextCommand command) {
    const wxTextEntryBase* const text = focusedEntry();
    if (!text) return std::nullopt;
    switch (command) {
        case TextCommand::Copy:
            return text->HasSelection();
        case TextCommand::Cut:
        case TextCommand::Delete:
            // A read-only text can be copied from, but not changed.
            return text->HasSelection() && text->IsEditable();
        case TextCommand::Paste:
            return text->IsEditable(); // the clipboard isn't checked, as another program would have to answer
        case TextCommand::SelectAll:
            return text->GetLastPosition() > 0;
    }
    return false;
}

bool runInText(TextCommand command) {
    wxTextEntryBase* const text = focusedEntry();
    if (!text) return false;
    switch (command) {
        case TextCommand::Cut:
            text->Cut();
            break;
        case TextCommand::Copy:
            text->Copy();
            break;
        case TextCommand::Paste:
            text->Paste();
            break;
        case TextCommand::Delete:
            text->RemoveSelection();
            break;
        case TextCommand::SelectAll:
            text->SelectAll();
            break;
    }
    // This means that a text field had the focus, even if the command changed nothing in it.
    return true;
}

} // namespace qwx
