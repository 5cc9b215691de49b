#pragma once

#include <wx/html/htmlwin.h>

#include "framework/base/string.h"

namespace qwx {

/// Shows a page in HTML. Links to the web and to mail addresses open in the programs that the desktop has for
/// them, all others in the view itself.
class HtmlView : public wxHtmlWindow {
  public:
    explicit HtmlView(wxWindow* parent, long style = wxHW_DEFAULT_STYLE,
                      const quor::String& name = "htmlWindow");
    ~HtmlView() override;

  protected:
    void OnLinkClicked(const wxHtmlLinkInfo& link) override;
};

} // namespace qwx
