#include "checks/setup_check_gauges.h"

#include "checks/channel_graph.h"
#include "framework/base/translate.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "graphics/fonts/font_charset_scan.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/checks/setup_check_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"

using quor::translate;

namespace {

void checkGaugesOfPage(SetupCheckModel& model, const ScreenPage& page) {
    GaugeList unsupported;
    for (const std::shared_ptr<Gauge>& gauge : page.gaugeModel().allGauges()) {
        if (!gauge->isValid()) continue;
        if (model.getSetup().getDisplayType().supportsGauge(gauge->typeNumber()))
            gauge->validate(model);
        else
            unsupported.push_back(gauge);
    }
    for (const std::shared_ptr<Gauge>& gauge : unsupported)
        model.addWarning(
            translate("Unsupported Gauge: Gauge '%0' is not supported by the current display type.")
                .arg(gauge->name()),
            gauge->item(), false);
}

void checkCharsets(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    FontCharsetScan scan(setup.getInfoItem()->storeItem());
    scan.scanGauges();
    for (const Velmora5::ItemHandle conflict : scan.conflicts()) {
        const quor::RCPtr<SetupItem> channel = setup.getItemOfHandle(conflict);
        model.addWarning(
            translate("Charset Conflict: Channel '%0' is used by some gauges that use bitmap fonts "
                      "and some that use vector fonts. This may result in incorrect characters "
                      "being displayed.")
                .arg(itemDisplayName(*channel)),
            channel, false);
    }
}

} // namespace

void SetupCheckGauges::run() {
    const Setup& setup = model.getSetup();
    if (const std::shared_ptr<Screen> screen = setup.findPart<Screen>())
        for (const uint16_t id : std::vector(screen->pageIds()))
            if (const ScreenPage* const page = screen->page(id)) checkGaugesOfPage(model, *page);
    if (setup.getDisplayType().may_support_vector_fonts) checkCharsets(model);
}
