#include "ecu/model/description.h"

#include "framework/serial/xml/xml_codec.h"

namespace quorcom {

using quor::String;

namespace {

constexpr std::wstring_view htmlMark = L"<!--html-->";

String plainAsHtml(const String& plain) {
    String html = quor::XmlCodec::escaped(plain);
    html.Replace(L"\n", L"<br/>");
    return html;
}

} // namespace

String Description::appliedTo(const String& own) const {
    if (!append) return text;
    if (text.empty()) return own;
    const bool isOwnHtml = own.view().starts_with(htmlMark);
    if (text.view().starts_with(htmlMark)) {
        const String first = isOwnHtml ? own : String(htmlMark) + "<p>" + plainAsHtml(own) + "</p>";
        return first + "\n" + String(text.view().substr(htmlMark.size()));
    }
    if (isOwnHtml) return own + "<br>\n" + plainAsHtml(text);
    return own.empty() ? text : own + "\n" + text;
}

} // namespace quorcom
