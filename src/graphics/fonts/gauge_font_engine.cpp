/*
 * Turns characters of font files into pixel coverage with FreeType and paints them on an AGG
 * surface. Font files are registered first and then known by their number. A selection of file,
 * face, height and style, together with a transform, picks an entry that keeps the measures and
 * the glyphs rendered so far. Measuring and drawing fetch glyphs through the same cache and add
 * the same kerning and advances. Selecting a face resets the transform, so the transform has to be
 * set afterwards. Without a usable face, measures have their default values and texts draw
 * nothing.
 */
#include "graphics/fonts/gauge_font_engine.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "graphics/fonts/font_file.h"
#include "platform/installed_fonts.h"
#include "widgets/graphics/agg_surface.h"

namespace {

constexpr long fixedOne = 0x10000;
// The factors are xx, xy, yx and yy in 16.16 fixed point, in the order of FT_Matrix.
constexpr std::array<long, 4> unturned = {fixedOne, 0, 0, fixedOne};
constexpr size_t glyphCacheBytes = 16 << 20;
/// Larger glyphs aren't cached, since a few of them would fill the cache.
constexpr size_t largestCachedGlyph = 64 << 10;
/// The largest side of a glyph in pixels. Only damaged fonts exceed it.
constexpr int largestGlyphSide = 4 * FaceSelection::largestHeight;

// Clamping comes first, so that the huge lengths of a damaged font still fit into an int.
int nearestPixel(double length) {
    return static_cast<int>(std::lround(std::clamp<double>(length, -largestGlyphSide, largestGlyphSide)));
}

// A descender below the baseline is negative, so subtracting it adds to the height. With height
// 20, a face height of 2400 and a descender of -600, it scales to -5 and the third measure becomes
// 25.
FaceMeasures vectorMeasures(FT_Face face, int height) {
    const double descender = face->height > 0 ? double(height) * face->descender / face->height : 0;
    return {height, height, std::max(0, nearestPixel(std::trunc(height - descender)))};
}

/// Returns the heights of a cell above and below the baseline, in the font's units.
std::pair<double, double> cellOf(FT_Face face) {
    const auto* const table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    if (table && table->usWinAscent > 0) return {table->usWinAscent, table->usWinDescent};
    if (face->ascender > 0) return {face->ascender, std::abs(face->descender)};
    return {face->units_per_EM, 0};
}

// The height means either the whole cell or the em square. Take 1800 units above the baseline, 600
// below, 2000 per em and height 24. As a cell height, the scale is 0.01, which gives em 20,
// baseline 18 and line height 24. As an em height, the scale is 0.012, which gives em 24, baseline
// 22 and line height 22 + 7 = 29.
FaceMeasures bitmapMeasures(FT_Face face, int height, bool isCellHeight) {
    const auto [above, below] = cellOf(face);
    const double scale = height / (isCellHeight ? above + below : face->units_per_EM);
    FaceMeasures measures;
    measures.em = std::max(1, nearestPixel(scale * face->units_per_EM));
    measures.baseline = nearestPixel(isCellHeight ? scale * above : std::ceil(scale * above));
    measures.lineHeight = isCellHeight ? height : measures.baseline + nearestPixel(scale * below);
    measures.underlineHeight = std::max(1, nearestPixel(scale * face->underline_thickness));
    // The position is that of the underline's centre, negative below the baseline, so adding half
    // the thickness gives its top edge. At least one pixel stays free under the baseline.
    const int gap =
        std::max(1, nearestPixel(-scale * (face->underline_position + face->underline_thickness / 2)));
    // A low underline is moved up so that it ends within the line.
    measures.underlineTop = std::min(measures.baseline + gap, measures.lineHeight - measures.underlineHeight);
    return measures;
}

unsigned glyphIndexOf(FT_Face face, char32_t character) {
    // Symbol fonts have the glyphs for single bytes in a private range.
    constexpr char32_t firstSymbol = 0xF000;
    const unsigned index = FT_Get_Char_Index(face, character);
    // Such a font may be asked for 0x41 and have the glyph only at 0xF041.
    const bool isSymbol =
        face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL && character < 0x100;
    return index == 0 && isSymbol ? FT_Get_Char_Index(face, firstSymbol + character) : index;
}

/// Sets the size of a face only if the size has changed, as this is slow.
bool useSize(FT_Face face, int em) {
    // Entries of different heights share one FT_Face, so the size has to be ensured before each
    // load or kerning query.
    return face->size->metrics.y_ppem == em || FT_Set_Pixel_Sizes(face, 0, em) == 0;
}

/// Loads an outline into the face's slot, and returns its advance in 64ths of a pixel.
std::optional<FT_Pos> loadOutline(FT_Face face, unsigned index, GlyphRendering rendering) {
    const auto load = [&](FT_Int32 hinting) {
        return FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | hinting) == 0 &&
               face->glyph->format == FT_GLYPH_FORMAT_OUTLINE;
    };
    if (!load(rendering == GlyphRendering::Vector ? FT_LOAD_TARGET_NORMAL : FT_LOAD_TARGET_MONO))
        return std::nullopt;
    // Bitmap fonts always use the monochrome advance, so that texts are as long on the PC as on the display.
    const FT_Pos advance = face->glyph->advance.x;
    // The second load replaces the outline in the slot, which is why the monochrome advance was
    // read before it.
    if (rendering == GlyphRendering::Grey && !load(FT_LOAD_TARGET_NORMAL)) return std::nullopt;
    return std::clamp<FT_Pos>(advance, 0, largestGlyphSide * 64);
}

