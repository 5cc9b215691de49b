/*
 * Writes setups as XML, reads them back and compares, and checks how files are taken that were
 * edited, written by hand, made by older programs or damaged. Most tests build a setup in memory,
 * get its text with written, change one spot with replaced and hand the text to read, which
 * returns the new setup together with its messages. All of this goes through the one file at path,
 * so each call overwrites the result of the one before. Edited words should win over the stored
 * data beside them, and whatever can't be taken must be named in a message.
 */
#include "exchange/xml/display_setup_xml.h"

#include <set>

#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_crc.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/can_transmit_signal.h"
#include "can/transmit/conversion_channel.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/components/component_copy.h"
#include "exchange/export/export_setup.h"
#include "exchange/whole_setup.h"
#include "exchange/xml/stored_rest.h"
#include "features/events/event_effects.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_program_builder.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_setup.h"
#include "features/logic/logic_condition_list.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/product.h"
#include "framework/serial/xml/dom.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/files.h"
#include "framework/services/work_pauses.h"
#include "gauges/gauge_gradient_items.h"
#include "gauges/gauge_group.h"
#include "graphics/colours/colour_map_presets.h"
#include "graphics/fonts/font_setup.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_parts.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/setup_update_listener.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/store/reference_labels.h"
#include "support/damaged_input.h"
#include "support/edit_checks.h"
#include "support/printed_by.h"

namespace {

using quor::String;

/// A setup with gauges only on its first page, to save time.
struct SmallSetup : WholeSetup {
    explicit SmallSetup(uint16_t displayType = DISPLAY_JW6) : WholeSetup(displayType) {
        const SetupUndoScope step(*setup, "Clear");
        // Page 1 keeps the gauge that a new setup has there. Therefore the first gauge or group
        // that a test adds to it has index 1, not 0.
        for (const uint16_t id : setup->part<Screen>().pageIds())
            if (id > 1) page(id).gaugeModel().clear();
    }
};

class SetupXmlFiles : public testing::Test, protected SmallSetup {
  protected:
    // Fails the test if writing gives any message. Tests that expect one call writeDisplaySetupXml
    // themselves.
    std::string written(::Setup& source) const {
        EXPECT_EQ(texts(writeDisplaySetupXml(source, path)), "");
        return quor::readFileBytes(path);
    }
    // The returned setup is null if the file was refused, and the messages then tell why.
    ImportedSetup read(const std::string& xml) const {
        quor::writeFileBytes(path, xml);
        return readDisplaySetupXml(path);
    }
    /// Writes the setup and reads it again. Also checks that the result gives the same file.
    std::shared_ptr<::Setup> readBack(::Setup& source) const {
        const std::string xml = written(source);
        const ImportedSetup back = read(xml);
        EXPECT_EQ(texts(back.messages), "");
        // Throws because the callers use the result at once, which a failed expectation wouldn't
        // prevent.
        if (!back.setup) throw std::runtime_error("not read");
        // The second writing replaces setup.xml, so the first text is put aside for the
        // comparison.
        quor::writeFileBytes(pathOf("first.xml"), xml);
        written(*back.setup);
        // diff prints nothing for equal files. If they differ, the first 40 lines are enough to
        // see where.
        EXPECT_EQ(printedBy("cd " + folder.path.string() + "; diff first.xml setup.xml | head -40"), "");
        return back.setup;
    }
    // Puts a bar behind each text, so two messages read "a|b|" and an empty string means that
    // there were none.
    static std::string texts(const TransferLog& messages) {
        std::string all;
        for (const TransferMessage& message : messages) all += message.text.toUtf8() + "|";
        return all;
    }
    // Replaces the first occurrence only, so a test that means a later one must cut the text
    // before it. If nothing is found, the expectation names the missing text and replace throws.
    static std::string replaced(std::string text, const std::string& from, const std::string& to) {
        EXPECT_NE(text.find(from), std::string::npos) << from;
        return text.replace(text.find(from), from.size(), to);
    }

    const String path = pathOf("setup.xml");
};

/// A value for which the XML has no readable element.
constexpr uint16_t untoldVid = VID_TAGS;

// Marks an item and everything below it with a value that the XML can keep only in its stored
// data.
void tagAll(SetupItem& item) {
    item.setString(untoldVid, "kept");
    // References lead to other items and aren't parts of this one, so they get no mark. A sensor
    // that a channel refers to must be tagged separately.
    for (const uint16_t tid : item.getTypeList())
        if (tid != TID_REFERENCE && tid != TID_XREF)
            for (const auto& child : item.getGroup(tid)->items()) tagAll(*child);
}

// Counts the marks in a whole tree. If an import loses a single one, the sum differs from that of
// the source.
size_t countTags(const SetupItemAdaptor& item) {
    size_t count = item.hasValue(untoldVid);
    for (const uint16_t tid : Velmora5::getTypeList(item.storeItem()))
        for (const SetupItemAdaptor child : item.childRange(tid)) count += countTags(child);
    return count;
}

/// Called with the place of each word, such as "/channels1/channel:Fast1/comment1". It may change the word.
using WordVisitor = std::function<void(const std::string& place, std::string& word)>;

// Walks through an element and its children and shows each value to the visitor. The place names
// the path, and attributes add their name, such as "/limit1@value".
void visitWords(quor::DomElement& element, const std::string& place, const WordVisitor& visit) {
    for (const char* const attribute : {"value", "priority"})
        if (const auto value = element.attribute(attribute)) {
            // An attribute is handed out as a copy and has to be written back. Text nodes are
            // changed directly.
            std::string word(*value);
            visit(place + "@" + attribute, word);
            element.setAttribute(attribute, word);
        }
    // Numbers the children that share a key, so that places stay distinct: two inputs named RPM
    // become "input:RPM1" and "input:RPM2".
    std::map<std::string, int> counts;
    for (const auto& node : element.children()) {
        if (quor::DomText* const text = node->asText()) visit(place, text->text);
        quor::DomElement* const child = node->asElement();
        // These elements contain encoded data, in which changing a single word would make no
        // sense.
        if (!child || child->name() == "stored" || child->name() == "data") continue;
        const std::optional<std::string_view> name = child->attribute("name");
        const std::string key = child->name() + (name ? ":" + std::string(*name) : "");
        visitWords(*child, place + "/" + key + std::to_string(++counts[key]), visit);
    }
}

// Starts below the root element with an empty place, so that places begin with a slash. The result
// is the text with all changes of the visitor.
std::string visitDocument(const std::string& text, const WordVisitor& visit) {
    quor::Dom document;
    EXPECT_TRUE(quor::XmlCodec().parseText(document, text));
    visitWords(*document.root().findElement("display_setup"), "", visit);
    return quor::XmlCodec().writeString(document);
}

/// Returns another valid word if one is known.
std::optional<std::string> otherWord(const std::string& word) {
    static const std::map<std::string, std::string> others{
        {"Less", "Greater"}, {"And", "Or"},        {"<>", "="},
        {"#100", "#123"},    {"$1 * 2", "$1 * 3"}, {"test-1.png", "test-0.png"},
    };
    // Turns 1 into 0 and 0 into 1, so a number that stands for yes or no stays valid. Others go up
    // by one, such as 5 to 6.
    if (const auto number = quor::parseNumber<int>(word))
        return *number == 1 ? "0" : std::to_string(*number + 1);
    const auto found = others.find(word);
    return found == others.end() ? std::nullopt : std::optional(found->second);
}

class XmlOfTestSetups : public SetupXmlFiles, public testing::WithParamInterface<uint16_t> {};

/// Returns a quarter of the displays. Each quarter is tested in a separate process.
std::vector<uint16_t> quarterOfDisplays(size_t which) {
    std::vector<uint16_t> types;
    // Takes every fourth type: quarter 1 gets the indexes 1, 5, 9 and so on. The four quarters
    // together cover each type once.
    for (size_t index = which; index < selectableDisplayTypes().size(); index += 4)
        types.push_back(selectableDisplayTypes()[index]);
    return types;
}

} // namespace

TEST_P(XmlOfTestSetups, IsWellFormedComesBackAndCanBeExported) {
    const std::shared_ptr<::Setup> original = createTestSetup(GetParam());
    const std::shared_ptr<::Setup> back = readBack(*original);
    // Lets an independent parser judge the file, because the program's own reader could share a
    // mistake with its writer.
    EXPECT_EQ(printedBy("xmllint --noout " + path.toUtf8() + " 2>&1"), "");
    // The pixels are compared as a truth value, since a failed EXPECT_EQ would print whole images.
    for (const uint16_t id : original->part<Screen>().pageIds())
        if (!original->part<Screen>().page(id)->isDefaultPage())
            EXPECT_TRUE(looks(*back, id) == looks(*original, id)) << "page " << id;
    EXPECT_TRUE(reopensUnmodified(*back));
    back->saveCopy(pathOf("back"));
    EXPECT_NO_THROW(exportSetup(pathOf("back")));
}

// Each suite has a name of its own, by which a test run can pick one quarter.
INSTANTIATE_TEST_SUITE_P(First, XmlOfTestSetups, testing::ValuesIn(quarterOfDisplays(0)));
INSTANTIATE_TEST_SUITE_P(Second, XmlOfTestSetups, testing::ValuesIn(quarterOfDisplays(1)));
INSTANTIATE_TEST_SUITE_P(Third, XmlOfTestSetups, testing::ValuesIn(quarterOfDisplays(2)));
INSTANTIATE_TEST_SUITE_P(Fourth, XmlOfTestSetups, testing::ValuesIn(quarterOfDisplays(3)));

