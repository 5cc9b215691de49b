/*
 * Copies text to and from the clipboard, which stays open only during each call.
 */
#include "widgets/core/clipboard_text.h"

#include <wx/clipbrd.h>

namespace qwx {

void setClipboardText(const quor::String& text) {
    const wxClipboardLocker clipboard;
    // The clipboard takes ownership of the data object.
    if (!!clipboard) wxTheClipboard->SetData(new wxTextDataObject(text));
}

std::optional<quor::String> clipboardText() {
    const wxClipboardLocker clipboard;
    wxTextDataObject data;
    if (!clipboard || !wxTheClipboard->GetData(data)) return {};
    return data.GetText();
}

} // namespace qwx