// FreeType's y axis points up and the surface's points down, hence the minus sign. For a quarter
// turn with xx = 0 and yx = 1, an advance of 640 becomes (0, -10).
wxRealPoint turnedAdvance(FT_Pos length, const std::array<long, 4>& matrix) {
    return {FT_MulFix(length, matrix[0]) / 64.0, -FT_MulFix(length, matrix[2]) / 64.0};
}

// The control box is cheap to get and encloses the outline, so an oversized glyph is refused
// before a bitmap is allocated for it.
bool isOfDrawableSize(const FT_Outline& outline) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    return std::max(box.xMax - box.xMin, box.yMax - box.yMin) <= largestGlyphSide * 64;
}

/// The coverage of the eight pixels in a byte of a monochrome picture.
constexpr auto pixelsOfByte = [] {
    // The highest bit is the leftmost pixel: 0xA0 gives 255, 0, 255 and then five zeros.
    std::array<std::array<uint8_t, 8>, 256> pixels{};
    for (size_t byte = 0; byte < pixels.size(); ++byte)
        for (size_t x = 0; x < 8; ++x) pixels[byte][x] = byte & 0x80 >> x ? 255 : 0;
    return pixels;
}();

std::vector<uint8_t> coverageOf(const FT_Bitmap& bitmap) {
    const size_t size = size_t(bitmap.width) * bitmap.rows;
    // Each monochrome byte writes eight pixels at once. With width 10, the last row writes 6 bytes
    // past the picture. In earlier rows the next row overwrites this excess, so rows must be
    // filled from top to bottom.
    std::vector<uint8_t> coverage(size + 8); // the last byte may hold spare pixels
    for (size_t y = 0; y < bitmap.rows; ++y) {
        const uint8_t* const source = bitmap.buffer + y * bitmap.pitch;
        uint8_t* const row = &coverage[y * bitmap.width];
        if (bitmap.pixel_mode != FT_PIXEL_MODE_MONO)
            std::copy_n(source, bitmap.width, row);
        else
            for (size_t x = 0; x < bitmap.width; x += 8)
                std::memcpy(row + x, &pixelsOfByte[source[x / 8]], 8);
    }
    coverage.resize(size);
    return coverage;
}

std::optional<Glyph> renderGlyph(FT_Face face, unsigned index, int em, const FaceSelection& selection,
                                 const std::array<long, 4>& matrix) {
    if (!useSize(face, em)) return std::nullopt;
    std::optional<FT_Pos> advance = loadOutline(face, index, selection.rendering);
    if (!advance) return std::nullopt;
    const FT_GlyphSlot slot = face->glyph;
    if (selection.isThickened) {
        // Strokes grow by a whole number of pixels, 1 for em 20 and 2 for em 48, and the advance
        // grows equally. This precedes the slant and the turn, so that the growth follows the
        // glyph's own horizontal axis.
        const FT_Pos growth = 64 * std::max(1, em / 24);
        FT_Outline_EmboldenXY(&slot->outline, growth, 0);
        *advance += growth;
    }
    constexpr FT_Matrix slant = {fixedOne, fixedOne / 5, 0, fixedOne};
    if (selection.isSlanted) FT_Outline_Transform(&slot->outline, &slant);
    const FT_Matrix turn = {matrix[0], matrix[1], matrix[2], matrix[3]};
    if (matrix != unturned) FT_Outline_Transform(&slot->outline, &turn);

    Glyph glyph{{}, {}, turnedAdvance(*advance, matrix), index};
    // A space has no outline but still needs its advance, so it counts as a success with an empty
    // box.
    if (slot->outline.n_points == 0) return glyph;
    const bool isMonochrome = selection.rendering == GlyphRendering::Monochrome;
    if (!isOfDrawableSize(slot->outline) ||
        FT_Render_Glyph(slot, isMonochrome ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL) != 0)
        return std::nullopt;
    // The box is relative to the pen on the baseline. FreeType counts bitmap_top upwards, so it is
    // negated.
    glyph.box = wxRect(slot->bitmap_left, -slot->bitmap_top, int(slot->bitmap.width), int(slot->bitmap.rows));
    glyph.coverage = coverageOf(slot->bitmap);
    return glyph;
}

