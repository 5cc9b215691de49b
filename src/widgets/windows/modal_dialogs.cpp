/*
 * Keeps a list of the running modal dialogs, fed by the toolkit's hook through `Enter` and `Exit`,
 * and ends them from the newest down. A request to clear a top window cancels one dialog at a
 * time: when that returns, `Exit` schedules `goOn`, which tries the waiting requests again until
 * nothing covers the window, and then runs their callbacks. The hook has to be registered first,
 * as the list stays empty without it.
 */
#include "widgets/windows/modal_dialogs.h"

#include <algorithm>
#include <optional>
#include <type_traits> // wx/weakref.h needs it
#include <utility>
#include <vector>

#include <wx/app.h>
#include <wx/dialog.h>
#include <wx/modalhook.h>
#include <wx/weakref.h>

#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

class ModalDialogWatch final : public wxModalDialogHook {
  public:
    static ModalDialogWatch& instance() {
        static auto& watch = *new ModalDialogWatch; // never destroyed, so that it outlives all dialogs
        return watch;
    }

    void end(wxWindow& topWindow, std::function<void()> then) {
        if (!isCovered(topWindow)) return then();
        requests.push_back({&topWindow, std::move(then)});
        // A covered window means that `open` has an entry, which `cancelNewest` needs.
        cancelNewest();
    }
    void end(wxDialog& dialog, int code) {
        const auto entry =
            std::ranges::find(open, &dialog, [](const Open& each) { return each.dialog.get(); });
        // An unlisted dialog and the newest one end at once. If A was opened before B, a code for
        // A waits in A's entry until B has returned.
        if (entry == open.end() || open.back().dialog == &dialog) return dialog.EndModal(code);
        entry->code = code;
    }
    bool isEnding() const { return !requests.empty(); }
    std::vector<wxDialog*> openDialogs() const {
        std::vector<wxDialog*> dialogs;
        for (const Open& entry : open)
            // The toolkit may report a dialog twice.
            if (entry.dialog && (dialogs.empty() || dialogs.back() != entry.dialog))
                dialogs.push_back(entry.dialog);
        return dialogs;
    }

  private:
    struct Open {
        wxWeakRef<wxDialog> dialog;
        bool isCancelled = false;
        std::optional<int> code{}; ///< the result of a dialog that has to end after the newer ones
    };
    struct Request {
        wxWeakRef<wxWindow> window;
        std::function<void()> then;
    };

    int Enter(wxDialog* dialog) override {
        open.push_back({dialog});
        goOnLater();
        // Lets the dialog open as usual. Another value would become the result of `ShowModal`
        // without showing it.
        return wxID_NONE;
    }
    void Exit(wxDialog*) override {
        open.pop_back(); // the newest dialog always returns first
        if (!open.empty() && open.back().code && open.back().dialog && open.back().dialog->IsModal())
            open.back().dialog->EndModal(*std::exchange(open.back().code, {}));
        goOnLater();
    }

    bool isCovered(const wxWindow& topWindow) const {
        return std::ranges::any_of(open, [&](const Open& entry) {
            return isInside(entry.dialog, &topWindow) || &topWindow == wxTheApp->GetTopWindow();
        });
    }

    /// Handles the requests again in the next event loop.
    void goOnLater() {
        if (isEnding()) wxTheApp->CallAfter([this] { goOn(); });
    }
    void goOn() {
        // Empties the list first, because `end` puts a request back while its window is still
        // covered.
        for (Request& request : std::exchange(requests, {})) {
            if (request.window) end(*request.window, std::move(request.then));
        }
    }

    /// Cancels the newest dialog. Older ones can't return before it.
    void cancelNewest() {
        wxDialog* const newest = open.back().dialog;
        // Several requests may get here before the dialog returns, but the flag lets each entry be
        // cancelled only once.
        if (!newest || std::exchange(open.back().isCancelled, true)) return;
        if (auto* const own = dynamic_cast<ICancel*>(newest)) {
            if (!own->hasEnded()) own->cancel();
        } else if (!gtk::cancelNativeDialog(*newest) && newest->IsModal()) {
            newest->EndModal(wxID_CANCEL);
        }
    }

    std::vector<Open> open; // the newest last
    std::vector<Request> requests;
};

} // namespace

void watchModalDialogs() {
    ModalDialogWatch::instance().Register();
}

void endModalDialog(wxDialog& dialog, int code) {
    ModalDialogWatch::instance().end(dialog, code);
}

std::vector<wxDialog*> openModalDialogs() {
    return ModalDialogWatch::instance().openDialogs();
}

void endModalDialogs(wxWindow& topWindow, std::function<void()> then) {
    ModalDialogWatch::instance().end(topWindow, std::move(then));
}

bool areModalDialogsEnding() {
    return ModalDialogWatch::instance().isEnding();
}

} // namespace qwx
