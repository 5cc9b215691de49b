/*
 * Converts setups from one display type to another and checks what arrives and what the user is
 * told. Most tests build a source in a CheckedSetup, change it inside edit, convert it through the
 * fixture and then read the converted setup and the list of messages, both of which the next
 * conversion replaces. Some convert a result again, to show that a way through a lesser display
 * loses no more than it must. The last group runs the same conversion as a background task and in
 * its dialog, where file names, folder permissions and cancelling matter as well.
 */
#include "checks/conversion/setup_converter.h"

#include <set>

#include "can/receive/can_port_setup.h"
#include "can/receive/dudaz_z800.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "checks/conversion/convert_setup_dialog.h"
#include "checks/conversion/setup_conversion_task.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_model.h"
#include "features/leds/led_rule_items.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/page_select_channel.h"
#include "features/panels/pdu_model.h"
#include "features/panels/trip_inputs.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/graphic.h"
#include "logdata/logger/logger_channel.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup_file.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/function_table.h"
#include "setup/store/can_identifiers.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/rich_text_edit.h"

using quor::CanId;
using quor::String;
using quor::units::UnitID;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using Item = CheckedSetup::Item;

namespace {

// Fixture for conversions that run directly in the test. The helpers read the converted setup and
// not the source, so a test that wants to look at its source through them must first assign the
// source to result.
class Conversion : public UiThread {
  protected:
    // Runs one conversion from start to end. The messages of the previous run are dropped first,
    // so told describes the latest conversion alone. With resizes set to false, positions, sizes,
    // fonts and pictures keep their numbers.
    void convert(const ::Setup& source, uint16_t type, bool resizes = true) {
        told.clear();
        // The word for the level is put in front of the text, which gives strings such as
        // "Warning: Output 'Bare' skipped: Missing sensor". Tests compare these whole strings, so
        // a change of wording or level in the converter shows up here.
        SetupConverter converter(source, type, resizes, [&](quor::logging::Level level, const String& text) {
            told.push_back(quor::logging::levelWord(level) + (": " + text.toUtf8()));
        });
        converter.convert({});
        // The previous result loses this owner here. A test that needs it after another
        // conversion, or as the source of one, has to hold a shared_ptr of its own.
        result = converter.openResult();
    }
    Item item(const char* name) const { return result->findChannelItem(name); }
    Item gaugeAt(uint32_t index) const { return getPageItem(*result, 1)->itemAt(TID_GAUGE, index); }
    // Removes the gauges that a new setup already has on page 1. Afterwards the first gauge that a
    // test adds there has index 0, on which the calls of gaugeAt rely.
    static void clearPage(CheckedSetup& s) { getPageItem(*s.setup, 1)->deleteItems(TID_GAUGE); }

