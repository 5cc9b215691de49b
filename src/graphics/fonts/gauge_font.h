#pragma once

#include <compare>
#include <cstdint>
#include <functional>

#include "framework/base/string.h"

class SetupItemAdaptor;
class ValueInterface;

namespace quor {
class Archive;
enum class YesNoDefault; // widgets/properties/choice_policies.h
} // namespace quor

/// The font of a gauge or a page. A bitmap font is a face that is installed on the PC; the display gets it as
/// a table of glyphs. A vector font is a face of a font file that is embedded in the setup.
struct GaugeFont {
    /// The bits of `style`.
    enum Style : uint32_t { Bold = 1, Italic = 2, Underline = 4 };

    /// Makes a font that isn't valid, and stands for no font.
    GaugeFont();
    GaugeFont(quor::String name, uint16_t size);
    /// Reads the font of an item. The result isn't valid if the item has no font.
    explicit GaugeFont(const ValueInterface& item);

    /// The name of the installed face, or of the embedded font's item.
    quor::String name;
    /// The height of the em in pixels. For a bitmap font with legacy mapping, the height of a line.
    uint16_t size = 0;
    uint32_t style = 0;
    /// Shifts the glyphs in their cells.
    int16_t offsetX = 0;
    int16_t offsetY = 0;
    /// The size of a cell; 0 for the size that the face needs.
    int16_t cropX = 0;
    int16_t cropY = 0;
    /// The display lights the pixels that are brighter than this; 0 stands for the usual level.
    uint8_t grayThreshold = 0;
    bool useLegacyFontMapping = true;
    bool useClearType = false;
    /// True for a vector font. The members below are only used by vector fonts.
    bool embedded = false;
    /// Sets whether edges are smoothed.
    quor::YesNoDefault enableAA;
    quor::String displayName;
    /// The position of the face among the entries of the embedded font's item.
    uint16_t refIndex = 0;
    /// FreeType's number of the face in the file.
    uint32_t faceIndex = 0;

    bool isValid() const { return !name.empty() && size != 0; }
    bool has(Style bit) const { return style & bit; }
    void set(Style bit, bool on) { style = on ? style | bit : style & ~uint32_t(bit); }
    /// True if a vector font is drawn with smooth edges.
    bool isAntialiased(bool byDefault = true) const;

    /// These three functions change the kind and the face. Size, offsets and options stay.
    void setBitmapFace(const quor::String& face);
    /// `face` is an entry of an embedded font's item. The font gets the style of the face.
    void setEmbeddedFace(const SetupItemAdaptor& face);
    void setEmptyEmbedded();
    /// Removes the offsets and crops of a cropped bitmap font. Call this when the glyphs have changed, as the
    /// old cells could cut off the new glyphs.
    void resetCell();

    /// Returns the face's name for users.
    const quor::String& shownName() const { return embedded && !displayName.empty() ? displayName : name; }
    /// "Arial,14"
    quor::String toString() const;
    /// "Arial, 14pt Bold (Cropped)"
    quor::String description() const;
    /// "Arial Bold, 14pt"
    quor::String menuText() const;

    /// Writes the font to an item. It opens no undo step.
    void writeToItem(ValueInterface& item) const;
    void serialize(quor::Archive& archive);

    /// Compares all members, as any change has to be stored.
    bool operator==(const GaugeFont&) const = default;
    /// The order of fonts in lists. It ignores `useClearType`.
    std::weak_ordering operator<=>(const GaugeFont& other) const;
    /// True if both count as the same font in lists, font tables and replacements.
    bool isEquivalent(const GaugeFont& other) const { return std::is_eq(*this <=> other); }
};

/// Returns the font of a page. Leaves out VID_ENABLE_AA_FONT, which applies to all fonts on the page.
GaugeFont fontOfPage(const ValueInterface& page);
void writeFontOfPage(ValueInterface& page, GaugeFont font);

template <>
struct std::hash<GaugeFont> {
    size_t operator()(const GaugeFont& font) const;
};
