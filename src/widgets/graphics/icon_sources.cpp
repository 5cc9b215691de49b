/*
 * Turns stored pictures, drawings and texts into bitmaps of a requested size, and compares picture
 * sources by content. iconBitmapForWindow works out a percentage and asks a source for it;
 * wrapping sources first ask their inner source and then work on its bitmap. Scaled or drawn
 * results are kept in a one-entry cache, so a repeated request gets the same shared bitmap, by
 * which a wrapper knows that its own result still holds. Where nothing can be drawn, an invalid
 * bitmap passes up the chain. Exceptions come from unreadable ICO files and from sources that
 * refuse a size in pixels.
 */
#include "widgets/graphics/icon_sources.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <tuple>
#include <typeinfo>

#include <wx/artprov.h>
#include <wx/dcmemory.h>
#include <wx/imagbmp.h>
#include <wx/imagpng.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include "framework/base/icon_resource_index.h"
#include "framework/base/translate.h"
#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/picture_limit.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

/// Limits the size of SVG pictures, which may claim any size.
constexpr int largestSide = 1 << 13;

wxBitmap withScale(wxBitmap bitmap, int percent) {
    if (bitmap.IsOk()) bitmap.SetScaleFactor(percent / 100.0);
    return bitmap;
}

/// Returns a transparent bitmap on which `draw` has drawn.
template <class Draw>
wxBitmap drawnOnSurface(wxSize pixels, Draw draw) {
    if (pixels.x <= 0 || pixels.y <= 0) return {};
    wxBitmap bitmap(pixels, 32);
    {
        // The block ends the direct access to the pixels before the bitmap is returned.
        wxAlphaPixelData data(bitmap);
        AggSurface surface;
        if (!surface.attach(data)) return {};
        surface.clear({0, 0, 0, 0});
        draw(surface);
    }
    return bitmap;
}

/// Returns the bitmap's pixels. If the bitmap has a mask, it becomes the image's alpha.
wxImage toImage(const wxBitmap& bitmap) {
    wxImage image = bitmap.ConvertToImage();
    if (image.HasMask()) image.InitAlpha();
    return image;
}

// Lengths are rounded down but stay at least 1: from 100 to 125 percent, 16 pixels become 20, and
// 1 pixel stays 1. The product is computed in 64 bits so that large pictures don't overflow. An
// invalid bitmap or a percentage of 0 or less gives an invalid bitmap.
wxBitmap rescaled(const wxBitmap& bitmap, int fromPercent, int toPercent) {
    if (!bitmap.IsOk() || fromPercent <= 0 || toPercent <= 0) return {};
    if (fromPercent == toPercent) return withScale(bitmap, toPercent);
    const auto scaled = [&](int length) {
        return std::max(1, static_cast<int>(int64_t{length} * toPercent / fromPercent));
    };
    const wxImage image =
        toImage(bitmap).Scale(scaled(bitmap.GetWidth()), scaled(bitmap.GetHeight()), wxIMAGE_QUALITY_HIGH);
    return wxBitmap(image, wxBITMAP_SCREEN_DEPTH, toPercent / 100.0);
}

// Enlarges or shrinks while keeping the proportions. The longest side serves as the "percentage",
// which makes the result exact to a pixel where real percentages would be too coarse. For 64 x 32
// pixels in a room of 24 x 24, the factor is 0.375, so `rescaled` goes from 64 to 24 and returns
// 24 x 12. The scale factor is then set to 1, as the room is in pixels. An empty room gives an
// invalid bitmap.
wxBitmap fitted(const wxBitmap& bitmap, wxSize room) {
    if (!bitmap.IsOk()) return bitmap;
    const wxSize size = bitmap.GetSize();
    const int longest = std::max(size.x, size.y);
    const double factor = std::min(double(room.x) / size.x, double(room.y) / size.y);
    return withScale(rescaled(bitmap, longest, static_cast<int>(factor * longest)), 100);
}