    std::shared_ptr<::Setup> result;
    Texts told;
};

// Converts from 320 to 800 pixels of width, which is a factor of 2.5 across, while the expected
// heights grow by 2. Fonts and pictures take the smaller of the two factors, so that they keep
// their proportions.
TEST_F(Conversion, ScalesGaugesFontsAndPicturesButKeepsAPixel) {
    CheckedSetup s(DISPLAY_JW25);
    s.edit([&] {
        clearPage(s);
        const Item shape = s.gauge(GAUGE_SHAPE, "Box");
        // Odd and tiny numbers are chosen on purpose: they show how halves are rounded and what
        // becomes of a length of a single pixel.
        for (const auto& [vid, value] : {std::pair(VID_POSX, 101),
                                         {VID_POSY, 7},
                                         {VID_SIZEX, 1},
                                         {VID_SIZEY, 9},
                                         {VID_FONT_POINT_SIZE, 11}})
            shape->insertValueT<uint16_t>(vid, value);
        Graphic::newFromPicture(*s.setup, "logo.png", EncodedPicture(wxImage(100, 1)));
    });
    // Collects x, y, width, height and font size of the box, then width and height of the picture.
    // The expected vectors below follow this order. It reads result afresh on each call.
    const auto sizes = [&] {
        std::vector<int> values;
        for (const uint16_t vid : {VID_POSX, VID_POSY, VID_SIZEX, VID_SIZEY, VID_FONT_POINT_SIZE})
            values.push_back(int(gaugeAt(0)->getInteger(vid)));
        const wxSize picture = Graphic::fromItem(findGraphicItem(*result, "logo.png"))->size();
        values.insert(values.end(), {picture.x, picture.y});
        return values;
    };
    // The expected numbers below are worked out for these two widths. If the table of display
    // types changes, the test stops here instead of failing with sizes that are hard to explain.
    ASSERT_EQ(displayTypeInfo(DISPLAY_JW25).width, 320u);
    ASSERT_EQ(displayTypeInfo(DISPLAY_KLX_JW7).width, 800u);
    convert(*s.setup, DISPLAY_KLX_JW7, false);
    EXPECT_EQ(sizes(), std::vector({101, 7, 1, 9, 11, 100, 1}));
    EXPECT_EQ(getPageItem(*result, 1)->itemCount(TID_GAUGE), 1u) << "no label under the box";
    // Keeps the unscaled setup for the last conversion, since the next call replaces result. It
    // has the large display type but still the small numbers, which makes it a good source for
    // shrinking.
    const std::shared_ptr<::Setup> large = result;
    convert(*s.setup, DISPLAY_KLX_JW7);
    // 101 * 2.5 = 252.5 becomes 253 and 1 * 2.5 = 2.5 becomes 3, so halves are rounded up. The
    // font goes from 11 to 22 and the picture from 100x1 to 200x2, both by the factor 2.
    EXPECT_EQ(sizes(), std::vector({253, 14, 3, 18, 22, 200, 2}));
    convert(*large, DISPLAY_JW25);
    // The factors are now 0.4 across and 0.5 down. 101 * 0.4 = 40.4 becomes 40 and 7 * 0.5 = 3.5
    // becomes 4. The width of 1 and the height of the picture would be rounded from 0.4 to 0, and
    // are held at 1 pixel.
    EXPECT_EQ(sizes(), std::vector({40, 4, 1, 5, 4, 40, 1}));
}

// Sends one setup through the selectable display types in turn and back to the first. The expected
// lengths are rounded after every step just as the converter does it, because a single
// multiplication by the product of all factors would give slightly different numbers.
TEST_F(Conversion, MultipliesWhatAPageHoldsOnTheWayThroughAllDisplays) {
    CheckedSetup s(DISPLAY_WZN_510);
    const TemporaryFolder folder;
    const String file = (folder.path / "logo.png").string();
    const struct {
        uint16_t type, vid;
        int start;
        bool isAcross = false, isDown = false; ///< if neither is true, the smaller factor is used
    } lengths[] = {{GAUGE_HS_BAR, VID_POSX, 1201, true}, {GAUGE_HS_BAR, VID_POSY, 601, false, true},
                   {GAUGE_HS_BAR, VID_SIZEX, 163, true}, {GAUGE_HS_BAR, VID_SIZEY, 41, false, true},
                   {GAUGE_TEXT, VID_POSX, 923, true},    {GAUGE_TEXT, VID_FONT_POINT_SIZE, 40},
                   {GAUGE_ROUND_TACHO, VID_SIZE, 200},   {GAUGE_ROUND_TACHO, VID_LINE_WIDTH, 1}};
    s.edit([&] {
        clearPage(s);
        std::map<uint16_t, Item> gauges;
        for (const auto& each : lengths) {
            // Several rows of the table belong to the same gauge type. The first one creates the
            // gauge and later ones only set another value on it.
            Item& gauge = gauges[each.type];
            if (!gauge) gauge = s.gauge(each.type, "Gauge");
            gauge->setInteger(each.vid, uint64_t(each.start));
        }
        // The picture must exist as a real file, because it is loaded again from this path after
        // each conversion.
        quor::writeFileBytes(file, encodePng(wxImage(300, 100)));
        Graphic::newFromPicture(*s.setup, file, PictureSource{file}.load());
    });
    // The rule for a converted length: multiply, round to the nearest whole number and never go
    // below 1. With a factor of 0.4, 41 becomes 16 and 1 stays 1.
    const auto scaled = [](int length, double factor) {
        return std::max(1, int(std::lround(length * factor)));
    };
    std::vector<int> expected;
    for (const auto& each : lengths) expected.push_back(each.start);
    wxSize picture(300, 100);
    result = s.setup;
    std::vector<uint16_t> way(selectableDisplayTypes().begin(), selectableDisplayTypes().end());
    // The list ends with the type that the test began with, so the last step leads back to it.
    way.push_back(DISPLAY_WZN_510);
    for (const uint16_t type : way) {
        const DisplayTypeInfo &from = result->getDisplayType(), &to = displayTypeInfo(type);
        // A step to the same display type would change nothing, so it is left out.
        if (from.id == to.id) continue;
        const double x = double(to.width) / from.width, y = double(to.height) / from.height;
        const double whole = std::min(x, y);
        // The temporary shared_ptr keeps the source alive until the call has ended. Without it,
        // result would be the owner of the very setup that convert reads, and convert assigns a
        // new one to result.
        convert(*std::shared_ptr(result), type);
        picture = {scaled(picture.x, whole), scaled(picture.y, whole)};
        const auto graphic = Graphic::fromItem(findGraphicItem(*result, file));
        EXPECT_EQ(graphic->size(), picture) << to.name;
        for (size_t index = 0; index < std::size(lengths); ++index) {
            const auto& each = lengths[index];
            // The expectation is carried on even for a gauge that has dropped out on the way,
            // which keeps the indices of both arrays in step.
            expected[index] = scaled(expected[index], each.isAcross ? x : each.isDown ? y : whole);
            const auto& gauges = getPageItem(*result, 1)->getGroup(TID_GAUGE)->items();
            // Gauges are looked up by type and not by index, since a display that doesn't support
            // one of them leaves it out and the others move up. A missing gauge is not checked
            // here.
            const auto gauge = std::ranges::find_if(
                gauges, [&](const Item& one) { return one->getInteger(VID_GAUGE) == each.type; });
            if (gauge != gauges.end())
                EXPECT_EQ((*gauge)->getInteger(each.vid), uint64_t(expected[index])) << to.name;
        }
        const wxSize before = graphic->size();
        // Loading the file again must give the scaled size and not 300x100. One multiplication of
        // the original and many rounded steps may differ a little, hence the tolerance of 3
        // pixels.
        graphic->reloadFromSource();
        EXPECT_LE(std::abs(graphic->size().x - before.x), 3) << "the file is scaled like its page";
        // The next step starts from the size after reloading, otherwise the small difference would
        // add up in the expectation from display to display.
        picture = graphic->size();
    }
}

// The second picture is made from the first one and has no file of its own, so reading it again
// means making it once more from the converted large picture, with parameters that fit the new
// display.
TEST_F(Conversion, ReadsAPictureAgainFromAnotherOneOfTheSetup) {
    const CheckedSetup s(DISPLAY_JW6);
    auto& graphics = s.setup->part<GraphicModel>();
    const auto large = graphics.addPicture("large.png", EncodedPicture(wxImage(800, 480)))->graphicAt(0);
    // A quarter of the width of 800 gives the 200 pixels of the target. A quarter of the height of
    // 480 would be 120, which is more than the 100 that the target has.
    const GraphicResizeParams quarter{
        .autoFit = false, .scaleX = 0.25, .targetWidth = 200, .targetHeight = 100};
    graphics.addRescaledGraphic(quarter, *large);
    convert(*s.setup, DISPLAY_MVK4); // from 800x480 to 480x272
    const auto small = Graphic::fromItem(findGraphicItem(*result, "large-200x100.png"));
    // The factors are 0.6 across and 272 / 480 = 0.567 down. The smaller one counts: 200 * 0.567 =
    // 113.3 becomes 113, and 100 * 0.567 = 56.7 becomes 57.
    EXPECT_EQ(small->size(), wxSize(113, 57));
    small->reloadFromSource();
    EXPECT_EQ(small->size(), wxSize(113, 57));
    // The pixel at 110, 54 lies close to the lower right corner of 113x57. If the picture were
    // made too small for its frame, this spot would be transparent.
    EXPECT_EQ(small->image().GetAlpha(110, 54), 255) << "it still fills its place";
}

// A round dial is scaled by the smaller factor, whereas positions on a page normally follow the
// width and the height separately. A value drawn inside the dial has to follow the dial, or it
// would drift away from its middle.
TEST_F(Conversion, LeavesTheGearInTheTachoOfASmallerDisplay) {
    CheckedSetup s(DISPLAY_JW34);
    s.edit([&] {
        clearPage(s);
        const auto add = [&](uint16_t type, const std::vector<std::pair<uint16_t, int>>& values) {
            const Item gauge = s.gauge(type, "Gauge");
            for (const auto& [vid, value] : values) gauge->insertValueT<int16_t>(vid, int16_t(value));
        };
        add(GAUGE_ROUND_TACHO, {{VID_POSX, 400}, {VID_POSY, 40}, {VID_SIZE, 300}});
        add(GAUGE_VALUE, {{VID_POSX, 500}, {VID_POSY, 150}, {VID_FONT_POINT_SIZE, 60}});
        add(GAUGE_SHAPE, {{VID_POSX, 20}, {VID_POSY, 20}, {VID_SIZEX, 200}, {VID_SIZEY, 1}});
    });
    convert(*s.setup, DISPLAY_MVK4); // from 800x480 to 480x272
    const auto number = [&](uint32_t index, uint16_t vid) { return int(gaugeAt(index)->getInteger(vid)); };
    const wxRect tacho(number(0, VID_POSX), number(0, VID_POSY), number(0, VID_SIZE), number(0, VID_SIZE));
    // 300 * 272 / 480 = 170, which is the smaller factor again. The factor of the width, 0.6,
    // would give 180.
    EXPECT_EQ(tacho.width, 170);
    // Only the distance between the value and the corner of the tacho is compared. In the source
    // it is 500 - 400 = 100 across and 150 - 40 = 110 down.
    const wxPoint way = wxPoint(number(1, VID_POSX), number(1, VID_POSY)) - tacho.GetPosition();
    // 100 * 0.567 = 56.7 is expected. Had the value been moved by the factor of the width, the
    // distance would be 60 and outside the tolerance.
    EXPECT_NEAR(way.x, 100 * 0.567, 1);
    EXPECT_NEAR(way.y, 110 * 0.567, 1);
    EXPECT_EQ(number(2, VID_SIZEY), 1) << "the line is still seen";
}

// Builds a setup whose gauges and picture still carry sizes meant for other displays, saves it and
// opens it again. Opening drops these leftovers at three depths: in a gauge, in a group inside a
// gauge and in a picture.
TEST_F(Conversion, OpensSetupsWithoutTheSizesThatTheirGaugesOnceHadElsewhere) {
    CheckedSetup s(DISPLAY_JW6);
    const TemporaryFolder folder;
    const String path = withFileExtension(*s.setup, (folder.path / "car").string());
    s.edit([&] {
        clearPage(s);
        const Item text = s.gauge(GAUGE_TEXT, "Gauge");
        text->insertValueT<uint16_t>(VID_DISPLAY_TYPE, DISPLAY_JW34);
        text->insertValueT<uint64_t>(VID_BITMASK_64, 7);
        const auto logo = Graphic::newFromPicture(*s.setup, "logo.png", EncodedPicture(wxImage(9, 9)));
        for (const Item& holder : {text, text->appendItem(TID_GROUP), logo->item()})
            holder->appendItem(TID_REF_TEMPLATE)->insertValueT<int16_t>(VID_SIZEX, 40);
    });
    s.setup->saveAs(path);
    result = ::Setup::openShared(path);
    // Dropping the leftovers doesn't count as a change by the user, who would otherwise be asked
    // to save a setup that was merely opened.
    EXPECT_FALSE(result->isModified());
    const Item text = gaugeAt(0);
    EXPECT_FALSE(text->hasValue(VID_DISPLAY_TYPE) || text->hasValue(VID_BITMASK_64));
    for (const Item& holder : {text, text->itemAt(TID_GROUP, 0), findGraphicItem(*result, "logo.png")})
        EXPECT_EQ(holder->itemCount(TID_REF_TEMPLATE), 0u);
}

// Collects several kinds of loss in one setup and checks their wording, their order and that none
// is repeated. Warnings come first, the one about CAN ports at the very front, and plain
// information comes last.
TEST_F(Conversion, TellsWhatTheTargetLacks) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        s.channel(TID_FUNCTION, "Table");
        // This channel gets no sensor, which has a message of its own that differs from the one
        // for an unsupported sensor type.
        addChannel(*s.setup, ChannelKind::Numeric, "Bare");
        // The same unsupported gauge stands on two pages, but the check for duplicates below
        // allows one message about it.
        for (const uint16_t page : {1, 2}) s.gauge(GAUGE_CAMERA, "Mirror", {}, page);
        for (const char* const name : {"Hot", "Shift"}) addLedRule(*s.info->itemAt(TID_LED_GROUP, 0), name);
        s.gauge(GAUGE_VALUE, "Distance", s.item("Odometer"));
        // Ports are counted from 0 in the code and from 1 in messages, so the message created on
        // port 1 is reported for CAN port 2.
        CanTransmitMsg::createOnPort(*s.setup, {}, 1);
    });
    // True if the event that opens a screen on a click of Select is reported exactly once. Another
    // kind of event or a second copy of the text makes it false.
    const auto tellsOfEvents = [&] {
        return std::ranges::count(told, "Warning: Events can't be converted: Select click: " +
                                            effectText(EventEffectCode::OpenScreen, "0").toUtf8()) == 1;
    };
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_FALSE(tellsOfEvents()) << "each new setup has some";
    // An event that the user has added must be reported, unlike those that came with the new
    // setup. This is the only difference between the two conversions.
    KeypadEvents(*s.setup).findOrCreateKeypadEvent(PAGE_ALL_SCREENS, EventEffectCode::OpenScreen,
                                                   EventKey::Select, EventKind::Click, nullptr);
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_TRUE(tellsOfEvents());
    EXPECT_THAT(told,
                testing::IsSupersetOf(
                    {"Warning: Output 'Table' skipped: Sensor type not supported (Function)",
                     "Warning: Output 'Bare' skipped: Missing sensor",
                     "Info: Skipped predefined channel 'Odometer'; The target setup type does not define it.",
                     "Warning: Target display type does not have CAN channel '2'",
                     "Warning: Target display type does not support gauge 'Mirror' (34)"}));
    // A set drops repeated texts, so equal sizes mean that no message occurs twice.
    EXPECT_EQ(std::set(told.begin(), told.end()).size(), told.size()) << "each loss is told once";
    EXPECT_EQ(told.front(), "Warning: What CAN port 2 receives and sends can't be converted: CAN Tx2-1");
    EXPECT_THAT(told, Contains("Warning: LED rules can't be converted: Hot, Shift"));
    EXPECT_TRUE(told.back().starts_with("Info: ")) << "what is lost comes first";
    // A setup that was turned into a screen package is refused as a source, already when the
    // converter is constructed.
    EXPECT_THROW(SetupConverter(*s.setup->cloneAsScreenPackage(), DISPLAY_JW24, true), quor::Exception);
}

// Checks the events of the Reset key in two rounds: first as the setup came, then after the user
// has removed some and added another. The target would bring its usual events along, and these
// must not revive what was removed. Both rounds run with kilometres and with miles.
TEST_F(Conversion, LeavesOutTheEventsThatTheUserHasRemoved) {
    // Describes the events of the Reset key on all screens as texts such as "hold: Distance Trip :
    // reset". Texts can be compared between setups, while the items themselves belong to one
    // setup.
    const auto eventsOfReset = [this] {
        Texts texts;
        for (const Item& event : KeypadEvents(*result).keypadEvents(PAGE_ALL_SCREENS))
            if (keyOf(*event) == EventKey::Reset)
                texts.push_back(eventKindName(kindOf(*event)).toUtf8() + ": " +
                                EventEffectEntry::ofEvent(event)->displayText(*result).toUtf8());
        return texts;
    };
    for (const char* const units : {"distance:km", "distance:mi"}) {
        SCOPED_TRACE(units);
        CheckedSetup s(DISPLAY_JW6);
        s.channels.findByName("Distance Trip")->overrideDisplayUnits(UnitID::fromText(units));
        const Item trip = s.channels.findByName("Distance Trip")->item();
        const KeypadEvents events(*s.setup);
        // The helper reads result, so the source is put there to learn its events before the
        // conversion. The same is done again after the edit.
        result = s.setup;
        const Texts usual = eventsOfReset();
        EXPECT_THAT(usual, Contains("hold: Distance Trip : reset"));
        convert(*s.setup, DISPLAY_JW32);
        EXPECT_EQ(eventsOfReset(), usual);

        s.edit([&] {
            // Leaves the hold event of the trip in place, removes its other reset events and lets
            // a click of Reset clear a stopwatch that the user has added.
            const Item stint = s.channel(TID_STOPWATCH, "Stint");
            for (const Item& event : events.buttonEvents(EventEffectCode::Reset, trip))
                if (kindOf(*event) != EventKind::Hold) event->remove();
            KeypadEvents(*s.setup).findOrCreateKeypadEvent(PAGE_ALL_SCREENS, EventEffectCode::Reset,
                                                           EventKey::Reset, EventKind::Click, stint);
        });
        result = s.setup;
        const Texts chosen = eventsOfReset();
        for (const uint16_t type : {DISPLAY_JW32, DISPLAY_KLX_JW7, DISPLAY_JW6}) {
            convert(*s.setup, type);
            Texts kept = eventsOfReset();
            // This target adds reset events for counters that the source doesn't have. They are
            // taken out before the comparison, which then covers what came from the source.
            if (type == DISPLAY_KLX_JW7) // has timers of its own
                std::erase_if(kept, [](const std::string& text) { return text.find("Count ") != text.npos; });
            // The order of the events may change with the target, so the comparison ignores it.
            EXPECT_THAT(kept, testing::UnorderedElementsAreArray(chosen)) << type;
            EXPECT_THAT(told, testing::IsEmpty());
        }
    }
}