void paintGlyph(qwx::AggSurface::Renderer& target, const Glyph& glyph, wxPoint corner, agg::rgba8 colour,
                bool isAntialiased) {
    for (int y = 0; y < glyph.box.height; ++y) {
        const uint8_t* const row = &glyph.coverage[size_t(y) * glyph.box.width];
        if (isAntialiased) {
            target.blend_solid_hspan(corner.x, corner.y + y, glyph.box.width, colour, row);
            continue;
        }
        // Without blending, each pixel with any coverage gets the full colour.
        for (int x = 0; x < glyph.box.width; ++x)
            if (row[x]) target.copy_pixel(corner.x + x, corner.y + y, colour);
    }
}

std::wstring_view upToZero(std::wstring_view text) {
    return text.substr(0, text.find(L'\0'));
}

} // namespace

// The returned number stays the key for `openFace`. Names aren't checked for duplicates;
// `findFace` returns the first match.
int GaugeFontEngine::addFace(std::string name, FontBytes bytes) {
    files.emplace_back(std::move(name), std::move(bytes));
    return static_cast<int>(files.size()) - 1;
}

std::optional<int> GaugeFontEngine::findFace(std::string_view name) const {
    const auto found = std::ranges::find(files, name, &std::pair<std::string, FontBytes>::first);
    return found == files.end() ? std::nullopt : std::optional<int>(found - files.begin());
}

std::optional<int> GaugeFontEngine::addInstalledFace(const std::string& path) {
    if (const std::optional<int> known = findFace(path)) return known;
    const std::optional<FontFile> file = FontFile::open(quor::fromSystemPath(path));
    return file ? std::optional(addFace(path, file->bytes())) : std::nullopt;
}

const quor::FreeTypeFace* GaugeFontEngine::openFace(int file, uint32_t faceIndex) {
    if (file < 0 || file >= std::ssize(files)) return nullptr;
    // A face that fails to open leaves an empty entry, so it isn't tried again for each text.
    const auto [place, isNew] = faces.try_emplace({file, faceIndex});
    std::optional<quor::FreeTypeFace>& face = place->second;
    if (isNew) {
        try {
            face.emplace(files[file].second, faceIndex);
            if (!(*face)->charmap) FT_Select_Charmap(face->get(), FT_ENCODING_MS_SYMBOL);
        } catch (const quor::Exception&) {
            // The reason is in the log. A page is drawn without the texts of a broken font.
        }
    }
    // Bitmap-only faces have no outlines to load, and the units per em are a divisor in
    // `bitmapMeasures`.
    return face && FT_IS_SCALABLE(face->get()) && (*face)->units_per_EM > 0 ? &*face : nullptr;
}

bool GaugeFontEngine::selectFace(const FaceSelection& selection) {
    select({selection, unturned});
    return current;
}

void GaugeFontEngine::setTransform(const agg::trans_affine& transform) {
    const auto fixed = [](double factor) { return std::lround(factor * fixedOne); };
    // Changing from y down to y up negates the two shear factors. The translation is ignored, as
    // `drawText` gets its position separately. Rounded integers also let equal transforms compare
    // as equal.
    select({selected.first,
            {fixed(transform.sx), fixed(-transform.shx), fixed(-transform.shy), fixed(transform.sy)}});
}

void GaugeFontEngine::select(const Signature& signature) {
    if (current && signature == selected) return;
    selected = signature;
    const FaceSelection& selection = selected.first;
    const quor::FreeTypeFace* const face = openFace(selection.file, selection.faceIndex);
    current = face && selection.height > 0 ? &sizedFaces[selected] : nullptr;
    // An entry with a face was set up earlier, so its measures and glyphs are reused.
    if (!current || current->face) return;
    const int height = std::min(selection.height, FaceSelection::largestHeight);
    current->face = face;
    current->measures = selection.rendering == GlyphRendering::Vector
                            ? vectorMeasures(face->get(), height)
                            : bitmapMeasures(face->get(), height, selection.isCellHeight);
}

