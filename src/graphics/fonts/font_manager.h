#pragma once

#include <memory>
#include <set>
#include <span>
#include <unordered_map>

#include "graphics/fonts/font_metrics.h"

class ISetupResourceAccess;
class Setup;

/// Finds the faces of gauge fonts, and caches their metrics. It needs no window. Only one thread at a time
/// may use a manager and its metrics.
///
/// Two files in the program's data list special faces. Faces in "cleartype.ini" always have smooth edges.
/// Faces in "logfontbypass.txt" ignore `GaugeFont::useLegacyFontMapping`.
class FontManager {
  public:
    enum class Mode {
        Screen, ///< bitmap fonts have smooth edges, unless they are set to look as on the display
        Device  ///< bitmap fonts look as on the display
    };

    /// The setup must outlive the manager. If it is null, there are no embedded fonts.
    explicit FontManager(const ISetupResourceAccess* setup = nullptr, Mode mode = Mode::Screen);
    FontManager(const FontManager&) = delete;
    FontManager& operator=(const FontManager&) = delete;

    /// Returns the manager that all gauges of a setup share. It is in screen mode.
    static FontManager& of(Setup& setup);

    /// The setup with the embedded fonts; may be null.
    const ISetupResourceAccess* resourceAccess() const { return setup; }

    /// Returns the metrics of a font; never null. A face that isn't installed is replaced by the most similar
    /// face.
    std::shared_ptr<FontMetrics> getMetrics(const GaugeFont& font);
    /// Returns the metrics of a font on displays that can't draw vector fonts.
    std::shared_ptr<FontMetrics> getBitmapMetrics(const GaugeFont& font);

    bool isClearTypeFont(const quor::String& face) const { return clearTypeFaces.contains(face); }

  private:
    struct Entry {
        std::shared_ptr<FontMetrics> metrics;
        /// The address of the font's file in the setup. It is only compared, and never read.
        const void* source = nullptr;
        unsigned fontUpdate = 0;
    };

    std::span<const char> embeddedFontData(const GaugeFont& font) const;
    FaceSelection embeddedFace(const GaugeFont& font, std::span<const char> file);
    FaceSelection installedFace(const GaugeFont& font);
    GlyphRendering bitmapRendering(const GaugeFont& font) const;

    const ISetupResourceAccess* const setup;
    const Mode mode;
    const std::set<quor::String> clearTypeFaces;
    const std::set<quor::String> facesWithoutLegacyMapping;
    const std::shared_ptr<GaugeFontEngine> engine = std::make_shared<GaugeFontEngine>();
    std::unordered_map<GaugeFont, Entry> cache;
};
