/*
 * Finds the texts that bitmap fonts draw, warns of those that can't be shown properly, and
 * converts them from UTF-8 to the bytes of the code page. `scanGauges` has to run first: it sorts
 * gauges, channels and their text sensors into `inBitmapFonts` and `inVectorFonts`, and the other
 * methods work on these two. A channel in both is a possible conflict, as its text can have just
 * one encoding. Conversion comes last because it overwrites the UTF-8 that the checks read.
 */
#include "graphics/fonts/font_charset_scan.h"

#include <algorithm>
#include <ranges>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "graphics/fonts/font_holders.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"
#include "setup/store/store_tree_cursor.h"

using Velmora5::ItemHandle;

namespace {

// Digests are stored as text but are no writing, so they are left out. Other values count if their
// number is from 2000 to 5999 or in the list: 1999 would count only if listed.
bool isTextValue(uint16_t vid) {
    constexpr uint16_t firstText = 2000, lastText = 5999;
    constexpr uint16_t olderTexts[] = {VID_NAME,        VID_UNITS,         VID_VARSTR,       VID_FORMAT,
                                       VID_FTO_STRING,  VID_FONT,          VID_STR_REF,      VID_FILE_NAME,
                                       VID_LONG_VARSTR, VID_FIN_FILE,      VID_QIN_FILE,     VID_QZF_FILE,
                                       VID_MENU_FILE,   VID_TEMPLATE_FILE, VID_REGISTRY_PATH};
    if (Velmora5::valueKind(vid) != Velmora5::ValueKind::Text || vid == VID_RAW_MD5 || vid == VID_SHA_DIGEST)
        return false;
    return (vid >= firstText && vid <= lastText) || std::ranges::count(olderTexts, vid) > 0;
}

/// Returns the target of a reference; null if there is none, or if it is detached.
ItemHandle attachedTarget(ItemHandle item, uint16_t reference) {
    const ItemHandle target = VM5_getReference(item, reference);
    return target && !VM5_isItemDetached(target) ? target : nullptr;
}

bool hasNonAsciiText(ItemHandle top) {
    // In UTF-8 every byte of a non-ASCII character is 0x80 or more, so single bytes can be tested:
    // "é" is C3 A9. The cast matters where char is signed, as such bytes would be negative and
    // pass for ASCII.
    const auto isAscii = [](char byte) { return uint8_t(byte) < 0x80; };
    for (Velmora5::StoreTreeCursor cursor(top); cursor.item(); cursor.next())
        for (const uint16_t vid : Velmora5::getValueList(cursor.item()))
            if (isTextValue(vid) &&
                !std::ranges::all_of(Velmora5::getUtf8String(cursor.item(), vid), isAscii))
                return true;
    return false;
}

bool holdsVectorFont(const SetupItemAdaptor& holder) {
    return holder.hasValue(VID_FONT) && holder.getBool(VID_ANTI_ALIASED_FONT, false);
}

/// Calls `take` with the item and the VID of each text that a display draws in bitmap fonts.
template <class Take>
void forEachDrawnText(ItemHandle top, Take take) {
    for (Velmora5::StoreTreeCursor cursor(top); cursor.item(); cursor.next()) {
        const ItemHandle item = cursor.item();
        // References aren't drawn: their texts only name the target.
        if (VM5_getTid(item, nullptr) == TID_REFERENCE || holdsVectorFont(item)) continue;
        // VID_NAME is left out, so conversion leaves names in UTF-8.
        for (const uint16_t vid : Velmora5::getValueList(item))
            if (vid != VID_NAME && isTextValue(vid)) take(item, vid);
    }
}

} // namespace

FontCharsetScan::FontCharsetScan(ItemHandle root, const CustomCodePage& codePage, WarningSink sink)
    : root(root), codePage(codePage), sink(std::move(sink)) {}

void FontCharsetScan::scanGauges() {
    for (const SetupItemAdaptor& page : drawnPages(root))
        for (const ItemHandle gauge : Velmora5::ItemIterator(page.storeItem(), TID_GAUGE)) scanGauge(gauge);
}

// A gauge can have several fonts, and with both kinds it is entered on both sides. If the gauge
// has a font itself, each holder is recorded on its own; otherwise the gauge stands for its
// holders.
void FontCharsetScan::scanGauge(ItemHandle gauge) {
    const bool hasOwnFont = SetupItemAdaptor(gauge).hasValue(VID_FONT);
    for (const SetupItemAdaptor& holder : fontHoldersOfGauge(gauge)) {
        if (!holder.hasValue(VID_FONT)) continue;
        Shown& shown = holdsVectorFont(holder) ? inVectorFonts : inBitmapFonts;
        shown.gauges.insert(hasOwnFont ? holder.storeItem() : gauge);
        addReferencedItems(gauge, shown);
        addReferencedItems(holder.storeItem(), shown);
    }
}

