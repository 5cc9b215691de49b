/*
 * Exports small setups and checks the device image, the separate steps of the export and the
 * messages it gives. The Exports fixture offers two routes: exported() runs the whole export on a
 * saved copy and reads the unpacked image, while after() runs chosen steps only and opens their
 * result as a setup whose values and looks can be compared. The merging of automatic outputs is
 * tested without a setup, on the bare store of StageTree. The fixture's result, tree and warnings
 * outlive a call: the first two are replaced by the next export, whereas warnings pile up over a
 * test.
 */
#include "exchange/export/export_setup.h"

#include <future>
#include <random>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/transmit/can_transmit_crc.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/can_transmit_signal.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/export/device_image.h"
#include "exchange/export/export_steps.h"
#include "exchange/export/output_merge.h"
#include "exchange/export/raw_setup.h"
#include "exchange/whole_setup.h"
#include "features/logic/logic_condition_list.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/gauge_font.h"
#include "logdata/logger/logger_channel.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/colour_gradient.h"
#include "support/edit_checks.h"
#include "support/printed_by.h"

namespace {

using quor::String;
using Stored = SetupItemAdaptor;

class Exports : public testing::Test, protected WholeSetup {
  protected:
    using WholeSetup::WholeSetup;

    /// Exports the setup, lets Python check and unpack the image, and returns its contents.
    Stored exported(const ExportSetupOptions& options = {}) {
        // Only warnings are kept; messages of other levels are ignored. The list isn't cleared
        // here, so a test that exports several times compares the warnings of all its exports so
        // far.
        result = exportSetup(savedCopy(), options, {[&](quor::logging::Level level, const String& text) {
                                 if (level == quor::logging::Level::Warning) warnings.push_back(text);
                             }});
        quor::writeFileBytes(pathOf("image"), result.image);
        // A separate reader checks the header: 8 bytes of magic, a 2-byte display id, the 4-byte
        // length of the whole image at offset 10 and the 4-byte CRC-32 at offset 14, all
        // little-endian. That makes 18 bytes, and the CRC covers the zlib data behind them. If an
        // assert fails, nothing is unpacked and there is no content to open.
        const std::string file = printedBy(
            "python3 -c \"import struct, sys, zlib\nd = open(sys.argv[1], 'rb').read()\n"
            "assert struct.unpack_from('<8sHII', d) == (b'QVNIMAGE', int(sys.argv[2]), len(d), "
            "zlib.crc32(d[18:]))\n"
            "sys.stdout.buffer.write(zlib.decompress(d[18:]))\" " +
            pathOf("image").toUtf8() + " " + std::to_string(setup->getDisplayType().id));
        EXPECT_EQ(tree.openBytes(file), 0u);
        // The returned item lives in the member tree. Finish reading it before the next call,
        // which opens another image there.
        return Velmora5::getItemAt(tree.root(), EQUIP_JW24, 0);
    }

    /// Returns the setup after some of the export's steps.
    std::shared_ptr<::Setup> after(std::initializer_list<void (*)(SetupExport&)> steps) {
        // The steps work on the store of the export and run in the order given. No image is
        // packed, so a test sees the effect of these steps alone.
        const ExportSetupOptions options;
        const ExportReport report;
        SetupExport work(*setup, options, report);
        for (const auto step : steps) step(work);
        EXPECT_EQ(work.store.saveFile(pathOf("steps")), 0u);
        return ::Setup::openPreview(pathOf("steps"));
    }

    // Gives an empty item if the page isn't in the image, which is how a test sees that a page was
    // dropped.
    static Stored pageOf(const Stored& contents, uint16_t id) {
        return VM5_findShallow(contents.storeItem(), TID_SCREEN_PAGES, VID_IDNUM, &id);
    }

