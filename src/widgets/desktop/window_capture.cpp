#include "widgets/desktop/window_capture.h"

#include <wx/clipbrd.h>
#include <wx/dc.h>
#include <wx/image.h>
#include <wx/window.h>

#include "widgets/desktop/gtk_calls.h"

namespace qwx {

wxBitmap renderWindowToBitmap(wxWindow& window) {
    return gtk::paintWindow(window, window.GetBackgroundColour());
}

void renderWindowToDC(wxWindow& window, wxDC& dc) {
    const auto picture = renderWindowToBitmap(window);
    if (picture.IsOk()) dc.DrawBitmap(picture, 0, 0);
}

void copyWindowImageToClipboard(wxWindow& window) {
    const auto picture = renderWindowToBitmap(window);
    if (!picture.IsOk()) return;
    // Lets other programs paste the picture as PNG.
    if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
    const wxClipboardLocker clipboard;
    if (!!clipboard) wxTheClipboard->SetData(new wxBitmapDataObject(picture));
}

} // namespace qwx
