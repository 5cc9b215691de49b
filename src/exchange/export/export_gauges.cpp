#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "framework/services/work_progress.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "gauges/types/round_tacho_dial.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/fonts/font_holders.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_page.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup.h"
#include "setup/model/unique_name.h"
#include "setup/store/ids.h"

using quor::String;

namespace {

/// Visits the exported gauges of a type, each with the setup's gauge from which it was copied.
void forEachExportedGauge(SetupExport& work, uint16_t type,
                          const std::function<void(SetupItemAdaptor, Gauge&)>& visit) {
    for (const SetupItemAdaptor& page : exportedPages(work.contents)) {
        const ScreenPage* const drawn =
            work.setup.part<Screen>().page(page.getValueOr<uint16_t>(VID_IDNUM, 0));
        if (!drawn) continue;
        // The originals have the same order, as no earlier step removes gauges of this type.
        std::vector<quor::RCPtr<SetupItem>> originals;
        for (uint32_t index = 0; index < drawn->item()->itemCount(TID_GAUGE); ++index)
            if (const auto item = drawn->item()->itemAt(TID_GAUGE, index);
                item->getInteger(VID_GAUGE) == type)
                originals.push_back(item);
        auto original = originals.begin();
        for (const SetupItemAdaptor& gauge : page.childRange(TID_GAUGE))
            if (gauge.getInteger(VID_GAUGE) == type && original != originals.end())
                if (const auto shown = drawn->gaugeModel().findGaugeByItem(**original++))
                    visit(gauge, *shown);
    }
}

SetupItemAdaptor addFacePicture(SetupExport& work, const wxImage& face, const String& name) {
    SetupItemAdaptor picture = Velmora5::appendItem(work.store.root(), TID_BITMAP);
    picture.setString(VID_FILE_NAME, name);
    if (!face.IsOk() || !picture.insertData(encodePng(face))) return {};
    return picture;
}

void writeNeedle(SetupItemAdaptor gauge, const RoundTachoDial& dial) {
    gauge.setInteger(VID_GAUGE, GAUGE_RTACHO_BMP);
    gauge.setInteger(VID_SIZEX, dial.width);
    gauge.setInteger(VID_SIZEY, dial.height);
    gauge.setInteger(VID_RT_X_CENTRE, dial.width / 2);
    gauge.setInteger(VID_RT_Y_CENTRE, dial.width / 2);
    gauge.setInteger(VID_RT_CENTRE_OFFSET, 0);
    gauge.setInteger(VID_SIZE, std::max(0, dial.width / 2 - 10));
    gauge.setInteger(VID_NEEDLE_WIDTH, dial.width / 30);
    gauge.setInteger(VID_RT_START_ANGLE, uint16_t(dial.startAngle));
    gauge.setInteger(VID_RT_END_ANGLE, uint16_t(dial.endAngle));
    gauge.insertValueT<double>(VID_MIN, dial.startValue);
    gauge.insertValueT<double>(VID_MAX, dial.endValue);
    gauge.insertValueT<bool>(VID_DRAW_CENTRE, true);
    gauge.insertValueT<bool>(VID_CALCULATED, false);
    gauge.setColour(VID_LINE_RGB, dial.fillColour);
    // With VID_TRANSPARENT, parts of the face's picture would be masked. The labels belong to the picture,
    // and need no font.
    for (const uint16_t vid : {VID_TRANSPARENT, VID_FONT, VID_FORMAT}) gauge.deleteValue(vid);
}

/// Draws the dial's face. If the display doesn't support alpha transparency, the face gets the page's colour
/// as background.
wxImage renderFace(SetupExport& work, RoundTachoDial dial, quor::ColourRgba pageColour) {
    if (dial.isTransparent && !work.display.alphaTransparency.canBeAvailable())
        dial.overrideBackground(pageColour);
    wxImage face = dial.renderRotated(work.setup.part<ScreenGraphics>().fontManager());
    if (!face.IsOk() || work.display.alphaTransparency.canBeAvailable()) return face;
    wxImage opaque(face.GetSize());
    opaque.SetRGB(wxRect(face.GetSize()), pageColour.red, pageColour.green, pageColour.blue);
    opaque.Paste(face, 0, 0, wxIMAGE_ALPHA_BLEND_COMPOSE);
    opaque.ClearAlpha();
    return opaque;
}

} // namespace

void fixPlaceholderTexts(SetupExport& work) {
    forEachExportedGauge(work, GAUGE_VALUE, [&](SetupItemAdaptor gauge, const Gauge& shown) {
        const String format = gauge.getString(VID_FORMAT);
        if (!format.StartsWith(L"@")) return;
        const SetupChannel* const channel = shown.mainInputChannel();
        gauge.setString(VID_VARSTR, channel ? resolvePlaceholder(format, channel->item()->storeItem(),
                                                                 *work.setup.getUnitSystem())
                                            : String(quor::translate("???")));
        gauge.setInteger(VID_GAUGE, GAUGE_TEXT);
        // A text gauge's position is its left edge, for any alignment.
        gauge.insertValueT<int16_t>(VID_POSX, int16_t(shown.drawOrigin().x));
        gauge.deleteValue(VID_FORMAT);
        if (!gauge.hasValue(VID_LIMITER_START)) gauge.removeReference(RID_CHANNEL);
    });
}

void replaceRoundTachos(SetupExport& work) {
    if (!work.display.supportsGauge(GAUGE_RTACHO_BMP)) return;
    int count = 0;
    forEachExportedGauge(work, GAUGE_ROUND_TACHO, [&](SetupItemAdaptor gauge, const Gauge& shown) {
        if (work.report.progress) work.report.progress->throwIfCancelled();
        const RoundTachoDial dial(gauge);
        const String name =
            makeUniqueName({String("dial-%0-").arg(++count), ".png"}, [&](const String& tried) {
                return VM5_findShallowUtf8(work.store.root(), TID_BITMAP, VID_FILE_NAME,
                                           tried.toUtf8().c_str());
            });
        const SetupItemAdaptor picture =
            addFacePicture(work, renderFace(work, dial, shown.pageDefaults().screen), name);
        if (!picture)
            throw quor::Exception(quor::translate("The face of '%0' could not be drawn.").arg(shown.name()));
        writeNeedle(gauge, dial);
        gauge.createReference(RID_GRAPHIC, VID_FILE_NAME, picture);
    });
}
