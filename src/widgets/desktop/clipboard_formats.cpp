/*
 * Keeps a list of formats that a GTK watch refreshes, so contains() only searches memory. The free
 * function instead asks the clipboard's owner afresh and waits up to four seconds.
 */
#include "widgets/desktop/clipboard_formats.h"

#include <algorithm>
#include <chrono>
#include <memory>

#include <wx/evtloop.h>
#include <wx/utils.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"

namespace qwx {

ClipboardFormats& ClipboardFormats::instance() {
    static auto& formats = *new ClipboardFormats; // needed until the program ends
    return formats;
}

ClipboardFormats::ClipboardFormats() {
    // Until the first answer arrives, the list is empty and contains() is false.
    gtk::watchClipboard([this](auto held) { formats = std::move(held); });
}

bool ClipboardFormats::contains(const wxDataFormat& format) const {
    return std::ranges::find(formats, format) != formats.end();
}

void requireClipboardOwnerAnswers() {
    using Clock = std::chrono::steady_clock;
    const auto hasAnswered = std::make_shared<bool>(false); // the answer may come after this function
    gtk::pingClipboard([hasAnswered] { *hasAnswered = true; });
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(4);
    // Provides an event loop if none is active, as GetActive() would return null below.
    const wxEventLoopGuarantor loop;
    while (!*hasAnswered) {
        if (Clock::now() > deadline)
            throw quor::Exception(
                quor::translate("The program that has filled the clipboard doesn't answer."));
        wxMilliSleep(1);
        // Handles clipboard events only, so no key or click starts another command during the
        // wait.
        wxEventLoopBase::GetActive()->YieldFor(wxEVT_CATEGORY_CLIPBOARD);
    }
}

} // namespace qwx
