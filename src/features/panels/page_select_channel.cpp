/*
 * Reads and writes the channel that selects the display's page, together with its numbering. The
 * channel hangs on the event manager as an InputModifierChain, under RID_INPUT or RID_PAGE_SELECT
 * depending on the display. If the wanted numbering differs from the native one, a stage with a
 * linear sensor shifts the number by one, and on reading, the presence of that stage tells the
 * numbering. setPageSelectChannel makes its checks before it opens the undo step, then changes the
 * chain natively, with an offset, or for both references at once.
 */
#include "features/panels/page_select_channel.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

using quor::RCPtr;
using quor::translate;

namespace {

/// The stage for the page numbering, which is the last of all stages.
constexpr auto pageNumberingStage = InputModifierChain::Kind(3);

// An empty chain, which has no owner, stands for a missing or invalid event manager.
InputModifierChain pageSelectChain(const RCPtr<SetupItem>& eventManager) {
    if (!eventManager || !eventManager->isValid()) return {};
    return {eventManager, pageSelectReference(eventManager->getSetup().getDisplayType())};
}

void requireLinearStage(const SetupItem& stage) {
    const RCPtr<SetupItem> sensor = stage.getReference(RID_SENSOR);
    if (sensor && sensor->getTid() == TID_SCALAR) return;
    throw quor::Exception(
        translate("The page-select conversion channel '%0' must use a linear sensor. Restore a "
                  "valid setup or correct this channel in the XML setup.")
            .arg(stage.getString(VID_NAME)));
}

// With a channel, just the numbering stage is removed, so other stages stay. Without one, the
// whole chain is cleared.
void selectPagesNatively(InputModifierChain& chain, const RCPtr<SetupItem>& channel) {
    if (!channel) {
        chain.clear();
    } else if (const RCPtr<SetupItem> stage = pageSelectConversion(chain.getOwner())) {
        chain.remove(stage);
    }
    chain.setSource(channel);
}

void selectPagesWithOffset(InputModifierChain& chain, const RCPtr<SetupItem>& channel, double offset) {
    chain.setSource(channel);
    RCPtr<SetupItem> stage = pageSelectConversion(chain.getOwner());
    if (!stage) stage = chain.addStage(ChannelKind::Scalar, pageNumberingStage);

    RCPtr<SetupItem> sensor = stage->getReference(RID_SENSOR);
    // A sensor that fits already is left untouched, which also avoids unsharing it.
    if (sensor->getValueTP<double>(VID_MULTIPLIER) == 1 && sensor->getValueTP<double>(VID_OFFSET) == offset)
        return;
    // The sensor may be in use elsewhere, so the stage gets its own before the values change.
    sensor = unshareSensor(*stage);
    sensor->changeValueT<double>(VID_MULTIPLIER, 1);
    sensor->changeValueT<double>(VID_OFFSET, offset);
}

/// Sets RID_INPUT and RID_PAGE_SELECT to the channel, for displays without a choice of numbering.
void selectPagesTwice(InputModifierChain& chain, const RCPtr<SetupItem>& channel) {
    SetupItem& eventManager = *chain.getOwner();
    // If no channel selects pages, RID_INPUT may be the analogue selector, which has to stay.
    if (!channel && !eventManager.hasReference(RID_PAGE_SELECT)) return;
    // Nothing needs rebuilding if the channel is the same and has no numbering stage.
    if (!channel || chain.source() != channel || pageSelectConversion(&eventManager)) {
        if (!chain.stages().empty())
            eventManager.removeReference(RID_INPUT); // otherwise the shared stages would be copied
        selectPagesNatively(chain, channel);
    }
    // RID_INPUT gets the head of the chain rather than the source, so both references run through
    // the same stages.
    eventManager.setReference(RID_INPUT, chain.head());
}

} // namespace

// A display whose numbering depends on its firmware counts as one-based here.
bool isNativelyOneBased(const DisplayTypeInfo& display) {
    return !display.hasZeroBasedPageSelect || display.hasFirmwareDependentPageSelect;
}

