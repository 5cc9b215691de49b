/*
 * Rewrites gauges of the exported copy into simpler ones: lamps that take their input directly,
 * fixed texts instead of placeholders, and needles over a ready-made picture instead of turned
 * needles and round tachos. Only the copy is written, while the matching gauge of the setup
 * supplies geometry, position and drawing. New pictures are stored as PNG, which convertPictures
 * later turns into the display's format. turnNeedles must run before replaceRoundTachos: the
 * needles made from tachos have no counterpart of their type in the setup, and would upset the
 * matching of gauges by their order.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "framework/services/work_progress.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "gauges/types/needle_gauge.h"
#include "gauges/types/round_tacho_gauge.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/font_holders.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_page.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup.h"
#include "setup/model/unique_name.h"
#include "setup/store/ids.h"

using quor::ColourRgba;
using quor::String;

namespace {

/// Visits the exported gauges of a type, each with the setup's gauge from which it was copied.
void forEachExportedGauge(SetupExport& work, uint16_t type,
                          const std::function<void(SetupItemAdaptor, Gauge&)>& visit) {
    for (const SetupItemAdaptor& page : exportedPages(work.contents)) {
        // Pages are matched by their number, gauges by counting: the second gauge of the type on
        // the exported page belongs to the second one on the setup's page.
        const ScreenPage* const drawn =
            work.setup.part<Screen>().page(page.getValueOr<uint16_t>(VID_IDNUM, 0));
        if (!drawn) continue;
        // The originals have the same order, as no earlier step removes gauges of this type.
        std::vector<quor::RCPtr<SetupItem>> originals;
        for (uint32_t index = 0; index < drawn->item()->itemCount(TID_GAUGE); ++index)
            if (const auto item = drawn->item()->itemAt(TID_GAUGE, index);
                item->getInteger(VID_GAUGE) == type)
                originals.push_back(item);
        // Advances for each exported gauge of the type, even if no shown gauge is found for it, so
        // that the following pairs still match.
        auto original = originals.begin();
        for (const SetupItemAdaptor& gauge : page.childRange(TID_GAUGE))
            if (gauge.getInteger(VID_GAUGE) == type && original != originals.end())
                if (const auto shown = drawn->gaugeModel().findGaugeByItem(**original++))
                    visit(gauge, *shown);
    }
}

/// Makes a picture opaque, for a display without transparency. Where nothing is drawn, it gets a colour that
/// the display can tell from all others, even with 16-bit pixels. Returns this colour.
ColourRgba replaceTransparency(wxImage& picture, ColourRgba ground, bool isDithered) {
    // Keeps the pixels and their alpha values, which are needed again below. The new image
    // assigned to the picture has its own data, so this one stays as it was.
    const wxImage drawn = picture;
    picture = wxImage(drawn.GetSize(), false);
    // Partly transparent pixels, such as smooth edges, are blended with the ground colour, since
    // the mask can only hide whole pixels.
    picture.SetRGB(wxRect(drawn.GetSize()), ground.red, ground.green, ground.blue);
    picture.Paste(drawn, 0, 0, wxIMAGE_ALPHA_BLEND_COMPOSE);
    picture.ClearAlpha();
    const std::vector<uint16_t> words = isDithered ? ditherToRgb565(picture) : truncateToRgb565(picture);
    // The picture takes over the dithered colours, so that a later conversion without dithering
    // gets the same words.
    if (isDithered) picture = imageFromRgb565(rgb565Bytes(words), drawn.GetSize());

    // One alpha value is read for each pixel, so the picture must come with an alpha channel.
    const std::span alphas(drawn.GetAlpha(), words.size());
    // Only pixels that are at least partly visible reserve their word. Those with alpha 0 get the
    // mask colour anyway.
    std::vector<bool> isUsed(0x10000);
    for (size_t pixel = 0; pixel < words.size(); ++pixel)
        if (alphas[pixel] != 0) isUsed[words[pixel]] = true;
    constexpr uint16_t magenta = 0xF81F;
    // The search goes up from magenta, wraps from 0xFFFF to 0 and ends just before magenta. If all
    // 65536 words were used, it would stop at 0xF81E.
    uint16_t unused = magenta;
    while (isUsed[unused] && uint16_t(unused + 1) != magenta) ++unused;

    // Widens 5, 6 and 5 bits to 8 bits each, so that dropping the low bits gives the same word
    // again. For example, 0xF820 has the parts 31, 1 and 0 and becomes 255, 4 and 0, and 4 >> 2 is
    // 1 again.
    const ColourRgba mask{uint8_t((unused >> 11) * 255 / 31), uint8_t((unused >> 5 & 63) * 255 / 63),
                          uint8_t((unused & 31) * 255 / 31)};
    unsigned char* colour = picture.GetData();
    for (const unsigned char alpha : alphas) {
        if (alpha == 0) std::ranges::copy(std::array{mask.red, mask.green, mask.blue}, colour);
        colour += 3;
    }
    return mask;
}

/// Puts a picture that was made for a needle behind it.
void setPicture(SetupExport& work, SetupItemAdaptor needle, const Gauge& shown, wxImage picture) {
    const SetupItemAdaptor root(work.store.root());
    // With three pictures in the export, the name starts with "face-3-".
    const String prefix = String("face-%0-").arg(root.itemCount(TID_BITMAP));
    // The name must be new in the setup too, not just in the export: exportedPicture looks in the
    // setup first, and would take a picture of the same name from there.
    const String name = makeUniqueName({prefix, ".png"}, [&](const String& tried) {
        return work.setup.part<GraphicModel>().findGraphic(tried) ||
               VM5_findShallowUtf8(root.storeItem(), TID_BITMAP, VID_FILE_NAME, tried.toUtf8().c_str());
    });
    SetupItemAdaptor stored = Velmora5::appendItem(root.storeItem(), TID_BITMAP);
    stored.setString(VID_FILE_NAME, name);
    const bool isMasked = !work.display.alphaTransparency.canBeAvailable();
    needle.insertValueT<bool>(VID_TRANSPARENT, isMasked);
    if (isMasked) {
        // The smoothing is read from the needle's previous picture, so the reference to the new
        // one must be created after this.
        const bool isDithered =
            work.display.has16BitColour && needle.getReference(RID_GRAPHIC).getBool(VID_SMOOTH, true);
        needle.setColour(VID_BK_RGB, replaceTransparency(picture, shown.pageDefaults().screen, isDithered));
        stored.insertValueT<bool>(VID_SMOOTH, false); // dithering again would change the mask
    }
    if (!stored.insertData(encodePng(picture))) throw quor::Exception(work.store.lastErrorString());
    needle.createReference(RID_GRAPHIC, VID_FILE_NAME, stored);
}

/// Returns the nearest number of whole degrees, from 0 to 359.
int wholeDegrees(double angle) {
    // Reducing the angle first keeps it in the range of int. For example, -30.4 becomes -30 and
    // then 330, while 359.7 is rounded to 360 and becomes 0. Infinite or undefined angles give 0.
    return std::isfinite(angle) ? (int(std::lround(std::fmod(angle, 360))) + 360) % 360 : 0;
}

/// Writes the angles between which a needle moves, turned by whole degrees. No rotation remains for the
/// display: some turn the needle without the picture.
void writeAngles(SetupItemAdaptor needle, int startAngle, int endAngle, int turn) {
    if (turn != 0) {
        // For example, 0 to 360 turned by 90 is written as 90 to 89. Without this step both angles
        // would be 90.
        if (endAngle - startAngle == 360) --endAngle; // between equal angles, the needle would stand still
        startAngle = (startAngle + turn) % 360;
        endAngle = (endAngle + turn) % 360;
    }
    needle.setInteger(VID_RT_START_ANGLE, startAngle);
    needle.setInteger(VID_RT_END_ANGLE, endAngle);
    needle.insertValueT<double>(VID_ANGLE_DEGREES, 0);
}

/// Returns the part of a dial's face that the page shows, relative to the dial. It contains the whole dial
/// and its labels, as far as they are on the page.
wxRect areaOfFace(const wxImage& face, const RoundTachoDial& dial, const wxRect& page) {
    // The face extends beyond the dial by the same margin on each side. With a face of 240 and a
    // dial of 200 pixels the margin is 20, so x runs from -20 to 219, and 0 is the dial's left
    // edge.
    const int margin = (face.GetWidth() - dial.width) / 2;
    wxRect area(0, 0, dial.width, dial.width);
    // The alpha values are stored row by row, so y must be the outer loop.
    const unsigned char* alpha = face.GetAlpha();
    for (int y = -margin; y < face.GetHeight() - margin; ++y)
        for (int x = -margin; x < face.GetWidth() - margin; ++x)
            if (*alpha++ != 0) area.Union({x, y, 1, 1});
    // For a dial that is wholly off the page, the full area is kept, as the intersection would be
    // an empty picture.
    return page.Intersects(area) ? area.Intersect(page) : area;
}

/// Turns a round tacho into a needle. Its picture covers this area, relative to the dial.
void writeNeedle(SetupItemAdaptor gauge, const RoundTachoDial& dial, wxPoint position, const wxRect& area) {
    gauge.setInteger(VID_GAUGE, GAUGE_RTACHO_BMP);
    gauge.insertValueT<int16_t>(VID_POSX, int16_t(position.x + area.x));
    gauge.insertValueT<int16_t>(VID_POSY, int16_t(position.y + area.y));
    gauge.setInteger(VID_SIZEX, area.width);
    gauge.setInteger(VID_SIZEY, area.height);
    // The centre is relative to the picture, and stays at the same place on the page. For example,
    // a dial of 200 pixels at x = 50 with area.x = -20 gives a picture at 30 and a centre at 120,
    // which is 150 on the page as before.
    gauge.setInteger(VID_RT_X_CENTRE, dial.width / 2 - area.x);
    gauge.setInteger(VID_RT_Y_CENTRE, dial.width / 2 - area.y);
    gauge.setInteger(VID_RT_CENTRE_OFFSET, 0);
    // Dials narrower than 20 pixels would otherwise get a negative length.
    gauge.setInteger(VID_SIZE, std::max(0, dial.width / 2 - 10));
    gauge.setInteger(VID_NEEDLE_WIDTH, dial.width / 30);
    // The offset goes into the angles because the face was drawn with it. It must already be whole
    // degrees from 0 to 359.
    writeAngles(gauge, int(dial.startAngle), int(dial.endAngle), int(dial.angleOffset));
    gauge.insertValueT<double>(VID_MIN, dial.startValue);
    gauge.insertValueT<double>(VID_MAX, dial.endValue);
    gauge.insertValueT<bool>(VID_DRAW_CENTRE, true);
    gauge.insertValueT<bool>(VID_CALCULATED, false);
    gauge.setColour(VID_LINE_RGB, dial.fillColour);
    // The labels belong to the picture, and need no font.
    for (const uint16_t vid : {VID_FONT, VID_FORMAT}) gauge.deleteValue(vid);
}

} // namespace

void lightLampsByTheirInputs(SetupExport& work) {
    for (const SetupItemAdaptor& page : exportedPages(work.contents))
        for (SetupItemAdaptor lamp : page.childRange(TID_GAUGE)) {
            if (lamp.getInteger(VID_GAUGE) != GAUGE_WARNING || lamp.getBool(VID_BOOL, false)) continue;
            // Fetched before the lamp's reference is removed, as the input is found through it. If
            // there is no input, the lamp is left without a channel.
            const SetupItemAdaptor colours = lamp.getReference(RID_CHANNEL);
            if (colours.getReference(RID_SENSOR).getTid() != TID_COLOUR_GRADIENT) continue;
            lamp.removeReference(RID_CHANNEL);
            if (const SetupItemAdaptor input = colours.getReference(RID_INPUT))
                lamp.createReference(RID_CHANNEL, VID_NAME, input);
        }
}

void fixPlaceholderTexts(SetupExport& work) {
    forEachExportedGauge(work, GAUGE_VALUE, [&](SetupItemAdaptor gauge, const Gauge& shown) {
        const String format = gauge.getString(VID_FORMAT);
        if (!format.StartsWith(L"@")) return;
        const SetupChannel* const channel = shown.mainInputChannel();
        // The text is fixed at the time of the export, from the channel's item and the setup's
        // unit system.
        gauge.setString(VID_VARSTR, channel ? resolvePlaceholder(format, channel->item()->storeItem(),
                                                                 *work.setup.getUnitSystem())
                                            : String(quor::translate("???")));
        gauge.setInteger(VID_GAUGE, GAUGE_TEXT);
        // A text gauge's position is its left edge, for any alignment.
        gauge.insertValueT<int16_t>(VID_POSX, int16_t(shown.drawOrigin().x));
        gauge.deleteValue(VID_FORMAT);
        // The channel is kept only for a gauge with a limiter value, since the text itself no
        // longer depends on it.
        if (!gauge.hasValue(VID_LIMITER_START)) gauge.removeReference(RID_CHANNEL);
    });
}

void turnNeedles(SetupExport& work) {
    for (const uint16_t type : {GAUGE_RTACHO_BMP, GAUGE_ARC})
        forEachExportedGauge(work, type, [&](SetupItemAdaptor gauge, Gauge& shown) {
            auto& needle = dynamic_cast<NeedleGauge&>(shown);
            const auto angle = gauge.getValueOr<double>(VID_ANGLE_DEGREES, 0);
            if (angle == 0) return;
            // A small angle such as 0.3 gives 0 here. The gauge then gets its plain angles and
            // keeps its picture.
            const int turn = wholeDegrees(angle);
            const NeedleGeometry shape = needle.geometry();
            // An arc's angles are written without the turn, but its background is still turned
            // below.
            writeAngles(gauge, shape.startAngle, shape.endAngle, needle.isArc() ? 0 : turn);
            if (const wxImage& picture = needle.turnedBackground(turn); turn != 0 && picture.IsOk())
                setPicture(work, gauge, needle, picture);
        });
    dropUnusedImages(work); // the unturned ones
}

void replaceRoundTachos(SetupExport& work) {
    if (!work.display.supportsGauge(GAUGE_RTACHO_BMP)) return;
    const wxSize page(int(work.display.width), int(work.display.height));
    forEachExportedGauge(work, GAUGE_ROUND_TACHO, [&](SetupItemAdaptor gauge, const Gauge& shown) {
        if (work.report.progress) work.report.progress->throwIfCancelled();
        RoundTachoDial dial = dynamic_cast<const RoundTachoGauge&>(shown).storedDial();
        // Rounded before the face is drawn, so that the drawn scale and the needle's angles agree.
        dial.angleOffset = wholeDegrees(dial.angleOffset);
        const wxImage face = dial.renderRotated(work.setup.part<ScreenGraphics>().fontManager());
        if (!face.IsOk())
            throw quor::Exception(quor::translate("The face of '%0' could not be drawn.").arg(shown.name()));
        // The page is given relative to the dial: for a dial at (50, 30), it starts at (-50, -30).
        const wxRect area = areaOfFace(face, dial, {-shown.position(), page});
        const int margin = (face.GetWidth() - dial.width) / 2;
        // The area counts from the dial's corner but the face from its own, so the margin is
        // added: an area that starts at -20 begins in column 0 of a face with a margin of 20.
        setPicture(work, gauge, shown,
                   face.GetSubImage({area.GetPosition() + wxPoint(margin, margin), area.GetSize()}));
        writeNeedle(gauge, dial, shown.position(), area);
    });
}
