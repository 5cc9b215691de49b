/*
 * Builds a package from one page by copying the whole store, deleting from the copy what the page
 * doesn't need, and reopening the rest through a scratch file. What to delete is decided on the
 * source setup, where parents and referrers can be asked, and ItemPath carries each decision over
 * to the copy. UnneededItems collects its groups in a fixed order, as a reference counts only if
 * it comes from an item not yet found unneeded.
 */
#include "screens/library/screen_reduction.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "framework/services/scratch_file.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_holders.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/event_keys.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/item_path.h"
#include "setup/store/session.h"
#include "setup/store/velmora_error.h"

namespace {

using ReducedItem = quor::RCPtr<SetupItem>;
using ReducedItems = std::vector<ReducedItem>;

ReducedItems itemsOfKind(const Setup& setup, uint16_t tid) {
    return setup.getInfoItem()->getGroup(tid)->items();
}

// An item without VID_IDNUM reads as 0xFFFF, so callers can compare the result without a check of
// their own.
uint16_t numberOfPage(const SetupItem& page) {
    constexpr uint16_t noNumber = 0xFFFF;
    return page.getValueOr<uint16_t>(VID_IDNUM, noNumber);
}

// Lists the pages to drop. The font page is dropped whole unless the page uses embedded fonts. If
// it holds the fonts A, B and C and the page uses only B, the font page leaves the list, and A and
// C enter it instead.
ReducedItems otherPagesAndFonts(const Setup& setup, uint16_t pageId) {
    ReducedItems others = itemsOfKind(setup, TID_SCREEN_PAGES);
    std::erase_if(others, [&](const ReducedItem& page) {
        return numberOfPage(*page) == PAGE_ALL_SCREENS || numberOfPage(*page) == pageId;
    });
    const ReducedItem page = getPageItem(setup, pageId), fontPage = getPageItem(setup, PAGE_FONTS);
    if (!page || !fontPage) return others;
    std::vector<SetupItemAdaptor> holders = fontHoldersOfPage(page.get());
    // The page counts as a font holder too, as it has a default font besides those of its gauges.
    holders.push_back(page.get());
    const std::vector<SetupItemAdaptor> fonts = embeddedFontsOf(setup, holders);
    if (fonts.empty()) return others;
    // A listed font page would be removed together with the fonts that are needed.
    std::erase(others, fontPage);
    for (const ReducedItem& font : fontPage->getGroup(TID_GAUGE)->items())
        if (std::ranges::find(fonts, font->storeItem(), &SetupItemAdaptor::storeItem) == fonts.end())
            others.push_back(font);
    return others;
}

ReducedItems allSensors(const Setup& setup) {
    ReducedItems sensors;
    // The first entry of the table is skipped, so the table must not be empty.
    for (const SensorTypeInfo& type : sensorTypeTable().subspan(1))
        std::ranges::move(itemsOfKind(setup, type.tid), std::back_inserter(sensors));
    return sensors;
}

// Collects the inputs that the filter leaves after dropping the predefined ones. Rows without a
// display channel add nothing.
ReducedItems usersInputs(const Setup& setup) {
    const auto& inputs = setup.part<UnifiedChannelModel>().getChannelFilterModel(
        FilterWord::Inputs | FilterWord::WithoutPredefined);
    ReducedItems items;
    for (int row = 0; row < inputs->rowCount(); ++row)
        if (const SetupChannel* const shown = inputs->getChannel(row)->displayChannel())
            items.push_back(shown->item());
    return items;
}

/// Finds the items that a page doesn't need: other pages, fonts, font tables, channels, sensors, inputs and
/// graphics.
class UnneededItems {
  public:
    // The order matters. Once the other pages are listed, references from their gauges no longer
    // count, so a bitmap shown only on such a page has no needed referrer left and is listed as
    // well. Channels come before sensors and inputs for the same reason.
    UnneededItems(const Setup& setup, uint16_t pageId) : setup(setup) {
        add(otherPagesAndFonts(setup, pageId));
        add(itemsOfKind(setup, TID_FONT_TABLE));
        add(unneededChannels());
        add(unreferenced(allSensors(setup)));
        add(unreferenced(usersInputs(setup)));
        add(unreferenced(setup.getRoot()->getGroup(TID_BITMAP)->items()));
    }

    const ReducedItems& list() const { return items; }

  private:
    // Listing an item once means that its copy is removed once. The list keeps the order of
    // insertion.
    void add(const ReducedItems& more) {
        for (const ReducedItem& item : more)
            if (known.insert(item.get()).second) items.push_back(item);
    }

    /// True if the item, or one that contains it, is unneeded.
    bool isUnneeded(const SetupItem& item) const {
        // Climbs from parent to parent until an item has none, so one listed page covers
        // everything inside it.
        if (known.contains(&item)) return true;
        const ReducedItem parent = item.getParent();
        return parent && isUnneeded(*parent);
    }