// Bitmaps that share their data, and two invalid ones, are equal without a look at the pixels. The
// sizes must match before the comparison, since `count` is taken from the first image only.
bool samePixels(const wxBitmap& first, const wxBitmap& second) {
    if (first.IsSameAs(second)) return true;
    if (!first.IsOk() || !second.IsOk() || first.GetSize() != second.GetSize()) return false;
    const wxImage one = toImage(first);
    const wxImage other = toImage(second);
    const size_t count = size_t(one.GetWidth()) * one.GetHeight();
    if (one.HasAlpha() != other.HasAlpha()) return false;
    return std::memcmp(one.GetData(), other.GetData(), 3 * count) == 0 &&
           (!one.HasAlpha() || std::memcmp(one.GetAlpha(), other.GetAlpha(), count) == 0);
}

// Both may be the same pointer, even null, but a single null pointer isn't allowed.
bool sameSource(const IconSourcePtr& first, const IconSourcePtr& second) {
    return first == second || first->equals(*second);
}

[[noreturn]] void refuseSize(const char* form) {
    throw quor::Exception(quor::String(form) + "::scaledInside not implemented");
}

} // namespace

// The type check must come first: each `hasSameContent` casts `other` to its own class without
// checking.
bool IconSource::equals(const IconSource& other) const {
    return typeid(*this) == typeid(other) && hasSameContent(other);
}

bool IconSourceFixed::hasSameContent(const IconSource& other) const {
    return samePixels(original, static_cast<const IconSourceFixed&>(other).original);
}

wxBitmap IconSourceScaled::bitmap(int percent) const {
    if (percent == baseScale()) return original;
    return last.get(percent, [&] { return rescaled(original, baseScale(), percent); });
}

wxBitmap IconSourceScaled::scaledInside(wxSize pixels) const {
    return fitted(original, pixels);
}

// Rounded, because a factor such as 1.15 times 100 is slightly less than 115 in floating point and
// would be cut to 114. `bitmap` would then rescale a picture that already fits.
int IconSourceScaled::baseScale() const {
    return static_cast<int>(std::lround(original.GetScaleFactor() * 100));
}

bool IconSourceScaled::hasSameContent(const IconSource& other) const {
    const auto& scaled = static_cast<const IconSourceScaled&>(other);
    return baseScale() == scaled.baseScale() && samePixels(original, scaled.original);
}

// The key decides the scale: whatever factor a bitmap had before is replaced, so that exact
// matches can be returned as they are.
IconSourceBitmaps::IconSourceBitmaps(std::map<int, wxBitmap> bitmapsByPercent)
    : bitmaps(std::move(bitmapsByPercent)) {
    for (auto& [percent, bitmap] : bitmaps) bitmap = withScale(bitmap, percent);
}

wxBitmap IconSourceBitmaps::bitmap(int percent) const {
    if (bitmaps.empty()) return {};
    if (const auto exact = bitmaps.find(percent); exact != bitmaps.end()) return exact->second;
    // The map is sorted by percentage, so its last entry is the largest. With bitmaps for 100 and
    // 200, a request for 150 shrinks the one for 200 to three quarters.
    const auto& [largestPercent, largest] = *bitmaps.rbegin();
    return last.get(percent, [&] { return rescaled(largest, largestPercent, percent); });
}

// IconSourceIco inherits this refusal. Sources that hand the call on to an inner source, such as
// IconSourceResource, throw too if that one refuses.
wxBitmap IconSourceBitmaps::scaledInside(wxSize) const {
    refuseSize("IconSourceBitmaps");
}

int IconSourceBitmaps::baseScale() const {
    return bitmaps.empty() ? 100 : std::max(100, bitmaps.rbegin()->first);
}

bool IconSourceBitmaps::hasSameContent(const IconSource& other) const {
    return std::ranges::equal(bitmaps, static_cast<const IconSourceBitmaps&>(other).bitmaps,
                              [](const auto& first, const auto& second) {
                                  return first.first == second.first &&
                                         samePixels(first.second, second.second);
                              });
}

