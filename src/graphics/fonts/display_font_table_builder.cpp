/*
 * Numbers the fonts that a setup's font holders use and stores a compressed glyph table for each
 * number. The code page comes first, because the glyphs are drawn by it. Then one pass over the
 * exported pages gives out the numbers, and a second step appends the tables in the order of those
 * numbers. `numbers` links the two: a font's value in it is both the VID_FONT_ADDR in the holders
 * and the position of its table.
 */
#include "graphics/fonts/display_font_table_builder.h"

#include <vector>

#include "framework/base/translate.h"
#include "graphics/fonts/display_font_table.h"
#include "graphics/fonts/font_holders.h"
#include "graphics/fonts/font_manager.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup_resource_access.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/velmora_error.h"

using Velmora5::ItemHandle;

namespace {

/// Provides the font files that are embedded in the setup, so that the fonts needn't be installed.
class StoredFontFiles final : public ISetupResourceAccess {
  public:
    explicit StoredFontFiles(ItemHandle displayRoot) : displayRoot(displayRoot) {}
    const DisplayTypeInfo& getDisplayType() const override {
        return displayTypeInfo(
            Velmora5::getValueOr<uint16_t>(displayRoot, VID_DISPLAY_TYPE, DISPLAY_UNKNOWN));
    }

  private:
    ItemHandle contentsItem() const override { return displayRoot; }

    const ItemHandle displayRoot;
};

} // namespace

DisplayFontTableBuilder::Status DisplayFontTableBuilder::buildDisplayFontTables() {
    const ItemHandle displayRoot = Velmora5::getItemAt(store.root(), EQUIP_JW24, 0);
    // This return comes before any change, so `codePage` and `totalSize` still give the results of
    // the build before.
    if (!displayRoot || VM5_isItemDetached(displayRoot))
        return {2, quor::translate("Could not open display root")};
    characters = buildSetupCodePage(store.root());
    writeCodePage(characters, displayRoot);
    SetupItemAdaptor(displayRoot).setItemCount(TID_FONT_TABLE, 0);
    assignAddresses(displayRoot);
    appendTables(displayRoot);
    return {};
}

void DisplayFontTableBuilder::assignAddresses(ItemHandle displayRoot) {
    numbers.clear();
    for (const SetupItemAdaptor& page : exportedPages(displayRoot)) {
        for (SetupItemAdaptor& holder : fontHoldersOfPage(page)) {
            const GaugeFont font(holder);
            // An invalid font gets no number and therefore no table.
            if (!font.isValid()) continue;
            if (isAntiAliased && font.embedded)
                holder.deleteValue(VID_FONT_ADDR);
            else
                require(holder.insertValueT<uint32_t>(VID_FONT_ADDR, fontIndexOf(font)));
        }
    }
}

uint32_t DisplayFontTableBuilder::fontIndexOf(const GaugeFont& font) {
    // The size is taken before the insertion, so numbers run from 0 without gaps: the first font
    // gets 0, the next new one 1, and a repeated font gets its old number back.
    return numbers.try_emplace(font, uint32_t(numbers.size())).first->second;
}

void DisplayFontTableBuilder::appendTables(ItemHandle displayRoot) {
    std::vector<const GaugeFont*> fonts(numbers.size());
    // Turns the map round, from its order by font to the order by number. The pointers stay valid
    // because `numbers` doesn't change during the loop below.
    for (const auto& [font, number] : numbers) fonts[number] = &font;
    const StoredFontFiles files(displayRoot);
    FontManager manager(&files, FontManager::Mode::Device);
    total = 0;
    for (const GaugeFont* const font : fonts) {
        const DisplayFontTable table(*font, characters, manager);
        require(
            Velmora5::insertData(Velmora5::appendItem(displayRoot, TID_FONT_TABLE), table.compressedTable()));
        total += table.uncompressedSize();
    }
}

void DisplayFontTableBuilder::require(bool isWritten) const {
    if (!isWritten) throw VelmoraError(store);
}