    // Keeps the candidates that no needed item refers to. All of them are judged by what was known
    // before the call, since `add` runs only afterwards.
    ReducedItems unreferenced(ReducedItems candidates) const {
        std::erase_if(candidates, [this](const ReducedItem& item) {
            return item->hasReferrer([this](const SetupItem& referrer) { return !isUnneeded(referrer); });
        });
        return candidates;
    }

    /// True if a gauge of the page shows the channel.
    bool isShownByGauge(const SetupItem& channel) const {
        // A reference counts through the gauge that contains it. Gauges of PAGE_ALL_SCREENS don't
        // count here, although that page stays in the package.
        return channel.hasReferrer([this](SetupItem& reference) {
            const ReducedItem gauge = reference.findAncestorOfTid(TID_GAUGE);
            const ReducedItem page = gauge ? gauge->findAncestorOfTid(TID_SCREEN_PAGES) : nullptr;
            return page && numberOfPage(*page) != PAGE_ALL_SCREENS && !isUnneeded(*gauge);
        });
    }

    // Starts with the predefined, internal and shown channels, follows their references, and
    // returns the channels never reached. If the page shows A, A refers to B, and C is used by
    // neither, then A and B are kept and C is returned.
    ReducedItems unneededChannels() const {
        ReducedItems channels = itemsOfKind(setup, TID_OUTPUT);
        ReducedItems waiting;
        for (const ReducedItem& channel : channels) {
            const bool isOwn =
                computeChannelFlags(*channel) & (ChannelFlag::Predefined | ChannelFlag::Internal);
            if (isOwn || isShownByGauge(*channel)) waiting.push_back(channel);
        }
        std::unordered_set<ReducedItem> kept;
        while (!waiting.empty()) {
            const ReducedItem item = waiting.back();
            waiting.pop_back();
            // Skips empty references, and ends cycles, as an item is followed only on its first
            // insertion. `kept` can also hold items that aren't channels, which does no harm to
            // the filter below.
            if (!item || !kept.insert(item).second) continue;
            for (const uint16_t number : getReferenceNumbers(*item))
                waiting.push_back(item->getReference(number));
        }
        std::erase_if(channels, [&](const ReducedItem& channel) { return kept.contains(channel); });
        return channels;
    }

    const Setup& setup;
    ReducedItems items;
    // These plain pointers stay valid because `items` holds a counted pointer to each of the same
    // items.
    std::unordered_set<const SetupItem*> known;
};

/// Returns the copy of an item in a copy of its store.
SetupItemAdaptor copyOf(const SetupItem& item, const Velmora5::Session& copy) {
    // The path is taken in the source and followed from the root of the copy, so both must still
    // have the same structure along it.
    return ItemPath(item.storeItem()).find(copy.root());
}

// Deletes only the two data values in the copy. The gauge itself stays, and without such a gauge
// nothing happens.
void removeLoggerData(const Setup& setup, const Velmora5::Session& copy) {
    const ReducedItem common = getPageItem(setup, PAGE_ALL_SCREENS);
    const ReducedItem logger = common ? common->findLocalUtf8(TID_GAUGE, VID_NAME, "LOGGER") : nullptr;
    if (!logger) return;
    for (const uint16_t vid : {VID_DATA, VID_DATA_SIZE}) copyOf(*logger, copy).deleteValue(vid);
}

} // namespace

std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId) {
    // Removes the unneeded items before the copy is opened as a setup, as loading them would take long.
    const Velmora5::Session copy;
    if (!VM5_copyItem(setup.getSession().root(), copy.root())) throw VelmoraError(copy);
    if (const ReducedItem page = getPageItem(setup, pageId)) {
        const SetupItemAdaptor copiedPage = copyOf(*page, copy);
        nameEventChannels(setup, copiedPage);
    }
    removeLoggerData(setup, copy);
    const UnneededItems unneeded(setup, pageId);
    std::vector<SetupItemAdaptor> copies;
    // All copies are located before the first removal, while the paths of the source still fit the
    // copy. The removal then runs backwards, from the bitmaps to the pages.
    for (const ReducedItem& item : unneeded.list()) copies.push_back(copyOf(*item, copy));
    for (SetupItemAdaptor& item : copies | std::views::reverse) item.remove();

    // `openPreview` reads from a path, so the reduced store has to be saved first. The file object
    // stays in scope until the clone is made.
    const quor::ScratchFile file("screen");
    if (copy.saveFile(file.path) != VM5_ERROR_NONE) throw VelmoraError(copy);
    return Setup::openPreview(file.path)->cloneAsScreenPackage();
}