    ExportedSetup result;
    Velmora5::Session tree;
    std::vector<String> warnings;
};

class FirmwareChecks : public Exports {
  protected:
    // Passes another display to the constructors inherited from WholeSetup, as the other tests use
    // the default one.
    FirmwareChecks() : Exports(DISPLAY_WZN_510) {}
};

/// A store with automatic stages that add a number to their input, and can have a reset source.
struct StageTree {
    // Without an addend this makes a plain output, which ends a formula. With one it makes an
    // automatic stage with its own scalar sensor. An addend of 0 is still an addend, so it gives a
    // stage too.
    Stored output(const std::string& name, const Stored& input, std::optional<double> addend = {}) {
        Stored item = contents.appendItem(TID_OUTPUT);
        item.setUtf8(VID_NAME, name);
        if (input) item.createReference(RID_INPUT, VID_NAME, input);
        if (!addend) return item;
        item.insertValueT<bool>(VID_AUTO, true);
        item.insertValueT<uint8_t>(VID_NJ_MOD_TYPE, 1);
        Stored sensor = contents.appendItem(TID_SCALAR);
        sensor.setUtf8(VID_NAME, name);
        sensor.insertValueT<double>(VID_OFFSET, *addend);
        item.createReference(RID_SENSOR, VID_NAME, sensor);
        return item;
    }
    Stored gauge(const Stored& input) {
        Stored item = page.appendItem(TID_GAUGE);
        item.createReference(RID_CHANNEL, VID_NAME, input);
        return item;
    }
    // Spells out what an item computes, following inputs and reset sources down to plain outputs.
    // A stage that adds 1 to "a" without a reset source gives "(a+1.000000 reset -)". Names of
    // stages don't appear, so equal texts mean equal results. The recursion ends only if the
    // stages form no loop.
    static std::string formula(const Stored& item) {
        if (!item.hasValue(VID_AUTO)) return item ? item.getUtf8String(VID_NAME) : "-";
        return "(" + formula(item.getReference(RID_INPUT)) + "+" +
               std::to_string(item.getReference(RID_SENSOR).getValueOr<double>(VID_OFFSET, -1)) + " reset " +
               formula(item.getReference(RID_RESET_SOURCE)) + ")";
    }

    // Declared before contents and page, whose initialisers append to this store.
    Velmora5::Session store;
    Stored contents = Velmora5::appendItem(store.root(), EQUIP_JW24);
    Stored page = contents.appendItem(TID_SCREEN_PAGES);
};

} // namespace

// Makes 200 random trees and checks two sides of merging: each gauge still computes the same, and
// no two remaining outputs compute the same. The seed is told on failure, so that a tree can be
// made again.
TEST(OutputMerges, LeaveWhatEachGaugeComputesAndNoDuplicates) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        std::mt19937 random(seed);
        StageTree tree;
        std::vector outputs{tree.output("a", {}), tree.output("b", {})};
        for (int count = 0; count < 30; ++count) {
            // The input is any earlier output, so no loop can arise. The last argument is 0 or 1
            // and fills the optional either way, so all 30 are automatic stages.
            Stored stage =
                tree.output("s" + std::to_string(count), outputs[random() % outputs.size()], random() % 2);
            // About one stage in four is reset by "a" or "b". Stages that differ only in this must
            // stay apart.
            if (random() % 4 == 0) stage.createReference(RID_RESET_SOURCE, VID_NAME, outputs[random() % 2]);
            outputs.push_back(stage);
        }
        // Each output gets a gauge, so none may vanish for want of use. The formulas are written
        // down before the merge, which changes the references.
        std::vector<std::pair<Stored, std::string>> gauges;
        for (const Stored& output : outputs)
            gauges.emplace_back(tree.gauge(output), StageTree::formula(output));

        mergeAutomaticOutputs(tree.contents.storeItem());
        std::set<std::string> formulas;
        for (const auto& [gauge, formula] : gauges) {
            ASSERT_EQ(StageTree::formula(gauge.getReference(RID_CHANNEL)), formula) << seed;
            formulas.insert(formula);
        }
        // Two stages that both add 1 to "a" without a reset share one formula, so one output has
        // to remain for them. Stages built on those two become equal in turn, so merging must
        // carry on along the chain.
        ASSERT_EQ(tree.contents.itemCount(TID_OUTPUT), formulas.size()) << seed;
    }
}

