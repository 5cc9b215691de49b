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

unsigned unreadCount = 0;

} // namespace

quor::String unreadTextMessage(const quor::String& text, const quor::String& reason) {
    if (!reason.empty()) return reason;
    if (text.empty()) return quor::translate("This field needs a value.");
    return quor::translate("This field can't read \"%0\".").arg(text);
}

void noteUnreadText(wxTextCtrl& field, const quor::String& text, const quor::String& reason) {
    ++unreadCount;
    unread.field = &field;
    unread.text = text;
    unread.message = unreadTextMessage(text, reason);
    fieldRemarked().emit(unread.message);
}

bool isRead(const std::function<void()>& commit) {
    const unsigned before = unreadCount;
    commit();
    return unreadCount == before;
}

void forgetUnreadText() {
    unread.field = nullptr;
}

bool tellUnreadText(wxWindow& dialog) {
    const UnreadText told = std::exchange(unread, {});
    if (!told.field || wxGetTopLevelParent(told.field) != &dialog) return false;
    fieldRemarked().emit({});
    App::instance()->showError(told.message, &dialog);
    if (!told.field || !told.field->IsShownOnScreen()) return true;
    told.field->SetFocus();
    told.field->SelectAll();
    told.field->WriteText(told.text); // as if typed: the next try reads it again
    return true;
}

const quor::Signal<const quor::String&>& fieldRemarked() {
    static const quor::Signal<const quor::String&> signal;
    return signal;
}

} // namespace qwx