// A predefined channel that the target lacks is worth a message only if something reads it. The
// test runs once without and once with a gauge that shows the trip.
TEST_F(Conversion, TellsOfALostChannelOnlyIfItIsRead) {
    for (const bool isShown : {false, true}) {
        CheckedSetup s(DISPLAY_JW6);
        s.edit([&] {
            // One of the events that came with the setup is removed in both runs, and this must
            // not lead to a message of its own.
            KeypadEvents(*s.setup).keypadEvents(PAGE_ALL_SCREENS).front()->remove();
            if (isShown) s.gauge(GAUGE_VALUE, "Trip")->setReference(RID_CHANNEL, s.item("Distance Trip"));
        });
        convert(*s.setup, DISPLAY_MVK35);
        // The bool serves as the expected number of messages: 0 if no gauge shows the channel, 1
        // if one does.
        EXPECT_THAT(told, testing::SizeIs(isShown));
    }
}

// Goes to a display of the other kind and back. The events that open screens must neither be
// reported as lost nor be found twice at the end: page 1 has exactly one.
TEST_F(Conversion, FindsTheEventsOfADisplayThatOpensItsScreensItself) {
    const CheckedSetup s(DISPLAY_KLX_JW7);
    convert(*s.setup, DISPLAY_JW6);
    convert(*std::shared_ptr(result), DISPLAY_KLX_JW7);
    EXPECT_THAT(told, testing::IsEmpty());
    EXPECT_EQ(KeypadEvents(*result).keypadEvents(1).size(), 1u);
}

// Tries 5 sources with 3 targets each, including one type converted to itself. Choosing US units
// is a preference and not work on the setup that could get lost, so the list of messages must stay
// empty.
TEST_F(Conversion, TellsOfNothingThatTheUserHasNeverTouched) {
    for (const uint16_t from : {DISPLAY_JW6, DISPLAY_JW24, DISPLAY_MVK35, DISPLAY_WZN_700, DISPLAY_KLX_JW7}) {
        const CheckedSetup unused(from);
        unused.setup->part<UnitPreferences>().applyPreset(UnitPreferences::Preset::US);
        for (const uint16_t to : {DISPLAY_MVK4, DISPLAY_WZN_700, DISPLAY_QHW_43}) {
            convert(*unused.setup, to);
            EXPECT_THAT(told, testing::IsEmpty())
                << displayTypeInfo(from).name << " to " << displayTypeInfo(to).name;
        }
    }
}

// The source has two channels with a sensor each for three kinds of timers. The target has one
// sensor of each kind, so both channels of a kind must end up with that one instead of bringing a
// second.
TEST_F(Conversion, LetsTimersShareTheSensorOfTheTarget) {
    CheckedSetup s(DISPLAY_HVX1);
    constexpr uint16_t tids[] = {TID_JW_TIMER_SSR, TID_STOPWATCH, TID_TIME_OF_DAY};
    s.edit([&] {
        for (const uint16_t tid : tids)
            for (const char* const name : {"First ", "Second "})
                s.channel(tid, (name + std::to_string(tid)).c_str());
    });
    convert(*s.setup, DISPLAY_JW32);
    for (const uint16_t tid : tids) {
        EXPECT_EQ(result->getInfoItem()->itemCount(tid), 1u) << tid;
        for (const char* const name : {"First ", "Second "})
            EXPECT_EQ(CheckedSetup::sensorOf(item((name + std::to_string(tid)).c_str())),
                      result->getInfoItem()->itemAt(tid, 0));
    }
}

// Uses one latched logic channel as visibility, warning and colour of gauges. One target lacks
// these uses of a channel in a gauge, another has them but lacks the latch, so different messages
// are expected for each.
TEST_F(Conversion, TellsWhichAlarmsTheDisplayDoesntShow) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const Item low = s.logic("OilLow", s.received("Oil").channelItem(), Comparator::Less, 150);
        low->insertValueT<uint8_t>(VID_LATCH, 1);
        // The latch consists of a flag and a channel that resets it. Both have to vanish together
        // on a display without latches.
        low->setReference(RID_RESET_SOURCE, s.scalar("OilOk"));
        const Item text = s.gauge(GAUGE_TEXT, "Text: OIL"),
                   value = s.gauge(GAUGE_VALUE, "Value: Water", s.scalar("Water"));
        text->setReference(RID_VISIBILITY_INPUT, low);
        value->setReference(RID_WARNING_1_SOURCE, low);
        value->setReference(RID_COLOUR_SOURCE, low);
    });
    const Texts losses = {"Warning: Gauge Visibility Input can't be converted: Text: OIL",
                          "Warning: Gauge Colour Input can't be converted: Value: Water",
                          "Warning: Gauge Warnings can't be converted: Value: Water"};
    const std::string latches = "Warning: Latches of logic channels can't be converted: OilLow";
    convert(*s.setup, DISPLAY_HVX1);
    EXPECT_THAT(told, testing::IsSupersetOf(losses));
    // The source of this step is the setup that has already lost these gauge inputs. A second
    // conversion must not report them again.
    convert(*result, DISPLAY_WZN8E);
    EXPECT_THAT(told, Not(Contains(HasSubstr("Gauge")))) << "it didn't do that before";
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_THAT(told, Contains(latches));
    EXPECT_FALSE(item("OilLow")->hasValue(VID_LATCH) || item("OilLow")->hasReference(RID_RESET_SOURCE))
        << "users couldn't see them";
    EXPECT_THAT(told, Not(Contains(HasSubstr("Gauge"))));
}

// The loss of a gradient and of transparency is told on a display that draws neither, and not on
// one that draws both.
TEST_F(Conversion, TellsWhichLooksTheDisplayDoesntDraw) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        ColourGradient rainbow{.fillType = ColourGradient::FillType::Background};
        rainbow.setStyle(ColourGradient::Style::Colour7);
        rainbow.writeToItem(s.gauge(GAUGE_SHAPE, "Shape: Box")->appendItem(TID_COLOUR_GRADIENT).get());
        wxImage faded(10, 10);
        // The solid picture is encoded before the image gets an alpha channel. It must not appear
        // in the message, which names the other picture alone.
        Graphic::newFromPicture(*s.setup, "solid.png", EncodedPicture(faded));
        faded.SetAlpha();
        // Alpha runs from 0 to 255, so 100 makes at least this one pixel partly transparent. The
        // check has to look at the pixels to find it.
        faded.SetAlpha(5, 5, 100);
        // The message below shows the name without its folders: "/pictures/faded.png" becomes
        // "faded.png".
        Graphic::newFromPicture(*s.setup, "/pictures/faded.png", EncodedPicture(faded));
    });
    const Texts losses = {"Warning: Shape Gauge Background Gradient can't be converted: Shape: Box",
                          "Warning: Transparency of pictures can't be converted: faded.png"};
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_THAT(told, testing::IsSupersetOf(losses));
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_THAT(told, Not(Contains(HasSubstr("can't be converted"))));
}

// A value gauge takes its colour directly from a channel, which some displays can't do. There the
// reference has to go, as it would mean something else or nothing, and the user is told which
// gauge is affected.
TEST_F(Conversion, GivesTextsTheirOwnColourThatCantFollowAChannel) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        clearPage(s);
        const Item gauge = s.gauge(GAUGE_VALUE, "Value", s.scalar("Speed"));
        gauge->setReference(RID_COLOUR_MODE_INPUT, s.scalar("Colour"));
        gauge->insertValueT<uint8_t>(VID_BOOL, 1);
    });
    ASSERT_TRUE(s.setup->getDisplayType().hasDirectColourDriveOnTextGauges);
    // Picks a target by its abilities and not by name. It must also support value gauges, or the
    // gauge would be dropped before its colour mode matters.
    const auto cant = std::ranges::find_if(selectableDisplayTypes(), [](uint16_t type) {
        return !displayTypeInfo(type).hasDirectColourDriveOnTextGauges &&
               displayTypeInfo(type).supportsGauge(GAUGE_VALUE);
    });
    convert(*s.setup, *cant);
    EXPECT_FALSE(gaugeAt(0)->hasReference(RID_COLOUR_MODE_INPUT));
    EXPECT_THAT(told, Contains("Warning: The colour mode Direct can't be converted: Value"));
}

// The same flag, VID_BOOL, has two uses: on a message gauge it can limit the display to urgent
// messages, and together with a colour channel it selects the direct colour mode. The converter
// must not let the first turn into the second.
TEST_F(Conversion, MakesNoChannelTheColourOfUrgentMessages) {
    CheckedSetup s(DISPLAY_MVK4);
    ASSERT_FALSE(s.setup->getDisplayType().hasDirectColourDriveOnTextGauges);
    s.edit([&] {
        clearPage(s);
        const Item gauge = s.gauge(GAUGE_TXT_MSG, "Message");
        gauge->insertValueT<uint8_t>(VID_BOOL, 1);
    });
    convert(*s.setup, DISPLAY_JW6);
    // Without a colour channel the flag can't be mistaken on the target, so it is kept.
    EXPECT_EQ(gaugeAt(0)->getInteger(VID_BOOL), 1u) << "it shows urgent ones only";
    s.edit([&] {
        // Now the gauge has a colour channel too. Were the flag kept, the target would take the
        // value of "Pit" itself as a colour. The flag is therefore set to 0, the channel stays and
        // the user is told.
        getPageItem(*s.setup, 1)->itemAt(TID_GAUGE, 0)->setReference(RID_COLOUR_MODE_INPUT, s.scalar("Pit"));
    });
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_EQ(gaugeAt(0)->getInteger(VID_BOOL), 0u);
    EXPECT_TRUE(gaugeAt(0)->hasReference(RID_COLOUR_MODE_INPUT));
    EXPECT_THAT(told, Contains("Warning: Urgent Only can't be converted: Message"));
}

// A timeout opens a latch after a while, here after 5000 ms. It matters only where there is a
// latch, so the same setup is converted without one and then with one.
TEST_F(Conversion, TellsWhichLatchesWontOpenByThemselves) {
    CheckedSetup s(DISPLAY_WZN_510);
    s.edit([&] {
        const Item low = s.logic("OilLow", s.received("Oil").channelItem(), Comparator::Less, 150);
        low->insertValueT<uint32_t>(VID_TIMEOUT_MS_32, 5000);
    });
    const auto isTold = [&](uint16_t type) {
        convert(*s.setup, type);
        return testing::Matches(
            Contains("Warning: Latch timeouts of logic channels can't be converted: OilLow"))(told);
    };
    EXPECT_FALSE(isTold(DISPLAY_JW6)) << "it has no latch";
    s.edit([&] { s.item("OilLow")->insertValueT<uint8_t>(VID_LATCH, 1); });
    EXPECT_TRUE(isTold(DISPLAY_JW6));
}

