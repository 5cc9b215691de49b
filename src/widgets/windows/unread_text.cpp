/*
 * Remembers one text at most: a later note replaces the earlier one, and telling the user uses it
 * up.
 */
#include "widgets/windows/unread_text.h"

#include <type_traits> // wx/weakref.h needs it
#include <utility>

#include <wx/textctrl.h>
#include <wx/weakref.h>

#include "framework/base/translate.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

struct UnreadText {
    wxWeakRef<wxTextCtrl> field;
    quor::String message;
    quor::String text;
} unread;

quor::String messageFor(const quor::String& text) {
    if (text.empty()) return quor::translate("This field needs a value.");
    return quor::translate("This field can't read \"%0\".").arg(text);
}

} // namespace

void noteUnreadText(wxTextCtrl& field, const quor::String& text, const quor::String& reason) {
    unread.field = &field;
    unread.text = text;
    unread.message = reason.empty() ? messageFor(text) : reason;
}

void forgetUnreadText() {
    // A null field is enough, since `tellUnreadText` then ignores the rest.
    unread.field = nullptr;
}

bool tellUnreadText(wxWindow& dialog) {
    // The note is cleared before the message appears, so it is told only once. This also drops a
    // note that belongs to another dialog.
    const UnreadText told = std::exchange(unread, {});
    if (!told.field || wxGetTopLevelParent(told.field) != &dialog) return false;
    App::instance()->showError(told.message, &dialog);
    // The field may have been destroyed or hidden while the error was shown. The user has still
    // been told, so the result is true.
    if (!told.field || !told.field->IsShownOnScreen()) return true;
    told.field->SetFocus();
    told.field->SelectAll();
    told.field->WriteText(told.text); // as if typed, so that the field will try to read it again
    return true;
}

} // namespace qwx