bool isPageNumberingUncertain(const DisplayTypeInfo& display) {
    return display.hasZeroBasedPageSelect && display.hasFirmwareDependentPageSelect;
}

uint16_t pageSelectReference(const DisplayTypeInfo& display) {
    return display.hasSelectablePageNumbering && !isNativelyOneBased(display) ? RID_INPUT : RID_PAGE_SELECT;
}

RCPtr<SetupItem> pageSelectChannel(const RCPtr<SetupItem>& eventManager) {
    return pageSelectChain(eventManager).source();
}

std::optional<LostChannel> lostPageSelectChannel(const RCPtr<SetupItem>& eventManager) {
    const InputModifierChain chain = pageSelectChain(eventManager);
    return chain.getOwner() ? findLostChannel(*chain.getOwner(), chain.getNumber()) : std::nullopt;
}

RCPtr<SetupItem> pageSelectConversion(const RCPtr<SetupItem>& eventManager) {
    const std::vector<RCPtr<SetupItem>> stages = pageSelectChain(eventManager).stages();
    for (auto stage = stages.rbegin(); stage != stages.rend(); ++stage)
        if (InputModifierChain::kindOf(**stage) == pageNumberingStage) return *stage;
    return nullptr;
}

bool isPageSelectOneBased(const RCPtr<SetupItem>& eventManager) {
    if (!eventManager || !eventManager->isValid()) return true;
    // The stage flips the native numbering. On a zero-based display, a stage gives false != true,
    // so one-based; without it, false != false means zero-based.
    return isNativelyOneBased(eventManager->getSetup().getDisplayType()) !=
           bool(pageSelectConversion(eventManager));
}

void setPageSelectChannel(const RCPtr<SetupItem>& eventManager, const RCPtr<SetupItem>& channel,
                          bool isOneBased) {
    InputModifierChain chain = pageSelectChain(eventManager);
    if (!chain.getOwner()) return;
    const DisplayTypeInfo& display = chain.getSetup().getDisplayType();
    const bool isNative = isOneBased == isNativelyOneBased(display);
    // Applies even if the channel is null, so an unsupported numbering is refused when clearing,
    // too.
    if (!isNative && !display.hasSelectablePageNumbering)
        throw quor::Exception(translate("The display '%0' does not support %1 page selection. Choose a "
                                        "numbering mode supported by this display.")
                                  .arg(display.name)
                                  .arg(isOneBased ? translate("1-based") : translate("0-based")));
    const bool needsStage = channel && !isNative;
    // Checked before the step starts, so an unsuitable sensor leaves the setup unchanged.
    // selectPagesWithOffset relies on this and uses the sensor without a null test.
    if (const RCPtr<SetupItem> stage = pageSelectConversion(eventManager); stage && needsStage)
        requireLinearStage(*stage);

    runAsStep(chain.getSetup(), translate("Change page select setup"), [&] {
        // The units conversion was made for the old channel, so it stays only if the channel does.
        if (const RCPtr<SetupItem> units = chain.conversionStage(); units && channel != chain.source())
            chain.remove(units);
        if (!display.hasSelectablePageNumbering) {
            selectPagesTwice(chain, channel);
            if (!channel && display.hasPageSelectA2D) // the display's own switch selects the pages again
                eventManager->setReference(RID_INPUT, chain.getSetup().findChannelItem("Screen selector"));
            return;
        }
        // Clears the reference that this display doesn't use for its chain, so that only one of
        // the two selects pages.
        eventManager->removeReference(chain.getNumber() == RID_INPUT ? RID_PAGE_SELECT : RID_INPUT);
        // One-based numbering on a natively zero-based display needs the offset -1: channel value
        // 3 becomes 3 * 1 - 1 = 2, which is the third page counted from 0. The opposite case adds
        // 1.
        if (needsStage)
            selectPagesWithOffset(chain, channel, isOneBased ? -1 : 1);
        else
            selectPagesNatively(chain, channel);
    });
}
