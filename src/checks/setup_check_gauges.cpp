/*
 * Lets the due gauges validate themselves, and searches the whole setup for texts and fonts that
 * the display can't show as intended. `run` goes through the gauges page by page, and what it
 * scans on the way decides which of the three searches follow. Each search returns whether it
 * found a fault. That result is kept for the next run, so that a known fault is searched for again
 * until it is gone.
 */
#include "checks/setup_check_gauges.h"

#include "checks/channel_graph.h"
#include "framework/base/translate.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_charset_scan.h"
#include "graphics/fonts/replaced_fonts.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"

using quor::translate;

namespace {

/// Reports channels whose gauges need different character sets. True if any.
bool reportCharsetConflicts(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    FontCharsetScan scan(setup.getInfoItem()->storeItem());
    scan.scanGauges();
    const std::vector<Velmora5::ItemHandle> conflicts = scan.conflicts();
    for (const Velmora5::ItemHandle conflict : conflicts) {
        const quor::RCPtr<SetupItem> channel = setup.getItemOfHandle(conflict);
        model.addWarning(
            translate("Charset Conflict: Channel '%0' is used by some gauges that use bitmap fonts "
                      "and some that use vector fonts. This may result in incorrect characters "
                      "being displayed.")
                .arg(itemDisplayName(*channel)),
            channel, false);
    }
    return !conflicts.empty();
}

/// Reports characters that the display can't show. True if there were any.
bool reportLostCharacters(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    const CodePageCollector characters = collectSetupCodePoints(setup.getRoot()->storeItem());
    // Up to `upperBytes` characters fit into the custom code page, including exactly that number,
    // so the costlier scan of the gauges is skipped.
    if (characters.size() <= CustomCodePage::upperBytes) return false;
    FontCharsetScan scan(setup.getInfoItem()->storeItem(), buildCodePage(characters));
    scan.scanGauges();
    const FontCharsetScan::LostCharacters lost = scan.lostCharacters();
    // There can be too many characters without a gauge that shows one of those left out. Then
    // nothing is reported.
    if (!lost.user) return false;
    // The text may belong to an item nested in a gauge or channel, so this climbs to the one that
    // the warning should lead to. The loop has no other end, and relies on `lost.user` being such
    // an item or lying within one.
    quor::RCPtr<SetupItem> user = setup.getItemOfHandle(lost.user);
    while (user->getTid() != TID_GAUGE && user->getTid() != TID_OUTPUT) user = user->getParent();
    model.addWarning(lost.warning(), user, false);
    return true;
}

/// Reports fonts that the display replaces. True if there were any.
bool reportReplacedFonts(SetupCheckModel& model) {
    const Setup& setup = model.getSetup();
    const std::vector<ReplacedFont> fonts = findReplacedFonts(setup.getInfoItem()->storeItem());
    for (const ReplacedFont& font : fonts)
        model.addWarning(font.warning(), setup.getItemOfHandle(font.firstGauge), false);
    return !fonts.empty();
}

} // namespace

void SetupCheckGauges::run() {
    const Setup& setup = model.getSetup();
    const bool isNew = areAllDue();
    // Each `exchange` reads the last result and clears it, so a search that doesn't run leaves
    // false behind. If lost characters were found last time, `mayLose` is true and the search runs
    // again even if no gauge is due.
    const bool mayConflict = std::exchange(hasCharsetConflicts, false) || isNew;
    const bool mayLose = std::exchange(hasLostCharacters, false) || isNew;
    bool mayReplaceFonts = std::exchange(hasReplacedFonts, false) || isNew;
    std::set<quor::String> fonts;
    for (const SetupItemAdaptor& font : embeddedFontItems(setup)) fonts.insert(font.getString(VID_FONT));
    // Gauges only store the names of fonts. So all gauges are checked after a font was added or removed.
    haveFontsChanged = std::exchange(embeddedFonts, fonts) != fonts;
    // This scan only sees due gauges and reports nothing itself. It tells whether the searches
    // below are worthwhile, and those use scans of their own.
    FontCharsetScan scan(setup.getInfoItem()->storeItem());
    // The ids are copied, so that the loop keeps its list even if a check changes the screen's
    // pages.
    if (const std::shared_ptr<Screen> screen = setup.findPart<Screen>())
        for (const uint16_t id : std::vector(screen->pageIds()))
            if (const ScreenPage* const page = screen->page(id)) {
                const GaugeList gauges = dueGauges(*page);
                for (const std::shared_ptr<Gauge>& gauge : gauges) {
                    // If everything is due, all three `may...` flags are already true and scanning
                    // can't add anything. The gauges are still checked below.
                    if (isNew) break;
                    scan.scanGauge(gauge->item()->storeItem());
                    mayReplaceFonts = mayReplaceFonts || mayHaveReplacedFont(gauge->item()->storeItem());
                }
                checkGauges(gauges);
            }
    // These searches cover the whole setup, so they only run after relevant changes.
    if (mayLose || scan.hasForeignTexts()) hasLostCharacters = reportLostCharacters(model);
    if (mayReplaceFonts) hasReplacedFonts = reportReplacedFonts(model);
    // A conflict needs gauges with bitmap fonts and others with vector fonts, so it can't arise on
    // a display without vector fonts. The flag then stays false.
    if (!setup.getDisplayType().may_support_vector_fonts) return;
    if (mayConflict || scan.hasTexts()) hasCharsetConflicts = reportCharsetConflicts(model);
}

GaugeList SetupCheckGauges::dueGauges(const ScreenPage& page) {
    // `run` must have set `haveFontsChanged` before this call. Otherwise only due items are used,
    // and those without a gauge object are dropped.
    if (areAllDue() || haveFontsChanged) return page.gaugeModel().allGauges();
    GaugeList gauges;
    for (const Item& item : dueItems(page.item()->findGroup(TID_GAUGE)))
        if (std::shared_ptr<Gauge> gauge = page.gaugeModel().findGaugeByItem(*item))
            gauges.push_back(std::move(gauge));
    return gauges;
}

void SetupCheckGauges::checkGauges(const GaugeList& gauges) {
    GaugeList unsupported;
    for (const std::shared_ptr<Gauge>& gauge : gauges) {
        // Invalid gauges are neither validated nor reported as unsupported.
        if (!gauge->isValid()) continue;
        if (model.getSetup().getDisplayType().supportsGauge(gauge->typeNumber())) {
            inspect(gauge->item(), [&] { gauge->validate(model); });
            // The menu stays due until `validate` can link it to the setup's menu channel.
            if (gauge->typeNumber() == GAUGE_MENU && !gauge->item()->getReference(RID_CHANNEL))
                keepDue(gauge->item());
        } else {
            unsupported.push_back(gauge);
        }
    }
    // Unsupported gauges were set aside, so their warnings follow the messages of the page's
    // supported gauges.
    for (const std::shared_ptr<Gauge>& gauge : unsupported)
        inspect(gauge->item(), [&] {
            model.addWarning(
                translate("Unsupported Gauge: Gauge '%0' is not supported by the current display type.")
                    .arg(gauge->name()),
                gauge->item(), false);
        });
}
