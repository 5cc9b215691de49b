/*
 * Determines an item's modifier kind, preferring the stored value.
 */
#include "setup/model/channel_items.h"

#include "setup/model/setup_item.h"

ModifierKind modifierKindOf(const SetupItem& item) {
    if (const std::optional<ModifierKind> stored = item.getValueTP<ModifierKind>(VID_NJ_MOD_TYPE))
        return *stored;
    // Without a stored kind, only a colour gradient sensor counts; a missing sensor gives None.
    const quor::RCPtr<SetupItem> sensor = item.getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_COLOUR_GRADIENT ? ModifierKind::Gradient : ModifierKind::None;
}
