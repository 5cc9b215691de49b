/*
 * Keeps a list of the formats on the clipboard, which the desktop's notifications replace as a
 * whole.
 */
#include "widgets/core/clipboard_formats.h"

#include <algorithm>

#include "widgets/core/gtk_calls.h"

namespace qwx {

ClipboardFormats& ClipboardFormats::instance() {
    static auto& formats = *new ClipboardFormats; // the desktop tells it as long as the program runs
    return formats;
}

ClipboardFormats::ClipboardFormats() {
    gtk::watchClipboard([this](auto formats) { setFormats(std::move(formats)); });
}

bool ClipboardFormats::contains(const wxDataFormat& format) const {
    return std::ranges::find(formats, format) != formats.end();
}

void ClipboardFormats::setFormats(std::vector<wxDataFormat> newFormats) {
    // The list must be stored before the signal goes out, so that listeners who call `contains`
    // get the new state.
    formats = std::move(newFormats);
    changed.emit();
}

} // namespace qwx
