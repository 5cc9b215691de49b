#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <wx/bitmap.h>
#include <wx/image.h>

#include "framework/base/string.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/svg_document.h"

namespace quor {
class IconResourceIndex;
}

namespace qwx {

/// Draws an icon for any display scale. Scales are percents: at 100 a unit of length has one pixel. Sources
/// are shared and never change; they belong to the UI thread.
class IconSource {
  public:
    virtual ~IconSource() = default;

    /// Carries its scale factor, so that it has the same length at every scale. Invalid when there is nothing
    /// to draw.
    virtual wxBitmap bitmap(int percent) const = 0;
    virtual quor::String name() const { return {}; }
    /// Fits into a size in pixels with its proportions kept. Forms that can't do that throw quor::Exception.
    virtual wxBitmap scaledInside(wxSize pixels) const = 0;
    /// The scale for which the source has its sharpest pixels.
    virtual int baseScale() const { return 100; }
    /// The same form with the same content.
    bool equals(const IconSource& other) const;

  protected:
    /// The other one is of the very same class.
    virtual bool hasSameContent(const IconSource& other) const = 0;
};

using IconSourcePtr = std::shared_ptr<const IconSource>;

/// The bitmap that a source drew last, with all that it depends on.
template <class Key>
class LastBitmap {
  public:
    template <class Draw>
    wxBitmap get(const Key& wanted, Draw draw) {
        if (key != wanted) {
            bitmap = draw();
            key = wanted;
        }
        return bitmap;
    }

  private:
    std::optional<Key> key;
    wxBitmap bitmap;
};

/// A bitmap as a part of such a key: equal as long as nobody has drawn a new one.
struct SharedBitmap {
    wxBitmap bitmap;
    bool operator==(const SharedBitmap& other) const { return bitmap.IsSameAs(other.bitmap); }
};

/// A bitmap that is shown as it is, whatever the scale.
class IconSourceFixed final : public IconSource {
  public:
    explicit IconSourceFixed(const wxBitmap& bitmap) : original(bitmap) {}

    wxBitmap bitmap(int) const override { return original; }
    wxBitmap scaledInside(wxSize) const override { return original; }

  private:
    bool hasSameContent(const IconSource& other) const override;

    const wxBitmap original;
};

/// A bitmap that is scaled as needed. It is meant for the scale that its own scale factor tells.
class IconSourceScaled final : public IconSource {
  public:
    explicit IconSourceScaled(const wxBitmap& bitmap) : original(bitmap) {}

    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;
    int baseScale() const override;

  private:
    bool hasSameContent(const IconSource& other) const override;

    const wxBitmap original;
    mutable LastBitmap<int> last;
};

/// Bitmaps for several scales. For all others the largest is scaled.
class IconSourceBitmaps : public IconSource {
  public:
    explicit IconSourceBitmaps(std::map<int, wxBitmap> bitmapsByPercent);

    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;
    int baseScale() const override;

  protected:
    bool hasSameContent(const IconSource& other) const override;

  private:
    std::map<int, wxBitmap> bitmaps;
    mutable LastBitmap<int> last;
};

/// The frames of an ICO file. The base size is the width in pixels that a frame for 100 percent has; without
/// one, the smallest frame is that.
class IconSourceIco final : public IconSourceBitmaps {
  public:
    /// Throws quor::Exception when the bytes are no whole ICO file.
    explicit IconSourceIco(std::vector<char> file, int baseSize = -1);
    explicit IconSourceIco(const std::vector<wxBitmap>& frames, int baseSize = -1);

    /// Empty when the source was made from frames.
    const std::vector<char>& file() const { return bytes; }
    int baseSize() const { return size; }

  private:
    bool hasSameContent(const IconSource& other) const override;

    std::vector<char> bytes;
    const int size;
};

/// An SVG picture, drawn anew for each scale.
class IconSourceSvg final : public IconSource {
  public:
    /// The base size is the icon's width at 100 percent. Without one, the picture has its own width.
    explicit IconSourceSvg(SvgDocument document, int baseSize = -1);

    const std::string& text() const { return document.source(); }
    int baseSize() const { return size; }
    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;

  private:
    bool hasSameContent(const IconSource& other) const override;

    const SvgDocument document;
    const int size;
    mutable LastBitmap<int> last;
};

/// A short text in the desktop's font.
class IconSourceText final : public IconSource {
  public:
    /// Sizes are those at 100 percent. A font height of 0 takes half of the icon's.
    IconSourceText(quor::String text, wxSize size, int fontHeight = 0,
                   const SmartColour& colour = SmartColour(wxSYS_COLOUR_BTNTEXT));

    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;

  private:
    bool hasSameContent(const IconSource& other) const override;

    const quor::String text;
    const wxSize size;
    const int fontHeight;
    const SmartColour colour;
    mutable LastBitmap<std::pair<int, quor::ColourRgba>> last;
};

/// A small picture of the desktop's icon theme, by the name that it has there, such as "folder". Nothing is
/// drawn when the theme has none.
class IconSourceDesktop final : public IconSource {
  public:
    explicit IconSourceDesktop(quor::String name) : label(std::move(name)) {}

    wxBitmap bitmap(int percent) const override;
    quor::String name() const override { return label; }
    wxBitmap scaledInside(wxSize pixels) const override;

  private:
    bool hasSameContent(const IconSource& other) const override;