// Here the merge has to come to an end on 20001 stages, and must do so without a call depth that
// grows with the chain.
TEST(OutputMerges, EndOnLoopsAndOnVeryLongChains) {
    StageTree tree;
    Stored first = tree.output("first", {}, 1), last = first;
    for (int count = 0; count < 20000; ++count) last = tree.output(std::to_string(count), last, 1);
    // Closes the chain into a ring. From here on formula() can't be used, as it would go round
    // without end, so the test only asks whether the gauge still has a channel.
    first.createReference(RID_INPUT, VID_NAME, last);
    const Stored gauge = tree.gauge(last);
    mergeAutomaticOutputs(tree.contents.storeItem());
    EXPECT_TRUE(gauge.getReference(RID_CHANNEL));
}

// The length goes into bytes 10 to 13, lowest byte first. An image of 14 bytes ends right there
// and stays as it is; with 15 bytes, the field becomes 0F 00 00 00 and the byte behind it is kept.
TEST(DeviceImages, GetTheirLengthWhenTheyHaveRoomForMore) {
    std::string image(14, 'x');
    patchImageLength(image);
    EXPECT_EQ(image, std::string(14, 'x'));
    patchImageLength(image += 'x');
    // The size is given explicitly, as the literal contains null bytes at which the string would
    // otherwise end.
    EXPECT_EQ(image, std::string("xxxxxxxxxx\x0F\0\0\0x", 15));
}

TEST_F(Exports, DropWhatTheDisplayNeverUses) {
    const Item speed = receive("Speed");
    addPicture("spare.png");
    addPicture("hidden.png");
    addPicture("shown.png").setDithered(false);
    setProperty(addGauge(GAUGE_BITMAP), "gauge/graphicInput", "shown.png");
    setProperty(addGauge(GAUGE_BITMAP, nullptr, 2), "gauge/graphicInput", "hidden.png");
    uint16_t filterTid = 0;
    // Two gauges on page 1 have the same filter, and the one on page 2 has two, which makes four
    // filters before the export.
    for (const uint16_t id : {1, 1, 2}) {
        Gauge& gauge = addGauge(GAUGE_VALUE, "Speed", id);
        const SetupUndoScope step(*setup, "Filter");
        InputModifierChain chain(gauge.item(), RID_CHANNEL);
        filterTid = chain.addFilter()->getReference(RID_SENSOR)->getTid();
        if (id == 2) chain.addFilter();
        gauge.item()->insertValueT<double>(VID_WARNING_1_THRESHOLD, 1);
        gauge.item()->setReference(RID_WARNING_1_SOURCE, speed);
        // The units are set on the reference to the warning source, not on the channel. The export
        // has to drop them there.
        const Item reference = gauge.item()->findReferenceItem(RID_WARNING_1_SOURCE);
        reference->setString(VID_UNITS, "speed:kph");
    }
    // Switched off only now that it has content, so that its picture, gauge and filters have to be
    // dropped with it.
    page(2).toggleEnabled();
    CanTransmitMsg::create(*setup, 0, "Off", CanTransmitMsg::usualId).setEnabled(false);

    Stored contents;
    // The export may not touch the open setup, although it drops and merges so much.
    EXPECT_TRUE(changesNothing(*setup, [&] { contents = exported(); }));
    EXPECT_FALSE(pageOf(contents, 2));
    for (const Stored& gauge : pageOf(contents, 1).childRange(TID_GAUGE))
        EXPECT_FALSE(gauge.findReferenceItem(RID_WARNING_1_SOURCE).hasValue(VID_UNITS));
    EXPECT_FALSE(contents.findChild(TID_OUTPUT, "Off"));
    EXPECT_FALSE(pageOf(contents, 0).findGauge("Off"));
    // Of the four filters, two go with page 2 and the two equal ones on page 1 become one.
    int stages = 0;
    for (const Stored& output : contents.childRange(TID_OUTPUT))
        stages += output.getInteger(VID_NJ_MOD_TYPE) == 1;
    EXPECT_EQ(stages, 1);
    // Counts gauges on page 0 whose channel is an output with the filter as its sensor. There must
    // be one, not one for each gauge that used the filter.
    int monitors = 0;
    for (const Stored& gauge : pageOf(contents, 0).childRange(TID_GAUGE))
        monitors += gauge.getReference(RID_CHANNEL).getTid() == TID_OUTPUT &&
                    gauge.getReference(RID_CHANNEL).getReference(RID_SENSOR).getTid() == filterTid;
    EXPECT_EQ(monitors, 1) << "the filter also runs on other pages";
    EXPECT_EQ(contents.itemCount(filterTid), 1);
    EXPECT_GT(contents.itemCount(TID_FONT_TABLE), 0);
    EXPECT_TRUE(contents.findChild(TID_OUTPUT, "Speed").getReference(RID_INPUT).hasValue(VID_CANMASK));

    // Pictures lie at the root of the store, beside the contents. The unused one and the one on
    // the disabled page must both be missing.
    ASSERT_EQ(VM5_getItemCount(tree.root(), TID_BITMAP), 1);
    const Stored picture = Velmora5::getItemAt(tree.root(), TID_BITMAP, 0);
    EXPECT_EQ(picture.getString(VID_FILE_NAME), "shown.png");
    const auto bytes = picture.getBytes(VID_DATA);
    // Displays with 16-bit colour get raw RGB565 pixels, of which the last one of 16 by 8 is
    // checked. Others get a PNG file, which has 'P' as its second byte.
    if (setup->getDisplayType().has16BitColour)
        EXPECT_EQ(imageFromRgb565({bytes.data(), bytes.size()}, {16, 8}).GetRed(15, 7), 200);
    else
        EXPECT_EQ(bytes[1], 'P');
}

