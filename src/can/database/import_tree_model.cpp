/*
 * Finds the themed icon that a tree row shows for its kind.
 */
#include "can/database/import_tree_model.h"

#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

quor::Variant ImportRow::icon() const {
    // Indexed by ImportRow::Kind, so both must keep the same order.
    constexpr const char* iconsOfKinds[] = {"can-bus", "can-node", "can-message", "can-signal"};
    return qwx::toVariant(FindThemedPng(iconsOfKinds[int(kind)]));
}