namespace {

/// Returns a base size above 0. Archives may have the value 0, which can't be used.
int usableBaseSize(const std::vector<wxBitmap>& frames, int baseSize) {
    if (baseSize > 0) return baseSize;
    // The minimum of an empty range is undefined, so a list without frames needs a value of its
    // own.
    if (frames.empty()) return 16;
    return std::ranges::min(frames, {}, &wxBitmap::GetWidth).GetWidth();
}

// With a base size of 16, frames 16, 24 and 32 pixels wide get the keys 100, 150 and 200. Of
// several frames with the same key, the last one stays. The key is at least 1, since `rescaled`
// refuses 0.
std::map<int, wxBitmap> framesByPercent(const std::vector<wxBitmap>& frames, int baseSize) {
    std::map<int, wxBitmap> result;
    for (const wxBitmap& frame : frames) {
        result.insert_or_assign(std::max(1, frame.GetWidth() * 100 / baseSize), frame);
    }
    return result;
}

} // namespace

// The frames are read while `file` is still intact; only then are the bytes moved into the member.
IconSourceIco::IconSourceIco(std::vector<char> file, int baseSize)
    : IconSourceIco(readIcoFrames(file), baseSize) {
    bytes = std::move(file);
}

// The base size is worked out twice because the base class is initialised before `size`.
IconSourceIco::IconSourceIco(const std::vector<wxBitmap>& frames, int baseSize)
    : IconSourceBitmaps(framesByPercent(frames, usableBaseSize(frames, baseSize))),
      size(usableBaseSize(frames, baseSize)) {}

// Equal bytes settle the matter without comparing pixels. If both have none, they were made from
// frames, and the bitmaps decide. A source from a file never equals one from frames.
bool IconSourceIco::hasSameContent(const IconSource& other) const {
    const auto& ico = static_cast<const IconSourceIco&>(other);
    if (size != ico.size || bytes != ico.bytes) return false;
    return !bytes.empty() || IconSourceBitmaps::hasSameContent(other);
}

IconSourceSvg::IconSourceSvg(SvgDocument document, int baseSize)
    : document(std::move(document)), size(baseSize) {}

wxBitmap IconSourceSvg::bitmap(int percent) const {
    return last.get(percent, [&] {
        const wxRect2DDouble view = document.viewBox();
        // Written so that NaN is refused as well, not just 0 and negative lengths.
        if (!(view.m_width > 0 && view.m_height > 0)) return wxBitmap();
        // For a base size of 16 and a view 24 wide, 150 percent gives 16 / 24 * 1.5 = 1, thus 24
        // pixels. The height uses the same factor.
        const double scale = (size > 0 ? size / view.m_width : 1) * percent / 100;
        const auto toPixels = [&](double length) {
            // Rounds up so that no edge is cut off. The small deduction keeps a rounding error,
            // such as 24.0000001, from adding a pixel.
            const double pixels = std::ceil(length * scale - 1e-6);
            // A side that is too long becomes 0, for which `drawnOnSurface` returns an invalid
            // bitmap.
            return pixels <= largestSide ? static_cast<int>(pixels) : 0;
        };
        return withScale(scaledInside({toPixels(view.m_width), toPixels(view.m_height)}), percent);
    });
}

wxBitmap IconSourceSvg::scaledInside(wxSize pixels) const {
    return drawnOnSurface(pixels, [&](AggSurface& surface) {
        document.render(surface, {0, 0, double(pixels.x), double(pixels.y)});
    });
}

bool IconSourceSvg::hasSameContent(const IconSource& other) const {
    const auto& svg = static_cast<const IconSourceSvg&>(other);
    return size == svg.size && text() == svg.text();
}

IconSourceText::IconSourceText(quor::String text, wxSize size, int fontHeight, const SmartColour& colour)
    : text(std::move(text)), size(size), fontHeight(fontHeight ? fontHeight : size.y / 2), colour(colour) {}

// The present colour is part of the key, so the text is drawn again when a colour of the theme
// changes.
wxBitmap IconSourceText::bitmap(int percent) const {
    return last.get({percent, colour.colour()}, [&] {
        return withScale(scaledInside({percent * size.x / 100, percent * size.y / 100}), percent);
    });
}

