#include "maths/units_overview.h"

#include <utility>
#include <vector>

#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "widgets/dialogs/html_print_frame.h"
#include "widgets/graphics/smart_colour.h"

namespace qtr {

using quor::String;
using quor::units::Unit;
using quor::units::UnitQuantity;

namespace {

using Colours = std::optional<UnitsPageColours>;
using Attributes = std::vector<std::pair<const char*, String>>;

String element(const char* name, const Attributes& attributes, const String& content) {
    String start = name;
    for (const auto& [attribute, value] : attributes) start += String(" ") + attribute + "=\"" + value + "\"";
    return "<" + start + ">" + content + "</" + name + ">";
}

String escaped(const String& text) {
    String html = quor::XmlCodec::escaped(text);
    html.Replace(L"'", L"&apos;");
    return html;
}

/// Returns the name of a unit in scripts, and its other abbreviations.
String scriptNames(const UnitQuantity& quantity, const Unit& unit) {
    String names = escaped(quantity.id + ":" + unit.id.unit);
    if (!unit.aliases.empty()) names += "<br><br><i>Aliases:</i>";
    for (const String& alias : unit.aliases) names += "<br>" + escaped(alias);
    return names;
}

String headerRow() {
    const auto cell = [](const char* width, const char* caption) {
        return element("th", {{"width", width}, {"align", "left"}}, caption);
    };
    return element("tr", {}, cell("50%", "Name") + cell("20%", "Unit") + cell("30%", "Math/Script Name"));
}

String unitRow(const UnitQuantity& quantity, const Unit& unit) {
    String cells;
    for (const String& content :
         {escaped(unit.name), escaped(unit.abbreviation), scriptNames(quantity, unit)})
        cells += element("td", {{"valign", "top"}}, content);
    return element("tr", {}, cells);
}

String quantityTable(const UnitQuantity& quantity, const Colours& colours) {
    Attributes attributes = {{"width", "100%"}, {"border", "1"}, {"cellpadding", "5"}, {"cellspacing", "0"}};
    if (colours) {
        for (const char* const border : {"bordercolor", "bordercolorlight", "bordercolordark"})
            attributes.emplace_back(border, colours->border);
    }
    String rows = headerRow();
    for (const Unit& unit : quantity.units) rows += unitRow(quantity, unit);
    return element("p", {},
                   element("b", {}, escaped(quantity.displayText()) + " Units") + "<br>" +
                       element("table", attributes, rows)) +
           "<br><br>";
}

UnitsPageColours themeColours() {
    const auto text = [](wxSystemColour colour) {
        return quor::colourToString(qwx::toColourRgba(qwx::systemColour(colour)));
    };
    return {.background = text(wxSYS_COLOUR_WINDOW),
            .text = text(wxSYS_COLOUR_WINDOWTEXT),
            .border = text(wxSYS_COLOUR_BTNSHADOW),
            .link = text(wxSYS_COLOUR_HIGHLIGHT)};
}

} // namespace

String unitsPage(const quor::units::UnitsModel& units, const Colours& colours) {
    Attributes attributes;
    if (colours)
        attributes = {{"bgcolor", colours->background}, {"text", colours->text}, {"link", colours->link}};
    String content =
        element("h2", {}, "Units Overview") + element("h3", {}, escaped(quor::product::fullTitle));
    for (const auto& quantity : units.rows()) content += quantityTable(*quantity, colours);
    return element("html", {}, element("body", attributes, content));
}

void showUnitsOverview(wxWindow* parent, const quor::units::UnitsModel& units) {
    const String title = quor::translate("Unit Info - %1").arg(quor::product::fullTitle);
    auto* const window = new qwx::HtmlPrintFrame(parent, title);
    window->setHtml(unitsPage(units, themeColours()), unitsPage(units));
    window->Show();
}

} // namespace qtr
