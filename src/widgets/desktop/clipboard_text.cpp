/*
 * Reads and writes text through wxClipboard, or through a GTK request where the caller can't wait.
 */
#include "widgets/desktop/clipboard_text.h"

#include <utility>

#include <wx/clipbrd.h>

#include "widgets/desktop/clipboard_formats.h"
#include "widgets/desktop/gtk_calls.h"

namespace qwx {

void setClipboardText(const quor::String& text) {
    const wxClipboardLocker clipboard;
    // The clipboard takes over the data object, so it is created only once the clipboard is open.
    if (!!clipboard) wxTheClipboard->SetData(new wxTextDataObject(text));
}

std::optional<quor::String> clipboardText() {
    // Asked before opening, so that no lock is held during the wait.
    requireClipboardOwnerAnswers();
    const wxClipboardLocker clipboard;
    wxTextDataObject data;
    if (!clipboard || !wxTheClipboard->GetData(data)) return {};
    return data.GetText();
}

void requestClipboardText(std::function<void(const quor::String&)> received) {
    gtk::requestClipboardText(
        [received = std::move(received)](const char* utf8) { received(quor::String(utf8)); });
}

} // namespace qwx