// Compares the rewritten channels with the logic worked out by hand, at values below, on, between
// and above the limits 8 and 12 that come from 10 with a tolerance of 2.
TEST_F(Exports, RewriteTolerancesWithoutChangingTheLogic) {
    const Item inputs[] = {receive("A"), receive("B")};
    const auto addLogic = [&](const String& name) {
        const Item channel = addChannel(*setup, ChannelKind::Logic, name);
        LogicConditionList(channel).addCondition();
        LogicConditionList(channel).addCondition();
        return channel;
    };
    struct Case {
        Comparator comparator;
        LogicOperator logic;
        String name;
    };
    std::vector<Case> cases;
    for (const Comparator comparator : {Comparator::Equal, Comparator::NotEqual})
        for (const LogicOperator logic : {LogicOperator::And, LogicOperator::Or, LogicOperator::Nor}) {
            cases.push_back({comparator, logic, String("Logic %0").arg(cases.size())});
            const Item channel = addLogic(cases.back().name);
            const LogicConditionList list(channel);
            // Positions 0 and 1 compare "A" and "B" with the tolerance in question. Position 2
            // asks whether "A" is greater than 8, where the tolerance must have no effect.
            for (const uint32_t position : {0, 1, 2}) {
                list.setInput(position, inputs[position % 2]);
                list.setComparator(position, position == 2 ? Comparator::Greater : comparator);
                list.setLimit(position, position == 2 ? 8 : 10);
                list.setTolerance(position, 2);
            }
            // Joins the first two conditions only. The link to the third keeps its default, which
            // the expected value below takes to be And.
            list.setLogic(0, logic);
            cases.push_back({comparator, logic, String("Logic %0").arg(cases.size())});
            // The twin uses the sensor of the first channel but has its own references to the
            // inputs, so a rewrite of the shared sensor must stay right for both channels.
            const Item twin = addLogic(cases.back().name);
            for (const uint32_t position : {0, 1, 2})
                LogicConditionList(twin).setInput(position, inputs[position % 2]);
            setSharedSensor(*twin, *channel->getReference(RID_SENSOR));
        }

    const auto rewritten = after({rewriteTolerances});
    const auto channel = [&](const String& name) { return channelOfItem(rewritten->findChannelItem(name)); };
    for (const double a : {7, 8, 9, 12, 13})
        for (const double b : {7, 8, 10, 12, 13}) {
            setCurrentValue(*channel("A"), a);
            setCurrentValue(*channel("B"), b);
            for (const auto& [comparator, logic, name] : cases) {
                // Both comparators include the limits: 8 and 12 count as equal and as not equal.
                const auto holds = [equal = comparator == Comparator::Equal](double value) {
                    return equal ? value >= 8 && value <= 12 : value <= 8 || value >= 12;
                };
                // Nor is the case in which the result of Or must be false. With Equal, a = 9 and b
                // = 13, Or gives true and Nor false, while And fails because of b. For a = 7 or 8
                // the third condition switches all of them off.
                const bool both = logic == LogicOperator::And
                                      ? holds(a) && holds(b)
                                      : (holds(a) || holds(b)) == (logic == LogicOperator::Or);
                EXPECT_EQ(getCurrentValue(*channel(name)).toBool(), both && a > 8)
                    << name << " " << a << " " << b;
            }
        }
    // The right values alone wouldn't show that the rewrite took place, so no condition may have a
    // tolerance left.
    for (const Stored& sensor : Stored(rewritten->getInfoItem().get()).childRange(TID_ALARM))
        for (const Stored& condition : sensor.childRange(TID_GROUP))
            EXPECT_FALSE(condition.hasValue(VID_TOLERANCE));
}