// Covers what must come first in the report and what must not be reported at all. Fresh setups of
// all selectable types come first and give no loss, then setups with LEDs and with page selection
// are changed step by step.
TEST_F(Conversion, TellsFirstWhatTheUserLoses) {
    for (const uint16_t type : selectableDisplayTypes()) {
        const CheckedSetup fresh(type);
        // JW34 is the usual target. It gets another one itself, since a conversion to its own type
        // would prove little.
        convert(*fresh.setup, type == DISPLAY_JW34 ? DISPLAY_JW6 : DISPLAY_JW34);
        EXPECT_THAT(told, Not(Contains(HasSubstr("can't be converted")))) << type;
    }
    CheckedSetup s(DISPLAY_OVX_L);
    auto& leds = s.setup->part<LEDSetup>();
    // The LED gauge has to exist before LEDs can be filled or given channels, so the type is
    // changed first, here and in the next setup.
    leds.changeType(leds.layout().ledGaugeType);
    s.edit([&] {
        leds.populateShiftLights(5000, 100, s.scalar("Rpm"));
        s.item("Speed Input")->setReference(RID_INPUT, s.scalar("Wheel"));
    });
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_EQ(told.at(0), "Warning: LEDs can't be converted: S1, S2, S3, S4, S5, S6, S7");

    CheckedSetup jw6(DISPLAY_JW6);
    jw6.setup->part<LEDSetup>().changeType(GAUGE_LED);
    const Item driver = jw6.scalar("Driver");
    LEDModel model(jw6.setup);
    // The indices count from 0 and the names in messages from 1: 0, 1 and 9 are S1, S2 and S10.
    for (const uint16_t led : {0, 1, 9}) model.setChannel(model.layout().items[led], driver);
    model.setFlashChannel(model.layout().items[0], driver);
    // S2 gets the special colour by which the channel itself drives the LED, unlike S1. That is
    // why the message below lists S2 as lost, while S1 loses nothing but its flashing.
    model.setColour(model.layout().items[1], uint16_t(*model.layout().rgb111DriveColour));
    convert(*jw6.setup, DISPLAY_OVX_L);
    EXPECT_EQ(told.at(0), "Warning: LEDs can't be converted: S2, S10");
    EXPECT_EQ(told.at(1), "Warning: The flashing of LEDs can't be converted: S1");

    const Item manager = jw6.setup->getEventManagerItem();
    // The last argument says whether the value 1 selects page 1. Here it doesn't, whereas it does
    // on the next target, so the same channel value would open another page there.
    setPageSelectChannel(manager, jw6.received("Gear").channelItem(), false);
    convert(*jw6.setup, DISPLAY_QHW_43);
    EXPECT_THAT(told.at(0), HasSubstr("different numbering on the target display: 1 selects page 1"));
    // Without a channel that selects pages, the numbering affects nobody and the warning has to
    // disappear.
    setPageSelectChannel(manager, nullptr, false);
    convert(*jw6.setup, DISPLAY_QHW_43);
    EXPECT_THAT(told, Not(Contains(HasSubstr("numbering"))));
}

// Filters sit as stages between a channel and its reader. If the target has no filters, the stages
// are taken out and the readers are connected to the channel itself, so they go on working with
// the raw value.
TEST_F(Conversion, ReadsDirectlyWhatTheDisplayCannotFilter) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const Item oil = s.received("Oil").channelItem();
        clearPage(s);
        InputModifierChain gauge(s.gauge(GAUGE_VALUE, "Value", oil), RID_CHANNEL);
        InputModifierChain logic(s.logic("Hot", oil, Comparator::Greater, 110), RID_INPUT);
        // The gauge gets two filters in a row. It still appears once in the message, and both
        // stages must be bridged for it to read "Oil" directly.
        for (InputModifierChain* const chain : {&gauge, &logic, &gauge}) chain->addFilter();
    });
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_EQ(told.front(), "Warning: Filters can't be converted: Hot, Value");
    EXPECT_EQ(gaugeAt(0)->getReference(RID_CHANNEL), item("Oil"));
    EXPECT_EQ(item("Hot")->getReference(RID_INPUT), item("Oil"));
    EXPECT_THAT(messagesOf(*result), Not(Contains(HasSubstr("Hot"))));
}

// One input of the display is read through a filter by a gauge, directly by a logic channel and by
// the page selection. The target lacks it. The report must stay short, with exactly these two
// messages in this order, and the readers must be found among the messages of the new setup.
TEST_F(Conversion, TellsWhatReadChannelsOfTheDisplay) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const Item knob = s.item("Analogue 1");
        InputModifierChain(s.gauge(GAUGE_VALUE, "Value", knob), RID_CHANNEL).addFilter();
        s.logic("Pressed", knob, Comparator::Greater, 2);
        s.setup->getEventManagerItem()->setReference(pageSelectReference(s.setup->getDisplayType()), knob);
    });
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_THAT(told, ElementsAre("Warning: Page Select can't be converted: Analogue 1",
                                  "Info: Skipped predefined channel 'Analogue 1'; The target setup type does "
                                  "not define it."));
    for (const char* const reader : {"Value", "Pressed"})
        EXPECT_THAT(messagesOf(*result), Contains(HasSubstr(reader))) << "its channel is gone";
}

// The channel "Screen selector" exists in the source whether it is used or not. Choosing another
// channel to select pages is no use of it either. Its loss counts once a gauge shows it.
TEST_F(Conversion, TellsOfALostScreenSelectorOnlyIfItIsShown) {
    CheckedSetup s(DISPLAY_JW34);
    const auto tellsOfSelector = [&] {
        convert(*s.setup, DISPLAY_KLX_JW7);
        return std::ranges::any_of(
            told, [](const auto& text) { return text.find("Screen selector") != text.npos; });
    };
    EXPECT_FALSE(tellsOfSelector());
    setPageSelectChannel(s.setup->getEventManagerItem(), s.received("Page").channelItem(), true);
    EXPECT_FALSE(tellsOfSelector());
    s.edit([&] { s.gauge(GAUGE_VALUE, "Selector", s.item("Screen selector")); });
    EXPECT_TRUE(tellsOfSelector());
}

// A unit with a controlled output goes to a display with too few CAN ports, where its channels are
// lost, and then to one that has the port but no page for the current limit, where its function
// must stay complete.
TEST_F(Conversion, KeepsWhatPowerDistributionUnitsDo) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    const Item hot = s.logic("Hot", s.received("Oil").channelItem(), Comparator::Greater, 110);
    // Indices count from 0 here as well: unit 1 is PDU2 in names, port 1 is CAN port 2 and output
    // 3 is the one behind "PDU2.Control4".
    const PduModel unit(*s.setup, 1);
    unit.setModeControl();
    unit.setCanPort(1);
    const PduOutput fan = unit.output(3);
    fan.setEnabled(true);
    fan.setCurrentLimit(12);
    fan.setControlInput(unifiedChannelOfItem(hot));
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_THAT(told.front(), testing::AllOf(HasSubstr("CAN port 2"), HasSubstr("PDU2.Limit")));
    convert(*s.setup, DISPLAY_HKVX4);
    const PduModel own(*result, 1);
    EXPECT_EQ(own.canPort(), 1);
    EXPECT_TRUE(own.hasCanSources() && own.hasControlOutputs() && own.hasCanOutputs());
    EXPECT_TRUE(own.output(3).isEnabled());
    EXPECT_EQ(own.output(3).currentLimit(), 12);
    ASSERT_TRUE(own.output(3).controlInput());
    EXPECT_EQ(own.output(3).controlInput()->name(), "Hot");
    // Messages about other things are dropped, so that the comparison of the whole list shows that
    // exactly one is about the units.
    std::erase_if(told, [](const std::string& text) { return text.find("PDU") == std::string::npos; });
    EXPECT_EQ(told,
              Texts{"Warning: Power distribution units keep their current limits, for which this display has "
                    "no page: PDU2"});
    EXPECT_THAT(messagesOf(*result), Not(Contains(HasSubstr("PDU"))));
    // The channels stay, but as ordinary ones of the user. As predefined ones they would belong to
    // a page which this display doesn't have, and could not be edited.
    for (const char* const name : {"PDU2.Control4", "PDU2.Current4", "PDU2.Limit"})
        EXPECT_FALSE(item(name)->isPredefined()) << name << " has no page of its own there";
}

// A setting that works but can't be seen on any page would puzzle the user, so it is removed and
// told. Two setups are used, since the settings in question belong to different source displays.
TEST_F(Conversion, LeavesNoSettingThatTheDisplayHasNoPageFor) {
    CheckedSetup klx(DISPLAY_KLX_JW7);
    klx.edit([&] {
        // Ports are given by index, so 0 is "Port 1" and 1 is "Port 2" in the messages below.
        CanPortSetup(*klx.setup, 0).setAddressMask(CanId::extended(0x1FFFF800));
        DudazZ800(*klx.setup, 0).setDataSet(3, DudazZ800::usualCanId(3));
        setPortMode(*klx.setup, 1, CanPortMode::Obdii);
        EventManagerItem(*klx.setup).setBrightness({50, 20, 50, 20});
    });
    convert(*klx.setup, DISPLAY_JW6);
    EXPECT_THAT(told, testing::IsSupersetOf(
                          Texts{"Warning: Address Mask can't be converted: Port 1",
                                "Warning: Dudaz Z800 can't be converted: Port 1",
                                "Warning: OBDII Mode can't be converted: Port 2",
                                "Warning: The levels of brightness by day and by night can't be converted"}));
    EXPECT_FALSE(CanPortSetup(*result, 0).addressMask());
    EXPECT_FALSE(CanPortSetup(*result, 1).isObdiiMode());
    EXPECT_FALSE(item("RPM_Z800_P1"));
    EXPECT_THAT(messagesOf(*result), Not(Contains(HasSubstr("Z800"))));

    CheckedSetup jw6(DISPLAY_JW6);
    // Three inputs of the event manager get the same channel. The one for the LEDs depends on the
    // display type, so it is taken from the source and then looked for in the result.
    const uint16_t inputs[] = {RID_PERFORMANCE_HUD, uint16_t(EventManagerItem::Input::Brightness),
                               jw6.setup->getDisplayType().variableLEDBrightnessRID};
    jw6.edit([&] {
        const Item knob = jw6.received("Knob").channelItem();
        for (const uint16_t input : inputs) jw6.setup->getEventManagerItem()->setReference(input, knob);
    });
    convert(*jw6.setup, DISPLAY_JW34);
    EXPECT_THAT(told, Contains("Warning: The performance HUD can't be converted: Knob"));
    EXPECT_THAT(
        told,
        Contains("Warning: The brightness of the LEDs can't be controlled by a channel any more: Knob"));
    EXPECT_THAT(
        told,
        Contains("Warning: The brightness of the screen can't be controlled by a channel any more: Knob"));
    for (const uint16_t input : inputs)
        EXPECT_FALSE(result->getEventManagerItem()->hasReference(input)) << input;
}