TEST_F(SetupXmlFiles, BringBackWhatFeaturesKeep) {
    // The notes contain what XML could spoil: markup characters, a line break, spaces at the start
    // and end of a line, and a letter outside ASCII in UTF-8.
    setNotes(*setup, "Wet <race>\n  & \xC3\x96l ");
    const Item speed = receive("Speed"), logic = addChannel(*setup, ChannelKind::Logic, "Fast");
    CanSetupSignal(speed).scaling().setUnits(quor::units::UnitID::fromText("speed:mph"));
    CanSetupSignal(speed).timing().setRate(20);
    LogicConditionList(logic).setInput(0, speed);
    LogicConditionList(logic).setTolerance(0, 2.5);
    setup->part<AlarmTriggerModel>().setTrigger(*unifiedChannelOfItem(logic), true);
    const Item left = addChannel(*setup, ChannelKind::Scalar, "Left"),
               right = addChannel(*setup, ChannelKind::Scalar, "Right");
    // "Right" now uses the sensor of "Left", so the file has to express that two channels share
    // one.
    setSharedSensor(*right, *left->getReference(RID_SENSOR));
    // "Left" reads a channel that was added after it. A reader that ties inputs while it makes the
    // channels could miss it.
    setSourceItem(left, RID_INPUT, right);
    const CanTransmitMsg message = CanTransmitMsg::create(*setup, 0, "Dash", CanTransmitMsg::usualId);
    message.setFormat(CanTransmitFormat::Dbc);
    message.addSignal().setSourceChannel(speed);
    message.signalAt(0).setDbcFactor(0.25);
    addPicture("plain.png").setDithered(false);
    // The gauge below finds this picture as "logo.png", without the folder in its name.
    addPicture("/pictures/logo.png");
    setProperty(addGauge(GAUGE_BITMAP, nullptr, 4), "gauge/graphicInput", "logo.png");
    embedFont(*setup, variableFontFile);
    Gauge &filtered = addGauge(GAUGE_VALUE, "Speed"), &bar = addGauge(GAUGE_VT_BAR, "Speed");
    {
        // One scope turns the following edits into a single undo step.
        const SetupUndoScope step(*setup, "Edit");
        InputModifierChain(filtered.item(), RID_CHANNEL).addFilter();
        CanPortSetup(*setup, 0).setBitRateText("250k");
        CanPortSetup(*setup, 0).setStatusTxId(quor::CanId::standard(0x321));
        // The checksum signal lands behind the existing one, which is why the check below looks
        // for its preset at index 1.
        message.addSpecialSignal(-1, CanTransmitType::Crc).setCrcPreset(addCrcPreset(*setup, "J1850"));
        page(3).setName("Race");
    }
    page(1).gaugeModel().group({filtered.shared_from_this(), bar.shared_from_this()});
    page(2).toggleEnabled();

    std::shared_ptr<::Setup> back;
    // Writing has to leave the setup as it was, so the whole round trip runs inside this check.
    EXPECT_TRUE(changesNothing(*setup, [&] { back = readBack(*setup); }));
    EXPECT_EQ(getNotes(*back), getNotes(*setup));
    for (const Item& channel : getChannelItems(*setup)) {
        // Compares each output with its twin of the same name, including values for which there's
        // no separate check below.
        if (channel->getTid() != TID_OUTPUT) continue;
        const Item twin = back->findChannelItem(channel->getString(VID_NAME));
        ASSERT_TRUE(twin) << channel->getString(VID_NAME);
        EXPECT_TRUE(StoredRest(channel.get(), twin.get(), {}).isEmpty()) << channel->getString(VID_NAME);
        if (const Item sensor = channel->getReference(RID_SENSOR))
            EXPECT_TRUE(StoredRest(sensor.get(), twin->getReference(RID_SENSOR).get(), {}).isEmpty());
    }
    // The loop above would miss channels that the import has added, but the counts would differ.
    EXPECT_EQ(getChannelItems(*back).size(), getChannelItems(*setup).size());
    EXPECT_EQ(CanSetupSignal(back->findChannelItem("Speed")).timing().rate(), 20u);
    EXPECT_EQ(CanPortSetup(*back, 0).bitRateText(), "250k");
    EXPECT_EQ(CanPortSetup(*back, 0).statusTxId(), quor::CanId::standard(0x321));
    EXPECT_TRUE(CanTransmitMsg(back->findChannelItem("Dash")).signalAt(1).crcPreset());
    EXPECT_EQ(back->part<AlarmTriggerModel>().triggers().size(), 1u);
    EXPECT_FALSE(back->part<GraphicModel>().findGraphic("plain.png")->isDithered());
    EXPECT_EQ(embeddedFontItems(*back).at(0).getString(VID_FONT),
              embeddedFontItems(*setup).at(0).getString(VID_FONT));
    const Screen& screen = back->part<Screen>();
    EXPECT_FALSE(screen.page(2)->isEnabled());
    EXPECT_EQ(screen.page(3)->name(), "Race");
    const GaugeGroup* const group = screen.page(1)->gaugeModel().root().childAt(1)->asGroup();
    ASSERT_EQ(group->childCount(), 2);
    // The filtered gauge was the first member of the group and must have kept both its place and
    // its filter.
    EXPECT_EQ(InputModifierChain(group->childAt(0)->item(), RID_CHANNEL).filters().size(), 1u);
}

TEST_F(SetupXmlFiles, BringBackTheUnitsOfTheDisplaysOwnChannels) {
    // Maps each channel's name to the units it's shown in, so a lost channel shows up as well as a
    // wrong unit.
    const auto shownUnits = [](const ::Setup& owner) {
        std::map<String, String> units;
        for (const auto& channel : owner.part<UnifiedChannelModel>().rows())
            units[channel->name()] = channel->displayUnits().toText();
        return units;
    };
    UnitPreferences& preferences = setup->part<UnitPreferences>();
    preferences.applyPreset(UnitPreferences::Preset::US);
    preferences.apply();
    EXPECT_EQ(shownUnits(*readBack(*setup)), shownUnits(*setup));
    // The second round covers the other case, in which channels pass on the units of their source
    // and don't have their own.
    for (const auto& channel : channels.rows())
        if (channel->member(UnifiedChannel::Member::Units))
            channel->setUnitsMode(ChannelUnitsMode::PassThrough);
    EXPECT_EQ(shownUnits(*readBack(*setup)), shownUnits(*setup));
}

TEST_F(SetupXmlFiles, BringBackTheConvertedInputOfAnIntegral) {
    const CanSetupSignal rate(receive("Rate"));
    // The signal comes in litres per hour while the integral is given in litres, which is what
    // brings up the question of a conversion stage.
    rate.scaling().setUnits(quor::units::UnitID::fromText("volume_flow:L/h"));
    UnifiedChannel& used = *unifiedChannelOfItem(addChannelWithTID(*setup, TID_INTEGRATOR, "Used"));
    used.setSource(RID_INPUT, rate.unifiedChannel());
    used.setSensorUnits(quor::units::UnitID::fromText("volume:L"));
    const auto isConverted = [](const ::Setup& owner) {
        return bool(InputModifierChain(owner.findChannelItem("Used"), RID_INPUT).conversionStage());
    };
    // Expects the same as in the source and not simply true, as the setup and not this test
    // decides whether the input needs a conversion.
    EXPECT_EQ(isConverted(*readBack(*setup)), isConverted(*setup));
}

/// Earlier versions stored Input Units only in the stage that converts the input.
TEST_F(SetupXmlFiles, KeepAnInputConvertedWhoseUnitsStandOnlyInTheStage) {
    const auto flow = [](const char* units) { return quor::units::UnitID::fromText(units); };
    const CanSetupSignal rate(receive("Rate"));
    rate.scaling().setUnits(flow("volume_flow:L/s"));
    UnifiedChannel& used = *unifiedChannelOfItem(addChannelWithTID(*setup, TID_INTEGRATOR, "Used"));
    used.setSource(RID_INPUT, rate.unifiedChannel());
    // The signal is now shown in L/h while the counter goes on expecting L/s, so its input has to
    // be converted.
    rate.unifiedChannel()->overrideDisplayUnits(flow("volume_flow:L/h"));
    ASSERT_EQ(getInputUnits(*used.item()), flow("volume_flow:L/s"));
    const std::string xml = written(*setup);
    // Other channels may have the same element, so the text is replaced only from this channel on.
    const size_t channel = xml.find("<channel name=\"Used\"");

    const ImportedSetup back =
        read(xml.substr(0, channel) +
             replaced(xml.substr(channel), "<input_units>volume_flow:L/s</input_units>", ""));
    UnifiedChannel& counter = *unifiedChannelOfItem(back.setup->findChannelItem("Used"));
    const auto isConverted = [&] {
        return bool(InputModifierChain(counter.item(), RID_INPUT).conversionStage());
    };
    EXPECT_TRUE(isConverted());
    EXPECT_EQ(getInputUnits(*counter.item()), flow("volume_flow:L/s"));
    // A conversion that was restored from the stage must not come back after the user has removed
    // the units.
    counter.setInputUnits({});
    EXPECT_FALSE(isConverted()) << "cleared by the user";
}