TEST_F(Exports, SwitchOffLogicChannelsThatHaveLostTheirInputs) {
    for (const char* const name : {"A", "B"}) receive(name);
    const auto addLogic = [&](const char* name, std::initializer_list<const char*> inputs) {
        const LogicConditionList list(addChannel(*setup, ChannelKind::Logic, name));
        // A new list already has its first condition, so one is added only from the second input
        // on. The position moves on in the last call that uses it.
        for (uint32_t position = 0; const char* const input : inputs) {
            if (position > 0) list.addCondition();
            list.setInput(position, setup->findChannelItem(input));
            list.setComparator(position, Comparator::Less);
            list.setLimit(position++, 5);
        }
        return list;
    };
    addLogic("Only B", {"B"});
    addLogic("Both", {"A", "B"});
    addLogic("Any", {"A", "B"}).setLogic(0, LogicOperator::Or);
    // Removed after the conditions were set, so they now refer to a channel that is gone.
    setup->part<UnifiedChannelModel>().findByName("B")->remove();
    const auto exported = after({dropLostConditions, optimizeSetup});
    // With 0 the condition "A" < 5 holds, so a channel that is off is off because of the lost
    // input.
    setCurrentValue(*exported->findChannelItem("A")->getChannel(), 0);
    // "Only B" has nothing left to switch it on. "Both" needs "B" and so stays off, though "A"
    // holds. "Any" can still rest on "A" alone.
    for (const auto& [name, isOn] : {std::pair("Only B", false), {"Both", false}, {"Any", true}}) {
        const Item channel = exported->findChannelItem(name);
        for (const LogicTerm& term : readLogicChannelTerms(*channel)) EXPECT_FALSE(term.lostChannel) << name;
        EXPECT_EQ(getCurrentValue(*channel->getChannel()).toBool(), isOn) << name;
    }
}

TEST_F(Exports, MakeTextsOfPlaceholdersThatLookTheSame) {
    receive("Oil Pressure");
    Gauge& gauge = addGauge(GAUGE_VALUE, "Oil Pressure", 1, {300, 40, 50, 20});
    setProperty(gauge, "gauge/formatString", "@name");
    gauge.item()->setInteger(VID_JUSTIFY, 2);
    const auto fixed = after({fixPlaceholderTexts});
    const Item text = getPageItem(*fixed, 1)->itemAt(TID_GAUGE, 1);
    EXPECT_EQ(text->getInteger(VID_GAUGE), GAUGE_TEXT);
    EXPECT_EQ(text->getString(VID_VARSTR), "Oil Pressure");
    // The kind and the text were checked above; this compares the drawn pages, so a shift of the
    // text in its narrow box would show as well.
    EXPECT_TRUE(looks(*fixed, 1) == looks(*setup, 1));
}

TEST_F(Exports, MakeNeedlesOfRoundTachosThatLookAlike) {
    receive("RPM");
    addGauge(GAUGE_ROUND_TACHO, "RPM");
    const auto needles = after({replaceRoundTachos, convertPictures});
    EXPECT_EQ(getPageItem(*needles, 1)->itemAt(TID_GAUGE, 1)->getInteger(VID_GAUGE), GAUGE_RTACHO_BMP);
    const std::string before = looks(*setup, 1), now = looks(*needles, 1);
    // Counts colour bytes that differ by more than 100, which leaves out slight changes of shade.
    // The casts matter because char may be signed. Divided by 3 this is roughly a number of
    // pixels, and it must stay below 200 * 200 / 25 = 1600.
    int different = 0;
    for (size_t at = 0; at < now.size(); ++at)
        different += std::abs(uint8_t(now[at]) - uint8_t(before[at])) > 100;
    EXPECT_LT(different / 3, 200 * 200 / 25) << "only edges and the needle's place may differ";
}

