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

/// The font of a gauge or a page. A bitmap font is a face of the PC, which the display gets as a table of
/// glyphs; a vector font is a face of a font file that is embedded in the setup.
struct GaugeFont {
    /// The bits of `style`.
    enum Style : uint32_t { Bold = 1, Italic = 2, Underline = 4 };

    /// No font: it isn't valid.
    GaugeFont();
    GaugeFont(quor::String name, uint16_t size);
    /// The font that an item holds; not valid for an item without one. For an item of a bare store, pass
    /// `SetupItemAdaptor(handle)`.
    explicit GaugeFont(const ValueInterface& item);

    /// Of the PC's face, or of the embedded font's item.
    quor::String name;
    /// In pixels: the height of a line with legacy mapping, else of the em.
    uint16_t size = 0;
    uint32_t style = 0;
    /// Shifts the glyphs in their cells.
    int16_t offsetX = 0;
    int16_t offsetY = 0;
    /// The size of a cell; 0 leaves it to the face.
    int16_t cropX = 0;
    int16_t cropY = 0;
    /// Pixels that are brighter are lit on the display; 0 for the usual level.
    uint8_t grayThreshold = 0;
    bool useLegacyFontMapping = true;
    bool useClearType = false;
    /// Whether it is a vector font. The members below serve only those.
    bool embedded = false;
    /// Whether edges are smoothed; at first left to the default.
    quor::YesNoDefault enableAA;
    quor::String displayName;
    /// The face's position below the embedded font's item.
    uint16_t refIndex = 0;
    /// FreeType's number of the face in the file.
    uint32_t faceIndex = 0;

    bool isValid() const { return !name.empty() && size != 0; }
    bool has(Style bit) const { return style & bit; }
    void set(Style bit, bool on) { style = on ? style | bit : style & ~uint32_t(bit); }
    /// Whether a vector font is drawn with smooth edges.
    bool isAntialiased(bool byDefault = true) const;

    /// These three change the kind and the face. Size, offsets and options stay.
    void setBitmapFace(const quor::String& face);
    /// The item is a face below an embedded font's item. The style becomes the face's.
    void setEmbeddedFace(const SetupItemAdaptor& face);
    void setEmptyEmbedded();
    /// For a bitmap font whose glyphs have got another size or shape: cells that were cut to the former ones
    /// would cut these off.
    void resetCell();

    /// The face as users know it.
    const quor::String& shownName() const { return embedded && !displayName.empty() ? displayName : name; }
    /// "Arial,14"
    quor::String toString() const;
    /// "Arial, 14pt Bold (Cropped)"
    quor::String description() const;
    /// "Arial Bold, 14pt"
    quor::String menuText() const;

    /// Writes what the item doesn't hold yet, and deletes what is at its default. It opens no undo step.
    void writeToItem(ValueInterface& item) const;
    /// What a document lacks stays as it was, except for `enableAA`.
    void serialize(quor::Archive& archive);

    /// Every member counts: any change is worth storing.
    bool operator==(const GaugeFont&) const = default;
    /// The order of lists, in which `useClearType` doesn't count.
    std::weak_ordering operator<=>(const GaugeFont& other) const;
    /// Whether both are one font when fonts are listed, numbered or replaced.
    bool isEquivalent(const GaugeFont& other) const { return std::is_eq(*this <=> other); }
};

/// The font of a page. The page's VID_ENABLE_AA_FONT stands for all fonts on it, and belongs to none.
GaugeFont fontOfPage(const ValueInterface& page);
void writeFontOfPage(ValueInterface& page, GaugeFont font);

template <>
struct std::hash<GaugeFont> {
    size_t operator()(const GaugeFont& font) const;
};
