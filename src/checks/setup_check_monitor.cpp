#include "checks/setup_check_monitor.h"

#include <algorithm>
#include <ranges>

#include "checks/channel_graph.h"
#include "framework/base/translate.h"
#include "setup/model/event_keys.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/predefined/default_screens.h"
#include "setup/store/ids.h"

using quor::translate;

namespace {

/// These sensors store or send values, so they must work on every page.
constexpr uint16_t monitoredSensors[] = {TID_MAX,
                                         TID_MIN,
                                         TID_AVERAGE,
                                         TID_LIMIT_FILTER,
                                         TID_RATE_FILTER,
                                         TID_CAN_OUTPUT_SSR,
                                         TID_TIME_FILTER_SSR,
                                         TID_TIMEOUT_SSR,
                                         TID_CAN_TRANSMIT,
                                         TID_PERFORMANCE_TIMER,
                                         TID_AUDIO_CONTROL,
                                         TID_VALUE_OUT_OF_RANGE};

/// Returns the gauges whose events aren't used. The others stay, as a missing channel may come back.
std::vector<quor::RCPtr<SetupItem>> unusedEventGauges(const Setup& setup,
                                                      std::vector<quor::RCPtr<SetupItem>> gauges) {
    const EventKeys used = usedEventKeys(setup);
    std::erase_if(gauges, [&](const quor::RCPtr<SetupItem>& gauge) {
        const auto key = gauge->getValueOr<uint8_t>(VID_KEY_ID, 0);
        return key >= firstUserEventKey(setup) && used.test(key);
    });
    return gauges;
}

/// Removes automatic monitor gauges of channels that have another monitor gauge.
void removeSecondGauges(const std::vector<quor::RCPtr<SetupItem>>& gauges) {
    const auto isMonitor = [](const SetupItem& gauge) {
        return gauge.getTid() == TID_GAUGE && gauge.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_HIDDEN;
    };
    for (const quor::RCPtr<SetupItem>& gauge : gauges | std::views::reverse) {
        const quor::RCPtr<SetupItem> channel = gauge->getReference(RID_CHANNEL);
        if (!channel || !isMonitor(*gauge) || !gauge->getBool(VID_AUTO, false)) continue;
        const bool hasOther = channel->hasReferrer([&](const SetupItem& reference) {
            const quor::RCPtr<SetupItem> other = reference.getParent();
            return other != gauge && other->getParent() == gauge->getParent() && isMonitor(*other);
        });
        if (hasOther) gauge->remove();
    }
}

} // namespace

void SetupCheckMonitor::run() {
    if (!model.mayRepair()) return;
    Setup& setup = model.getSetup();
    const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
    const quor::RCPtr<SetupGroup> gauges = page ? page->findGroup(TID_GAUGE) : nullptr;
    // Removals are only reported when a setup is opened. After an edit, they are a part of that edit.
    const bool isOpening = !setup.isInitialized();
    if (removeDanglingGauges(dueItems(gauges), GAUGE_HIDDEN, RID_CHANNEL) && isOpening)
        model.addInfo(translate("Removed dangling references from monitor gauge(s)."), {});
    if (removeDanglingGauges(unusedEventGauges(setup, dueItems(gauges)), GAUGE_EVENT, RID_INPUT) && isOpening)
        model.addInfo(translate("Removed dangling references from event gauge(s)."), {});

    for (const Item& output : dueItems(setup.getInfoItem()->findGroup(TID_OUTPUT))) {
        const bool needsOne = std::ranges::count(monitoredSensors, getReferenceTid(*output, RID_SENSOR));
        if (!needsOne || output->getString(VID_NAME).empty()) continue;
        const Item gauge = findMonitorGauge(*output);
        // A gauge for a channel that the user has just created isn't reported as a repair.
        if (!gauge && addMonitorChannel(output, true) && !setup.isInitialized()) {
            const Item shown = findShownItem(output);
            model.addInfo(
                translate("Added missing monitor gauge for \"%0\".").arg(shown->getString(VID_NAME)), shown);
        }
        // The gauge may belong to a channel with the same name that is removed later.
        if (gauge && gauge->getReference(RID_CHANNEL) != output) keepDue(output);
    }
    if (!isOpening) removeSecondGauges(dueItems(gauges));
    // Otherwise, the next opening of the setup would rename the gauges.
    for (const Item& gauge : dueItems(gauges)) nameHolderGauge(gauge.get());
}
