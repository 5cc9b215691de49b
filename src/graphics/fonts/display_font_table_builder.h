#pragma once

#include <cstdint>
#include <map>

#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/gauge_font.h"

namespace Velmora5 {
class Session;
}

/// Gives a setup what a display needs to draw bitmap fonts: the code page, a table for each distinct font of
/// the gauges, and on each gauge the number of its table.
///
/// It writes into a bare store, such as an export's copy of the setup, on any thread. It reads the texts, so
/// it runs before a `FontCharsetScan` converts them.
class DisplayFontTableBuilder {
  public:
    struct Status {
        uint32_t code = 0; ///< 0 for success
        quor::String message;
    };

    /// The store outlives the builder.
    explicit DisplayFontTableBuilder(const Velmora5::Session& store) : store(store) {}

    /// Whether the display draws vector fonts itself, which then get no tables. Not at first.
    void setAntiAliased(bool drawsVectorFonts) { isAntiAliased = drawsVectorFonts; }
    /// Replaces earlier tables. Throws VelmoraError when the store refuses.
    Status buildDisplayFontTables();

    // Of the last build.
    const CustomCodePage& codePage() const { return characters; }
    /// Of all tables, uncompressed.
    uint32_t totalSize() const { return total; }

  private:
    void assignAddresses(Velmora5::ItemHandle displayRoot);
    uint32_t fontIndexOf(const GaugeFont& font);
    void appendTables(Velmora5::ItemHandle displayRoot);
    void require(bool isWritten) const;

    const Velmora5::Session& store;
    bool isAntiAliased = false;
    std::map<GaugeFont, uint32_t> numbers;
    CustomCodePage characters;
    uint32_t total = 0;
};
