#pragma once

#include <wx/html/htmlwin.h>

#include "framework/base/string.h"

namespace qwx {

/// Shows an HTML page. Links to web pages and mail addresses open in the desktop's programs, and all others
/// in the view itself.
class HtmlView : public wxHtmlWindow {
  public:
    explicit HtmlView(wxWindow* parent, long style = wxHW_DEFAULT_STYLE,
                      const quor::String& name = "htmlWindow");
    ~HtmlView() override;

  protected:
    void OnLinkClicked(const wxHtmlLinkInfo& link) override;
};

} // namespace qwx
