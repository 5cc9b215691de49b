/*
 * Reads three system colours when constructed and writes them into the body tag of a page.
 */
#include "widgets/core/html_page_style.h"

#include "widgets/graphics/smart_colour.h"

namespace qwx {

HtmlPageStyle::HtmlPageStyle()
    : background(systemColour(wxSYS_COLOUR_WINDOW)),
      text(systemColour(wxSYS_COLOUR_WINDOWTEXT)),
      links(systemColour(wxSYS_COLOUR_HIGHLIGHT)) {}

quor::String HtmlPageStyle::page(const quor::String& body) const {
    const auto html = [](const wxColour& colour) { return colour.GetAsString(wxC2S_HTML_SYNTAX); };
    // The body is appended after the arguments are filled in, so a "%0" within it stays as it is.
    return quor::String("<html><body bgcolor=\"%0\" text=\"%1\" link=\"%2\">")
               .arg(html(background))
               .arg(html(text))
               .arg(html(links))
               .text() +
           body + "\n</body>\n</html>\n";
}

} // namespace qwx
