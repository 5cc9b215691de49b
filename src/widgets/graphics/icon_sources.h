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

/// Draws an icon for any display scale. A scale is in percent: at 100, a unit of length has one pixel.
/// Sources are shared and never change. Only for the UI thread.
class IconSource {
  public:
    virtual ~IconSource() = default;

    /// Returns the bitmap for a scale, which is also the bitmap's scale factor. The bitmap is invalid if
    /// there is nothing to draw.
    virtual wxBitmap bitmap(int percent) const = 0;
    virtual quor::String name() const { return {}; }
    /// Returns the picture, scaled to fit into a size in pixels. Throws quor::Exception if the source can't
    /// do that.
    virtual wxBitmap scaledInside(wxSize pixels) const = 0;
    /// The scale at which the source is sharpest.
    virtual int baseScale() const { return 100; }
    /// True if the other source is of the same class and has the same content.
    bool equals(const IconSource& other) const;

  protected:
    /// Only called with a source of the same class.
    virtual bool hasSameContent(const IconSource& other) const = 0;
};

using IconSourcePtr = std::shared_ptr<const IconSource>;

/// Keeps the bitmap that a source has drawn last. The key has everything on which the bitmap depends.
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

/// A bitmap in the key of a `LastBitmap`. Two are equal if they share their data.
struct SharedBitmap {
    wxBitmap bitmap;
    bool operator==(const SharedBitmap& other) const { return bitmap.IsSameAs(other.bitmap); }
};

/// Shows a bitmap unchanged at every scale.
class IconSourceFixed final : public IconSource {
  public:
    explicit IconSourceFixed(const wxBitmap& bitmap) : original(bitmap) {}

    wxBitmap bitmap(int) const override { return original; }
    wxBitmap scaledInside(wxSize) const override { return original; }

  private:
    bool hasSameContent(const IconSource& other) const override;

    const wxBitmap original;
};

/// Scales a bitmap as needed. The bitmap's own scale factor tells for which scale it was made.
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

/// Has bitmaps for several scales. For all other scales, the largest bitmap is scaled.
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

/// Has the frames of an ICO file. `baseSize` is the width in pixels of the frame for 100 percent. Without it,
/// the smallest frame is used.
class IconSourceIco final : public IconSourceBitmaps {
  public:
    /// Throws quor::Exception if the file is damaged or incomplete.
    explicit IconSourceIco(std::vector<char> file, int baseSize = -1);
    explicit IconSourceIco(const std::vector<wxBitmap>& frames, int baseSize = -1);

    /// Returns the bytes of the ICO file; empty if the source was made from frames.
    const std::vector<char>& file() const { return bytes; }
    int baseSize() const { return size; }

  private:
    bool hasSameContent(const IconSource& other) const override;

    std::vector<char> bytes;
    const int size;
};

/// An SVG picture, which is drawn for each scale.
class IconSourceSvg final : public IconSource {
  public:
    /// `baseSize` is the icon's width at 100 percent. Without it, the picture's own width is used.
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
    /// Sizes are those at 100 percent. If `fontHeight` is 0, the font is half as high as the icon.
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

/// A small picture of the desktop's icon theme, by its name there, such as "folder". Draws nothing if the
/// theme has no such picture.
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

/// A PNG resource of the program, with files for several scales.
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

/// Draws another source, but has a name of its own.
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

/// The rules by which pixels are recoloured. `now` returns the rule with the present value of its colour.
struct ColourizeRule {
    struct Now {
        quor::ColourRgba colour; // its alpha is ignored

        wxImage::RGBValue operator()(wxImage::RGBValue) const;
        bool operator==(const Now&) const = default;
    };
    static constexpr bool changesOpaquePictures = false; // they would become a block of one colour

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

/// Recolours each pixel of another source by a rule. Transparency doesn't change.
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

/// Shows one source in the light theme and another in the dark one.
class IconSourceAutoTheme final : public IconSource {
  public:
    /// Without a dark source, the lightness of the light one is inverted.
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

/// Draws another source on a coloured background with a thin border.
class IconSourceBackground final : public IconSource {
  public:
    /// The border is one pixel wide, and half of `bandWidth` away from the edge. With 0 there is no border.
    IconSourceBackground(IconSourcePtr inner, const SmartColour& fill, const SmartColour& border,
                         int bandWidth);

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
    const int bandWidth;
    mutable LastBitmap<Look> last;
};

/// Returns the bitmap for the window's display. Without a window, the program's top window is used.
wxBitmap iconBitmapForWindow(const IconSource& source, const wxWindow* window = nullptr);
/// Returns a bitmap with alpha, or an invalid one if the file can't be read.
wxBitmap readPng(std::string_view file);
/// Returns all pictures of an ICO file in their order. Throws quor::Exception if the file is damaged or
/// incomplete.
std::vector<wxBitmap> readIcoFrames(const std::vector<char>& file);

} // namespace qwx