TEST_F(SetupXmlFiles, BringBackTheConvertedInputOfASensorFromTheLibrary) {
    using quor::units::UnitID;
    const CanSetupSignal voltage(receive("Voltage"));
    voltage.scaling().setUnits(UnitID::fromText("voltage:V"));
    const Velmora5::Session library;
    // One sensor names the units it expects, the other leaves them open. The results differ by a
    // factor of 1000, so mixing up the two cases can't go unnoticed.
    for (const auto& [name, inputUnits] : {std::pair("Named", "voltage:mV"), {"Unnamed", ""}}) {
        SetupItemAdaptor sensor = SetupItemAdaptor(library.root()).appendItem(TID_SCALAR);
        sensor.insertValueT<double>(VID_MULTIPLIER, 2);
        sensor.setString(VID_UNITS, "pressure:bar");
        sensor.setString(VID_INPUT_UNITS, inputUnits);
        UnifiedChannel& pressure = *unifiedChannelOfItem(addChannelWithTID(*setup, TID_SCALAR, name));
        pressure.setSource(RID_INPUT, voltage.unifiedChannel());
        setSensorFromLibrary(*pressure.item(), sensor);
        pressure.overrideDisplayUnits(UnitID::fromText("pressure:kPa"));
    }
    const auto pressures = [](const ::Setup& car) {
        const auto valueOf = [&](const char* name) {
            return getCurrentValue(*unifiedChannelOfItem(car.findChannelItem(name))->displayChannel())
                .toDouble();
        };
        // Sets the voltage before both results are read, so each call computes them anew from the
        // same 3 V.
        setCurrentValue(*unifiedChannelOfItem(car.findChannelItem("Voltage"))->displayChannel(), 3);
        return std::pair(valueOf("Named"), valueOf("Unnamed"));
    };
    // 3 V are 3000 mV, times 2 gives 6000 bar, which is 600000 kPa. Without input units the 3 is
    // taken as it is: 6 bar, or 600 kPa.
    EXPECT_NEAR(pressures(*setup).first, 600'000, 1e-6);
    EXPECT_NEAR(pressures(*setup).second, 600, 1e-6);
    EXPECT_EQ(pressures(*readBack(*setup)), pressures(*setup));
    // Showing the voltage in other units is a separate case: the copy must still calculate as the
    // source does.
    voltage.unifiedChannel()->overrideDisplayUnits(UnitID::fromText("voltage:mV"));
    EXPECT_EQ(pressures(*readBack(*setup)), pressures(*setup));
}

TEST_F(SetupXmlFiles, BringBackTheSettingsOfEachFuelCounter) {
    const SmallSetup car(DISPLAY_KLX_JW7);
    // Different start values show whether a setting ends up in the wrong counter. One is zero,
    // which must not be mistaken for a missing value.
    const std::pair<const char*, double> counters[] = {{"Fuel Left", 110}, {"Fuel Total", 0}};
    for (const auto& [name, start] : counters) {
        const Item channel = addChannelWithTID(*car.setup, TID_FUEL, name);
        const SetupUndoScope scope(*car.setup, "Set");
        channel->getReference(RID_SENSOR)->insertValueT<double>(VID_RESET_VALUE, start);
    }
    // The same settings have to survive two ways: through the XML, and through copying both
    // channels into a new setup.
    const std::shared_ptr<::Setup> back = readBack(*car.setup), pasted = ::Setup::createNew(DISPLAY_KLX_JW7);
    copyComponents({car.setup->findChannelItem("Fuel Left"), car.setup->findChannelItem("Fuel Total")},
                   *pasted);
    for (const auto& [name, start] : counters)
        for (const auto& copy : {back, pasted})
            EXPECT_EQ(
                copy->findChannelItem(name)->getReference(RID_SENSOR)->getValueTP<double>(VID_RESET_VALUE),
                start)
                << name;
}

TEST_F(SetupXmlFiles, BringBackLedRules) {
    const SmallSetup leds(DISPLAY_WZN_510);
    const Item rule = addLedRule(*addLedGroup(*leds.setup, "Pit"), "Limiter");
    {
        const SetupUndoScope step(*leds.setup, "Switch off");
        // The program is built before the rule is switched off, so the setup contains both a built
        // program and a later change.
        LEDProgramBuilder(*leds.setup).build();
        rule->insertValueT<bool>(VID_ENABLED, false);
    }
    // Checks the unchanged file first. Its result isn't needed, since readBack has its own
    // expectations.
    readBack(*leds.setup);
    // Renaming the rule in the text makes the stored LED program outdated. The rule itself must
    // come back, still switched off.
    const std::shared_ptr<::Setup> back =
        read(replaced(written(*leds.setup), "rule name=\"Limiter\"", "rule name=\"Pit speed\"")).setup;
    const std::vector<Item> rules = ledRulesOf(*back->getInfoItem());
    ASSERT_EQ(rules.size(), ledRulesOf(*leds.setup->getInfoItem()).size());
    EXPECT_FALSE(rules.back()->getBool(VID_ENABLED, true));
    EXPECT_EQ(back->part<LEDSetup>().ruleLedGauge()->itemCount(TID_GROUP), 0u)
        << "an outdated program is dropped";
}

TEST_F(SetupXmlFiles, BringBackGradients) {
    receive("Speed");
    // Without presets of its own the setup writes no such element.
    EXPECT_EQ(written(*setup).find("colour_map_presets"), std::string::npos);
    ColourGradient custom;
    custom.addStop({{255, 0, 0}, 0});
    custom.addStop({{0, 40, 255}, 0.7});
    ColourMapPresets(*setup).create("Heat", custom);
    // This gradient has no stops and refers to the preset by name, while the other one brings its
    // own stops. Both kinds must survive.
    const ColourGradient shared{.style = ColourGradient::Style::SharedPreset, .stops = {}, .preset = "Heat"};
    const auto gradientOf = [](const auto& gauge, const char* name) {
        for (const FlatProperty& row : gauge->properties().list().rows())
            if (row.property->getName() == name) return row.property;
        // Throws because the callers use the property at once.
        throw std::runtime_error(name);
    };
    using Map = quor::TypedProperty<ColourGradient>;
    for (const ColourGradient& gradient : {custom, shared}) {
        Gauge& gauge = addGauge(GAUGE_VT_BAR, "Speed");
        setProperty(gauge, "gauge/colourSourceInput", "Speed");
        dynamic_cast<Map&>(*gradientOf(&gauge, "gauge/colourSourceColourMap")).assignValue(gradient);
        const SetupUndoScope step(*setup, "Fill");
        ColourGradient fill;
        setGaugeGradient(gauge, fill, ColourGradient::FillType::Fill, gradient);
    }

    const std::shared_ptr<::Setup> back = readBack(*setup);
    EXPECT_EQ(findColourGradient(back->getInfoItem().get(), "Heat"), findColourGradient(info.get(), "Heat"));
    const GaugeList before = page(1).gaugeModel().allGauges(),
                    now = back->part<Screen>().page(1)->gaugeModel().allGauges();
    // Index 0 is the gauge that the page had from the start. The two added ones follow in the
    // order of the loop above.
    for (const size_t index : {1, 2}) {
        for (const char* const name : {"gauge/colourSourceColourMap", "gauge/fillGradient"})
            EXPECT_TRUE(gradientOf(before[index], name)->equals(*gradientOf(now.at(index), name)))
                << name << index;
        // Two empty gradients would also be equal, so this makes sure that there was something to
        // compare.
        EXPECT_NE(dynamic_cast<Map&>(*gradientOf(now[index], "gauge/colourSourceColourMap")).getValue().style,
                  ColourGradient::Style::None);
    }
    // Gradients must not bring additional channels into the new setup.
    EXPECT_EQ(getChannelItems(*back).size(), getChannelItems(*setup).size());
}

TEST_F(SetupXmlFiles, KeepTheSecretsOfProtectedSignals) {
    const Item source = CanSetupSignal(receive("Secret")).sourceItem();
    {
        const SetupUndoScope step(*setup, "Protect");
        source->insertValueT<uint16_t>(VID_PROTECTED_CANCODE, 0x1234);
    }
    EXPECT_EQ(texts(writeDisplaySetupXml(*setup, path)), "Protected CAN channels are not exported.|");
    // Searches the whole text, so the code can't be hidden in a stored element either.
    EXPECT_EQ(quor::readFileBytes(path).find("PROTECTED"), std::string::npos);
    // A folder that doesn't exist is an exception and not a message, because there's no file at
    // all.
    EXPECT_THROW(writeDisplaySetupXml(*setup, pathOf("no/folder.xml")), quor::Exception);
}

TEST_F(SetupXmlFiles, MayBeWrittenByHand) {
    // The file leaves out what the program would write itself, such as the numbers of inputs, and
    // puts things in an unusual order: "Twice" reads RPM, which is defined further down.
    const ImportedSetup made = read(R"(<display_setup type="jw6"><setup_name>Car 7</setup_name>
        <channels>
          <channel name="Twice"><sensor type="Scalar"><factor>2</factor></sensor><inputs><input name="RPM"/></inputs></channel>
          <channel name="Lost"><sensor type="Scalar"/><inputs><input name="Nowhere"/></inputs></channel>
        </channels>
        <can_ports><can_port><signals><signal name="Raw"><can_id>#123</can_id><length>8</length></signal></signals>
          <channels><channel name="RPM"><sensor type="Scalar"/><inputs><input name="Raw"/></inputs></channel></channels>
        </can_port></can_ports>
        <pages><page/><page id="9999"/><page id="1">
          <keypad_events><keypad_event><key_id>1</key_id><output>Nobody</output></keypad_event></keypad_events>
          <events><event><name>E</name><key_id>9</key_id><source>RPM</source></event>
                  <event><name>E</name><key_id>9</key_id></event></events>
          <gauges><gauge type="Dial"/><gauge type="value"><properties><alarmLimit value="7"/>
            <colourMode value="Limit"/><input value="Twice"/><left value="100"/></properties></gauge></gauges>
        </page></pages>
        <graphics><graphic><filename>void.png</filename></graphic></graphics></display_setup>)");
    ASSERT_TRUE(made.setup) << texts(made.messages);
    // The order of the messages shows the order of the work: graphics come before pages although
    // they stand last in the file, and inputs are tied when all channels exist.
    EXPECT_EQ(texts(made.messages),
              "Graphic 'void.png' has no data|Invalid page ID|The display has no page 9999.|"
              "'E' is in the file twice. The second one isn't imported.|"
              "Screen 1: 'Dial' is no type of gauge.|"
              "'Lost': there is no input channel 'Nowhere'.|");
    EXPECT_EQ(getSetupName(*made.setup), "Car 7");
    // The number sign marks a hexadecimal identifier, so "#123" is 0x123.
    EXPECT_EQ(CanSetupSignal(made.setup->findChannelItem("RPM")).canId(), quor::CanId::standard(0x123));
    const ScreenPage& first = *made.setup->part<Screen>().page(1);
    const GaugeList gauges = first.gaugeModel().allGauges();
    ASSERT_EQ(gauges.size(), 1u);
    EXPECT_EQ(gauges[0]->mainInputChannel()->name(), "Twice");
    // alarmLimit stands before colourMode, which makes that row appear. The value must be applied
    // although the row doesn't exist when it's read.
    EXPECT_EQ(gauges[0]->item()->getValueOr<double>(VID_LIMITER_START, 0), 7) << "a row that colourMode adds";
}

TEST_F(SetupXmlFiles, TellOfManyGaugesInFewSteps) {
    // Static, because the members of a local struct can't use the function's ordinary variables.
    static int updates = 0;
    struct Listener : SetupUpdateListener {
        explicit Listener(::Setup& setup) : setup(setup) { setup.addUpdateListener(this); }
        ~Listener() override { setup.removeUpdateListener(this); }
        void onEndUpdate(bool) override { ++updates; }
        ::Setup& setup;
    };
    // The listener must be there before the gauges are read, so it's attached while the setup is
    // being made. The setup then owns it.
    addSetupStep(SetupStage::Screens, [](::Setup& made) { made.attach(std::make_shared<Listener>(made)); });
    std::string gauges;
    constexpr int count = 400;
    for (int number = 0; number < count; ++number)
        gauges += R"(<gauge type="value"><properties><input value="RPM"/></properties></gauge>)";
    const ImportedSetup made = read(R"(<display_setup type="jw6"><pages><page id="1"><gauges>)" + gauges +
                                    "</gauges></page></pages></display_setup>");
    ASSERT_TRUE(made.setup);
    EXPECT_EQ(made.setup->part<Screen>().page(1)->gaugeModel().allGauges().size(), size_t(count));
    // Zero updates would mean that the listener was never attached, and the upper limit would
    // prove nothing.
    EXPECT_GT(updates, 0);
    // 400 gauges may cause fewer than 200 updates, which rules out one update for each gauge.
    EXPECT_LT(updates, count / 2);
}

TEST_F(SetupXmlFiles, TellThatTheModelIsNotInThem) {
    EXPECT_EQ(texts(writeDisplaySetupXml(*setup, path)), "");
    // The scope lives in the if statement, so the undo step is finished before the setup is
    // written.
    if (const SetupUndoScope scope(*setup, "Install"); true)
        info->firstItem(TID_FIRMWARE)->setString(VID_NAME, "Traction");
    EXPECT_EQ(texts(writeDisplaySetupXml(*setup, path)),
              "The JWX Model 'Traction' isn't in the file. Load its package again after an import.|");
}

TEST_F(SetupXmlFiles, CanBeGivenUpHalfWay) {
    addGauge(GAUGE_VALUE, "RPM");
    std::vector<double> shares;
    const TransferProgress note = [&](double share) { shares.push_back(share); };
    writeDisplaySetupXml(*setup, path, note);
    // The shares must not go back, and the last one must be near the end, or a progress bar would
    // jump or stop early.
    EXPECT_TRUE(std::ranges::is_sorted(shares));
    EXPECT_GT(shares.back(), 0.9);
    const std::string before = quor::readFileBytes(path);
    const TransferProgress giveUp = [](double share) {
        // Gives up past the middle, when part of the work has already been done.
        if (share > 0.5) throw quor::OperationAbortedException();
    };
    EXPECT_THROW(readDisplaySetupXml(path, giveUp), quor::OperationAbortedException);
    // The setup now differs from the file, so a write that went through in spite of the exception
    // would be noticed.
    addGauge(GAUGE_VALUE, "RPM");
    EXPECT_THROW(writeDisplaySetupXml(*setup, path, giveUp), quor::OperationAbortedException);
    // A write that is given up must leave the earlier file as it was.
    EXPECT_EQ(quor::readFileBytes(path), before);
}

TEST_F(SetupXmlFiles, AreMadeOfSetupsThatRestWhileTheyAreLoaded) {
    for (int count = 0; count < 50; ++count) addGauge(GAUGE_VALUE, "RPM");
    size_t rests = 0;
    const quor::WorkPauses pauses([&] {
        ++rests;
        // Copying a setup has to finish even if each pause asks to cancel, so the gauges are
        // counted afterwards.
        throw quor::OperationAbortedException(); // cancelling here must not break anything
    });
    const auto made = setup->clone();
    EXPECT_EQ(made->part<Screen>().page(1)->gaugeModel().allGauges().size(),
              setup->part<Screen>().page(1)->gaugeModel().allGauges().size());
    // The expected minimum is the number of channels plus the 50 gauges added above.
    EXPECT_GT(rests, setup->getInfoItem()->itemCount(TID_OUTPUT) + 50) << "one per channel and gauge";
}

TEST_F(SetupXmlFiles, ListWhatIsWrongAsTheSetupsFileDoes) {
    const auto problems = [](const ::Setup& checked) {
        // A multiset ignores the order of the messages but notices if one of them appears more or
        // less often.
        std::multiset<String> texts;
        for (const auto& entry : checked.getSetupCheck().rows())
            if (entry->severity <= SetupCheckSeverity::Warning) texts.insert(entry->message);
        return texts;
    };
    // A gauge without an input gives the check something to complain about.
    addGauge(GAUGE_VALUE);
    setup->saveCopy(pathOf("wrong.jw6.qvn"));
    // The expected list comes from the setup's own file format, so the test needs no fixed texts.
    const auto expected = problems(*::Setup::openShared(pathOf("wrong.jw6.qvn")));
    EXPECT_FALSE(expected.empty());
    EXPECT_EQ(problems(*read(written(*setup)).setup), expected);
}

TEST_F(SetupXmlFiles, LeaveNoPropertiesBehind) {
    const GaugeList gauges{addGauge(GAUGE_VALUE).shared_from_this(),
                           addGauge(GAUGE_VALUE).shared_from_this()};
    // Properties are made on demand. One gauge starts without them and the other has them in use,
    // so both states can be compared after writing.
    gauges[0]->dropProperties();
    const Properties& shown = gauges[1]->properties();
    const std::string xml = written(*setup);
    EXPECT_FALSE(gauges[0]->hasProperties());
    // The object must be the same one, because a caller may hold a reference to it.
    EXPECT_EQ(&gauges[1]->properties(), &shown);
    // Reading needs the properties of the gauges as well and must also put them away afterwards.
    for (const auto& gauge : read(xml).setup->part<Screen>().page(1)->gaugeModel().allGauges())
        EXPECT_FALSE(gauge->hasProperties());
}

TEST_F(SetupXmlFiles, PairATextWithTheNumberBehindIt) {
    const std::string xml = written(*createTestSetup(DISPLAY_JW24));
    const std::string number = "<raw_channel>Test Text:Value</raw_channel>",
                      text = "<companion_of>Test Text</companion_of>";
    // Each edit damages one of the two links between a text channel and its number, either by
    // removing it or by naming a wrong channel. The link that is left must be enough to restore
    // the pair.
    const struct {
        std::string from, to;
    } edits[] = {
        {number, ""},
        {number, "<raw_channel>Test Input</raw_channel>"},
        {text, "<companion_of>Test Text Channel</companion_of>"},
        {text, "<companion_of>Test Input</companion_of>"},
        {text, "<companion_of>Nobody</companion_of>"},
    };
    for (const auto& [from, to] : edits) {
        SCOPED_TRACE(to);
        const ImportedSetup imported = read(replaced(xml, from, to));
        ASSERT_TRUE(imported.setup);
        // Saves and opens the setup once more. If it's unmodified afterwards, the import has left
        // nothing that opening would have to repair.
        imported.setup->saveAs(pathOf("paired.jw24.qvn"));
        const std::shared_ptr<::Setup> opened = ::Setup::openShared(pathOf("paired.jw24.qvn"));
        const Item channel = opened->findChannelItem("Test Text");
        const Item behind = getXref(*channel, RID_RAW_COMPANION);
        ASSERT_TRUE(behind);
        EXPECT_EQ(behind->getString(VID_NAME), "Test Text:Value");
        EXPECT_EQ(getXref(*behind, RID_SENSOR_OUTPUT), channel);
        EXPECT_FALSE(opened->isModified());
    }
    // With both links broken nothing tells where the number belongs, so it's left out with a
    // message.
    const ImportedSetup stray =
        read(replaced(replaced(xml, number, ""), text, "<companion_of>Nobody</companion_of>"));
    EXPECT_EQ(texts(stray.messages), "'Test Text:Value' is left out, as its channel 'Nobody' is missing.|");
}

TEST_F(SetupXmlFiles, LetEditedPropertiesWin) {
    Gauge& gauge = addGauge(GAUGE_ROUND_TACHO);
    {
        const SetupUndoScope step(*setup, "Edit");
        // The gauge no longer stores its maximum, but the property still shows 10. The edited 12
        // must be stored even though the item had no such value.
        gauge.item()->deleteValue(VID_MAX);
    }
    const ImportedSetup edited =
        read(replaced(written(*setup), "<endValue value=\"10\"", "<endValue value=\"12\""));
    EXPECT_EQ(getPageItem(*edited.setup, 1)->itemAt(TID_GAUGE, 1)->getValueOr<double>(VID_MAX, 0), 12);
}

TEST_F(SetupXmlFiles, LetEditedNumbersCount) {
    const Item oil = receive("Oil"), logic = addChannel(*setup, ChannelKind::Logic, "Hot");
    LogicConditionList(logic).setInput(0, oil);
    const CanTransmitMsg message = CanTransmitMsg::create(*setup, 0, "Dash", CanTransmitMsg::usualId);
    message.setFormat(CanTransmitFormat::ByteAligned);
    message.addSignal().setSourceChannel(oil);
    std::string xml = written(*setup);
    const size_t channel = xml.find("<channel name=\"Oil\">");
    // Other channels have a factor too, so the search starts at "Oil".
    xml = xml.substr(0, channel) + replaced(xml.substr(channel), "<factor>1<", "<factor>0.5<");
    // These two elements are the condition's limit and the scale of the transmitted signal.
    xml = replaced(replaced(xml, "<limit>0<", "<limit>110<"), "<multiplier>1<", "<multiplier>10<");
    const ImportedSetup back = read(xml);
    EXPECT_EQ(texts(back.messages), "");
    EXPECT_EQ(LogicConditionList(back.setup->findChannelItem("Hot")).limit(0), 110);
    EXPECT_EQ(CanSetupSignal(back.setup->findChannelItem("Oil")).scaling().multiplier(), 0.5);
    const CanTransmitSignal sent = CanTransmitMsg(back.setup->findChannelItem("Dash")).signalAt(0);
    EXPECT_EQ(sent.sourceChannel(), back.setup->findChannelItem("Oil"));
    // A multiplier of 10 needs a channel in between that converts the value, while the signal must
    // still name "Oil" as its source.
    EXPECT_TRUE(conversionChannelOf(*sent.item())) << "or the scale has no effect";
}

TEST_F(SetupXmlFiles, MayBeRewrittenByAScript) {
    // Line breaks, empty lines, markup characters and quotes must survive a foreign program that
    // writes the XML in its own way.
    const String script = "2 * 3 # doubled\n  + 1", notes = "Spa\n\n  wet & cold\n\"Box\"";
    const Item channel = addChannel(*setup, ChannelKind::Scalar, "Six");
    unifiedChannelOfItem(channel)->changeSensorType(TID_MATHS);
    MathsChannel(*channel).setInput(script, 0, nullptr);
    setNotes(*setup, notes);
    CanSetupSignal(receive("Oil")).setComment("From the box\nat the rear");
    addGauge(GAUGE_HS_BAR, "Oil");
    // The returned text isn't needed, since the script works on the file.
    written(*setup);
    // Errors of the script go to the same output, so an empty result also means that it ran
    // through. ElementTree doesn't preserve CDATA sections, so the texts come back written in
    // another way.
    EXPECT_EQ(printedBy("python3 - " + path.toUtf8() + R"( 2>&1 <<'END'
import sys, xml.etree.ElementTree as tree
document = tree.parse(sys.argv[1])
for width in document.iter("width"):
    if "value" in width.attrib: width.set("value", str(float(width.get("value")) + 20))
document.write(sys.argv[1])
END)"),
              "");

    const ImportedSetup back = readDisplaySetupXml(path);
    ASSERT_TRUE(back.setup) << texts(back.messages);
    EXPECT_EQ(texts(back.messages), "");
    EXPECT_EQ(MathsChannel(*back.setup->findChannelItem("Six")).script(), script);
    EXPECT_EQ(getNotes(*back.setup), notes);
    EXPECT_EQ(CanSetupSignal(back.setup->findChannelItem("Oil")).comment(), "From the box\nat the rear");
    // The script writes the width 200 as "220.0". A number with a zero fraction is accepted for a
    // whole one.
    EXPECT_EQ(back.setup->part<Screen>().page(1)->gaugeModel().allGauges().back()->boundingRect().width, 220);
}

TEST_F(SetupXmlFiles, FillABarFromItsCentreUnderEachNameOfThat) {
    // The third case uses a name that is understood but not written: it comes back as the name for
    // vertical bars.
    const struct {
        const char *type, *read, *written;
    } cases[] = {{"hs_bar", "fillBarFromCenterHorizontal", "fillBarFromCenterHorizontal"},
                 {"vs_bar", "fillBarFromCenterVertical", "fillBarFromCenterVertical"},
                 {"vs_bar", "fillBarFromCenter", "fillBarFromCenterVertical"}};
    for (const auto& [type, element, name] : cases) {
        const ImportedSetup made = read(String(R"(<display_setup type="jw6"><pages><page id="1"><gauges>
            <gauge type="%0"><properties><%1 value="1"/></properties></gauge>
            </gauges></page></pages></display_setup>)")
                                            .arg(type)
                                            .arg(element)
                                            .text()
                                            .toUtf8());
        ASSERT_TRUE(made.setup) << texts(made.messages);
        // The page was read from a file that lists a single gauge, so the first one is the one
        // meant.
        EXPECT_TRUE(made.setup->part<Screen>().page(1)->gaugeModel().allGauges().front()->item()->getBool(
            VID_BOOL, false))
            << element;
        EXPECT_NE(written(*made.setup).find("<" + std::string(name) + " value=\"1\"/>"), std::string::npos);
    }
}

TEST_F(SetupXmlFiles, LetTheMembersOfAGroupDiffer) {
    const GaugeList members{addGauge(GAUGE_VALUE, "RPM").shared_from_this(),
                            addGauge(GAUGE_VALUE, "RPM").shared_from_this()};
    page(1).gaugeModel().group(members);
    for (const auto& member : members) setProperty(*member, "gauge/formatString", "#.#");
    // Changes the first member only. The second must keep its format, and the group must not
    // spread one value to all its members.
    const ImportedSetup edited =
        read(replaced(written(*setup), R"(<formatString value="#.#")", R"(<formatString value="#.##")"));
    const GaugeGroup& group =
        *edited.setup->part<Screen>().page(1)->gaugeModel().root().childAt(1)->asGroup();
    std::vector<String> formats;
    for (const auto& member : group.children())
        for (const FlatProperty& row : member->properties().list().rows())
            if (row.property->getName() == "gauge/formatString")
                formats.push_back(row.property->getStringValue());
    EXPECT_EQ(formats, (std::vector<String>{"#.##", "#.#"}));
}

TEST_F(SetupXmlFiles, TakeAFormatFromEitherOfItsWords) {
    // The XML writes this one property as two elements, a free format and a special one.
    setProperty(addGauge(GAUGE_VALUE, "RPM"), "gauge/formatString", "#");
    const std::string xml = written(*setup);
    // Each case edits one element and leaves the other as it was. The edited one has to count,
    // whichever it is.
    const struct {
        const char *from, *to, *format;
    } edits[] = {
        {R"(<formatString value="#")", R"(<formatString value="#.##")", "#.##"},
        {R"(<specialFormat value="None")", R"(<specialFormat value="Serial Number")", "vs"},
    };
    for (const auto& [from, to, format] : edits) {
        const std::shared_ptr<::Setup> back = read(replaced(xml, from, to)).setup;
        const GaugeList gauges = back->part<Screen>().page(1)->gaugeModel().allGauges();
        for (const FlatProperty& row : gauges.back()->properties().list().rows())
            if (row.property->getName() == "gauge/formatString")
                EXPECT_EQ(row.property->getStringValue(), format);
    }
}

TEST_F(SetupXmlFiles, TakeEachEditedWordAndKeepTheRest) {
    const std::shared_ptr<::Setup> source = createTestSetup(DISPLAY_JW6);
    for (const uint16_t id : source->part<Screen>().pageIds())
        source->part<Screen>().page(id)->gaugeModel().clear();
    // Adds a condition and an LED rule so that their words are edited too. Their names start with
    // "Test", by which the visitor finds them.
    LogicConditionList(addChannel(*source, ChannelKind::Logic, "Test Terms")).addCondition();
    addLedRule(*addLedGroup(*source, "Pit"), "Test Limiter");
    {
        const SetupUndoScope step(*source, "Tag");
        for (const Item& channel : getChannelItems(*source)) {
            if (!channel->getString(VID_NAME).toUtf8().starts_with("Test")) continue;
            tagAll(*channel);
            // tagAll doesn't follow references, so the channel's sensor is tagged here.
            const Item sensor = channel->getReference(RID_SENSOR);
            if (sensor && sensor->getTid() != TID_COLOUR_GRADIENT) tagAll(*sensor);
        }
        for (const Item& rule : ledRulesOf(*source->getInfoItem())) tagAll(*rule);
    }
    const std::string xml = written(*source);
    // Two rounds cover all words. Editing neighbours together could hide that one of them is taken
    // from the other.
    for (const size_t half : {0, 1}) { // neighbouring words are edited in different rounds
        std::map<std::string, std::string> edits, found;
        size_t count = 0;
        const ImportedSetup back = read(visitDocument(xml, [&](const std::string& place, std::string& word) {
            // The counter goes up only for words that can be edited. Round 0 takes the second,
            // fourth and so on, round 1 the first, third and so on.
            const std::optional<std::string> other = otherWord(word);
            // Only fills store whether they take over a gauge's range.
            if (!other || place.find(":Test") == std::string::npos || place.ends_with("use_gauge_min_max1") ||
                ++count % 2 != half)
                return;
            edits[place] = word = *other;
        }));
        ASSERT_TRUE(back.setup);
        // Guards against a test that passes because the visitor found hardly anything to change.
        EXPECT_GT(edits.size(), 50u);
        // Values without a readable element must survive beside the edited words.
        EXPECT_EQ(countTags(back.setup->getInfoItem()->storeItem()),
                  countTags(source->getInfoItem()->storeItem()));
        // Writes the new setup and collects what stands at the edited places now.
        visitDocument(written(*back.setup), [&](const std::string& place, const std::string& word) {
            if (edits.contains(place)) found[place] = word;
        });
        // A place that has vanished gives an empty word, which differs from the expected one and
        // is reported with its path.
        for (const auto& [place, word] : edits) EXPECT_EQ(found[place], word) << place;
    }
}

TEST_F(SetupXmlFiles, TakeNoNumberThatDoesntExist) {
    CanTransmitMsg::create(*setup, 0, "Dash", quor::CanId::standard(0x123));
    receive("Oil");
    // The event is on screen 3, to which the messages below refer.
    KeypadEvents(*setup).findOrCreateKeypadEvent(3, EventEffectCode::OpenScreen, EventKey::Up,
                                                 EventKind::Click, nullptr);
    const std::string xml = written(*setup);
    // These numbers can be read, but nothing exists for them. The setup is still imported, with a
    // replacement or without the event, and a message tells which.
    const struct {
        const char *from, *to, *told;
    } cases[] = {
        {"<can_id>#123<", "<can_id>#908<", ""}, // an extended identifier
        {"<rate>8<", "<rate>50<", "'Dash', rate: 50 doesn't exist, and was replaced by 8.|"},
        {"<can_port>0<", "<can_port>3<", "'Dash', can_port: 3 doesn't exist, and was replaced by 0.|"},
        {"<dlc>8<", "<dlc>65<", "'Dash', dlc: 65 doesn't exist, and was replaced by 64.|"},
        {"<data_type>1<", "<data_type>9<", "'Oil', data_type: 9 doesn't exist, and was replaced by 1.|"},
        {"<event_type>6<", "<event_type>42<", "Screen 3: an event has the unknown type '42'.|"},
        {"<event_type>6<", "<screen>200</screen><event_type>6<",
         "Screen 3: an event opens the screen '200', which the display doesn't have.|"},
    };
    for (const auto& [from, to, told] : cases) {
        const bool isOfEvent = std::string(told).starts_with("Screen");
        // Events on other screens may contain the same text, so those cases are edited only from
        // page 3 on.
        const size_t page = isOfEvent ? xml.find("<page id=\"3\"") : 0;
        const ImportedSetup back = read(xml.substr(0, page) + replaced(xml.substr(page), from, to));
        EXPECT_EQ(texts(back.messages), told) << to;
        const CanTransmitMsg dash(back.setup->findChannelItem("Dash"));
        // Standard identifiers end at 0x7FF, so 0x908 must become an extended one.
        const bool hasOtherId = std::string(to).find("#908") != std::string::npos;
        EXPECT_EQ(dash.canId(), hasOtherId ? quor::CanId::extended(0x908) : quor::CanId::standard(0x123));
        // The rate 50 is replaced by 8, which is what the file had before. The period is therefore
        // 500 ms in each case.
        EXPECT_EQ(dash.ratePeriodMs(), 500u);
    }
}

TEST_F(SetupXmlFiles, TakeSignsAndForeignSpellings) {
    LogicConditionList(addChannel(*setup, ChannelKind::Logic, "Fast")).addCondition();
    const std::string xml = written(*setup);
    // Conditions accept signs and other capitalisation. An unknown word leads to Less and a
    // message.
    const struct {
        const char* word;
        Comparator comparator;
        const char* told;
    } comparators[] = {{"&gt;=", Comparator::GreaterEqual, ""},
                       {"greater", Comparator::Greater, ""},
                       {"Above", Comparator::Less, "'Fast', comparator: \"Above\" is unknown.|"}};
    for (const auto& [word, comparator, told] : comparators) {
        const ImportedSetup back =
            read(replaced(xml, "<comparator>Less<", std::string("<comparator>") + word + "<"));
        const Item sensor = back.setup->findChannelItem("Fast")->getReference(RID_SENSOR);
        EXPECT_EQ(sensor->itemAt(TID_GROUP, 0)->getValueOr<Comparator>(VID_COMPARATOR, {}), comparator);
        EXPECT_EQ(texts(back.messages), told);
    }
}

TEST_F(SetupXmlFiles, AreRefusedForANumberThatIsNone) {
    LogicConditionList(addChannel(*setup, ChannelKind::Logic, "Fast")).addCondition();
    CanTransmitMsg::create(*setup, 0, "Dash", quor::CanId::standard(0x123));
    receive("Oil");
    KeypadEvents(*setup).findOrCreateKeypadEvent(1, EventEffectCode::OpenScreen, EventKey::Up,
                                                 EventKind::Click, nullptr);
    addLedRule(*addLedGroup(*setup, "Pit"), "Limiter");
    addGauge(GAUGE_HT_BAR, "Oil");
    const std::string xml = written(*setup);
    // Here the text is no number or doesn't fit its type, so the whole file is refused. A dlc of
    // 65 is replaced in the test above, but 260 stops the import.
    const struct {
        const char *from, *to, *told;
    } cases[] = {
        {"<limit>0<", "<limit>221 F<", "'Fast': \"221 F\" is no number.|"},
        {"<limit>0<", "<limit>1/2<", "'Fast': \"1/2\" is no number.|"},
        {"<limit>0<", "<limit>110,5<", "'Fast': \"110,5\" is no number.|"},
        {"<start_bit>8<", "<start_bit>70000<", "'Oil': 70000 is out of range.|"},
        {"<dlc>8<", "<dlc>260<", "'Dash': 260 is out of range.|"},
        {"<can_port port=\"1\"", "<can_port port=\"two\"", "'can_port': \"two\" is no number.|"},
        {"<event_type>6<", "<event_type>300<", "'Screen 1': 300 is out of range.|"},
        {"<left value=\"40\"", "<left value=\"9x\"", "Screen 1, HT_BAR, left: \"9x\" is no number.|"},
        {"<left value=\"40\"", "<left value=\"40.5\"", "Screen 1, HT_BAR, left: \"40.5\" is no number.|"},
        {"<endValue value=\"10\"", "<endValue value=\"110,5\"",
         "Screen 1, HT_BAR, endValue: \"110,5\" is no number.|"},
        {"<value_a value=\"0\"", "<value_a value=\"110,5\"", "'led_rules': \"110,5\" is no number.|"},
    };
    for (const auto& [from, to, told] : cases) {
        const ImportedSetup back = read(replaced(xml, from, to));
        // No setup may be returned, because a guessed number could go unnoticed.
        EXPECT_FALSE(back.setup) << to;
        EXPECT_EQ(texts(back.messages), told);
    }
}

TEST_F(SetupXmlFiles, TellWhichTextsOfAGaugeMeanNothing) {
    receive("Oil");
    // Sets a colour that stands out in the XML, so the third case finds its text.
    setProperty(addGauge(GAUGE_VALUE, "Oil"), "gauge/textColour", "#102030");
    const std::string xml = written(*setup);
    // Words are treated more mildly than numbers: a gauge with an unknown word is imported, and a
    // message names the screen, the gauge and the property.
    const struct {
        const char *from, *to, *told;
    } cases[] = {
        {"<input value=\"Oil\"", "<input value=\"Nope\"",
         "input: Input stays as it is: this setup has no channel \"Nope\" for it.|"},
        {"<textJustify value=\"Right\"", "<textJustify value=\"Rihgt\"",
         "textJustify: \"Rihgt\" is unknown.|"},
        {"#102030", "#1020ZZ", "textColour: \"#1020ZZ\" is no colour.|"},
    };
    for (const auto& [from, to, told] : cases) {
        const ImportedSetup back = read(replaced(xml, from, to));
        EXPECT_TRUE(back.setup) << to;
        EXPECT_EQ(texts(back.messages), std::string("Screen 1, VALUE, ") + told);
    }
}

TEST_F(SetupXmlFiles, LetAnEventWaitForItsChannel) {
    const Item stint = addChannelWithTID(*setup, TID_STOPWATCH, "Stint");
    KeypadEvents(*setup).findOrCreateKeypadEvent(1, EventEffectCode::Start, EventKey::Up, EventKind::Click,
                                                 stint);
    // The event now names a channel that doesn't exist. Its reference must stay with the new name,
    // so it can find the channel if one is added later.
    const ImportedSetup back = read(replaced(written(*setup), "<output>Stint<", "<output>Sprint<"));
    ASSERT_TRUE(back.setup);
    const Item event = getPageItem(*back.setup, 1)->getGroup(TID_KEYPAD_EVENT)->lastItem();
    const Item reference = event->findReferenceItem(RID_CHANNEL);
    ASSERT_TRUE(reference);
    EXPECT_EQ(reference->getString(VID_NAME), "Sprint");
}

TEST_F(SetupXmlFiles, TellWhichTextsOfAnLedRuleMeanNothing) {
    const auto condition = addLedRule(*addLedGroup(*setup, "Pit"), "Limiter")->itemAt(TID_CONDITION, 0);
    LEDRuleLogicModel terms(condition);
    const auto oil = receive("Oil");
    // Fills three rows of the condition, so that the file has comparators to edit.
    for (const int row : {0, 1, 2}) {
        terms.setTermChannel(row, oil);
        terms.setTermComparator(row, Comparator::Less);
    }
    // Adds a state by hand, which gives the XML a colour element for the first case.
    const Item state = condition->appendItem(TID_STATE);
    state->insertValueT<uint16_t>(VID_IDNUM, 1);
    state->insertValueT<uint16_t>(VID_FILL_COLOUR, 1);
    setReferenceByName(*condition, ledPatternReference, TID_OUTPUT, "Gone");
    const std::string xml = written(*setup);
    EXPECT_EQ(texts(read(xml).messages), "") << "the rule goes on waiting for its channel";
    // LED rules spell comparators as signs, so "less" is unknown here, although logic conditions
    // understand such words.
    const struct {
        const char *from, *to, *told;
    } cases[] = {
        {"<colour value=\"Red\"", "<colour value=\"Rde\"", "colour: \"Rde\" is unknown.|"},
        {"<comparator value=\"&lt;\"", "<comparator value=\"less\"", "comparator: \"less\" is unknown.|"},
        {"<pattern_mode value=\"None\"", "<pattern_mode value=\"Nome\"",
         "pattern_mode: \"Nome\" is unknown.|"},
    };
    for (const auto& [from, to, told] : cases) {
        const ImportedSetup back = read(replaced(xml, from, to));
        EXPECT_TRUE(back.setup) << to;
        EXPECT_EQ(texts(back.messages), std::string("'led_rules': ") + told);
    }
}

TEST_F(SetupXmlFiles, KeepEditedUnitsForTheLimitsBesideThem) {
    // With automatic preferences the signal in bar is written with kPa as its display units, the
    // text that the loop replaces.
    setup->part<UnitPreferences>().setAutoApply(true);
    CanSetupSignal(receive("Oil")).scaling().setUnits(quor::units::UnitID::fromText("pressure:bar"));
    const std::string xml = written(*setup);
    // One case goes back to the units of the signal and the other names new ones. In neither may
    // the preferences overwrite the edited units, as limits in the same file are meant in them.
    for (const char* const units : {"pressure:bar", "pressure:psi"}) {
        const ImportedSetup back =
            read(replaced(xml, "<units>pressure:kPa<", std::string("<units>") + units + "<"));
        const Channel* const oil =
            back.setup->part<UnifiedChannelModel>().findChannel("Oil", FilterWord::Outputs);
        ASSERT_TRUE(oil);
        EXPECT_EQ(oil->displayUnits().toText(), units);
    }
}

TEST_F(SetupXmlFiles, KeepAMaximumInTheUnitsOfItsInputWhateverThePreferences) {
    const auto bar = quor::units::UnitID::fromText("pressure:bar");
    setup->part<UnitPreferences>().setUnits(bar);
    const CanSetupSignal oil(receive("Oil"));
    oil.scaling().setUnits(bar);
    unifiedChannelOfItem(addChannelWithTID(*setup, TID_MAX, "Peak"))
        ->setSource(RID_INPUT, oil.unifiedChannel());
    // Changes the preference in the file from bar to kPa. The maximum must follow its input, which
    // is still in bar.
    const ImportedSetup back =
        read(replaced(written(*setup), "UNITS=\"pressure:bar\"", "UNITS=\"pressure:kPa\""));
    EXPECT_EQ(unifiedChannelOfItem(back.setup->findChannelItem("Peak"))->displayUnits().toText(),
              "pressure:bar");
}

TEST_F(SetupXmlFiles, MissAChannelWhoseSignalStays) {
    const Item oil = receive("Oil"), logic = addChannel(*setup, ChannelKind::Logic, "Hot");
    LogicConditionList(logic).setInput(0, oil);
    std::string xml = written(*setup);
    const size_t begin = xml.find("<channel name=\"Oil\">");
    // The closing tag has 10 characters, which are removed together with the channel. The signal
    // of the same name stays in the file.
    xml.erase(begin, xml.find("</channel>", begin) + 10 - begin);
    const ImportedSetup back = read(xml);
    EXPECT_EQ(texts(back.messages),
              "'Hot': there is no input channel 'Oil'.|"
              "CAN signal 'Oil' is left out: no channel reads it.|");
    // The lost name must also survive saving and opening, since the user may add the channel much
    // later.
    back.setup->saveAs(pathOf("missing.jw6.qvn"));
    const std::shared_ptr<::Setup> opened = ::Setup::openShared(pathOf("missing.jw6.qvn"));
    const std::optional<LostChannel> lost = findLostChannel(*opened->findChannelItem("Hot"), RID_INPUT);
    ASSERT_TRUE(lost);
    EXPECT_EQ(lost->name, "Oil");
}

TEST_F(SetupXmlFiles, TellWhichSignalAChannelWaitsForAndInWhichUnits) {
    const Item press = receive("Press (1)"), mean = addChannel(*setup, ChannelKind::Scalar, "Mean");
    {
        const SetupUndoScope scope(*setup, "Receive and read");
        // The signal's identifier differs from the channel's name "Press (1)", so the label below
        // shows which of them is kept.
        CanSetupSignal(press).sourceItem()->setString(VID_IDENTIFIER, "RL.Press");
        CanSetupSignal(press).scaling().setUnits(quor::units::UnitID::fromText("pressure:kPa"));
        mean->setReference(RID_INPUT, press);
        setSensorMultiplier(*unshareSensor(*mean), 3);
    }
    // Erases the signal while "Mean" still reads it, so only a waiting reference is left.
    CanSetupSignal(press).erase();
    const std::shared_ptr<::Setup> back = readBack(*setup);
    const Item waiting = back->findChannelItem("Mean")->findReferenceItem(RID_INPUT);
    // The label is made up of the port 0, the CAN identifier in hexadecimal and the signal's
    // identifier.
    EXPECT_EQ(ReferenceLabels::of(waiting.get()).lostSignal, "0:#400:RL.Press");
    EXPECT_EQ(ReferenceLabels::of(waiting.get()).inputUnits, "pressure:kPa");
}

TEST_F(SetupXmlFiles, TakeTheFirstOfTwoElementsOfOneName) {
    const Item channel = addChannel(*setup, ChannelKind::Scalar, "Power");
    unifiedChannelOfItem(channel)->changeSensorType(TID_MATHS);
    MathsChannel(*channel).setInput("$1 * 2", 0, receive("Speed"));
    std::string xml = written(*setup);
    // The added 10 is the length of the closing tag, so the copy includes it and is inserted right
    // behind it.
    const size_t begin = xml.find("<channel name=\"Power\">"), end = xml.find("</channel>", begin) + 10;
    // The copy gets another script, which shows which of the two channels was imported.
    xml.insert(end, replaced(xml.substr(begin, end - begin), "$1 * 2", "$1 * 3"));
    const ImportedSetup back = read(xml);
    EXPECT_EQ(texts(back.messages), "'Power' is in the file twice. The second one isn't imported.|");
    EXPECT_EQ(getMathScript(back.setup->findChannelItem("Power")->getReference(RID_SENSOR).get()), "$1 * 2");
}

TEST_F(SetupXmlFiles, LetAGroupFollowItsMovedMembers) {
    const GaugeList members{addGauge(GAUGE_VT_BAR, "RPM", 1, {100, 40, 90, 300}).shared_from_this(),
                            addGauge(GAUGE_VT_BAR, "RPM", 1, {400, 100, 90, 300}).shared_from_this()};
    page(1).gaugeModel().group(members);
    const std::string xml = written(*setup);
    // The members reach from 100 to 490, so the group is 390 wide. Moving a member must be
    // accepted, but a new width for the group must not scale its members.
    const struct {
        const char *from, *to;
        wxRect first, second;
    } edits[] = {
        {R"(<left value="400")", R"(<left value="300")", {100, 40, 90, 300}, {300, 100, 90, 300}},
        {R"(<width value="390")", R"(<width value="195")", {100, 40, 90, 300}, {400, 100, 90, 300}},
    };
    for (const auto& [from, to, first, second] : edits) {
        SCOPED_TRACE(to);
        const ImportedSetup back = read(replaced(xml, from, to));
        EXPECT_EQ(texts(back.messages), "");
        const GaugeGroup& group =
            *back.setup->part<Screen>().page(1)->gaugeModel().root().childAt(1)->asGroup();
        EXPECT_EQ(group.childAt(0)->boundingRect(), first);
        EXPECT_EQ(group.childAt(1)->boundingRect(), second);
    }
}

TEST_F(SetupXmlFiles, LetAScriptRenameChannels) {
    const CanTransmitMsg message = CanTransmitMsg::create(*setup, 0, "Dash", CanTransmitMsg::usualId);
    message.setFormat(CanTransmitFormat::Dbc);
    message.addSignal().setSourceChannel(receive("Speed"));
    std::string xml = written(*setup), plain;
    // Each round renames the text up to the next CDATA section and then copies that section.
    // Without a further one, find returns npos, substr takes the rest and the loop ends.
    for (size_t begin = 0; begin != std::string::npos;) { // leaves CDATA sections unchanged
        const size_t data = xml.find("<![CDATA[", begin), end = xml.find("]]>", data);
        String text = xml.substr(begin, data - begin);
        // The quotes limit the change to whole attribute values. The stored data still says
        // "Speed", so the readable name has to win.
        text.Replace(String("\"Speed\""), String("\"Pace\""));
        plain += text.toUtf8() + (data == std::string::npos ? "" : xml.substr(data, end - data));
        begin = data == std::string::npos ? data : end;
    }
    const ImportedSetup back = read(plain);
    EXPECT_EQ(texts(back.messages), "");
    EXPECT_EQ(CanTransmitMsg(back.setup->findChannelItem("Dash")).signalAt(0).sourceChannelDisplayName(),
              "Pace");
}

TEST_F(SetupXmlFiles, LetAScriptFollowItsEditedInput) {
    const Item channel = addChannel(*setup, ChannelKind::Scalar, "Double");
    unifiedChannelOfItem(channel)->changeSensorType(TID_MATHS);
    // The script names its input by number, so another channel can take the place without a change
    // to the script's text.
    MathsChannel(*channel).setInput("$1 * 2", 0, receive("Speed"));
    receive("Rev");
    const ImportedSetup edited = read(replaced(written(*setup), R"(<input number="1" name="Speed"/>)",
                                               R"(<input number="1" name="Rev"/>)"));
    const Item made = edited.setup->findChannelItem("Double");
    const MathScriptCheck check = MathsChannel(*made).check("$1 * 2");
    EXPECT_EQ(check.statusText(), "No Errors");
    EXPECT_EQ(check.inputs.at(0).channel, edited.setup->findChannelItem("Rev"));
    // The stored script contains the channel's name, so it must be rebuilt when the input has been
    // edited.
    EXPECT_EQ(made->getReference(RID_SENSOR)->getString(VID_LONG_VARSTR), "'Rev' * 2");
}

TEST_F(SetupXmlFiles, AreReadAsOlderProgramsWroteThem) {
    // The offset stands in the file twice: readable as 3 and in the stored data as 4. For a file
    // of this kind the stored one counts.
    const ImportedSetup made = read(R"(<display_setup type="jw6"><channels><channel name="Old">
        <sensor type="Scalar"><factor>2</factor><offset>3</offset>
        <stored without_values="1082"><![CDATA[<SCALAR OFFSET="4"/>]]></stored></sensor>
        </channel></channels></display_setup>)");
    ASSERT_TRUE(made.setup) << texts(made.messages);
    const Item sensor = made.setup->findChannelItem("Old")->getReference(RID_SENSOR);
    EXPECT_EQ(sensor->getValueOr<double>(VID_OFFSET, 0), 4);
    // The value listed in without_values must stay absent and must not be filled with a default.
    EXPECT_FALSE(sensor->hasValue(1082));
}

/// Earlier versions added missing numbers only while sending the setup to the display.
TEST_F(SetupXmlFiles, GiveTextsOfEarlierVersionsTheirNumbers) {
    const CanSetupSignal gear = CanSetupSignal::createNamed(*setup, 0, "Gear");
    {
        const SetupUndoScope scope(*setup, "Texts");
        gear.sourceItem()->setString(VID_IDENTIFIER, "Box.Gear");
        const Item texts = changeSensorType(*gear.channelItem(), TID_BIT_STRING);
        // The table has a single text, for the number 0, and matches on the value. A lookup of 13
        // therefore finds nothing at first.
        BitStringTable{.items = {{0, 0, "N"}}, .matchOnValue = true}.save(texts.get());
        gear.channelItem()->deleteItems(TID_REF_TEMPLATE);
    }
    const std::string xml = written(*setup);
    const std::string version = " version=\"" + String(quor::product::version).toUtf8() + "\"";
    // The same file is read with and without its version. Only without it are the missing numbers
    // added, so that 13 is shown as "13".
    for (const auto& [text, expected] : {std::pair{xml, ""}, {replaced(xml, version, ""), "13"}}) {
        const ImportedSetup made = read(text);
        BitStringTable table;
        table.load(made.setup->findChannelItem("Gear")->getReference(RID_SENSOR).get());
        const String* const thirteenth = table.find(13);
        EXPECT_EQ(thirteenth ? *thirteenth : String(), expected);
    }
}

TEST_F(SetupXmlFiles, WarnOfTextsThatStrictReadersRefuse) {
    // XML allows tabs and line breaks, so these notes must not cause a warning.
    setNotes(*setup, "Wet\ttrack\nSpa");
    EXPECT_EQ(texts(writeDisplaySetupXml(*setup, path)), "");
    // Other control characters aren't allowed in XML 1.0. Writing goes on with a warning, xmllint
    // refuses the file, and the program's own reader still brings the notes back unchanged.
    for (const char* const notes : {"Wet\x0Btrack", "Wet\x1Ftrack"}) {
        setNotes(*setup, notes);
        EXPECT_NE(texts(writeDisplaySetupXml(*setup, path)), "");
        EXPECT_NE(printedBy("xmllint --noout " + path.toUtf8() + " 2>&1"), "");
        EXPECT_EQ(getNotes(*readDisplaySetupXml(path).setup), notes);
    }
}

TEST_F(SetupXmlFiles, LoseOnlyWhatIsDamaged) {
    // Each part of this file has its own damage: stored data that breaks off, a font and a picture
    // that can't be decoded, a sensor with a wrong flag and a gauge with unreadable stored data.
    const ImportedSetup made = read(R"(<display_setup type="jw6"><stored>&lt;INFO</stored>
        <embedded_fonts><font><filename>torn.ttf</filename><data>?</data></font></embedded_fonts>
        <graphics><graphic><filename>torn.png</filename><data>?</data></graphic></graphics>
        <shared_sensors><sensor type="Scalar" name="Half"><signed>x</signed></sensor></shared_sensors>
        <pages><page id="1"><gauges><gauge type="value"><properties><left value="100"/></properties>
            <stored>&lt;GAUGE SIZE="x"/></stored></gauge></gauges></page></pages></display_setup>)");
    ASSERT_TRUE(made.setup) << texts(made.messages);
    EXPECT_EQ(texts(made.messages),
              "'stored': Parse failed at line: 1, column: 5|'torn.ttf': bad Base64 sequence|"
              "Graphic 'torn.png' has no data|'Half': Invalid boolean value|'Value': Type conversion error|");
    // The gauge stays with its readable properties, although its stored data is lost.
    EXPECT_EQ(made.setup->part<Screen>().page(1)->gaugeModel().allGauges().size(), 1u);
}

TEST_F(SetupXmlFiles, TellWhyTheyCantBeRead) {
    EXPECT_EQ(texts(read("<setup/>").messages), "Not a valid display setup file|");
    // Without a type the message has two spaces where the name would be. Only its beginning is
    // compared, as the rest depends on the program.
    EXPECT_EQ(
        texts(read("<display_setup/>").messages).rfind("Display type  not recognised by this version of ", 0),
        0u);
    EXPECT_FALSE(read("<display_setup type=\"JW24\">").setup);
    // A missing file gives a result without a setup and no exception, unlike writing into a
    // missing folder.
    EXPECT_FALSE(readDisplaySetupXml(pathOf("missing.xml")).setup);

    // The text is small but awkward: the channel is its own input and its own raw channel, gauges
    // are nested, and stored data stands beside readable elements.
    const std::string xml =
        R"(<display_setup type="JW24"><channels><channel name="A"><sensor type="Scalar"><stored
        without_values="1082">&lt;SCALAR OFFSET="2"/></stored></sensor><inputs><input number="1" name="A"/></inputs>
        <raw_channel>A</raw_channel></channel></channels><pages><page id="1"><gauges><gauge type="38"><gauges><gauge
        type="6"><properties><input value="A"/></properties></gauge></gauges></gauge></gauges></page></pages>
        </display_setup>)";
    // Feeds damaged forms of the text to the reader. Any setup or message will do as a result, as
    // long as the reader survives.
    EXPECT_TRUE(survivesDamage(xml, [&](const std::string& input) { read(input); }, 60));
}
