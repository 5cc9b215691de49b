/*
 * Builds a sample setup with the channels and gauges that a type of display supports, and writes
 * it as a setup file and as XML. Channels are made first, because the picture selector reads the
 * test input. The pictures and the selector follow, and the gauges come last, as they refer to all
 * of these by name. The setup's checks are switched off while it is built and run once it is
 * complete.
 */
#include "exchange/command_line/test_setup.h"

#include <array>

#include "can/receive/can_request_item.h"
#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/can_transmit_signal.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "gauges/types/gauge_types.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_export.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_links.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/can_port_items.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_error_scope.h"

using quor::String;
using quor::translate;

namespace {

using TestItem = quor::RCPtr<SetupItem>;

constexpr int gaugeVariantCount = 4;
// The channels are created with these names, and the gauges find their inputs by them, so both
// sides must use the same constants.
constexpr const char *testNumberName = "Test Input", *testTextName = "Test Text";

/// A property that differs between the variants of a gauge: the end of its name, and its values. Null leaves
/// the property unchanged.
struct VariedProperty {
    // The leading slash makes the whole last part of a property's name count: "/input" fits
    // neither "/graphicInput" nor "/inputX".
    const char* name;
    std::array<const char*, gaugeVariantCount> values;
};
// Each column is one variant. Variant 2, for example, gets the caption "0123", the format "#.##"
// and the segment size 0.5, is flipped in y, and keeps its setting for flipping in x. The picture
// names must match those made in `addTestGraphics`.
constexpr VariedProperty variedProperties[] = {
    {"/caption", {"Text", "Oil \xC2\xB0", "0123", "Lap"}},
    {"/formatString", {nullptr, "#.#", "#.##", "###"}},
    {"/segmentSize", {nullptr, "2", "0.5", "5"}},
    {"/flipX", {nullptr, "1", nullptr, "1"}},
    {"/flipY", {nullptr, nullptr, "1", "1"}},
    {"/smoothEdges", {nullptr, "1", nullptr, "1"}},
    {"/upperLimitEnabled", {nullptr, "1", nullptr, "1"}},
    {"/lowerLimitEnabled", {nullptr, nullptr, "1", "1"}},
    {"/lightCount", {"3", "5", "7", "8"}},
    {"/circularLights", {nullptr, "1", nullptr, "1"}},
    {"/borderless", {nullptr, "1", nullptr, "1"}},
    {"/lineCount", {"1", "2", "3", "4"}},
    {"/repeatCount", {nullptr, "1", "2", "3"}},
    {"/graphicInput", {"test-0.png", "test-1.png", "Test Selector", "Test Selector"}},
};

// Red grows with x and green with y, up to 31 * 8 = 248, which still fits a colour byte. Blue
// tells the two pictures apart.
wxImage testPicture(int variant) {
    wxImage picture(32, 32);
    for (int y = 0; y < picture.GetHeight(); ++y)
        for (int x = 0; x < picture.GetWidth(); ++x) picture.SetRGB(x, y, x * 8, y * 8, variant ? 255 : 0);
    return picture;
}

// Adds the pictures "test-0.png" and "test-1.png" and, where the display supports it, a channel
// that selects one of them by the value of `input`. Without that support there is no "Test
// Selector", which `varyGauge` has to allow for.
void addTestGraphics(Setup& setup, const TestItem& input) {
    std::vector<quor::GuardedPtr<Graphic>> graphics;
    for (const int variant : {0, 1})
        graphics.push_back(setup.part<GraphicModel>()
                               .addTemporary(Graphic::temporaryFromBitmap(String("test-%0.png").arg(variant),
                                                                          testPicture(variant)))
                               ->graphicAt(0));
    if (!setup.getDisplayType().supportsSensor(TID_BITMAP_SEL)) return;
    const TestItem channel = addChannel(setup, ChannelKind::BitmapSelector, "Test Selector");
    setSourceItem(channel, RID_INPUT, input);
    for (const int index : {0, 1}) GraphicSourceInput(channel).setGraphic(index, graphics[index]);
}

// Returns the channel that the others read as their input. It is a CAN signal if the setup has the
// first CAN port, and otherwise a plain scalar channel.
TestItem addTestChannels(Setup& setup) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    TestItem input = getCanPortItem(setup, 0)
                         ? CanSetupSignal::createNamed(setup, 0, testNumberName).channelItem()
                         : addChannel(setup, ChannelKind::Scalar, testNumberName);
    setSourceItem(addChannel(setup, ChannelKind::Text, testTextName), RID_INPUT, input);
    setSourceItem(addChannel(setup, ChannelKind::Logic, "Test Logic"), RID_INPUT, input);
    for (const uint16_t tid : display.supportedChannelTypes) {
        const String name = "Test " + String(std::string(sensorTypeInfo(tid).name)) + " Channel";
        // Types that send are skipped here, and a transmit message is created separately below.
        // Types without an output would give the gauges nothing to read.
        const bool isSent = tid == TID_CAN_OUTPUT_SSR || tid == TID_CAN_TRANSMIT || tid == TID_CAN_TX_WAKEUP;
        if (isSent || sensorTypeInfo(tid).outputType == SensorOutputType::None) continue;
        // The display reads this kind of text directly from the CAN frame, so the input is the signal itself.
        const TestItem source = tid == TID_COMSTR ? CanSetupSignal(input).sourceItem() : input;
        // There may be no signal behind the input, as it isn't created from one when the CAN port
        // is missing. The channel is left out then.
        if (!source) continue;
        const TestItem channel = addChannelWithTID(setup, tid, name);
        setSourceItem(channel, RID_INPUT, source);
        if (tid == TID_MATHS) setMathScript(channel->getReference(RID_SENSOR).get(), "$1 * 2");
    }
    if (display.hasCanTransmit && supportsCanTransmit(display))
        CanTransmitMsg::create(setup, 0, "Test Message", CanTransmitMsg::usualId)
            .addSignal()
            .setSourceChannel(input);
    if (display.hasCanRequest && getCanPortItem(setup, 0)) CanRequestItem::create(setup, {}, 0);
    return input;
}