FaceMeasures GaugeFontEngine::measures() const {
    return current ? current->measures : FaceMeasures();
}

// The pointer may become invalid with the next call, which can clear the cache or replace the
// uncached glyph. Callers keep only the index. Failed glyphs are cached too, as empty values.
const Glyph* GaugeFontEngine::glyph(char32_t character) {
    if (!current) return nullptr;
    const auto known = current->glyphs.find(character);
    if (known != current->glyphs.end()) return known->second ? &*known->second : nullptr;
    std::optional<Glyph> made = makeGlyph(character);
    const size_t size = made ? made->coverage.size() : 0;
    if (size > largestCachedGlyph) return &(uncachedGlyph = std::move(*made));
    if (cachedBytes > glyphCacheBytes) {
        // The current entry must survive, since `current` points to it; only its glyphs are
        // dropped.
        std::erase_if(sizedFaces, [&](const auto& sized) { return &sized.second != current; });
        current->glyphs.clear();
        cachedBytes = 0;
    }
    cachedBytes += sizeof(Glyph) + size;
    const std::optional<Glyph>& kept = current->glyphs[character] = std::move(made);
    return kept ? &*kept : nullptr;
}

std::optional<Glyph> GaugeFontEngine::makeGlyph(char32_t character) {
    constexpr char32_t firstAfterControls = 0xA0;
    const auto& [selection, matrix] = selected;
    const quor::FreeTypeFace* face = current->face;
    // Vector fonts never get substitutes, so the glyph indexes passed to `kerning` belong to the
    // selected face.
    if (selection.rendering != GlyphRendering::Vector && character >= firstAfterControls &&
        glyphIndexOf(face->get(), character) == 0) {
        if (const quor::FreeTypeFace* const substitute = findSubstitute(character)) face = substitute;
    }
    return renderGlyph(face->get(), glyphIndexOf(face->get(), character), current->measures.em, selection,
                       matrix);
}

const quor::FreeTypeFace* GaugeFontEngine::findSubstitute(char32_t character) {
    const std::optional<platform::FontFile> font = platform::findFontWithCharacter(character);
    // A file that can't be opened becomes number -1, which `openFace` answers with null.
    return font ? openFace(addInstalledFace(font->path).value_or(-1), font->face) : nullptr;
}

// Needs a selected face, which a glyph returned by `glyph` guarantees. Index 0 means that there is
// no previous glyph, so the first one isn't kerned.
wxRealPoint GaugeFontEngine::kerning(unsigned left, unsigned right) const {
    const FT_Face face = current->face->get();
    FT_Vector distance{};
    if (selected.first.rendering == GlyphRendering::Vector && left && right && FT_HAS_KERNING(face) &&
        useSize(face, current->measures.em))
        FT_Get_Kerning(face, left, right, FT_KERNING_DEFAULT, &distance);
    return turnedAdvance(distance.x, selected.second);
}

// Adds up only the horizontal parts, so a turned text gives its extent along x.
double GaugeFontEngine::textWidth(std::wstring_view text) {
    double width = 0;
    unsigned previous = 0;
    for (const wchar_t character : upToZero(text)) {
        const Glyph* const found = glyph(character);
        if (!found) continue;
        width += kerning(previous, found->index).x + found->advance.x;
        previous = found->index;
    }
    return width;
}

wxRect GaugeFontEngine::drawText(qwx::AggSurface& target, std::wstring_view text, wxPoint position,
                                 quor::ColourRgba colour, bool isAntialiased) {
    colour.alpha = 255;
    wxRect covered;
    // The position is the top of the line, and the pen runs on the baseline.
    wxRealPoint pen(position.x, position.y + measures().baseline);
    unsigned previous = 0;
    for (const wchar_t character : upToZero(text)) {
        const Glyph* const found = glyph(character);
        if (!found) continue;
        pen += kerning(previous, found->index);
        // Only the drawn corner is rounded while the pen keeps its fraction, so errors don't add
        // up: advances of 10.4 place glyphs at 0, 10 and 21.
        const wxPoint corner =
            wxPoint(int(std::lround(pen.x)), int(std::lround(pen.y))) + found->box.GetPosition();
        if (!found->box.IsEmpty()) {
            paintGlyph(target.renderer(), *found, corner, qwx::toAgg(colour), isAntialiased);
            covered.Union(wxRect(corner, found->box.GetSize()));
        }
        pen += found->advance;
        previous = found->index;
    }
    return covered;
}
