#include "setup/model/setup_resource_access.h"

#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using Velmora5::ItemHandle;

EmbeddedFontFace ISetupResourceAccess::getFontFace(const quor::String& font, uint16_t face) const {
    const ItemHandle page = VM5_findShallow(contentsItem(), TID_SCREEN_PAGES, VID_IDNUM, &PAGE_FONTS);
    for (const ItemHandle item : Velmora5::ItemIterator(page, TID_GAUGE)) {
        if (Velmora5::findString(item, VID_FONT) != font) continue;
        const ItemHandle found = Velmora5::getItemAt(item, TID_GROUP, face);
        if (!found) return {};
        VM5_moveItemToRam(item);
        const auto* const bytes = reinterpret_cast<const char*>(VM5_getValuePtr(item, VID_DATA));
        const uint32_t size = bytes ? VM5_getValueSize(item, VID_DATA) : 0;
        return {{bytes, size}, Velmora5::getValueOr<uint32_t>(found, VID_FONT_FREETYPE_FACE_INDEX, 0)};
    }
    return {};
}