wxBitmap IconSourceText::scaledInside(wxSize pixels) const {
    wxBitmap bitmap = drawnOnSurface(pixels, [](AggSurface&) {});
    if (!bitmap.IsOk() || size.y <= 0) return {};
    wxMemoryDC dc(bitmap);
    wxFont font = wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT);
    // The font keeps its share of the height: 8 of 16 becomes 12 of 24. A width of 0 leaves the
    // width of the letters to the font.
    font.SetPixelSize({0, std::max(1, pixels.y * fontHeight / size.y)});
    dc.SetFont(font);
    dc.SetTextForeground(colour);
    const wxSize extent = dc.GetTextExtent(text);
    // Centres the text. One that is wider than the picture starts at a negative position and loses
    // both ends.
    dc.DrawText(text, (pixels.x - extent.x) / 2, (pixels.y - extent.y) / 2);
    // The bitmap must be released from the DC before others use it.
    dc.SelectObject(wxNullBitmap);
    return bitmap;
}

bool IconSourceText::hasSameContent(const IconSource& other) const {
    const auto& same = static_cast<const IconSourceText&>(other);
    return size == same.size && fontHeight == same.fontHeight && text == same.text && colour == same.colour;
}

wxBitmap IconSourceDesktop::bitmap(int percent) const {
    constexpr int side = 16; // at 100 percent
    return last.get(percent, [&] {
        const int pixels = side * percent / 100;
        return withScale(scaledInside({pixels, pixels}), percent);
    });
}

wxBitmap IconSourceDesktop::scaledInside(wxSize pixels) const {
    // The provider may return another size than the one asked for, so the result is fitted again.
    return fitted(wxArtProvider::GetBitmap(label, quor::String(wxART_OTHER), pixels), pixels);
}

bool IconSourceDesktop::hasSameContent(const IconSource& other) const {
    return label == static_cast<const IconSourceDesktop&>(other).label;
}

// Only a reference to the index is kept, so the index must outlive the source.
IconSourcePngResource::IconSourcePngResource(std::string name, const quor::IconResourceIndex& resources)
    : file(std::move(name)), resources(resources) {}

wxBitmap IconSourcePngResource::bitmap(int percent) const {
    return last.get(percent, [&] { return read(percent); });
}

// The index may offer a file for another scale. `entry->percent` tells for which one it was made,
// and the picture is rescaled from there.
wxBitmap IconSourcePngResource::read(int percent) const {
    const auto* entry = resources.find("png", file, percent);
    return entry ? rescaled(readPng(entry->bytes), entry->percent, percent) : wxBitmap();
}

// Starts from the sharpest file and calls `read` directly, so the bitmap cached for the display is
// kept.
wxBitmap IconSourcePngResource::scaledInside(wxSize pixels) const {
    return fitted(read(baseScale()), pixels);
}

int IconSourcePngResource::baseScale() const {
    const auto entries = resources.entries("png", file);
    // Takes the last entry as the sharpest, which relies on the index listing the scales in rising
    // order.
    return entries.empty() ? 100 : std::max(100, entries.back().percent);
}

// The index is compared by address, as the same name may stand for another picture in another
// index.
bool IconSourcePngResource::hasSameContent(const IconSource& other) const {
    const auto& png = static_cast<const IconSourcePngResource&>(other);
    return file == png.file && &resources == &png.resources;
}

IconSourceResource::IconSourceResource(IconSourcePtr inner, quor::String name)
    : inner(std::move(inner)), text(std::move(name)) {}

bool IconSourceResource::hasSameContent(const IconSource& other) const {
    const auto& resource = static_cast<const IconSourceResource&>(other);
    return text == resource.text && sameSource(inner, resource.inner);
}

// The old colour doesn't matter: the shape of the icon survives in its alpha or mask alone.
wxImage::RGBValue ColourizeRule::Now::operator()(wxImage::RGBValue) const {
    return {colour.red, colour.green, colour.blue};
}

wxImage::RGBValue InvertRule::operator()(wxImage::RGBValue pixel) const {
    const auto inverted = [](unsigned char value) { return static_cast<unsigned char>(255 - value); };
    return {inverted(pixel.red), inverted(pixel.green), inverted(pixel.blue)};
}

wxImage::RGBValue InvertLightnessRule::operator()(wxImage::RGBValue pixel) const {
    HslColour colour = rgbToHsl(pixel);
    colour.lightness = 1 - colour.lightness;
    return hslToRgb(colour);
}

template <class Rule>
IconSourceRecoloured<Rule>::IconSourceRecoloured(IconSourcePtr inner, Rule rule)
    : inner(std::move(inner)), rule(std::move(rule)) {}

