#pragma once

#include <memory>
#include <set>
#include <span>
#include <unordered_map>

#include "graphics/fonts/font_metrics.h"

class ISetupResourceAccess;
class Setup;

/// Finds the faces behind gauge fonts, and keeps their metrics. It needs no window; one thread uses it, and
/// the metrics that it has handed out, at a time.
///
/// Two kinds of files name faces that are treated apart; they are read when a manager is made. The sections
/// of "cleartype.ini", in the program's shared and user data, are faces that keep their smooth edges for the
/// display. The lines of "logfontbypass.txt", in its shared data, are faces without legacy mapping.
class FontManager {
  public:
    enum class Mode {
        Screen, ///< bitmap fonts are smooth, unless they ask to look as on the display
        Device  ///< they look as on the display
    };

    /// The setup may be null: then there are no embedded fonts. Otherwise it outlives the manager.
    explicit FontManager(const ISetupResourceAccess* setup = nullptr, Mode mode = Mode::Screen);
    FontManager(const FontManager&) = delete;
    FontManager& operator=(const FontManager&) = delete;

    /// The one that all gauges of a setup share, in screen mode. It is made on first use.
    static FontManager& of(Setup& setup);

    /// May be null.
    const ISetupResourceAccess* resourceAccess() const { return setup; }

    /// Never null, also for a font that isn't valid. Equal fonts get the same object, until the file of an
    /// embedded one comes or goes. A face that isn't installed is replaced by the one most like it.
    std::shared_ptr<FontMetrics> getMetrics(const GaugeFont& font);
    /// The same, but a vector font is made a bitmap font, for displays that can't draw it themselves.
    std::shared_ptr<FontMetrics> getBitmapMetrics(const GaugeFont& font);

    bool isClearTypeFont(const quor::String& face) const { return clearTypeFaces.contains(face); }

  private:
    struct Entry {
        std::shared_ptr<FontMetrics> metrics;
        /// Where the setup had the font's file then. Only compared, never read.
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