// The channel delivers kPa while the user prefers psi, so a hidden stage that converts the unit
// stands between it and the brightness. The message has to name the channel behind this stage.
TEST_F(Conversion, TellsWhichInputIsLostAlsoWhereItIsConverted) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const CanSetupSignal knob = s.received("Knob");
        knob.scaling().setUnits(UnitID::fromText("pressure:kPa"));
        s.setup->getEventManagerItem()->setReference(uint16_t(EventManagerItem::Input::Brightness),
                                                     knob.channelItem());
    });
    s.setup->part<UnitPreferences>().setUnits(UnitID::fromText("pressure:psi"));
    // Makes sure that the stage exists. Without it the test would pass, but show no more than the
    // previous one.
    ASSERT_TRUE(s.item("EVENT MGR:Modifier.1"));
    convert(*s.setup, DISPLAY_JW34);
    EXPECT_THAT(
        told,
        Contains("Warning: The brightness of the screen can't be controlled by a channel any more: Knob"));
    EXPECT_THAT(told, Not(Contains(HasSubstr("Modifier"))));
}

// Setting the speed of the trip in other units creates a stage for the odometer. If the target has
// no odometer, a stage left behind would cause messages about a channel that nobody knows.
TEST_F(Conversion, LeavesNoStageOfAChannelThatTheDisplayLacks) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] { s.received("Speed").scaling().setUnits(UnitID::fromText("speed:kph")); });
    TripInputs(*s.setup).setSource(TripInputs::Input::Speed, s.channels.findByName("Speed"));
    ASSERT_TRUE(s.item("Odometer:Modifier.1"));
    convert(*s.setup, DISPLAY_MVK35);
    EXPECT_THAT(messagesOf(*result), testing::IsEmpty());
    convert(*s.setup, DISPLAY_MVK4);
    // This display has the odometer, so the stage has to remain. Without it the speed would arrive
    // in the wrong unit.
    EXPECT_TRUE(item("Odometer:Modifier.1"));
}

// An animation isn't scaled along with its page, and the user has to know. Of the two gauges only
// the one with data has something to show, so the empty one isn't mentioned, and without resizing
// there is nothing to tell.
TEST_F(Conversion, TellsWhichAnimationsKeepTheirSize) {
    CheckedSetup s(DISPLAY_HKVX4);
    s.edit([&] {
        s.gauge(GAUGE_GIF, "Intro")->insertData("GIF89a");
        s.gauge(GAUGE_GIF, "Empty");
    });
    const char* const text = "Warning: The animation of gauge 'Intro' on screen 1 keeps its size";
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_THAT(told, Contains(text));
    EXPECT_THAT(told, Not(Contains(HasSubstr("gauge 'Empty'"))));
    convert(*s.setup, DISPLAY_JW6, false);
    EXPECT_THAT(told, Not(Contains(text)));
}

// Warns about texts that the conversion itself has made too small. Pages 1 to 3 differ in the font
// size and page 4 holds a gauge whose font isn't visible, so the list of screens in the message
// must contain page 1 alone.
TEST_F(Conversion, TellsWhereTextsHaveBecomeTooSmall) {
    CheckedSetup s(DISPLAY_WZN_510);
    s.edit([&] {
        // At a sixth of the size, 17 points become about 3 and 40 points about 7. Page 3 starts
        // with 5 points, which is small before the conversion, so its text isn't a loss caused by
        // it.
        for (const auto& [page, points] : {std::pair(1, 17), {2, 40}, {3, 5}}) {
            const Item text = getPageItem(*s.setup, uint16_t(page))->appendItem(TID_GAUGE);
            text->insertValueT<uint16_t>(VID_GAUGE, GAUGE_TEXT);
            text->insertValueT<uint16_t>(VID_FONT_POINT_SIZE, uint16_t(points));
        }
        const Item dial = getPageItem(*s.setup, 4)->appendItem(TID_GAUGE);
        dial->insertValueT<uint16_t>(VID_GAUGE, GAUGE_BAR_TACHO);
        dial->insertValueT<uint16_t>(VID_FONT_POINT_SIZE, 17);
        dial->insertValueT<uint16_t>(VID_GRTCL_LABEL_FREQ, 0); // the dial has no labels
    });
    const auto warning = StartsWith("Warning: Texts have become too small");
    convert(*s.setup, DISPLAY_JW25); // the display has a sixth of the width
    EXPECT_THAT(told, Contains("Warning: Texts have become too small to be read on these screens: 1"));
    // On the way back the fonts grow. They may still be small, but the conversion hasn't made them
    // worse, so there is no warning.
    convert(*std::shared_ptr(result), DISPLAY_WZN_510);
    EXPECT_THAT(told, Not(Contains(warning)));
    convert(*s.setup, DISPLAY_JW25, false);
    EXPECT_THAT(told, Not(Contains(warning)));
}

// Uses two ports beyond the one that the target has, with a message per port. Signals that are
// received and messages that are sent appear in the same list.
TEST_F(Conversion, TellsWhatUsesAMissingCanPort) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        s.received("Brake", 1);
        CanTransmitMsg::create(*s.setup, 1, "Dash", CanTransmitMsg::usualId);
        // More names than a message can sensibly hold: it lists the first 20, Load 0 to Load 19,
        // and counts the other 30 - 20 = 10.
        for (int number = 0; number < 30; ++number) s.received(("Load " + std::to_string(number)).c_str(), 2);
    });
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_EQ(told.at(0), "Warning: What CAN port 2 receives and sends can't be converted: Brake, Dash");
    EXPECT_TRUE(told.at(1).ends_with(", Load 19, and 10 more")) << told.at(1);
    EXPECT_FALSE(item("Dash"));
}

// The target can't handle the format of this message, so it is left out as a whole.
TEST_F(Conversion, SkipsMessagesThatTheDisplayCantLayOut) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const CanTransmitMsg sent = CanTransmitMsg::create(*s.setup, 0, "Dash", quor::CanId(0x155));
        sent.setFormat(CanTransmitFormat::Dbc);
        sent.addChannelSignals(-1, std::array{s.scalar("Speed")}).front().setDbcFactor(0.1);
    });
    convert(*s.setup, DISPLAY_QHW_43);
    EXPECT_THAT(told, Contains(StartsWith("Warning: Output 'Dash' skipped: Sensor type not supported")));
    EXPECT_FALSE(item("Dash"));
    // The signal inside the message is a channel with an internal name. It must go together with
    // the message, otherwise it would remain without an owner and the user couldn't find it.
    EXPECT_FALSE(item("__cantx_signal_1"));
}

// A file may contain more than the display ever had. The converter must go through 12 ports and an
// unknown page without stopping, and report them by number, as there is no name for them.
TEST_F(Conversion, TakesFilesWithPortsAndPagesThatNoDisplayHas) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        SetupItem& contents = *s.setup->getInfoItem();
        while (contents.itemCount(TID_CONNECTION) < 12) contents.appendItem(TID_CONNECTION);
        const Item page = contents.appendItem(TID_SCREEN_PAGES);
        page->insertValueT<uint16_t>(VID_IDNUM, 4711);
        page->appendItem(TID_GAUGE)->insertValueT<uint16_t>(VID_GAUGE, GAUGE_VALUE);
    });
    convert(*s.setup, DISPLAY_JW25);
    EXPECT_THAT(told, Contains("Warning: Target display type does not have CAN channel '12'"));
    EXPECT_THAT(told, Contains("Warning: Target display type does not have screen '4711'"));
}

// Uses a fast data rate, XCP, a CAN FD signal and a request on one port. The first target lacks
// all of them except requests, the second lacks requests. What the port can still do, such as the
// plain signal "Oil", has to survive.
TEST_F(Conversion, TellsWhatTheCanPortsOfTheDisplayCantDo) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const CanPortSetup port(*s.setup, 0);
        port.setDataBitRate(2000000);
        // The function returns an error text, so the empty string means that both identifiers were
        // accepted.
        EXPECT_EQ(port.enableXcp(CanId::standard(0x7E8), CanId::standard(0x7E0)), "");
        const CanSetupSignal rpm = s.received("FD_Rpm");
        rpm.setCanFd(true);
        rpm.scaling().setUnits(UnitID::fromText("speed:kph"));
        // The signal arrives in kph and is shown in mph, so its gauge also depends on a unit
        // conversion when the signal disappears.
        rpm.unifiedChannel()->overrideDisplayUnits(UnitID::fromText("speed:mph"));
        s.gauge(GAUGE_VALUE, "Value", rpm.channelItem());
        s.received("Oil");
        CanRequestItem::create(*s.setup, {}, 0);
    });
    const std::string request = "Warning: CAN requests can't be converted: CAN Request P1-1";
    convert(*s.setup, DISPLAY_MVK4);
    EXPECT_THAT(told, testing::IsSupersetOf({"Warning: CAN FD signals can't be converted: FD_Rpm",
                                             "Warning: XCP can't be converted: Port 1"}));
    EXPECT_THAT(told, Not(Contains(request)));
    EXPECT_THAT(messagesOf(*result), Not(Contains(HasSubstr("XCP"))));
    EXPECT_TRUE(item("Oil") && item("CAN Request P1-1"));
    EXPECT_FALSE(item("FD_Rpm"));
    convert(*s.setup, DISPLAY_WZN_510);
    EXPECT_THAT(told, Contains(request));
    EXPECT_FALSE(item("CAN Request P1-1"));
}

// A channel with texts has a second channel, "Gear:Value", for its number. The signal needs CAN FD
// and is lost on the target, so the gauge can merely remember a name.
TEST_F(Conversion, LetsReadersOfALostNumberWaitForItsChannelWhichMayComeBackWithoutTexts) {
    CheckedSetup s(DISPLAY_JW6);
    const CanSetupSignal gear = s.received("Gear");
    gear.setCanFd(true);
    gear.unifiedChannel()->changeSensorType(TID_BIT_STRING);
    s.edit([&] {
        clearPage(s);
        s.gauge(GAUGE_VALUE, "Value", s.item("Gear:Value"));
    });
    convert(*s.setup, DISPLAY_JW25);
    // The gauge waits for "Gear" and not for "Gear:Value". If a channel of that name comes back as
    // a plain number, it has no second channel, and the longer name would never be found.
    EXPECT_EQ(gaugeAt(0)->findReferenceItem(RID_CHANNEL)->getString(VID_NAME), "Gear");
}