void varyGauge(Gauge& gauge, int variant, const String& animation) {
    // Values that don't suit a gauge are refused, and the errors are ignored.
    const quor::PropertyErrorScope refusals([](const std::exception&) {});
    // Sets each property whose name ends like this, so a gauge with several of them gets the value
    // in all. A gauge without such a property is left as it is, which lets one table serve all
    // types of gauges.
    const auto set = [&](const char* ending, const String& value) {
        const FlatPropertyModel& rows = gauge.properties().list();
        for (int row = 0; row < rows.rowCount(); ++row)
            if (const auto property = rows.rowAt(rows.index(row, 0)).property;
                property->getName().EndsWith(String(ending)))
                property->setStringValue(value);
    };
    for (const auto& [name, values] : variedProperties)
        if (values[variant]) set(name, values[variant]);
    // The selector channel doesn't exist on these displays, so the values from the table are
    // replaced and all variants show the first picture.
    if (!gauge.displayType().supportsSensor(TID_BITMAP_SEL)) set("/graphicInput", "test-0.png");
    for (const char* const input : {"/input", "/inputX", "/inputY"}) set(input, testNumberName);
    // A gauge that has no main input after the number was tried may want a text, so it is offered
    // the text channel.
    if (!gauge.mainInputChannel()) set("/input", testTextName);
    if (gauge.typeNumber() == GAUGE_GIF) set("/animationFile", animation);
}

