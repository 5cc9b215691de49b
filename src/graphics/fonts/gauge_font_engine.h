#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/colour.h"
#include "graphics/fonts/free_type_face.h"

namespace agg {
struct trans_affine; // NOLINT(readability-identifier-naming)
}
namespace qwx {
class AggSurface;
}

enum class GlyphRendering : uint8_t {
    Vector,    ///< as displays draw embedded fonts: with kerning, and only the file's own glyphs
    Grey,      ///< a bitmap font with smooth edges; its glyphs advance as far as monochrome ones
    Monochrome ///< a bitmap font that is fitted to whole pixels
};

/// A face of a registered file, and how its glyphs are made.
struct FaceSelection {
    /// Sizes come from files: larger ones are drawn at this one.
    static constexpr int largestHeight = 1000;

    int file = -1;
    uint32_t faceIndex = 0;
    int height = 0;            ///< in pixels
    bool isCellHeight = false; ///< the height is that of a whole line, not of the em
    GlyphRendering rendering = GlyphRendering::Vector;
    /// For styles that a family has no face for.
    bool isThickened = false;
    bool isSlanted = false;

    auto operator<=>(const FaceSelection&) const = default;
};

/// The heights of a face at one size, in pixels.
struct FaceMeasures {
    int em = 0;
    int baseline = 0; ///< below the top of a line
    int lineHeight = 0;
    int underlineTop = 0; ///< below the top of a line
    int underlineHeight = 0;
};

/// The picture of a character.
struct Glyph {
    /// Where the picture lies, seen from the pen on the baseline.
    wxRect box;
    /// Row by row, from 0 to 255.
    std::vector<uint8_t> coverage;
    wxRealPoint advance;
    unsigned index = 0; ///< in its face
};

/// Font files in memory, measured and drawn by FreeType. It needs no window; one thread uses it at a time.
/// Texts are single lines, and end at a zero character.
class GaugeFontEngine {
  public:
    GaugeFontEngine() = default;
    GaugeFontEngine(const GaugeFontEngine&) = delete;
    GaugeFontEngine& operator=(const GaugeFontEngine&) = delete;

    /// Registers a file for good, and answers its number.
    int addFace(std::string name, FontBytes bytes);
    /// The first file of a name.
    std::optional<int> findFace(std::string_view name) const;
    /// Registers a file of this machine under its path, once. Nothing when it can't be read.
    std::optional<int> addInstalledFace(const std::string& path);

    /// False when there is no such face: nothing has a size then, and nothing is drawn.
    bool selectFace(const FaceSelection& selection);
    /// Turns, mirrors or scales the glyphs and their advances until the next selection. The pen starts where
    /// it would without.
    void setTransform(const agg::trans_affine& transform);

    FaceMeasures measures() const;
    /// Null for one that can't be made; valid until the next call. A character that the face lacks gets the
    /// face's sign for that, in a bitmap font only if no installed font has it either.
    const Glyph* glyph(char32_t character);
    /// With kerning and fractions, as it is drawn.
    double textWidth(std::wstring_view text);
    /// The position is the top left of the line. Answers the box around all glyphs, whatever is clipped.
    wxRect drawText(qwx::AggSurface& target, std::wstring_view text, wxPoint position,
                    quor::ColourRgba colour, bool isAntialiased);

  private:
    /// In FreeType's form: xx, xy, yx, yy in 65536ths, with y running upwards.
    using Matrix = std::array<long, 4>;
    using Signature = std::pair<FaceSelection, Matrix>;
    struct SizedFace {
        const quor::FreeTypeFace* face = nullptr;
        FaceMeasures measures;
        std::unordered_map<char32_t, std::optional<Glyph>> glyphs;
    };

    const quor::FreeTypeFace* openFace(int file, uint32_t faceIndex);
    void select(const Signature& signature);
    std::optional<Glyph> makeGlyph(char32_t character);
    const quor::FreeTypeFace* findSubstitute(char32_t character);
    wxRealPoint kerning(unsigned left, unsigned right) const;

    std::vector<std::pair<std::string, FontBytes>> files;
    std::map<std::pair<int, uint32_t>, std::optional<quor::FreeTypeFace>> faces;
    std::map<Signature, SizedFace> sizedFaces;
    size_t cachedBytes = 0;
    Glyph uncachedGlyph;
    Signature selected;
    SizedFace* current = nullptr; // null without a face
};