TEST_F(Exports, LightLampsByTheirInputUnlessTheyShowColours) {
    const Item speed = receive("Speed");
    // Makes two pairs of lamps, so the warning gauges follow in this order: lamp with direct off,
    // unconnected, lamp with direct on, unconnected.
    for (const bool isDirect : {false, true}) {
        Gauge& lamp = addGauge(GAUGE_WARNING, "Speed");
        Gauge& unconnected = addGauge(GAUGE_WARNING);
        setProperty(lamp, "gauge/Warning/direct", isDirect ? "1" : "0");
        ColourGradient colours;
        colours.setStyle(ColourGradient::Style::BlueRed);
        const SetupUndoScope step(*setup, "Choose colours");
        for (const Gauge* const each : {&lamp, &unconnected})
            InputModifierChain(each->item(), RID_CHANNEL).setGradient(colours);
    }
    std::vector<std::string> inputs;
    const Stored contents = exported();
    for (const Stored& gauge : pageOf(contents, 1).childRange(TID_GAUGE))
        if (gauge.getInteger(VID_GAUGE) == GAUGE_WARNING)
            inputs.push_back(gauge.getReference(RID_CHANNEL).getUtf8String(VID_NAME));
    ASSERT_EQ(inputs.size(), 4u);
    // With direct off the colours don't count, so the lamp is connected to "Speed" itself. With
    // direct on, the third lamp must keep a channel of its own between itself and "Speed".
    EXPECT_EQ(inputs[0], "Speed");
    EXPECT_EQ(inputs[1], "");
    EXPECT_NE(inputs[2], "Speed");
}

TEST_F(Exports, GiveCrcsTheirDefinitionAndRefuseUnsoundOnes) {
    const CanTransmitMsg message = CanTransmitMsg::create(*setup, 0, "Dash", CanTransmitMsg::usualId);
    message.setFormat(CanTransmitFormat::Dbc);
    const CanTransmitSignal crc = message.addSpecialSignal(-1, CanTransmitType::Crc);
    const SetupUndoScope step(*setup, "Preset");
    const Item preset = addCrcPreset(*setup, "J1850");
    // The polynomial and the range are read back from the exported signal below, so the definition
    // must travel from the preset into the signal.
    CanTransmitCrcDefinition{.polynomial = 0x1D, .ranges = {{1, 8}}}.write(*preset);
    crc.setCrcPreset(preset);
    const Stored signal = exported().findChild(TID_OUTPUT, "Dash").getItem(TID_SIGNAL, 0);
    EXPECT_EQ(signal.getInteger(VID_CRC_POLY_64), 0x1Du);
    EXPECT_EQ(signal.itemCount(TID_CRC_RANGE), 1);

    // The message is now shorter than the range of the CRC reaches, so the export must refuse it
    // instead of giving an image.
    message.setDlc(4);
    EXPECT_THROW(exportSetup(savedCopy()), quor::Exception);
}

TEST_F(Exports, TellOfAFontThatIsntInstalled) {
    {
        // The block ends the undo step before the export.
        const SetupUndoScope step(*setup, "Set font");
        GaugeFont("Race Digital", 20).writeToItem(*addGauge(GAUGE_TEXT, nullptr, 1).item());
    }
    exported();
    ASSERT_EQ(warnings.size(), 1u);
    // Only the beginning is compared, as the rest depends on the font that takes its place.
    EXPECT_TRUE(
        warnings.front().StartsWith(L"The font 'Race Digital' isn't installed, so 1 text is drawn in"));
}

// The angle needs firmware 03V32. Neither an export without a firmware version nor one for exactly
// that version may warn; the one before it must, and only once for the two gauges.
TEST_F(FirmwareChecks, WarnOfWhatTheFirmwareLacks) {
    for (const uint16_t id : {1, 2})
        setProperty(addGauge(GAUGE_SHAPE, nullptr, id), "gauge/angleDegrees", "30");
    exported();
    exported({.firmware = FirmwareVersion::parse("03V32")});
    // Covers both exports above, as the warnings add up.
    EXPECT_EQ(warnings, std::vector<String>());
    exported({.firmware = FirmwareVersion::parse("03V31")});
    EXPECT_EQ(warnings,
              std::vector<String>{"Shape Gauge Angle: This feature may not be supported on the "
                                  "target device firmware version 03V31. Requires firmware version: 03x32+"});
}