/// Adds four variants of each type of gauge, one in each quarter of a page.
void addTestGauges(Setup& setup) {
    const Screen& screen = setup.part<Screen>();
    std::vector<uint16_t> pages = screen.pageIds();
    // Pages with a special role are avoided, unless the display has no other pages.
    std::erase_if(pages, [&](uint16_t id) { return screen.isSpecialPageId(id); });
    if (pages.empty()) pages = screen.pageIds();
    const String animation = quor::appendPath(quor::temporaryFolder(), "test-animation.gif");
    // The file has to exist while the animation gauges are given its path. It is deleted when all
    // gauges are made.
    saveImageFile(testPicture(0), animation);

    size_t count = 0;
    for (const uint16_t type : setup.getDisplayType().supportedGaugeTypes) {
        // Types that can't be made by themselves are skipped. So are groups, since one is formed
        // below from the finished shapes.
        if (!gaugeType(type).make || type == GAUGE_GROUP) continue;
        // The types take turns on the pages: with three pages, the fourth type is on the first
        // page again. Skipped types don't use up a turn.
        ScreenPage& page = *screen.page(pages[count++ % pages.size()]);
        const wxSize quarter = page.screenSize() / 2;
        GaugeList variants;
        for (int variant = 0; variant < gaugeVariantCount; ++variant) {
            // Variants 0 and 1 form the upper row, 2 and 3 the lower one: variant 3 has column 3 %
            // 2 = 1 and row 3 / 2 = 1.
            const wxRect area(wxPoint(variant % 2 * quarter.x, variant / 2 * quarter.y), quarter);
            // The gauge is a centred square. A quarter of 400 by 240 gives a side of 240 - 20 =
            // 220, which leaves margins of 90 at the sides and 10 above and below.
            const int side = std::min(area.width, area.height) - 20;
            variants.push_back(page.gaugeModel().createGauge(type, wxRect(0, 0, side, side).CenterIn(area)));
            varyGauge(*variants.back(), variant, animation);
        }
        if (type == GAUGE_SHAPE) page.gaugeModel().group(variants);
    }
    quor::deleteFile(animation);
}

} // namespace

std::shared_ptr<Setup> createTestSetup(uint16_t displayType) {
    std::shared_ptr<Setup> setup = Setup::createNew(displayType);
    SetupCheckModel& checks = setup->getSetupCheck();
    checks.setLive(false);
    setSetupName(*setup, "Test");
    // The inner call runs first, so the test input exists before the selector channel is linked to
    // it.
    addTestGraphics(*setup, addTestChannels(*setup));
    addTestGauges(*setup);
    checks.setLive(true);
    // The checks were off during the build, so they are run explicitly on the finished setup.
    runStartupChecks(checks);
    runOrphanChecks(checks);
    return setup;
}

void generateTestSetupCommand(const quor::StringList& arguments, const CommandOutput& output) {
    if (arguments.size() != 3) throw quor::Exception("Usage: --generate-test-setup DISPLAY OUTPUT_STEM");
    // DISPLAY may be the name of a type or its file extension. The name is tried first.
    const DisplayTypeTableEntry* type = findDisplayTypeByName(arguments[1]);
    if (!type) type = findDisplayTypeByExtension(arguments[1]);
    if (!type)
        throw quor::Exception(
            translate("Unknown display type %0. Use --list-display-types.").arg(arguments[1]));
    requireEditable(type->id);
    // A stem of "out" gives "out.xml" and "out" with the display's own extension. Both paths are
    // checked before the setup is built, so that an existing file doesn't stop the command between
    // the two outputs.
    const String setupPath = arguments[2] + "." + setupExtension(type->id), xmlPath = arguments[2] + ".xml";
    for (const String& path : {setupPath, xmlPath}) requireNewFile(path);

    const std::shared_ptr<Setup> setup = createTestSetup(type->id);
    setup->saveAs(setupPath);
    for (const auto& [level, text] : writeDisplaySetupXml(*setup, xmlPath)) output(level, text);
    for (const String& path : {setupPath, xmlPath})
        output(quor::logging::Level::Info, translate("Exported to %0").arg(path));
}
