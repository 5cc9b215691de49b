#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <wx/geometry.h>

#include "framework/serial/xml/xml_tokenizer.h"
#include "widgets/graphics/svg_path_renderer.h"
#include "widgets/graphics/svg_text.h"

namespace qwx {

/// Reads an SVG text into a path renderer. It supports groups, paths, shapes, texts, gradients, embedded
/// images, and clip paths for images. All other elements and attributes are ignored.
class SvgParser : private quor::XmlHandler {
  public:
    explicit SvgParser(agg::svg::path_renderer& paths) : paths(paths) {}

    /// Reads a text. Throws an agg::svg::exception if a value is wrong. If the markup is wrong, the picture
    /// ends there.
    void parse(std::string_view utf8);
    /// The picture's view box, or else an area with its width and height; all 0 if the picture defines
    /// neither.
    const wxRect2DDouble& viewBox() const { return view; }

  private:
    friend class quor::XmlTokenizer<SvgParser>;

    struct Attribute {
        std::string_view name;
        std::string_view value;
    };
    struct Element {
        std::string_view name;
        void (SvgParser::*begin)();
        void (SvgParser::*end)();
    };
    struct StyleAttribute {
        std::string_view name;
        void (*apply)(SvgParser& parser, std::string_view value);
    };
    static const Element elements[];
    static const StyleAttribute styleAttributes[];

    // Called by the tokenizer. An element is only read once all its attributes are known.
    void startElement(std::string_view name);
    void attribute(std::string_view name, std::string_view value);
    void endElement(std::string_view name);
    void text(std::string_view utf8);
    void cdata(std::string_view utf8);
    void comment(std::string_view) { readPendingElement(); }

    void readPendingElement();
    std::string_view find(std::string_view name) const;
    double number(std::string_view name) const;
    void apply(const Attribute& attribute);
    void applyStyle(std::string_view list);
    void applyClipPath(std::string_view value);
    void applyInOrder();
    void applyTransformFirst();

    void beginPicture();
    void beginGroup();
    void endGroup();
    void beginDefinitions();
    void beginText();
    void endText();
    void beginClipPath();
    void endClipPath();
    void beginPath();
    void endPath() { pathOpen = false; }
    template <class Draw>
    void drawShape(Draw draw);
    void readRectangle();
    void readCircle();
    void readEllipse();
    void readLine();
    void readPolyline();
    void readPolygon();
    void addPoints();
    void beginLinearGradient() { beginGradient(false); }
    void beginRadialGradient() { beginGradient(true); }
    void beginGradient(bool radial);
    void endGradient() { paths.EndGradient(); }
    void readStop();
    void readImage();
    void drawText(std::string text);

    agg::svg::path_renderer& paths;
    agg::svg::path_tokenizer tokens;
    wxRect2DDouble view{0, 0, 0, 0};

    std::vector<const Element*> open; // null for unknown elements
    bool pending = false;
    std::vector<Attribute> attributes; // the attributes of the pending element
    std::deque<std::string> decoded;   // attribute values with "&lt;" and the like replaced
    bool pathOpen = false;
    int depthInClipPath = 0;
    std::map<std::string, int, std::less<>> clips;

    agg::rgba8 stopColour{0, 0, 0};
    double stopOpacity = 1;

    std::vector<agg::svg::text_font> fonts{1};
    std::optional<agg::svg::text_outliner> outliner;
    int textDepth = 0;
    bool atTextStart = false;
    double textX = 0;
    double textY = 0;
};

} // namespace qwx