TEST_F(Exports, HeedTheirOptionsAndCanBeCancelled) {
    EXPECT_EQ(exported({.serialNumbers = {4711}}).getInteger(VID_SERIAL_NUMBER_RESTRICTION), 4711u);
    // Calls exportSetup directly, because exported() would reject an image whose length field is
    // still zero. The member result thus remains that of the export before, which is saved below.
    EXPECT_EQ(exportSetup(savedCopy(), {.patchesLength = false}).image.substr(10, 4), std::string(4, '\0'));

    saveRawSetup(result, pathOf("raw"));
    ASSERT_EQ(tree.openFile(pathOf("raw")), 0u);
    const Stored package = Velmora5::getItemAt(tree.root(), 23, 0);
    EXPECT_EQ(package.getInteger(VID_INDEX_32), setup->getDisplayType().rawSetupTypeIndex);
    EXPECT_TRUE(std::ranges::equal(package.getBytes(VID_DATA), result.image));
    EXPECT_THROW(saveRawSetup(result, pathOf("no/folder")), quor::Exception);

    quor::WorkProgress progress;
    // The cancelling comes from within the export, at the first message it gives, so this tests a
    // stop on the way rather than a refusal to start.
    EXPECT_THROW(exportSetup(savedCopy(), {}, {[&](auto, auto&) { progress.cancel(); }, &progress}),
                 quor::OperationAbortedException);
    EXPECT_THROW(exportSetup(pathOf("missing")), quor::Exception);
}

TEST_F(Exports, RunEightAtOnceAndGiveOneImage) {
    createTestSetup(DISPLAY_JW6)->saveCopy(pathOf("test"));
    std::vector<std::future<ExportedSetup>> running;
    // The launch policy forces separate threads; otherwise the work could be put off until get().
    // Each task has its own copy of the path.
    for (int count = 0; count < 8; ++count)
        running.push_back(
            std::async(std::launch::async, [path = pathOf("test")] { return exportSetup(path); }));
    // A ninth export runs here while the others may still be busy. All of them read the same file
    // and must give the same bytes, so the image may depend on the setup alone.
    const std::string image = exportSetup(pathOf("test")).image;
    // Compared within EXPECT_TRUE, so that a failure doesn't print whole images.
    for (auto& each : running) EXPECT_TRUE(each.get().image == image);
}

TEST_F(Exports, BringTheRecordTableAndTheLoggersSetup) {
    ASSERT_TRUE(setup->getDisplayType().hasLogging);
    // The two rates tell the cases apart: 3 is for logging "Speed" and must not be in the image,
    // while 5 belongs to the sent message and must be.
    LoggerChannel(unifiedChannelOfItem(receive("Speed"))).setRate(3);
    CanTransmitMsg::create(*setup, 0, "Sent", CanTransmitMsg::usualId, 5);
    const Stored image = exported();
    EXPECT_TRUE(pageOf(image, 0).findGauge("LOGGER"));
    EXPECT_FALSE(image.findChild(TID_OUTPUT, "Speed").hasValue(VID_ABS_RATE));
    EXPECT_EQ(image.findChild(TID_OUTPUT, "Sent").getInteger(VID_ABS_RATE), 5u);
    EXPECT_TRUE(result.loggerSetup.empty());
    // The logger's setup is made only on request. This call also reopens the tree, so image isn't
    // read after it.
    exported({.withLoggerSetup = true});
    ASSERT_EQ(tree.openBytes(result.loggerSetup), 0u);
    EXPECT_TRUE(VM5_findUtf8(tree.root(), TID_OUTPUT, VID_NAME, "Speed"));

    // A locked setup must yield the same logger setup as the open one it was built from.
    buildLockedSetup(savedCopy()).save(pathOf("locked"));
    EXPECT_TRUE(exportSetup(pathOf("locked"), {.withLoggerSetup = true}).loggerSetup == result.loggerSetup);
}
