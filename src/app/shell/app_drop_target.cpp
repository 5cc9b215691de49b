/*
 * Refuses files while a modal dialog is open, and otherwise hands the first path to the callback.
 */
#include "app/shell/app_drop_target.h"

#include <algorithm>

#include <wx/dialog.h>

#include "widgets/windows/app.h"

namespace {

bool isModalDialogOpen() {
    return std::ranges::any_of(wxTopLevelWindows, [](const wxWindow* window) {
        const auto* const dialog = dynamic_cast<const wxDialog*>(window);
        return dialog && dialog->IsModal();
    });
}

} // namespace

wxDragResult AppDropTarget::OnDragOver(wxCoord, wxCoord, wxDragResult) {
    return isModalDialogOpen() ? wxDragNone : wxDragCopy;
}

bool AppDropTarget::OnDropFiles(wxCoord, wxCoord, const wxArrayString& files) {
    if (files.empty() || isModalDialogOpen()) return false;
    // Opening is posted, so the drop can end first. The lambda has its own copy of the path, as
    // `files` may be gone by then.
    qwx::App::postToMainThread(this, [this, path = quor::String(files.front())] { open(path); });
    return true;
}