// Frames with a chosen CAN ID can select pages and press buttons. They are kept where the target
// knows them and can reach their port, and otherwise both are told with their identifiers.
TEST_F(Conversion, KeepsTheFramesThatSelectPagesAndPressButtonsOrTellsOfThem) {
    CheckedSetup s(DISPLAY_JW34);
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_THAT(told, Not(Contains(HasSubstr("by CAN ID")))) << "nobody has chosen one";
    s.edit([&] {
        EventManagerItem(*s.setup).setCanId(pageSelectCanId, CanId::standard(0x300));
        EventManagerItem(*s.setup).setCanId(externalButtonsCanId, CanId::standard(0x301));
    });
    convert(*s.setup, DISPLAY_JW25);
    EXPECT_EQ(EventManagerItem(*result).canId(pageSelectCanId), CanId::standard(0x300));
    EXPECT_EQ(EventManagerItem(*result).canId(externalButtonsCanId), CanId::standard(0x301));
    EXPECT_THAT(told, Not(Contains(HasSubstr("by CAN ID"))));
    // Moves the messages to a port that JW25 doesn't have. The identifiers that were kept a moment
    // ago are now lost on this display as well.
    s.edit([&] { EventManagerItem(*s.setup).setCanPort(2); });
    for (const uint16_t type : {DISPLAY_JW25, DISPLAY_JW6}) { // JW25: one port; JW6: no such messages
        convert(*s.setup, type);
        EXPECT_THAT(told,
                    testing::IsSupersetOf({"Warning: Page selection by CAN ID can't be converted: 0x300",
                                           "Warning: Buttons by CAN ID can't be converted: 0x301"}));
        EXPECT_FALSE(EventManagerItem(*result).canId(externalButtonsCanId));
    }

    CheckedSetup other(DISPLAY_JW6);
    other.edit(
        [&] { setPageSelectChannel(other.item("EVENT MGR"), other.received("Page").channelItem(), true); });
    convert(*other.setup, DISPLAY_JW34);
    // The other way round, the target knows such frames but the source uses a channel. The target
    // must not get its usual identifier.
    EXPECT_FALSE(EventManagerItem(*result).canId(pageSelectCanId)) << "it would override the channel";
}

// The target lacks more pages than the one that was edited, but an unedited page is no loss.
// Exactly one message about screens is expected.
TEST_F(Conversion, TellsWhichEditedScreensTheDisplayLacks) {
    CheckedSetup s(DISPLAY_JW35);
    s.edit([&] { s.gauge(GAUGE_VALUE, "Value", {}, 20); });
    convert(*s.setup, DISPLAY_KLX_JW7);
    EXPECT_EQ(
        std::ranges::count_if(told, [](const auto& text) { return text.find("have screen") != text.npos; }),
        1);
    EXPECT_THAT(told, Contains("Warning: Target display type does not have screen '20'"));
    CheckedSetup module(DISPLAY_WZN_700);
    // A special page has a name instead of a number that the user knows, and the message must use
    // it.
    module.edit([&] { module.gauge(GAUGE_VALUE, "Value", {}, PAGE_NO_CAN_RX_SCREEN); });
    convert(*module.setup, DISPLAY_JW6);
    EXPECT_THAT(told, Contains("Warning: Target display type does not have screen 'No CAN Rx Screen'"));
}

// Lap timing and the sensor supply each read a channel and the target has neither. The messages
// name the channel that the user has chosen, not the internal channels in between.
TEST_F(Conversion, TellsOfLapTimingAndSensorSupply) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        const LapTimingSetup laps(*s.setup);
        laps.ensureItems();
        laps.setInput(LapTimingSetup::Input::Speed, s.received("GPS Speed").channelItem());
        ensureSensorSupplyItem(*s.setup)->setReference(RID_SENSOR_SUPPLY,
                                                       s.scalar("Ignition", s.item("GPS Speed")));
    });
    convert(*s.setup, DISPLAY_JW34);
    EXPECT_THAT(told, testing::IsSupersetOf({"Warning: Lap Timing can't be converted: GPS Speed",
                                             "Warning: 5V Sensor Supply can't be converted: Ignition"}));
    EXPECT_THAT(told, Not(Contains(HasSubstr("_LTM_")))) << "no user knows that name";
}

// The user's channel has the same name as a predefined one of the target. It is renamed, and what
// belongs to it must follow: its input, its sensor, the other channel that shares the sensor, and
// the gauge.
TEST_F(Conversion, KeepsAChannelBesideTheDisplaysOwnOfThatName) {
    CheckedSetup s;
    s.edit([&] {
        const Item lateral = s.scalar("Accel X", s.received("Raw").channelItem());
        s.sensorOf(lateral)->insertValueT<double>(VID_MULTIPLIER, 7);
        // Both channels now use one sensor with a multiplier of 7. After the conversion both must
        // still have that factor, although one of them has a new name.
        setSharedSensor(*s.scalar("Other", s.item("Raw")), *s.sensorOf(lateral));
        s.gauge(GAUGE_VALUE, "Value", lateral);
    });
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_THAT(told, Contains("Info: Channel 'Accel X' renamed to 'Accel X.1' to avoid conflict with "
                               "predefined channel."));
    EXPECT_TRUE(item("Accel X")->isPredefined());
    // The display's own channel must not take over the input of the user's channel merely because
    // the names were equal.
    EXPECT_NE(item("Accel X")->getReference(RID_INPUT), item("Raw"));
    for (const char* name : {"Accel X.1", "Other"}) {
        EXPECT_EQ(item(name)->getReference(RID_INPUT), item("Raw")) << name;
        EXPECT_EQ(s.sensorOf(item(name))->getValueOr<double>(VID_MULTIPLIER, 1), 7) << name;
    }
    const Item page = getPageItem(*result, 1);
    // The gauge was added last, so it is found at the end of the page, behind those that the setup
    // already had.
    EXPECT_EQ(page->itemAt(TID_GAUGE, page->itemCount(TID_GAUGE) - 1)->getReference(RID_CHANNEL),
              item("Accel X.1"));
}

// Some kinds of channels have a page of their own on one display and none on another. Where the
// page is missing, the general list of channels has to show them, or the user couldn't reach them
// any more.
TEST_F(Conversion, ListsAmongTheChannelsWhatTheDisplayHasNoPageFor) {
    CheckedSetup s(DISPLAY_JW6);
    s.edit([&] {
        addChannel(*s.setup, ChannelKind::Notification, "News");
        s.channel(TID_BITMAP_SEL, "Flag", s.scalar("Track"));
    });
    for (const auto& [display, isListed] : {std::pair(DISPLAY_WZN_700, true), {DISPLAY_JW24, false}}) {
        convert(*s.setup, display);
        for (const char* const name : {"News", "Flag"})
            EXPECT_EQ(passesFilter(FilterWord::ValueChannels, computeChannelFlags(*item(name))), isListed);
    }
}

// An embedded font consists of a hidden gauge on the fonts page that holds the file, and of gauges
// that refer to it by file name. Both must be kept or replaced together.
TEST_F(Conversion, KeepsVectorFontsOnlyWhereTheDisplayDrawsThem) {
    CheckedSetup s(DISPLAY_JW6);
    s.openedAfter([&] {
        clearPage(s);
        const Item page = s.info->appendItem(TID_SCREEN_PAGES);
        page->insertValueT<uint16_t>(VID_IDNUM, PAGE_FONTS);
        const Item file = s.gauge(GAUGE_HIDDEN, "Font", {}, PAGE_FONTS), text = s.gauge(GAUGE_TEXT, "Text");
        file->setUtf8(VID_FONT, "race.ttf");
        // The name and style under which the system knows the font are stored beside the file.
        // They are what remains when the file can't be used.
        file->firstItem(TID_GROUP)->setUtf8(VID_FONT_WINDOWS_NAME, "Race Sans");
        file->firstItem(TID_GROUP)->insertValueT<uint32_t>(VID_FONT_STYLE, 1);
        text->setUtf8(VID_FONT, "race.ttf");
        text->insertValueT<uint16_t>(VID_FONT_POINT_SIZE, 12);
        text->insertValueT<bool>(VID_ANTI_ALIASED_FONT, true);
    });
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_TRUE(gaugeAt(0)->getBool(VID_ANTI_ALIASED_FONT, false));
    EXPECT_EQ(embeddedFontItems(*result).size(), 1u);
    convert(*s.setup, DISPLAY_JW24);
    EXPECT_FALSE(gaugeAt(0)->hasValue(VID_ANTI_ALIASED_FONT));
    // The text falls back from "race.ttf" to the system font with the stored name and style, and
    // the file is removed, as nothing on this display can draw from it.
    EXPECT_EQ(gaugeAt(0)->getString(VID_FONT), "Race Sans");
    EXPECT_EQ(gaugeAt(0)->getInteger(VID_FONT_STYLE), 1u);
    EXPECT_EQ(embeddedFontItems(*result).size(), 0u);
}

// A function table whose outputs are colours can't exist on the target, but its effect on a
// warning gauge can be expressed as a colour map between the gauge and the input of the table. The
// tables differ in who reads them, in their range and in whether they have an input.
TEST_F(Conversion, TurnsTablesOfColoursIntoColourMaps) {
    CheckedSetup s;
    s.openedAfter([&] {
        clearPage(s);
        // Creates a table from 10 to the given last input and a warning gauge that reads it. The
        // outputs are colours written as numbers: 0xFF8000 is red 255, green 128, blue 0.
        const auto warn = [&](const char* name, const Item& input, double last) {
            const Item channel = s.channel(TID_FUNCTION, name, input);
            FunctionTable{.points = {{10.0, double(0xFF8000)}, {last, double(0x0000FF)}}}.save(
                s.sensorOf(channel).get());
            s.gauge(GAUGE_WARNING, "Fuel", channel)->insertValueT<bool>(VID_BOOL, true);
        };
        warn("Colours", s.received("Level").channelItem(), 30);
        // A second gauge on the same table has to get a map of its own, equal to the first.
        s.gauge(GAUGE_WARNING, "Fuel", s.item("Colours"))->insertValueT<bool>(VID_BOOL, true);
        warn("Flat", s.item("Level"), 10);
        // A value gauge also reads this table and a colour map can't replace it there. Its message
        // therefore says that the channel is skipped, without mentioning a map.
        s.gauge(GAUGE_VALUE, "Value", s.item("Flat"));
        // Without an input there is nothing that the map could follow, which gives the message
        // about the missing source.
        warn("Loose", {}, 30);
    });
    convert(*s.setup, DISPLAY_WZN_700);
    EXPECT_THAT(told, testing::IsSupersetOf(
                          {"Warning: Output 'Colours' skipped: Sensor type not supported (Function), "
                           "channel will be converted to colour map.",
                           "Warning: Output 'Flat' skipped: Sensor type not supported (Function)",
                           "Info: Converted colour function table to colour map for gauge 'Fuel'",
                           "Warning: Failed to find source for gauge 'Fuel'"}));
    std::vector<ColourGradient> maps(3);
    for (uint32_t index = 0; index < maps.size(); ++index) {
        const InputModifierChain chain(gaugeAt(index), RID_CHANNEL);
        ASSERT_TRUE(chain.gradientStage());
        // All three gauges have the same name, so the stages are numbered on: Fuel.Modifier.1,
        // Fuel.Modifier.2 and Fuel.Modifier.3.
        EXPECT_EQ(chain.gradientStage()->getString(VID_NAME), "Fuel.Modifier." + quor::toString(index + 1));
        EXPECT_EQ(chain.source(), item("Level"));
        maps[index].readFromItem(chain.gradientStage().get());
    }
    EXPECT_EQ(maps[0], maps[1]);
    EXPECT_EQ(maps[0].preset, "Colours");
    EXPECT_EQ(std::pair(maps[0].start, maps[0].end), std::pair(10.0, 30.0));
    // Positions run from 0 to 1 over the range: 10 lies at 0 and 30 at (30 - 10) / (30 - 10) = 1.
    EXPECT_EQ(maps[0].stops, (std::vector<ColourStop>{{{255, 128, 0}, 0}, {{0, 0, 255}, 1}}));
    // In this table both points lie at 10, so the range is empty and the same formula would divide
    // 0 by 0. The position has to be 0.
    EXPECT_EQ(maps[2].stops.back().position, 0);
}

