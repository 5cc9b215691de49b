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
    Vector,    ///< a vector font, with kerning
    Grey,      ///< a bitmap font with smooth edges
    Monochrome ///< a bitmap font that is fitted to whole pixels
};

/// A face of a registered file, and how its glyphs are made.
struct FaceSelection {
    /// Larger heights are reduced to this value.
    static constexpr int largestHeight = 1000;

    int file = -1;
    uint32_t faceIndex = 0;
    int height = 0;            ///< in pixels
    bool isCellHeight = false; ///< `height` is the height of a line, not of the em
    GlyphRendering rendering = GlyphRendering::Vector;
    /// These imitate a bold or italic style if the family has no face for it.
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
    /// The position of the picture, relative to the pen on the baseline.
    wxRect box;
    /// The opacity of each pixel from 0 to 255, row by row.
    std::vector<uint8_t> coverage;
    wxRealPoint advance;
    unsigned index = 0; ///< the number of the glyph in its face
};

/// Measures and draws single lines of text with FreeType. Only one thread at a time may use an engine.
class GaugeFontEngine {
  public:
    GaugeFontEngine() = default;
    GaugeFontEngine(const GaugeFontEngine&) = delete;
    GaugeFontEngine& operator=(const GaugeFontEngine&) = delete;

    /// Registers a font file, and returns its number.
    int addFace(std::string name, FontBytes bytes);
    /// Returns the number of the first file with this name.
    std::optional<int> findFace(std::string_view name) const;
    /// Registers an installed font file under its path if necessary, and returns its number. Returns nothing
    /// if the file can't be read.
    std::optional<int> addInstalledFace(const std::string& path);

    /// Selects the face for the calls that follow. Returns false if there is no such face.
    bool selectFace(const FaceSelection& selection);
    /// Turns, mirrors or scales the glyphs and their advances until the next `selectFace`.
    void setTransform(const agg::trans_affine& transform);

    FaceMeasures measures() const;
    /// Returns the glyph of a character, or null if it can't be made. The glyph is valid until the next call.
    /// Characters that a bitmap font lacks are taken from other installed fonts.
    const Glyph* glyph(char32_t character);
    /// Returns the width of a text as it is drawn, with kerning and fractions of pixels.
    double textWidth(std::wstring_view text);
    /// Draws a text, and returns the box around it. `position` is the top left of the line.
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
