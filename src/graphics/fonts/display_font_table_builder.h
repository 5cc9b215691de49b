#pragma once

#include <cstdint>
#include <map>

#include "graphics/fonts/custom_code_page.h"
#include "graphics/fonts/gauge_font.h"

namespace Velmora5 {
class Session;
}

/// Adds to a setup what a display needs for drawing bitmap fonts: the code page, a table for each font that
/// the gauges use, and in each gauge the number of its table.
///
/// The builder has to run before a `FontCharsetScan` converts the setup's texts.
class DisplayFontTableBuilder {
  public:
    struct Status {
        uint32_t code = 0; ///< 0 for success
        quor::String message;
    };

    /// The store must outlive the builder.
    explicit DisplayFontTableBuilder(const Velmora5::Session& store) : store(store) {}

    /// Sets whether the display draws vector fonts itself, so that they need no tables.
    void setAntiAliased(bool drawsVectorFonts) { isAntiAliased = drawsVectorFonts; }
    /// Builds the tables, in place of earlier ones. Throws VelmoraError if the store can't be changed.
    Status buildDisplayFontTables();

    // These functions return results of the last build.
    const CustomCodePage& codePage() const { return characters; }
    /// The uncompressed size of all tables in bytes.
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