template <class Rule>
wxBitmap IconSourceRecoloured<Rule>::bitmap(int percent) const {
    const wxBitmap picture = inner->bitmap(percent);
    // The percentage needn't be in the key, because the result depends on the picture and the rule
    // only. The key holds on to the picture, so its data can't be freed and replaced by another's
    // while they are compared.
    return last.get({{picture}, rule.now()}, [&] { return recoloured(picture); });
}

template <class Rule>
wxBitmap IconSourceRecoloured<Rule>::scaledInside(wxSize pixels) const {
    return recoloured(inner->scaledInside(pixels));
}

template <class Rule>
wxBitmap IconSourceRecoloured<Rule>::recoloured(const wxBitmap& picture) const {
    if (!picture.IsOk()) return {};
    const wxMask* mask = picture.GetMask();
    if (!Rule::changesOpaquePictures && picture.GetDepth() != 32 && !mask) return picture;
    wxImage image = picture.ConvertToImage();
    // A mask appears in the image as a special colour, which recolouring would change. It is
    // therefore dropped here, and a copy of the original mask is set on the result. Alpha is
    // stored apart from the colours and stays.
    image.SetMask(false);
    const auto recolour = rule.now();
    const size_t count = size_t(image.GetWidth()) * image.GetHeight();
    for (unsigned char* pixel = image.GetData(); pixel != image.GetData() + 3 * count; pixel += 3) {
        const auto colour = recolour({pixel[0], pixel[1], pixel[2]});
        pixel[0] = colour.red;
        pixel[1] = colour.green;
        pixel[2] = colour.blue;
    }
    wxBitmap result(image, wxBITMAP_SCREEN_DEPTH, picture.GetScaleFactor());
    // The bitmap takes ownership of the new mask.
    if (mask) result.SetMask(new wxMask(*mask));
    return result;
}

template <class Rule>
bool IconSourceRecoloured<Rule>::hasSameContent(const IconSource& other) const {
    const auto& same = static_cast<const IconSourceRecoloured&>(other);
    return rule == same.rule && sameSource(inner, same.inner);
}

// The templates' members are defined in this file, so each rule needs an instantiation here.
// Without it, its users don't link.
template class IconSourceRecoloured<ColourizeRule>;
template class IconSourceRecoloured<InvertRule>;
template class IconSourceRecoloured<InvertLightnessRule>;

// The parameter `light` has been moved from when `dark` is initialised, hence `this->light`. This
// relies on `light` being declared before `dark` in the class.
IconSourceAutoTheme::IconSourceAutoTheme(IconSourcePtr light, IconSourcePtr dark)
    : light(std::move(light)),
      dark(dark ? std::move(dark) : std::make_shared<IconSourceInvertLightness>(this->light)) {}

// The theme is asked for at each call, so a change of theme shows with the next bitmap.
const IconSource& IconSourceAutoTheme::current() const {
    return isDarkTheme() ? *dark : *light;
}

bool IconSourceAutoTheme::hasSameContent(const IconSource& other) const {
    const auto& themed = static_cast<const IconSourceAutoTheme&>(other);
    return sameSource(light, themed.light) && sameSource(dark, themed.dark);
}

IconSourceBackground::IconSourceBackground(IconSourcePtr inner, const SmartColour& fill,
                                           const SmartColour& border, int bandWidth)
    : inner(std::move(inner)), fill(fill), border(border), bandWidth(bandWidth) {}

wxBitmap IconSourceBackground::bitmap(int percent) const {
    const Look look{{inner->bitmap(percent)}, percent, fill.colour(), border.colour()};
    return last.get(look, [&] { return draw(look); });
}

