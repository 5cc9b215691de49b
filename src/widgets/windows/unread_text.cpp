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
    quor::String text;
} unread;

} // namespace

void noteUnreadText(wxTextCtrl& field, const quor::String& text) {
    unread.field = &field;
    unread.text = text;
}

void forgetUnreadText() {
    unread.field = nullptr;
}

bool tellUnreadText(wxWindow& dialog) {
    const UnreadText told = std::exchange(unread, {});
    if (!told.field || wxGetTopLevelParent(told.field) != &dialog) return false;
    App::instance()->showError(told.text.empty()
                                   ? quor::translate("This field needs a value.")
                                   : quor::translate("This field can't read \"%0\".").arg(told.text).text(),
                               &dialog);
    if (!told.field || !told.field->IsShownOnScreen()) return true;
    told.field->SetFocus();
    told.field->SelectAll();
    told.field->WriteText(told.text); // as if typed: the next try reads it again
    return true;
}

} // namespace qwx
