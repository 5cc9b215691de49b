/*
 * Reads item identifiers and renews them for a whole subtree without breaking the references
 * inside it. The remap is the shared state: a first pass over the subtree fills it with old and
 * new texts, and a second pass uses it to redirect references. A caller that passes the same remap
 * to several calls keeps equal identifiers equal across them.
 */
#include "setup/store/item_uuid.h"

#include "framework/base/hex.h"
#include "setup/store/ids.h"
#include "setup/store/store_tree_cursor.h"
#include "setup/store/store_values.h"

using namespace Velmora5;

namespace Velmora5 {

std::optional<quor::Uuid> readUuid(ItemHandle item) {
    constexpr size_t packedLength = 32;
    const std::optional<std::string> text = findRawString(item, VID_UUID_STR);
    if (!text) return std::nullopt;
    if (text->size() == packedLength) return quor::Uuid::fromPacked(*text);
    return quor::Uuid::tryFromString(*text);
}

} // namespace Velmora5

namespace {

bool isReference(ItemHandle item) {
    return VM5_getTid(item, nullptr) == TID_REFERENCE;
}

void followTarget(ItemHandle reference, const UuidRemap& remap) {
    const std::optional<std::string> target = findUtf8String(reference, VID_UUID_STR);
    if (!target) return;
    const auto renewed = remap.find(*target);
    // A text that the remap lacks belongs to a target that was not renewed, so the reference stays
    // as it is.
    if (renewed != remap.end()) setUtf8(reference, VID_UUID_STR, renewed->second);
}

} // namespace

std::string uuidText(const quor::Uuid& uuid) {
    return quor::toHex16(uuid.bytes());
}

std::string newUuidText() {
    return uuidText(quor::Uuid::create());
}

void updateItemUuid(ItemHandle item, UuidRemap& remap) {
    const std::optional<std::string> old = findUtf8String(item, VID_UUID_STR);
    if (!old) return;
    std::string& renewed = remap[*old];
    // The lookup above adds an empty entry for an identifier seen for the first time. A later item
    // with the same one finds the text filled in.
    if (renewed.empty()) renewed = newUuidText();
    setUtf8(item, VID_UUID_STR, renewed);
}

void refreshUuids(ItemHandle item, UuidRemap& remap) {
    for (StoreTreeCursor cursor(item); cursor.item(); cursor.next())
        if (!isReference(cursor.item())) updateItemUuid(cursor.item(), remap);
    // References come last, as they need the new identifiers of all targets.
    for (StoreTreeCursor cursor(item); cursor.item(); cursor.next())
        if (isReference(cursor.item())) followTarget(cursor.item(), remap);
}
