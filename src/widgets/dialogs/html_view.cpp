#include "widgets/dialogs/html_view.h"

#include <wx/utils.h>

#include "widgets/windows/themed_border.h"

namespace qwx {

HtmlView::HtmlView(wxWindow* parent, long style, const quor::String& name)
    : wxHtmlWindow(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, themedBorderStyle(style), name) {
    SetStandardFonts();
}

HtmlView::~HtmlView() {
    if (HasCapture()) ReleaseMouse(); // the user may be selecting text
}

void HtmlView::OnLinkClicked(const wxHtmlLinkInfo& link) {
    const wxString target = link.GetHref();
    if (target.StartsWith(L"http") || target.StartsWith(L"mailto")) {
        wxLaunchDefaultBrowser(target);
    } else {
        wxHtmlWindow::OnLinkClicked(link);
    }
}

} // namespace qwx