// Predefined channels exist on both displays, but the user has given one another input and a
// multiplier. These changes must be carried over instead of the target's defaults, as must the
// name and the notes of the setup.
TEST_F(Conversion, KeepsWhatTheUserHasMadeOfTheDisplaysOwnChannels) {
    CheckedSetup s(DISPLAY_MVK4);
    s.edit([&] {
        s.item("Speed Input")->setReference(RID_INPUT, s.item("Speed 2"));
        s.sensorOf(s.item("Speed Input"))->insertValueT<double>(VID_MULTIPLIER, 3);
        setSetupName(*s.setup, "Le Mans 24h");
        setNotes(*s.setup, "Wet");
    });
    convert(*s.setup, DISPLAY_JW6);
    EXPECT_EQ(item("Speed Input")->getReference(RID_INPUT), item("Speed 2"));
    EXPECT_EQ(s.sensorOf(item("Speed Input"))->getValueOr<double>(VID_MULTIPLIER, 1), 3);
    // The name is cut after 8 characters, so the space behind "Mans" is the last one that is left
    // of "Le Mans 24h".
    EXPECT_EQ(getSetupName(*result), "Le Mans ");
    EXPECT_EQ(getNotes(*result), "Wet");
}

// A logger counts as lost only if the user has set it up. One channel is given a rate and another
// triggers the logger, and the message must mention both.
TEST_F(Conversion, TellsWhatADisplayWithoutALoggerNoLongerLogs) {
    CheckedSetup s(DISPLAY_JW6);
    const auto tellsOfLogger = [&](uint16_t type) {
        convert(*s.setup, type);
        // The logged channel is "Oil", yet the message says "Level", which is the input that it
        // reads. The trigger channel appears under its own name.
        return testing::Matches(Contains("Warning: The logger can't be converted: Level, Wet"))(told);
    };
    convert(*s.setup, DISPLAY_HVX2);
    EXPECT_THAT(told, Not(Contains(HasSubstr("logger")))) << "nothing was set";
    s.edit([&] {
        s.scalar("Oil", s.received("Level").channelItem());
        LoggerChannel(unifiedChannelOfItem(s.item("Oil"))).setRate(5);
        LoggerSetup(s.setup).setTrigger(LoggerSetup::Trigger::Single, s.scalar("Wet", s.item("Oil")));
    });
    // Different units for sensor and display are meant to disturb the search for names: the
    // channels reach their readers through a conversion, which must not show up in the message.
    s.channels.findByName("Oil")->setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    s.channels.findByName("Oil")->overrideDisplayUnits(quor::units::UnitID::fromText("pressure:psi"));
    EXPECT_TRUE(tellsOfLogger(DISPLAY_HVX2));
    const std::shared_ptr<::Setup> without = result;
    convert(*without, DISPLAY_JW6);
    // Rates that remained in the setup without a logger would come to light here, as this display
    // has a logger again and would complain about them.
    EXPECT_THAT(s.newMessages(*result), testing::IsEmpty()) << "no channel has a log rate";
    EXPECT_FALSE(tellsOfLogger(DISPLAY_MVK4));
}

// A predefined channel is logged under the name of the input it stands for, and the message has to
// use that name so that the user recognises it.
TEST_F(Conversion, NamesLoggedChannelsAsTheLoggerDoes) {
    const CheckedSetup s(DISPLAY_QHW_43);
    const LoggerChannel supply(s.channels.findByName("5V_Switch_Supply"));
    // Guards the premise: if 5 were the usual rate, setting it would be no change and no loss
    // could be told.
    ASSERT_NE(supply.rate(), 5);
    supply.setRate(5);
    convert(*s.setup, DISPLAY_JW32);
    EXPECT_THAT(told, Contains("Warning: The logger can't be converted: A03 Raw"));
    convert(*s.setup, DISPLAY_JW34); // has a logger, but no such channel
    EXPECT_THAT(told, Contains(HasSubstr("Skipped predefined channel '5V_Switch_Supply'")));
}

// A limit for a shift light is kept as a number where the target has such a column. On a display
// where this LED is an alarm, the same limit has to become the condition of a channel that the
// user can edit.
TEST_F(Conversion, KeepsTheLimitOfASideLed) {
    CheckedSetup s(DISPLAY_QHW_43);
    s.setup->part<LEDSetup>().changeType(GAUGE_LED);
    LEDModel model(s.setup);
    model.setShiftLightSource(s.add(ChannelKind::Scalar, "Rpm").item());
    model.setShiftLightLimit(model.layout().items[0], 9200);
    convert(*s.setup, DISPLAY_HFRW_43);
    EXPECT_EQ(result->part<LEDSetup>().shiftLightLimit(0), 9200);

    convert(*s.setup, DISPLAY_KLX_JW7); // the LED is an alarm there
    const std::vector<Item> triggers = result->part<LEDSetup>().ledTriggers(LEDSetup::KlxLedId::Left);
    ASSERT_EQ(triggers.size(), 1u);
    EXPECT_FALSE(triggers[0]->isPredefined());
    EXPECT_EQ(s.conditionOf(triggers[0])->getValueTP<double>(VID_DOUBLE), 9200);
}

// Goes between two displays with limits for LEDs, and through a third without them, in both
// directions. A warning gauge that reads the alarm of the first LED must find the right channel at
// each stop, and the limits must be the original ones at the end.
TEST_F(Conversion, LetsTheUserEditTheLimitsOfLedsOnEveryWay) {
    // The position of the first shift light in the list of LEDs, which differs between the two
    // displays.
    enum : size_t { C1 = 2, JW7_S1 = 0 };
    for (const auto& [from, firstLed, others] :
         {std::tuple(DISPLAY_QHW_43, C1, DISPLAY_KLX_JW7), {DISPLAY_KLX_JW7, JW7_S1, DISPLAY_QHW_43}}) {
        CheckedSetup s(from);
        s.setup->part<LEDSetup>().changeType(s.setup->part<LEDSetup>().layout().ledGaugeType);
        LEDModel model(s.setup);
        model.setShiftLightSource(s.add(ChannelKind::Scalar, "Rpm").item());
        model.calculateShiftLights(6000, 250);
        const Item first = s.setup->part<LEDSetup>().ledAlarmChannel(firstLed);
        s.edit([&] { s.gauge(GAUGE_WARNING, "Shift", first); });
        // Reads the limits in the order of the shift lights, so that setups whose LEDs are
        // numbered differently can be compared.
        const auto limitsOf = [](const ::Setup& setup) {
            std::vector<std::optional<double>> limits;
            const auto& leds = setup.part<LEDSetup>();
            for (const uint8_t led : leds.layout().shift_lights) limits.push_back(leds.shiftLightLimit(led));
            return limits;
        };
        // The warning gauge was added last and is therefore at the back. The channel that it reads
        // is looked up anew in the current result.
        const auto warning = [&] {
            const auto& gauges = getPageItem(*result, 1)->getGroup(TID_GAUGE)->items();
            return gauges.back()->getReference(RID_CHANNEL);
        };
        convert(*s.setup, others);
        EXPECT_EQ(limitsOf(*result)[0], 6000) << "both have shift lights";
        EXPECT_TRUE(warning() && warning()->isPredefined());

        convert(*s.setup, DISPLAY_JW6); // has no column for limits
        // Since the limit has no place in the LED page, it becomes a channel that compares the
        // value. It belongs to the user, so the limit can still be changed.
        const Item limited = LEDModel(result).channel(result->part<LEDSetup>().layout().items[0]);
        ASSERT_TRUE(limited);
        EXPECT_EQ(limited->getUtf8String(VID_NAME), "LED.S1");
        EXPECT_FALSE(limited->isPredefined());
        EXPECT_EQ(warning(), limited);
        EXPECT_THAT(messagesOf(*result), Not(Contains(HasSubstr("LED"))));

        convert(*std::shared_ptr(result), from);
        // On the way back the limits must be recognised in those channels and return to their
        // column, with the gauge reading the predefined alarm once more.
        EXPECT_EQ(limitsOf(*result), limitsOf(*s.setup));
        EXPECT_EQ(warning(), result->part<LEDSetup>().ledAlarmChannel(firstLed));
    }
}

// Older setups call an input "A5 Raw" where newer ones say "A05 Raw". The converter has to treat
// both as the same input, otherwise channels would lose their source without a reason.
TEST_F(Conversion, KnowsTheInputsOfOldSetupsByTheirShortNames) {
    CheckedSetup s(DISPLAY_JW24);
    const auto old = s.openedAfter([&] {
        s.scalar("Oil", s.item("A05 Raw"));
        const PredefinedChannelBuilder builder(s.info.get(), s.setup->getDisplayType());
        // Renames the eight inputs A00 to A07 to the short form, both the measuring input and the
        // channel with its raw value, so that the file looks like an old one.
        for (const char number : std::string("01234567"))
            for (const auto& [tid, ending] : {std::pair(TID_A2D, " A/D"), {TID_OUTPUT, " Raw"}})
                builder.rename(tid, std::string("A0") + number + ending, std::string("A") + number + ending);
    });
    // Checks that opening the file has not already restored the long names, since then the
    // conversion would have nothing to recognise.
    ASSERT_TRUE(old->findChannelItem("A5 Raw") && !old->findChannelItem("A05 Raw"));
    convert(*old, DISPLAY_MVK4);
    EXPECT_EQ(item("Oil")->getReference(RID_INPUT), item("A05 Raw"));
    EXPECT_THAT(told, testing::IsEmpty());
}

// The small display lacks the input, so the channel keeps its name in mind. Whether it gets the
// input back depends on what the next display uses that input for.
TEST_F(Conversion, LetsAChannelWaitForItsSensorOnTheWayThroughASmallerDisplay) {
    CheckedSetup s(DISPLAY_JW34);
    s.edit([&] { s.scalar("Oil", s.item("A08 Raw")); });
    convert(*s.setup, DISPLAY_MVK4);
    const std::shared_ptr<::Setup> small = result;
    ASSERT_FALSE(small->findChannelItem("A08 Raw"));
    convert(*small, DISPLAY_WZN_510); // which measures its own temperature with this input
    // The input exists again, but is taken by the display itself. Connecting "Oil" would show a
    // foreign temperature as if it were the oil, so it stays without a source.
    EXPECT_TRUE(item("A08 Raw") && !item("Oil")->getReference(RID_INPUT));
    convert(*small, DISPLAY_JW35);
    EXPECT_EQ(item("Oil")->getReference(RID_INPUT), item("A08 Raw"));
}

