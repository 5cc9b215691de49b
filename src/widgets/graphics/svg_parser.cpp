/*
 * Receives the tokens of an SVG text from XmlTokenizer and turns them into paths, gradients and
 * images in a path renderer. A start tag is only noted at first; its attributes are collected, and
 * the element is handled when the next tag or text arrives. Two tables connect names to code, one
 * for elements and one for style attributes. Renderer attributes and fonts lie on stacks, so what
 * a begin method pushes, its end method must pop. Wrong values throw agg::svg::exception, which
 * ends the reading.
 */
#include "widgets/graphics/svg_parser.h"

#include <algorithm>

#include <wx/base64.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/numbers.h"
#include "framework/serial/xml/xml_codec.h"
#include "widgets/graphics/picture_limit.h"
#include "widgets/graphics/svg_clip_paths.h"
#include "widgets/graphics/svg_values.h"

namespace qwx {

using agg::svg::exception;
using agg::svg::parse_color;
using agg::svg::parse_number;
using agg::svg::parse_transform;

void SvgParser::parse(std::string_view utf8) {
    // Clip paths need a pass of their own before the tokens are read, because applyClipPath looks
    // them up by id and an element may name one that follows later. A text without an image
    // element skips this pass.
    if (utf8.find("<image") != std::string_view::npos) clips = agg::svg::add_clip_paths(paths, utf8);
    quor::XmlTokenizer<SvgParser>(*this).read(utf8);
}

// Each row has a name, the method for the start and the one for the end. Shapes, stops and images
// are complete once their attributes are read, so they have no end method.
const SvgParser::Element SvgParser::elements[] = {
    {"svg", &SvgParser::beginPicture, &SvgParser::endGroup},
    {"g", &SvgParser::beginGroup, &SvgParser::endGroup},
    {"defs", &SvgParser::beginDefinitions, &SvgParser::endGroup},
    {"text", &SvgParser::beginText, &SvgParser::endText},
    {"tspan", &SvgParser::beginText, &SvgParser::endText},
    {"clipPath", &SvgParser::beginClipPath, &SvgParser::endClipPath},
    {"path", &SvgParser::beginPath, &SvgParser::endPath},
    {"rect", &SvgParser::readRectangle, nullptr},
    {"circle", &SvgParser::readCircle, nullptr},
    {"ellipse", &SvgParser::readEllipse, nullptr},
    {"line", &SvgParser::readLine, nullptr},
    {"polyline", &SvgParser::readPolyline, nullptr},
    {"polygon", &SvgParser::readPolygon, nullptr},
    {"linearGradient", &SvgParser::beginLinearGradient, &SvgParser::endGradient},
    {"radialGradient", &SvgParser::beginRadialGradient, &SvgParser::endGradient},
    {"stop", &SvgParser::readStop, nullptr},
    {"image", &SvgParser::readImage, nullptr},
};

void SvgParser::startElement(std::string_view name) {
    readPendingElement();
    const auto* known = std::ranges::find(elements, name, &Element::name);
    // Unknown elements are pushed as null, so that each end tag still removes its own entry. Their
    // children are handled as usual.
    open.push_back(known == std::end(elements) ? nullptr : known);
    pending = true;
}

// The list holds only views. Unescaped values are owned by `decoded`, which must not move its
// strings while it grows, and both are cleared together once the element was handled.
void SvgParser::attribute(std::string_view name, std::string_view value) {
    if (value.find('&') != std::string_view::npos)
        value = decoded.emplace_back(quor::XmlCodec::unescape(value));
    attributes.push_back({name, value});
}

void SvgParser::endElement(std::string_view) {
    // An element without content is still pending here, and its begin method must run before its
    // end method.
    readPendingElement();
    if (open.empty()) return;
    const Element* const element = open.back();
    open.pop_back();
    // Counts back what readPendingElement counted. A path in a clip path raises the depth from 1
    // to 2, and its end lowers it to 1 and returns; the end of the clip path itself reaches 0 and
    // goes on to endClipPath.
    if (depthInClipPath > 0 && --depthInClipPath > 0) return;
    if (element && element->end) (this->*element->end)();
}

void SvgParser::readPendingElement() {
    if (!pending) return;
    pending = false;
    // Inside a clip path, elements are only counted and their begin methods are not called, so
    // nothing in it is drawn as a normal shape.
    if (depthInClipPath > 0)
        ++depthInClipPath;
    else if (open.back() && open.back()->begin)
        (this->*open.back()->begin)();
    attributes.clear();
    decoded.clear();
}

void SvgParser::text(std::string_view utf8) {
    // Must come first, as the pending element may be the text element that raises textDepth.
    readPendingElement();
    if (textDepth > 0 && depthInClipPath == 0) drawText(quor::XmlCodec::unescape(utf8));
}

void SvgParser::cdata(std::string_view utf8) {
    readPendingElement();
    // Character data is literal, so unlike in text() nothing is unescaped.
    if (textDepth > 0 && depthInClipPath == 0) drawText(std::string(utf8));
}

// Attributes

namespace {

std::string_view trimmed(std::string_view text, std::string_view characters) {
    // If the text has no other characters, the search gives npos; the minimum then removes the
    // whole text, and npos + 1 wraps to 0 below, which gives an empty result.
    text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
    return text.substr(0, text.find_last_not_of(characters) + 1);
}

/// Returns the id in "url(#id)".
std::string_view idOfUrl(std::string_view url) {
    // In "url(#a)" the start is 4 and the end is 6, so one character from position 5 is returned.
    // Without a '#' the second search starts at the end of the text and fails, which gives an
    // empty id.
    const size_t start = url.find('#');
    const size_t end = url.find(')', std::min(start, url.size()));
    if (end == std::string_view::npos) return {};
    return url.substr(start + 1, end - start - 1);
}

double parseShare(std::string_view value) {
    return std::clamp(parse_number(value), 0.0, 1.0);
}

template <class Value>
struct Keyword {
    std::string_view text;
    Value value;
};
constexpr Keyword<agg::line_cap_e> lineCaps[] = {
    {"butt", agg::butt_cap}, {"square", agg::square_cap}, {"round", agg::round_cap}};
constexpr Keyword<agg::line_join_e> lineJoins[] = {
    {"miter", agg::miter_join}, {"round", agg::round_join}, {"bevel", agg::bevel_join}};

/// Sets `target` to a keyword's value, unless the text is no keyword.
template <class Value, size_t count>
void setKeyword(Value& target, const Keyword<Value> (&keywords)[count], std::string_view text) {
    for (const auto& each : keywords)
        if (each.text == text) target = each.value;
}

} // namespace

// Used for attributes of elements and for entries of a style list alike. The functions change the
// current renderer attributes or the top font, so these must already belong to the element that is
// being read.
const SvgParser::StyleAttribute SvgParser::styleAttributes[] = {
    {"style", [](SvgParser& parser, std::string_view value) { parser.applyStyle(value); }},
    {"display",
     [](SvgParser& parser, std::string_view value) {
         // Other values leave the flag alone, so a child cannot turn itself visible in a hidden
         // parent.
         if (value == "none") parser.paths.cur_attr().visible = false;
     }},
    {"opacity",
     [](SvgParser& parser, std::string_view value) { parser.paths.cur_attr().opacity *= parseShare(value); }},
    {"clip-path", [](SvgParser& parser, std::string_view value) { parser.applyClipPath(value); }},
    {"font-family",
     [](SvgParser& parser, std::string_view value) {
         // Keeps only the first family of a list, without its quotes: "'Arial', sans-serif"
         // becomes "Arial".
         parser.fonts.back().family = trimmed(value.substr(0, value.find(',')), " \t\"'");
     }},
    {"font-size",
     [](SvgParser& parser, std::string_view value) { parser.fonts.back().size = parse_number(value); }},
    {"font-weight",
     [](SvgParser& parser, std::string_view value) {
         // The limits apply before the cast, because converting a double that does not fit into an
         // int is undefined. 5000 becomes 1000.
         const int weight = static_cast<int>(std::clamp(parse_number(value), 0.0, 1000.0));
         parser.fonts.back().weight = value == "bold" ? 700 : value == "normal" ? 400 : weight;
     }},
    {"font-style",
     [](SvgParser& parser, std::string_view value) {
         parser.fonts.back().italic = value == "italic" || value == "oblique";
     }},
    {"fill",
     [](SvgParser& parser, std::string_view value) {
         if (value == "none")
             parser.paths.fill_none();
         else if (value.starts_with("url"))
             parser.paths.fill_gradient(idOfUrl(value));
         else
             parser.paths.fill(parse_color(value));
     }},
    {"fill-opacity",
     [](SvgParser& parser, std::string_view value) {
         // Replaces the inherited share, whereas "opacity" multiplies it: 0.5 on a group and 0.5
         // on its child give 0.25.
         parser.paths.cur_attr().fill_opacity = parseShare(value);
     }},
    {"fill-rule", [](SvgParser& parser,
                     std::string_view value) { parser.paths.cur_attr().even_odd = value == "evenodd"; }},
    {"stroke",
     [](SvgParser& parser, std::string_view value) {
         if (value == "none")
             parser.paths.stroke_none();
         else if (value.starts_with("url"))
             parser.paths.stroke_gradient(idOfUrl(value));
         else
             parser.paths.stroke(parse_color(value));
     }},
    {"stroke-width",
     [](SvgParser& parser, std::string_view value) {
         parser.paths.cur_attr().stroke_width = parse_number(value);
     }},
    {"stroke-linecap",
     [](SvgParser& parser, std::string_view value) {
         setKeyword(parser.paths.cur_attr().line_cap, lineCaps, value);
     }},
    {"stroke-linejoin",
     [](SvgParser& parser, std::string_view value) {
         setKeyword(parser.paths.cur_attr().line_join, lineJoins, value);
     }},
    {"stroke-miterlimit",
     [](SvgParser& parser, std::string_view value) {
         parser.paths.cur_attr().miter_limit = parse_number(value);
     }},
    {"stroke-opacity",
     [](SvgParser& parser, std::string_view value) {
         parser.paths.cur_attr().stroke_opacity = parseShare(value);
     }},
    {"transform",
     [](SvgParser& parser, std::string_view value) {
         agg::trans_affine& transform = parser.paths.cur_attr().transform;
         // The new matrix is the left factor, so it acts on the element's points before the
         // transforms of its parents.
         transform = parse_transform(value) * transform;
     }},
    {"stop-color", [](SvgParser& parser, std::string_view value) { parser.stopColour = parse_color(value); }},
    {"stop-opacity",
     [](SvgParser& parser, std::string_view value) { parser.stopOpacity = parseShare(value); }},
};

// A missing attribute and an empty one look the same to the caller. If a name occurs twice, the
// first one counts.
std::string_view SvgParser::find(std::string_view name) const {
    const auto found = std::ranges::find(attributes, name, &Attribute::name);
    return found == attributes.end() ? std::string_view() : found->value;
}

double SvgParser::number(std::string_view name) const {
    return parse_number(find(name));
}

void SvgParser::apply(const Attribute& attribute) {
    if (attribute.value == "inherit") return; // elements begin with the values of their parent
    // Names without a row, such as "id" or "d", are ignored, so callers can pass on an element's
    // attributes without sorting them.
    const auto* known = std::ranges::find(styleAttributes, attribute.name, &StyleAttribute::name);
    if (known != std::end(styleAttributes)) known->apply(*this, attribute.value);
}

void SvgParser::applyStyle(std::string_view list) {
    while (!list.empty()) {
        const std::string_view entry = list.substr(0, list.find(';'));
        // Also skips the semicolon. The last entry may have none, and the minimum keeps the view
        // from being shortened by more than its size.
        list.remove_prefix(std::min(entry.size() + 1, list.size()));
        const size_t colon = std::min(entry.find(':'), entry.size());
        const std::string_view name = trimmed(entry.substr(0, colon), " \t\n\r");
        // The value still begins with its colon, which is trimmed along with the white space. An
        // entry without a colon gets an empty value. A style within a style is skipped, as apply
        // would call this method again.
        if (name != "style") apply({name, trimmed(entry.substr(colon), ": \t\n\r")});
    }
}

void SvgParser::applyClipPath(std::string_view value) {
    const auto clip = clips.find(idOfUrl(value));
    // An unknown id leaves the inherited clip path in force.
    if (clip == clips.end()) return;
    paths.cur_attr().clip_index = clip->second;
    // A copy, because the clip path lies in the coordinates of the element that names it, while
    // children may change the transform further.
    paths.cur_attr().clip_transform = paths.cur_attr().transform;
}

void SvgParser::applyInOrder() {
    for (const Attribute& each : attributes) apply(each);
}

/// Applies the transformation first, as other attributes may depend on it.
void SvgParser::applyTransformFirst() {
    for (const Attribute& each : attributes)
        if (each.name == "transform") apply(each);
    // The transform attribute is now part of the matrix that applyClipPath copies.
    for (const Attribute& each : attributes)
        if (each.name != "transform") apply(each);
}

// Groups

namespace {

/// Reads four numbers that are separated by white space.
wxRect2DDouble parseViewBox(std::string_view values) {
    wxRect2DDouble view(0, 0, 0, 0);
    for (double* value : {&view.m_x, &view.m_y, &view.m_width, &view.m_height}) {
        values = trimmed(values, " \t\n\r");
        const auto number = quor::parseNumber<double>(values);
        // The first number that cannot be read ends the loop and the rest stays 0. "0 0 100" has a
        // height of 0, for which SvgDocument::viewBox uses the bounds of the paths instead.
        if (!number) break;
        *value = *number;
        values.remove_prefix(std::min(values.find_first_not_of("+-.0123456789eE"), values.size()));
    }
    return view;
}

/// Returns a length in the units of the paths; 0 for lengths with other units.
double parseLength(std::string_view value) {
    // Trimming the characters of numbers from both ends leaves the unit: "12px" gives "px" and is
    // read as 12, while "100%" gives "%" and becomes 0.
    const std::string_view unit = trimmed(value, "+-.0123456789eE \t\n\r");
    return unit.empty() || unit == "px" ? parse_number(value) : 0;
}

} // namespace

void SvgParser::beginPicture() {
    // Without a page around the picture, "currentColor" is black.
    for (Attribute& each : attributes)
        if (each.value == "currentColor") each.value = "black";
    // Applies the attributes, so "currentColor" must have been replaced by now.
    beginGroup();
    // The picture itself is already in `open`, so a size above 1 means that it lies inside another
    // element. Only an outermost picture sets the view.
    if (open.size() > 1) return;
    if (const std::string_view told = find("viewBox"); !told.empty())
        view = parseViewBox(told);
    else
        view = {0, 0, parseLength(find("width")), parseLength(find("height"))};
}

void SvgParser::beginGroup() {
    paths.push_attr();
    // The list of fonts must never be empty here, as a group starts with a copy of the font around
    // it.
    fonts.push_back(fonts.back());
    applyTransformFirst();
}

void SvgParser::endGroup() {
    paths.pop_attr();
    fonts.pop_back();
}

void SvgParser::beginDefinitions() {
    beginGroup();
    // Set after the group's own copy of the attributes was made, so endGroup restores the old
    // value. Children are still read, which gradients in the definitions depend on.
    paths.cur_attr().visible = false;
}

void SvgParser::beginText() {
    // Only the outermost text element resets the position. A nested one goes on from the current
    // position unless it has coordinates of its own.
    if (textDepth == 0) {
        textX = textY = 0;
        atTextStart = true;
    }
    ++textDepth;
    beginGroup();
    for (const auto& [name, value] : attributes) {
        if (name == "x") textX = parse_number(value);
        if (name == "y") textY = parse_number(value);
        if (name == "dx") textX += parse_number(value);
        if (name == "dy") textY += parse_number(value);
    }
}

void SvgParser::endText() {
    --textDepth;
    endGroup();
}

void SvgParser::drawText(std::string text) {
    // If there are only spaces, the search gives npos and everything is erased. The method then
    // returns with atTextStart still set, so the next piece of text is trimmed as well.
    if (atTextStart) text.erase(0, text.find_first_not_of(' ')); // removes the indentation of the markup
    if (text.empty() || fonts.back().size <= 0) return;
    atTextStart = false;
    // Made for the first text that is drawn, so pictures without text do not need it.
    if (!outliner) outliner.emplace();
    paths.begin_path();
    outliner->add(paths, text, fonts.back(), textX, textY);
    paths.end_path();
}

void SvgParser::beginClipPath() {
    // Unlike beginGroup, this pushes no font, so endClipPath must not call endGroup. The
    // attributes of the clip path are not applied.
    paths.push_attr();
    depthInClipPath = 1;
}

void SvgParser::endClipPath() {
    paths.pop_attr();
}

// Paths and shapes

void SvgParser::beginPath() {
    // SvgDocument::parse turns this exception into quor::Exception and keeps the old picture.
    if (pathOpen) throw exception("start_element: Nested path");
    pathOpen = true;
    drawShape([this] {
        tokens.set_path_str(find("d"));
        paths.parse_path(tokens);
    });
}

// Attributes are applied after begin_path and before the outline is added. A shape without a size
// just returns from `draw`, so end_path is still called; after an exception it is not, and
// SvgDocument::parse drops the whole State.
template <class Draw>
void SvgParser::drawShape(Draw draw) {
    paths.begin_path();
    applyInOrder();
    draw();
    paths.end_path();
}

namespace {

void refuseNegative(double size, const char* message) {
    if (size < 0) throw exception((message + quor::formatDouble(size, 'f', 6)).toUtf8());
}

} // namespace

void SvgParser::readRectangle() {
    drawShape([this] {
        const double x = number("x"), y = number("y"), width = number("width"), height = number("height");
        // A size of 0 adds no outline and is no error, whereas a negative one throws.
        if (width == 0 || height == 0) return;
        refuseNegative(width, "parse_rect: Invalid width: ");
        refuseNegative(height, "parse_rect: Invalid height: ");
        // One radius serves for both directions, so giving only rx or only ry is enough, and
        // negative values count as 0. It is limited to half of the shorter side: a rectangle of
        // 100 x 20 with rx = 30 gets min(30, 10) = 10.
        const double wanted = std::max({number("rx"), number("ry"), 0.0});
        const double r = std::min(wanted, std::min(width, height) / 2);
        const auto corner = [&](double toX, double toY) {
            // Without a radius the lines already meet in the corners, so no arc is needed.
            if (r > 0) paths.arc_to(r, r, 0, false, true, toX, toY);
        };
        paths.move_to(x + r, y);
        paths.line_to(x + width - r, y);
        corner(x + width, y + r);
        paths.line_to(x + width, y + height - r);
        corner(x + width - r, y + height);
        paths.line_to(x + r, y + height);
        corner(x, y + height - r);
        paths.line_to(x, y + r);
        corner(x + r, y);
        paths.close_subpath();
    });
}

void SvgParser::readCircle() {
    drawShape([this] {
        const double x = number("cx"), y = number("cy"), r = number("r");
        const double k = r * 0.55191502449; // with these control points, four curves look like a circle
        // With the centre (0, 0) and r = 10 the curves go from (0, 10) through (10, 0), (0, -10)
        // and (-10, 0) back to the start.
        paths.move_to(x, y + r);
        paths.curve4(x + k, y + r, x + r, y + k, x + r, y);
        paths.curve4(x + r, y - k, x + k, y - r, x, y - r);
        paths.curve4(x - k, y - r, x - r, y - k, x - r, y);
        paths.curve4(x - r, y + k, x - k, y + r, x, y + r);
    });
}

void SvgParser::readEllipse() {
    drawShape([this] {
        const double x = number("cx"), y = number("cy"), rx = number("rx"), ry = number("ry");
        if (rx == 0 || ry == 0) return;
        refuseNegative(rx, "parse_ellipse: Invalid x-radius: ");
        refuseNegative(ry, "parse_ellipse: Invalid y-radius: ");
        // The factor is a little larger than the one in readCircle, so the curves bulge slightly
        // more. A radius of 50 gives 28.
        const double kx = rx * 0.56;
        const double ky = ry * 0.56;
        paths.move_to(x, y - ry);
        paths.curve4(x + kx, y - ry, x + rx, y - ky, x + rx, y);
        paths.curve4(x + rx, y + ky, x + kx, y + ry, x, y + ry);
        paths.curve4(x - kx, y + ry, x - rx, y + ky, x - rx, y);
        paths.curve4(x - rx, y - ky, x - kx, y - ry, x, y - ry);
        paths.close_subpath();
    });
}

void SvgParser::readLine() {
    drawShape([this] {
        paths.move_to(number("x1"), number("y1"));
        paths.line_to(number("x2"), number("y2"));
    });
}

void SvgParser::readPolyline() {
    drawShape([this] { addPoints(); });
}

void SvgParser::readPolygon() {
    drawShape([this] {
        addPoints();
        paths.close_subpath();
    });
}

void SvgParser::addPoints() {
    tokens.set_path_str(find("points"));
    int count = 0;
    for (; tokens.next(); ++count) {
        // Must be read before the next call of next(), which replaces it with y.
        const double x = tokens.last_number();
        // "5" ends here with a count of 0 and has too few coordinates; "0,0 10,0 10" ends here
        // with a count of 2 and has an odd number.
        if (!tokens.next())
            throw exception(count ? "parse_poly: Odd number of coordinates"
                                  : "parse_poly: Too few coordinates");
        // The first point starts the outline, and the later ones are joined to it by lines.
        if (count)
            paths.line_to(x, tokens.last_number());
        else
            paths.move_to(x, tokens.last_number());
    }
    if (count == 0) throw exception("parse_poly: Too few coordinates");
}

// Gradients

void SvgParser::beginGradient(bool radial) {
    paths.StartGradient(radial);
    agg::svg::gradient& gradient = *paths.current_gradient();
    // Coordinates are only stored as text here, and gradient::number reads them when finish
    // computes the placement. The gradientTransform goes into the matrix at once, so it must be
    // read before finish.
    for (const auto& [name, value] : attributes) {
        if (name == "id")
            gradient.set_id(value);
        else if (name == "gradientTransform")
            gradient.transform() *= parse_transform(value);
        else
            gradient.set_attribute(name, value);
    }
}

void SvgParser::readStop() {
    // Defaults for each stop, so that one without a colour or opacity does not take over those of
    // the stop before it.
    stopColour = {0, 0, 0};
    stopOpacity = 1;
    // A stop pushes no attributes of its own, so an attribute such as "fill" would change those of
    // the element around it if it were applied.
    for (const Attribute& each : attributes)
        if (each.name == "style" || each.name.starts_with("stop-")) apply(each);
    if (!paths.current_gradient()) throw exception("parse_gradient_stop() outside of gradient tag!\n");
    // The stop's opacity becomes part of its alpha here. gradient::colours multiplies it again by
    // the opacity for painting, so 0.5 and 0.5 give 0.25.
    paths.current_gradient()->add_stop(number("offset"), agg::svg::faded(stopColour, stopOpacity));
}

// Images

namespace {

/// Returns the picture in a text such as "data:image/png;base64,iVBO...", or an invalid image.
wxImage readDataUri(std::string_view uri) {
    const size_t comma = uri.find(',');
    if (!uri.starts_with("data:image/") || comma == std::string_view::npos) return {};
    if (uri.substr(0, comma).find(";base64") == std::string_view::npos) return {};
    std::string data(uri.substr(comma + 1));
    // The strict mode below refuses white space, but long data is often broken into lines.
    std::erase_if(data, quor::isXmlSpace);
    const wxMemoryBuffer bytes = wxBase64Decode(data.c_str(), data.size(), wxBase64DecodeMode_Strict);
    const std::string_view file(static_cast<const char*>(bytes.GetData()), bytes.GetDataLen());
    // Failed decoding gives an empty buffer. The number of pixels is checked before wxImage
    // decodes the picture and takes memory for it.
    if (file.empty() || asksForTooManyPixels(file)) return {};
    // Keeps wxWidgets from showing messages about pictures that it cannot read; the caller just
    // leaves them out.
    const wxLogNull quiet;
    wxMemoryInputStream stream(bytes.GetData(), bytes.GetDataLen());
    wxImage image(stream);
    // Turns the mask colour into transparent pixels, so that the alpha channel alone tells what is
    // visible.
    if (image.IsOk() && image.HasMask()) image.InitAlpha();
    return image;
}

} // namespace

void SvgParser::readImage() {
    double x = number("x"), y = number("y"), width = number("width"), height = number("height");
    // The early returns come before begin_path, so they leave no path open.
    if (width <= 0 || height <= 0) return;
    const std::string_view reference = find("href");
    const wxImage image = readDataUri(reference.empty() ? find("xlink:href") : reference);
    if (!image.IsOk()) return;
    if (find("preserveAspectRatio") != "none") {
        // The picture is fitted into the box and centred. One of 200 x 100 in a box of 100 x 100
        // gets min(0.5, 1) = 0.5, becomes 100 x 50 and moves down by 25.
        const double scale = std::min(width / image.GetWidth(), height / image.GetHeight());
        x += (width - image.GetWidth() * scale) / 2;
        y += (height - image.GetHeight() * scale) / 2;
        width = image.GetWidth() * scale;
        height = image.GetHeight() * scale;
    }
    paths.begin_path();
    // An image may name a clip path, whose copy of the matrix must include the image's own
    // transform.
    applyTransformFirst();
    paths.add_image(image, x, y, width, height);
    paths.end_path();
}

} // namespace qwx
