#include "screens/library/screen_reduction.h"

#include <algorithm>
#include <unordered_set>

#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_holders.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/event_keys.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_types.h"

namespace {

using ReducedItem = quor::RCPtr<SetupItem>;
using ReducedItems = std::vector<ReducedItem>;

ReducedItems itemsOfKind(const Setup& setup, uint16_t tid) {
    return setup.getInfoItem()->getGroup(tid)->items();
}

uint16_t numberOfPage(const SetupItem& page) {
    constexpr uint16_t noNumber = 0xFFFF;
    return page.getValueOr<uint16_t>(VID_IDNUM, noNumber);
}

void removeInOneStep(Setup& setup, const ReducedItems& items) {
    const SetupUndoScope step(setup, quor::String());
    for (const ReducedItem& item : items)
        if (item->isValid()) item->remove();
}

ReducedItems unreferenced(ReducedItems items) {
    std::erase_if(items, [](const ReducedItem& item) { return !item->isUnreferenced(); });
    return items;
}

ReducedItems otherPagesAndFonts(const Setup& setup, uint16_t pageId) {
    ReducedItems others = itemsOfKind(setup, TID_SCREEN_PAGES);
    std::erase_if(others, [&](const ReducedItem& page) {
        return numberOfPage(*page) == PAGE_ALL_SCREENS || numberOfPage(*page) == pageId;
    });
    const ReducedItem page = getPageItem(setup, pageId), fontPage = getPageItem(setup, PAGE_FONTS);
    if (!page || !fontPage) return others;
    std::vector<SetupItemAdaptor> holders = fontHoldersOfPage(page.get());
    holders.push_back(page.get());
    const std::vector<SetupItemAdaptor> fonts = embeddedFontsOf(setup, holders);
    if (fonts.empty()) return others;
    std::erase(others, fontPage);
    for (const ReducedItem& font : fontPage->getGroup(TID_GAUGE)->items())
        if (std::ranges::find(fonts, font->storeItem(), &SetupItemAdaptor::storeItem) == fonts.end())
            others.push_back(font);
    return others;
}

void removeLoggerData(Setup& setup) {
    const ReducedItem common = getPageItem(setup, PAGE_ALL_SCREENS);
    const ReducedItem logger = common ? common->findLocalUtf8(TID_GAUGE, VID_NAME, "LOGGER") : nullptr;
    if (!logger) return;
    const SetupUndoScope step(setup, quor::String());
    logger->deleteValue(VID_DATA);
    logger->deleteValue(VID_DATA_SIZE);
}

/// Also by an entry of a gauge, such as a line of a graph.
bool isShownByGauge(const SetupItem& channel) {
    return channel.hasReferrer([](SetupItem& reference) {
        const ReducedItem gauge = reference.findAncestorOfTid(TID_GAUGE);
        const ReducedItem page = gauge ? gauge->findAncestorOfTid(TID_SCREEN_PAGES) : nullptr;
        return page && numberOfPage(*page) != PAGE_ALL_SCREENS;
    });
}

ReducedItems unneededChannels(const Setup& setup) {
    ReducedItems channels = itemsOfKind(setup, TID_OUTPUT);
    ReducedItems waiting;
    for (const ReducedItem& channel : channels) {
        const bool isOwn = computeChannelFlags(*channel) & (ChannelFlag::Predefined | ChannelFlag::Internal);
        if (isOwn || isShownByGauge(*channel)) waiting.push_back(channel);
    }
    std::unordered_set<ReducedItem> kept;
    while (!waiting.empty()) {
        const ReducedItem item = waiting.back();
        waiting.pop_back();
        if (!item || !kept.insert(item).second) continue;
        for (const uint16_t number : getReferenceNumbers(*item))
            waiting.push_back(item->getReference(number));
    }
    std::erase_if(channels, [&](const ReducedItem& channel) { return kept.contains(channel); });
    return channels;
}

ReducedItems allSensors(const Setup& setup) {
    ReducedItems sensors;
    for (const SensorTypeInfo& type : sensorTypeTable().subspan(1))
        std::ranges::move(itemsOfKind(setup, type.tid), std::back_inserter(sensors));
    return sensors;
}

ReducedItems usersInputs(const Setup& setup) {
    const auto& inputs = setup.part<UnifiedChannelModel>().getChannelFilterModel(
        FilterWord::Inputs | FilterWord::WithoutPredefined);
    ReducedItems items;
    for (int row = 0; row < inputs->rowCount(); ++row)
        if (const SetupChannel* const shown = inputs->getChannel(row)->displayChannel())
            items.push_back(shown->item());
    return items;
}

} // namespace

void reduceToScreen(Setup& setup, uint16_t pageId) {
    setup.getSetupCheck().setLive(false);
    removeInOneStep(setup, otherPagesAndFonts(setup, pageId));
    removeInOneStep(setup, itemsOfKind(setup, TID_FONT_TABLE));
    removeLoggerData(setup);
    removeInOneStep(setup, unneededChannels(setup));
    removeInOneStep(setup, unreferenced(allSensors(setup)));
    removeInOneStep(setup, unreferenced(usersInputs(setup)));
    removeInOneStep(setup, unreferenced(setup.getGroup(TID_BITMAP)->items()));
}

std::shared_ptr<Setup> makeScreenPackage(const Setup& setup, uint16_t pageId) {
    const std::shared_ptr<Setup> copy = setup.clone();
    const ReducedItem page = getPageItem(*copy, pageId);
    if (page) nameEventSources(*page);
    reduceToScreen(*copy, pageId);
    if (page) labelChannelLimits(page.get(), page.get());
    return copy->cloneAsScreenPackage();
}