// An input with the same name measures something else on the target. Readers must not be connected
// to it by name. They are left without a channel, are listed in the messages, and remember the
// lost input with the display it came from.
TEST_F(Conversion, GivesNobodyWhatAnotherDisplayMeasuresItself) {
    CheckedSetup s(DISPLAY_WZN_510);
    s.edit([&] {
        const Item mine = s.item("A14 Raw"), free = s.item("A12 Raw"); // A14 is "Accel Y" on the other
        s.gauge(GAUGE_VALUE, "Value", mine);
        InputModifierChain(s.gauge(GAUGE_VALUE, "Smooth", mine), RID_CHANNEL).addFilter();
        const Item sum = s.channel(TID_MATHS, "Sum", free);
        // The sum reads two inputs, and just the second is lost. The first must stay connected.
        sum->setReference(RID_INPUT + 1, mine);
        const Item condition = s.ledRule("Hot")->itemAt(TID_CONDITION, 0);
        condition->setReference(RID_INPUT, mine);
    });
    convert(*s.setup, DISPLAY_WZN_700GT);
    EXPECT_THAT(told, Contains("Warning: Inputs can't be converted, as they measure something else on the "
                               "target display: A14 Raw"));
    // On the target the display's own channel is the one reader of this input, so none of the
    // user's gauges or channels has slipped through.
    EXPECT_THAT(getConsumers(*item("A14 Raw")), ElementsAre(item("Accel Y")));
    EXPECT_EQ(item("Sum")->getReference(RID_INPUT), item("A12 Raw"));
    for (const char* const reader : {"Value", "Smooth", "Sum", "Hot"})
        EXPECT_THAT(messagesOf(*result),
                    Contains(testing::AllOf(HasSubstr(reader), HasSubstr("A14 Raw (WZN-510)"))));
    EXPECT_EQ(lostChannelsOf(*ledRulesOf(*result->getInfoItem())[0]), std::set<String>{"A14 Raw (WZN-510)"})
        << "without a channel, the rule would always be active";
}

// The LEDs of this display are driven by predefined channels. On the target they become channels
// of the user, together with the CAN messages they come from, and can be edited like others.
TEST_F(Conversion, HandsTheLedsOfTheWzn700ToTheUser) {
    CheckedSetup s(DISPLAY_WZN_700);
    convert(*s.setup, DISPLAY_WZN_700GT);
    const Item before = s.setup->part<LEDSetup>().ledGauge(), after = result->part<LEDSetup>().ledGauge();
    // The pairs give an LED of the target and the one of the source whose channel it takes. Up to
    // 15 they are the same, then two neighbours share one origin: 15 and 16 take 15, 17 and 18
    // take 16.
    for (const auto& [led, origin] : {std::pair(0, 0), {14, 14}, {15, 15}, {16, 15}, {17, 16}, {18, 16}}) {
        // References of LEDs are numbered from 1, so LED 0 is found under 1.
        ASSERT_TRUE(after->getReference(led + 1)) << led;
        EXPECT_EQ(getReferenceName(*after, led + 1), getReferenceName(*before, origin + 1));
        EXPECT_FALSE(after->getReference(led + 1)->isPredefined());
        EXPECT_FALSE(CanSetupSignal(after->getReference(led + 1)).sourceItem()->isPredefined());
    }
    EXPECT_FALSE(result->part<LEDSetup>().isRuleBased());
}

// Tries two sources with all selectable targets. The channel for the pages must always arrive. The
// numbering is kept if the target lets the user choose it, otherwise the display's own counts and
// a warning follows if that makes a difference or isn't certain.
TEST_F(Conversion, KeepsThePageNumberingWhereItCanAndWarnsElsewhere) {
    for (const uint16_t from : {DISPLAY_JW6, DISPLAY_JW24}) {
        CheckedSetup s(from);
        const DisplayTypeInfo& source = displayTypeInfo(from);
        // Where the numbering can be chosen, the one that isn't the default is taken, as in true
        // != true, which is false. Where it can't, the native one is left: true != false is true.
        // A converter that always wrote the default would thus be noticed.
        const bool isOneBased = isNativelyOneBased(source) != source.hasSelectablePageNumbering;
        s.edit(
            [&] { setPageSelectChannel(s.item("EVENT MGR"), s.channel(TID_SCALAR, "Switch"), isOneBased); });
        for (const uint16_t to : selectableDisplayTypes()) {
            const DisplayTypeInfo& target = displayTypeInfo(to);
            SCOPED_TRACE(source.name + " to " + target.name);
            convert(*s.setup, to);
            EXPECT_EQ(pageSelectChannel(item("EVENT MGR")), item("Switch"));
            const bool now = isPageSelectOneBased(item("EVENT MGR"));
            EXPECT_EQ(now, target.hasSelectablePageNumbering ? isOneBased : isNativelyOneBased(target));
            EXPECT_EQ(
                testing::Matches(Contains(HasSubstr("numbering")))(told),
                now != isOneBased || isPageNumberingUncertain(source) || isPageNumberingUncertain(target));
        }
    }
}

// Fixture for conversions that run as a task or from the dialog. The test itself is the source
// setup, and the folder starts empty, so counting its files shows what a conversion has left
// behind.
class ConversionTasks : public ModalDialogTest, protected CheckedSetup {
  protected:
    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    auto fileCount() const { return std::distance(std::filesystem::directory_iterator(folder.path), {}); }
    // Starts a task and runs the event loop until it reports its end, whether it succeeded or not.
    // The handler is connected before the start, so that the signal can't be missed. Success has
    // to be checked separately.
    bool ends(SetupConversionTask& task) {
        bool hasEnded = false;
        task.finished.connect([&] { hasEnded = true; });
        task.start();
        return runUntil([&] { return hasEnded; });
    }
    auto makeTask() { return std::make_shared<SetupConversionTask>(*setup, DISPLAY_JW25, true); }

    const TemporaryFolder folder;
};

// A source without a file gives a result that has no path and counts as modified. A saved one
// gives a file in the same folder, whose name gets a number if it is taken.
TEST_F(ConversionTasks, SaveBesideTheSourceUnderAFreeName) {
    auto task = makeTask();
    ASSERT_TRUE(ends(*task));
    EXPECT_EQ(task->convertedSetup()->getFilePath(), "");
    EXPECT_TRUE(task->convertedSetup()->isModified()) << "the user must be asked before it is closed";

    setup->saveAs(at("Race.jw24.qvn"));
    for (const char* name : {"Race Converted.jw25.qvn", "Race Converted (1).jw25.qvn"}) {
        task = makeTask();
        // The source is changed after the task was made and before it starts. The new channel must
        // be missing in the saved file, because the task works on the state at its creation.
        edit([&] { scalar(name); });
        ASSERT_TRUE(ends(*task));
        EXPECT_EQ(task->convertedSetup()->getFilePath(), at(name));
        EXPECT_FALSE(task->convertedSetup()->isModified());
        EXPECT_FALSE(::Setup::openShared(at(name))->findChannelItem(name)) << "the task has its own copy";
    }
}

TEST_F(ConversionTasks, FailWhenTheResultCannotBeSaved) {
    // 245 letters and the 9 characters of the ending make 254, which fits the usual limit of 255
    // bytes for a file name. Ten more for " Converted" exceed it, so the source can be saved but
    // the result can't.
    setup->saveAs(at((std::string(245, 'R') + ".jw24.qvn").c_str())); // there is no room for " Converted"
    const auto task = makeTask();
    ASSERT_TRUE(ends(*task));
    EXPECT_FALSE(task->convertedSetup());
    EXPECT_THAT(task->error().toUtf8(), StartsWith("Setup conversion failed: "));
}

// A folder that can't be written to is no reason to fail: the result is handed over without a path
// and the user can choose where to save it. No partly written file may be left.
TEST_F(ConversionTasks, TakeASetupFromAReadOnlyFolder) {
    setup->saveAs(at("Race.jw24.qvn"));
    std::filesystem::permissions(folder.path, std::filesystem::perms(0555));
    const auto task = makeTask();
    ASSERT_TRUE(ends(*task));
    // Write access is given back before the remaining checks, since files can't be deleted from a
    // folder without it.
    std::filesystem::permissions(folder.path, std::filesystem::perms(0755));
    ASSERT_TRUE(task->convertedSetup());
    EXPECT_EQ(task->convertedSetup()->getFilePath(), "");
    EXPECT_EQ(fileCount(), 1);
}

// The folder disappears between the creation of the task and its start. The setup is in memory by
// then, so the conversion succeeds and just the saving beside the source is given up.
TEST_F(ConversionTasks, TakeASetupWhoseFolderHasGone) {
    setup->saveAs(at("Race.jw24.qvn"));
    const auto task = makeTask();
    std::filesystem::remove_all(folder.path);
    ASSERT_TRUE(ends(*task));
    ASSERT_TRUE(task->convertedSetup());
    EXPECT_EQ(task->convertedSetup()->getFilePath(), "");
}

// The OK button is disabled while the conversion runs and enabled again at its end, so it tells
// when the cancelled task is over. Counting the files earlier could miss one that is still being
// written.
TEST_F(ConversionTasks, LeaveNoFileOnceTheDialogIsCancelled) {
    setup->saveAs(at("Race.jw24.qvn"));
    ConvertSetupDialog dialog(frame, "Convert Setup");
    dialog.Show();
    dialog.startConversion(*setup, DISPLAY_JW25, true);
    EXPECT_FALSE(dialog.okButton->IsEnabled());
    dialog.cancel();
    ASSERT_TRUE(runUntil([&] { return dialog.okButton->IsEnabled(); }));
    EXPECT_FALSE(dialog.convertedSetup());
    EXPECT_EQ(fileCount(), 1);
}

// Forty channels without a sensor give a report longer than the window. It has to stand at its
// beginning when the conversion ends, because the important messages come first.
TEST_F(ConversionTasks, ShowFirstWhatTheUserHasToKnow) {
    ConvertSetupDialog dialog(frame, "Convert Setup");
    dialog.Show();
    for (int number = 0; number < 40; ++number)
        addChannel(*setup, ChannelKind::Numeric, ("Bare " + std::to_string(number)).c_str());
    dialog.startConversion(*setup, DISPLAY_MVK4, true);
    ASSERT_TRUE(runUntil([&] { return dialog.okButton->IsEnabled(); }));
    // The report may still be scrolled or laid out by events that are waiting, so these are
    // handled before the visible part is examined.
    settle();
    const auto& report = *findIn<qwx::RichTextEdit>(dialog);
    EXPECT_TRUE(report.IsPositionVisible(1));
    EXPECT_FALSE(report.isEndVisible()) << "it is longer than the window";
}

} // namespace