    const quor::String label;
    mutable LastBitmap<int> last;
};

/// A PNG picture inside the program, with a file for each of several scales.
class IconSourcePngResource final : public IconSource {
  public:
    IconSourcePngResource(std::string name, const quor::IconResourceIndex& resources);

    wxBitmap bitmap(int percent) const override;
    quor::String name() const override { return file; }
    wxBitmap scaledInside(wxSize pixels) const override;
    int baseScale() const override;

  private:
    bool hasSameContent(const IconSource& other) const override;
    wxBitmap read(int percent) const;

    const std::string file;
    const quor::IconResourceIndex& resources;
    mutable LastBitmap<int> last;
};

/// Another source under a name of its own.
class IconSourceResource final : public IconSource {
  public:
    IconSourceResource(IconSourcePtr inner, quor::String name);

    wxBitmap bitmap(int percent) const override { return inner->bitmap(percent); }
    quor::String name() const override { return text; }
    wxBitmap scaledInside(wxSize pixels) const override { return inner->scaledInside(pixels); }
    int baseScale() const override { return inner->baseScale(); }

  private:
    bool hasSameContent(const IconSource& other) const override;

    const IconSourcePtr inner;
    const quor::String text;
};

/// Rules by which pixels get another colour. `now` is the rule as a value: it changes with the colours that
/// the rule follows.
struct ColourizeRule {
    struct Now {
        quor::ColourRgba colour; // its alpha doesn't count

        wxImage::RGBValue operator()(wxImage::RGBValue) const;
        bool operator==(const Now&) const = default;
    };
    static constexpr bool changesOpaquePictures = false; // they would become a single block of colour

    SmartColour colour;

    Now now() const { return {colour.colour()}; }
    bool operator==(const ColourizeRule&) const = default;
};
struct InvertRule {
    static constexpr bool changesOpaquePictures = false;

    InvertRule now() const { return {}; }
    wxImage::RGBValue operator()(wxImage::RGBValue pixel) const;
    bool operator==(const InvertRule&) const = default;
};
struct InvertLightnessRule {
    static constexpr bool changesOpaquePictures = true;

    InvertLightnessRule now() const { return {}; }
    wxImage::RGBValue operator()(wxImage::RGBValue pixel) const;
    bool operator==(const InvertLightnessRule&) const = default;
};

/// Another source with each pixel recoloured by a rule. What is transparent stays so.
template <class Rule>
class IconSourceRecoloured final : public IconSource {
  public:
    explicit IconSourceRecoloured(IconSourcePtr inner, Rule rule = {});

    const IconSourcePtr& innerSource() const { return inner; }
    const Rule& pixelRule() const { return rule; }
    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;
    int baseScale() const override { return inner->baseScale(); }

  private:
    struct Look {
        SharedBitmap picture;
        decltype(std::declval<Rule>().now()) rule;
        bool operator==(const Look&) const = default;
    };

    bool hasSameContent(const IconSource& other) const override;
    wxBitmap recoloured(const wxBitmap& picture) const;

    const IconSourcePtr inner;
    const Rule rule;
    mutable LastBitmap<Look> last;
};

using IconSourceColourized = IconSourceRecoloured<ColourizeRule>;
using IconSourceInverted = IconSourceRecoloured<InvertRule>;
using IconSourceInvertLightness = IconSourceRecoloured<InvertLightnessRule>;

/// Shows one source in the light theme and another in the dark one, also when the theme changes later.
class IconSourceAutoTheme final : public IconSource {
  public:
    /// Without a dark source, the light one has its lightness inverted.
    explicit IconSourceAutoTheme(IconSourcePtr light, IconSourcePtr dark = nullptr);

    const IconSourcePtr& lightSource() const { return light; }
    wxBitmap bitmap(int percent) const override { return current().bitmap(percent); }
    quor::String name() const override { return light->name(); }
    wxBitmap scaledInside(wxSize pixels) const override { return current().scaledInside(pixels); }
    int baseScale() const override { return light->baseScale(); }

  private:
    bool hasSameContent(const IconSource& other) const override;
    const IconSource& current() const;

    const IconSourcePtr light;
    const IconSourcePtr dark;
};

/// Another source on a coloured background with a thin border.
class IconSourceBackground final : public IconSource {
  public:
    /// The border's width, told for 100 percent, moves its line inwards by one half of it; 0 draws none.
    IconSourceBackground(IconSourcePtr inner, const SmartColour& fill, const SmartColour& border,
                         int borderWidth);

    wxBitmap bitmap(int percent) const override;
    wxBitmap scaledInside(wxSize pixels) const override;
    int baseScale() const override { return inner->baseScale(); }

  private:
    struct Look {
        SharedBitmap picture;
        int percent;
        quor::ColourRgba fill;
        quor::ColourRgba border;
        bool operator==(const Look&) const = default;
    };

    bool hasSameContent(const IconSource& other) const override;
    wxBitmap draw(const Look& look) const;

    const IconSourcePtr inner;
    const SmartColour fill;
    const SmartColour border;
    const int borderWidth;
    mutable LastBitmap<Look> last;
};

/// The bitmap for a window's display; without a window, for that of the program's top window.
wxBitmap iconBitmapForWindow(const IconSource& source, const wxWindow* window = nullptr);
/// A bitmap with alpha; invalid when the file can't be read.
wxBitmap readPng(std::string_view file);
/// All pictures of an ICO file in their order. Throws quor::Exception when it isn't one, or isn't whole.
std::vector<wxBitmap> readIcoFrames(const std::vector<char>& file);

} // namespace qwx