// Follows references from item to item with a list of waiting items instead of recursion. Only
// channels with an attached text sensor are recorded, so a recorded channel has a source that
// later steps can look up.
void FontCharsetScan::addReferencedItems(ItemHandle item, Shown& shown) {
    std::vector<ItemHandle> waiting = {item};
    while (!waiting.empty()) {
        const ItemHandle user = waiting.back();
        waiting.pop_back();
        // Ends the walk when items refer to each other in a circle, and saves repeated work for
        // items that several gauges share.
        if (!shown.followed.insert(user).second) continue;
        for (const ItemHandle reference : Velmora5::ItemIterator(user, TID_REFERENCE)) {
            const auto number = Velmora5::getValueOr<uint16_t>(reference, VID_RID, 0);
            const bool isInput = (number >= RID_INPUT && number <= RID_LAST_INPUT) || number == RID_CHANNEL;
            const ItemHandle target = isInput ? attachedTarget(user, number) : nullptr;
            if (!target) continue;
            const ItemHandle source = attachedTarget(target, RID_SENSOR);
            if (source && isTextSensor(source)) {
                shown.channels.insert(target);
                shown.sources.insert(source);
            }
            // The target is followed even if it was not recorded, because a channel without text
            // may take its input from one with text.
            waiting.push_back(target);
        }
    }
}

// Pure ASCII texts raise no conflict. Both the channel's own texts and those of its sensor are
// checked.
bool FontCharsetScan::isConflict(ItemHandle channel) const {
    return inBitmapFonts.channels.contains(channel) && inVectorFonts.channels.contains(channel) &&
           (hasNonAsciiText(channel) || hasNonAsciiText(attachedTarget(channel, RID_SENSOR)));
}

std::vector<ItemHandle> FontCharsetScan::conflicts() const {
    std::vector<ItemHandle> channels;
    for (const ItemHandle channel : inBitmapFonts.channels)
        if (isConflict(channel)) channels.push_back(channel);
    // Sorted by name, so that the warnings don't come in the order of the handles.
    std::ranges::sort(channels, {},
                      [](ItemHandle channel) { return Velmora5::getUtf8String(channel, VID_NAME); });
    return channels;
}

quor::String FontCharsetScan::LostCharacters::warning() const {
    constexpr size_t mostShown = 40;
    std::wstring shown;
    // At most 40 characters are listed: 45 lost ones show as 40 and then "...".
    for (const char32_t character : characters | std::views::take(mostShown)) shown += wchar_t(character);
    if (characters.size() > mostShown) shown += L"...";
    return quor::translate(
               "The display has no room for these letters in bitmap fonts, and shows blanks: %0. "
               "Vector fonts show all letters.")
        .arg(quor::String(shown));
}

FontCharsetScan::LostCharacters FontCharsetScan::lostCharacters() const {
    LostCharacters lost;
    const auto look = [&](ItemHandle top, ItemHandle user) {
        CodePageCollector drawn;
        forEachDrawnText(top, [&](ItemHandle item, uint16_t vid) {
            collectCodePoints(drawn, Velmora5::getUtf8String(item, vid));
        });
        // What remains are the characters without a place in the code page. The binary search
        // relies on `sortedCodes` being in ascending order.
        std::erase_if(drawn, [&](char32_t character) {
            return std::ranges::binary_search(codePage.sortedCodes, character);
        });
        // Keeps the first item with a loss; a null `user` means that nothing was lost. The test
        // has to come before `merge`, which moves characters out of `drawn`.
        if (!drawn.empty() && !lost.user) lost.user = user;
        lost.characters.merge(drawn);
    };
    for (const ItemHandle gauge : inBitmapFonts.gauges) look(gauge, gauge);
    // The texts are the sensor's, but the channel is named as their user.
    for (const ItemHandle channel : inBitmapFonts.channels)
        look(attachedTarget(channel, RID_SENSOR), channel);
    return lost;
}

bool FontCharsetScan::hasForeignTexts() const {
    return std::ranges::any_of(inBitmapFonts.gauges, hasNonAsciiText) ||
           std::ranges::any_of(inBitmapFonts.sources, hasNonAsciiText);
}

void FontCharsetScan::warn(const quor::String& text) const {
    if (sink)
        sink(text);
    else
        quor::logging::Log::write(quor::logging::Level::Warning, text);
}

void FontCharsetScan::reportConflictsAndConvert() {
    for (const ItemHandle channel : conflicts())
        warn(quor::translate(
                 "Charset Conflict: Channel '%0' is used by some gauges that use bitmap fonts and some "
                 "that use vector fonts.\n\nThis may result in incorrect characters being displayed.")
                 .arg(Velmora5::getString(channel, VID_NAME)));
    // Like the conflicts, this needs the texts in UTF-8 and so must come before the loop below.
    if (const LostCharacters lost = lostCharacters(); lost.user) warn(lost.warning());
    for (const Items* const items : {&inBitmapFonts.gauges, &inBitmapFonts.channels, &inBitmapFonts.sources})
        for (const ItemHandle item : *items) convertTexts(item);
}

void FontCharsetScan::convertTexts(ItemHandle top) {
    // The texts are collected first and written afterwards, so the store isn't changed while the
    // cursor walks through it.
    std::vector<std::pair<ItemHandle, uint16_t>> texts;
    forEachDrawnText(top, [&](ItemHandle item, uint16_t vid) {
        // Skips items converted in an earlier call, since subtrees can overlap and a second
        // conversion would read code page bytes as UTF-8.
        if (!converted.contains(item)) texts.emplace_back(item, vid);
    });
    for (const auto& [item, vid] : texts) {
        // Marked only in this second loop. If the first one did it, an item with two texts would
        // have just one of them converted.
        converted.insert(item);
        const std::string bytes = encodeText(codePage, Velmora5::getUtf8String(item, vid));
        // The size includes the closing zero: a text of 3 bytes is written as 4.
        Velmora5::writeBytes(item, vid, bytes.c_str(), uint32_t(bytes.size() + 1));
    }
}