wxBitmap IconSourceBackground::draw(const Look& look) const {
    const wxBitmap& picture = look.picture.bitmap;
    if (!picture.IsOk()) return {};
    // A `bandWidth` of 4 at 150 percent gives 6, so the rectangle lies 3 pixels inside the edge.
    // At least 1 keeps a border from vanishing at small scales.
    const int distance = bandWidth > 0 ? std::max(1, look.percent * bandWidth / 100) : 0;
    const wxRect rect = wxRect(picture.GetSize()).Deflate(distance / 2);
    const wxBitmap background = drawnOnSurface(picture.GetSize(), [&](AggSurface& surface) {
        if (rect.IsEmpty()) return;
        // GetRight and GetBottom are the last column and row inside the rectangle, not the ones
        // after it.
        const auto [left, top, right, bottom] = std::tuple(rect.x, rect.y, rect.GetRight(), rect.GetBottom());
        surface.renderer().copy_bar(left, top, right, bottom, toAgg(look.fill));
        if (distance > 0) surface.outlineRect(left, top, right, bottom, look.border);
    });
    wxImage image = background.ConvertToImage();
    // `toImage` turns a mask into alpha, without which masked parts would cover the background.
    image.Paste(toImage(picture), 0, 0, wxIMAGE_ALPHA_BLEND_COMPOSE);
    return wxBitmap(image, 32, picture.GetScaleFactor());
}

wxBitmap IconSourceBackground::scaledInside(wxSize) const {
    refuseSize("IconSourceBackground");
}

bool IconSourceBackground::hasSameContent(const IconSource& other) const {
    const auto& same = static_cast<const IconSourceBackground&>(other);
    return bandWidth == same.bandWidth && fill == same.fill && border == same.border &&
           sameSource(inner, same.inner);
}

wxBitmap iconBitmapForWindow(const IconSource& source, const wxWindow* window) {
    const int display = dpiScalePercent(window);
    const int percent = lengthForTexts(display);
    const wxBitmap bitmap = source.bitmap(percent);
    // Only bitmaps made for the enlarged scale are relabelled. If texts turn 100 into 125 percent,
    // a 16 unit icon has 20 pixels; marked as 100 percent again, it takes up 20 units in the
    // layout instead of 16. A fixed bitmap with another factor stays as it is.
    const bool hasGrown = percent != display && bitmap.IsOk() && bitmap.GetScaleFactor() == percent / 100.0;
    return hasGrown ? withScale(bitmap, display) : bitmap;
}

wxBitmap readPng(std::string_view file) {
    const wxLogNull quiet; // otherwise the decoder would open a message box
    wxMemoryInputStream stream(file.data(), file.size());
    wxImage image;
    // The size is checked first, so that a huge picture is refused before memory is allocated for
    // its pixels.
    if (asksForTooManyPixels(file) || !wxPNGHandler().LoadFile(&image, stream, false)) return {};
    if (!image.HasAlpha()) image.InitAlpha();
    return wxBitmap(image, 32);
}

// A file with a count of 0 gives an empty list, not an exception.
std::vector<wxBitmap> readIcoFrames(const std::vector<char>& file) {
    // Reads a little-endian number of 16 bits: the bytes 1 and 2 give 513. Callers must make sure
    // that both bytes exist.
    const auto word = [&](size_t offset) {
        return static_cast<unsigned char>(file[offset]) | static_cast<unsigned char>(file[offset + 1]) << 8;
    };
    constexpr size_t headerSize = 6;
    constexpr size_t entrySize = 16;
    if (file.size() < headerSize || word(2) != 1 || asksForTooManyPixels({file.data(), file.size()}))
        throw quor::Exception("File is not a recognised ICO format");
    const wxLogNull quiet;
    std::vector<wxBitmap> frames;
    for (int index = 0; index < word(4); ++index) {
        const size_t entry = headerSize + index * entrySize;
        // Frame 2 has its entry at 6 + 2 * 16 = 38, so the file needs at least 54 bytes. This must
        // be known before `word` reads from the entry.
        const bool isWhole = entry + entrySize <= file.size();
        if (isWhole && word(entry + 8) == 0 && word(entry + 10) == 0) continue; // an empty frame
        wxMemoryInputStream stream(file.data(), file.size());
        wxImage image;
        // `index` counts skipped frames too, as the decoder expects the position in the file's
        // directory.
        if (!isWhole || !wxICOHandler().LoadFile(&image, stream, false, index)) {
            throw quor::Exception(
                quor::translate("Could not decode ICO frame %0. Replace the icon file with a valid ICO file.")
                    .arg(index + 1));
        }
        frames.emplace_back(image);
    }
    return frames;
}

} // namespace qwx
