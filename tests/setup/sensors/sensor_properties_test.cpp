/*
 * Checks that the settings of each sensor kind survive the way from XML into the store and back.
 * ChannelInStore builds a sensor, a channel that refers to it and a few items to be referred to by
 * name; its load and store run the same exchange with archives of opposite mode. The settings
 * table gives one XML text for each kind with settings, and several tests loop over it. The others
 * cover undo, sensors shared by channels, missing elements, refused input and translated names.
 * The texts are compared exactly, so the order of elements and the format of numbers matter.
 */
#include "setup/sensors/sensor_properties.h"

#include <optional>
#include <string>

#include <gtest/gtest.h>

#include "framework/base/translate.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/session.h"

namespace {

/// A channel with its sensor, and the items that they may refer to. They are in a setup, or in a store of
/// their own.
struct ChannelInStore {
    // With a parent the items go into that setup and the own session stays unused; without one
    // they go below the root of the own session. The sensor and the channel exist before the body
    // runs, since their member initialisers have made them.
    explicit ChannelInStore(uint16_t tid, SetupItemAdaptor parent = {})
        : tid(tid), setupItem(parent ? parent : SetupItemAdaptor(session.root())) {
        // The names are those used in the settings table: "Speed", "Gear" and "Can 1" as inputs
        // and "on.png" as a graphic. References in the XML are by name, so a new row that names
        // another item needs that item here too.
        for (const char* name : {"Speed", "Gear"}) setupItem.appendItem(TID_OUTPUT).setString(VID_NAME, name);
        setupItem.appendItem(TID_SOURCE).setString(VID_NAME, "Can 1");
        setupItem.appendItem(TID_BITMAP).setString(VID_FILE_NAME, "on.png");
        sensor.setString(VID_NAME, "Sensor");
        channel.createReference(RID_SENSOR, VID_NAME, sensor);
    }

    // Serves both directions; the mode of the archive decides whether fields are read or written.
    // Without a sensor element the first part is skipped, but the settings of the channel are
    // still read.
    void exchange(quor::Archive& archive) {
        const auto properties = createSensorProperties(tid);
        // The scope ends with the if statement, so the element is closed before serializeItem adds
        // its own elements beside it. The fields get the channel too, because some settings inside
        // the sensor element are kept on the channel.
        if (const quor::ArchiveScope element("sensor", archive); element)
            properties->serializeFields(archive, sensor, channel);
        properties->serializeItem(archive, channel);
    }
    void load(const std::string& content) {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
        // The wrapper gives the document a single root, as the content may be several elements in
        // a row.
        archive.parseBytes("<channel>" + content + "</channel>");
        const quor::ArchiveScope channelElement("channel", archive);
        exchange(archive);
    }
    /// Returns the XML without line breaks.
    std::string store() {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
        const quor::ArchiveScope channelElement("channel", archive);
        exchange(archive);
        std::string xml = archive.toStdString();
        // Only line feeds are removed; every other character must be in the expected text just as
        // it is written.
        std::erase(xml, '\n');
        // 9 is the length of "<channel>", so the result starts right behind the tag and has the
        // same form as the content given to load.
        const size_t begin = xml.find("<channel>") + 9;
        return xml.substr(begin, xml.find("</channel>") - begin);
    }

    // The order of the members matters: setupItem may stand on the root of session, sensor needs
    // setupItem and tid, and all of them are initialised from top to bottom.
    Velmora5::Session session;
    const uint16_t tid;
    SetupItemAdaptor setupItem;
    SetupItemAdaptor sensor = setupItem.appendItem(tid);
    SetupItemAdaptor channel = setupItem.appendItem(TID_OUTPUT);
};

/// The XML of a channel of each kind. All settings differ from their defaults.
const struct {
    // Looked up with sensorTypeInfoByName and compared with the names of the type table, so it
    // must match the name there in case as well.
    const char* kind;
    // The content of the channel element, exactly as store() returns it. Some numbers are chosen
    // for their width: 4294967297 is 2^32 + 1 and joins the item masks 1 and 4294967296, so 32
    // bits would lose one of them; 18446744073709551615 is 2^64 - 1, which a double can't hold
    // exactly; a retrigger time of 70000 doesn't fit into 16 bits.
    const char* xml;
} settings[] = {
    {"EventManager",
     "<sensor><legacy_page_select_id>#123</legacy_page_select_id>"
     "<external_buttons_id>#1ABCDEF1</external_buttons_id></sensor>"
     "<screen_bright_normal>90</screen_bright_normal><screen_bright_night>30</screen_bright_night>"
     "<lights_bright_normal>80</lights_bright_normal><lights_bright_night>20</lights_bright_night>"
     "<use_aim_beacon>1</use_aim_beacon>"},
    {"Scalar",
     "<sensor><factor>0.1</factor><offset>-2.5</offset><reciprocal>1</reciprocal><signed>1</signed></"
     "sensor>"},
    {"FunctionTable",
     "<sensor><table lowreal_t=\"72\" lowreal=\"0\" highreal_t=\"8\" highreal=\"18446744073709551615\""
     " lowraw_t=\"72\" lowraw=\"-1.5\" highraw_t=\"72\" highraw=\"2\" interpolate=\"0\" signed=\"1\""
     " error_text=\"--\" default_t=\"72\" default=\"7\">"
     "<map raw_t=\"72\" raw=\"0\" real_t=\"72\" real=\"2\"/>"
     "<map raw_t=\"8\" raw=\"18446744073709551615\" real_t=\"72\" real=\"-1.5\"/></table></sensor>"},
    {"Palette",
     "<sensor><table lowreal_t=\"0\" lowreal=\"0\" highreal_t=\"0\" highreal=\"0\" lowraw_t=\"0\""
     " lowraw=\"0\" highraw_t=\"0\" highraw=\"0\" interpolate=\"1\" signed=\"0\"/></sensor>"},
    {"BitString",
     "<sensor><bitstrings match_on_value=\"1\" mask=\"4294967297\"><items length=\"2\">"
     "<item priority=\"2\" mask=\"1\" string=\"On\"/><item priority=\"1\" mask=\"4294967296\" "
     "string=\"Off\"/>"
     "</items></bitstrings></sensor>"},
    {"Text",
     "<sensor><table error_text=\"?\"><map a_t=\"72\" a=\"-1.5\" b_t=\"0\" b=\"0\" text=\"Low\"/>"
     "<map a_t=\"72\" a=\"2\" b_t=\"72\" b=\"3\" text=\"High\"/></table></sensor>"},
    {"ColourGradient",
     "<sensor/><style>Custom</style><start>-1</start><end>1</end><g><p><v>0.5</v><c>#102030</c></p>"
     "<p><v>0.5</v><c>#FFFFFF</c></p></g><use_gauge_min_max>1</use_gauge_min_max><type>fill</type>"
     "<direction>3</direction>"},
    {"Bitmask", "<sensor><mask>4294967295</mask></sensor>"},
    {"Logic",
     "<sensor><pre_delay>100</pre_delay><retrigger_time>70000</retrigger_time><conditions>"
     "<condition><comparator>GreaterEqual</comparator><limit>1.5</limit><logic>Xor</logic></condition>"
     "<condition><comparator>NotEqual</comparator><limit>2</limit><logic>None</logic></condition>"
     "</conditions></sensor>"},
    {"ComString", "<sensor><length>12</length></sensor>"},
    {"Notification",
     "<sensor><on_time>1.5</on_time><off_time>0.5</off_time><min_on_time>3</min_on_time></sensor><items>"
     "<item><message>Box</message><format>%s</format><input>Speed</input>"
     "<label_input type=\"100\">Can 1</label_input></item>"
     "<item><message>&#xD6;l</message><input>Gear</input></item></items>"},
    {"BitmapSelector",
     "<sensor/><self_test_delay>2.5</self_test_delay><self_test_icon_index>1</self_test_icon_index><items>"
     "<item><value>3</value><on_time>1</on_time><off_time>2</off_time><max_duration>9</max_duration>"
     "<graphic>on.png</graphic></item><item><value>4</value><graphic></graphic></item></items>"},
    {"Minimum", "<sensor/><reset_type>Any Edge</reset_type>"},
    {"Maximum", "<sensor/><reset_type>Level: OFF</reset_type>"},
    {"Average", "<sensor/><reset_type>Falling Edge</reset_type>"},
    {"Limit", "<sensor><minimum>-1</minimum><maximum>1</maximum></sensor>"},
    {"RateFilter", "<sensor><rate>250</rate></sensor>"},
    {"TimeFilter",
     "<sensor><filter_type>hold</filter_type><update_period_ms>20</update_period_ms>"
     "<rolling_period_ms>5000</rolling_period_ms></sensor>"},
    {"Timeout", "<sensor><default_value>-1</default_value><timeout_ms>60000</timeout_ms></sensor>"},
    {"ErrorText", "<sensor><value>7</value><comparator>4</comparator><error_text>ERR</error_text></sensor>"},
    {"CalibrationFactor",
     "<sensor/><initial_value>1</initial_value><resolution>0.01</resolution><min_value>-5</min_value>"
     "<max_value>5</max_value><apply_minmax>1</apply_minmax><wraparound>1</wraparound>"
     "<always_default>1</always_default>"},
    {"DistanceCountdown",
     "<sensor/><initial_value>1</initial_value><resolution>0.01</resolution><reset_value>2</reset_value>"},
    {"Distance", "<sensor/><resolution>0.01</resolution><reset_value>2</reset_value>"},
    {"Fuel", "<sensor><decreasing>0</decreasing><reset_value>80</reset_value></sensor>"},
    {"Differentiator", "<sensor><window_sec>0.25</window_sec></sensor>"},
    {"Maths", "<sensor><script>a &lt; 2</script></sensor>"},
    {"CDTimer",
     "<sensor/><hours>1</hours><minutes>2</minutes><seconds>3</seconds><milliseconds>400</milliseconds>"
     "<adjust_delta>500</adjust_delta>"},
    {"PerformanceTimer",
     "<sensor/><start_comparator>1</start_comparator><stop_comparator>2</stop_comparator>"
     "<start_limit>10</start_limit><stop_limit>100</stop_limit><operator>1</operator>"},
    {"CanOutput",
     "<sensor/><can_id>#00000123</can_id><can_port>1</can_port><rate>5</rate><dlc>4</dlc>"
     "<wait_for_all>0</wait_for_all><enabled>0</enabled><signals><signal><data_type>3</data_type>"
     "<byte_pos>2</byte_pos><multiplier>10</multiplier><offset>1</offset><units>speed:km/h</units>"
     "<input>Speed</input></signal></signals>"},
    {"CanOutputDBC", "<sensor/><can_id>#7FF</can_id><signals/>"},
    {"CanRequest",
     "<sensor/><can_port>1</can_port><rate>100</rate><dlc>3</dlc><can_id>#100</can_id>"
     "<rsp_can_id>#18DAF110</rsp_can_id><bytes>01 FF 10</bytes>"},
    {"AudioControl", "<sensor/><type>1</type><repeat_rate>250</repeat_rate>"},
    {"LapTime",
     "<sensor/><track_width_m>15</track_width_m><lap_predict_mode>1</lap_predict_mode>"
     "<beacon_timeout>70000</beacon_timeout>"},
    {"Toggle", "<sensor/><initial_state>1</initial_state>"},
    {"Case",
     "<sensor/><case in=\"Speed\" out=\"1.5\"/><case in=\"Can 1\" in_type=\"100\" out=\"-2\"/>"
     "<case in=\"\" out=\"3\"/>"},
    {"OnChange",
     "<sensor><revert_timeout_ms>1000</revert_timeout_ms><initial_delay_ms>500</initial_delay_ms>"
     "<direction>1</direction></sensor>"},
};

class SensorPropertiesInGerman : public testing::Test {
  protected:
    SensorPropertiesInGerman() {
        // The hook is global and translates a single text; all others come back unchanged.
        quor::setTranslationHook(
            [](const quor::String& text) { return text == "Any Edge" ? quor::String("Jede Flanke") : text; });
    }
    // Runs after a failed test as well, so that later tests see untranslated names again.
    ~SensorPropertiesInGerman() override { quor::setTranslationHook({}); }
};

} // namespace

TEST(SensorProperties, AreWrittenAsTheyWereRead) {
    for (const auto& [kind, xml] : settings) {
        SCOPED_TRACE(kind);
        const uint16_t tid = sensorTypeInfoByName(kind).tid;
        // Two equal stores: the first is filled from the table, the second from what the first has
        // written.
        ChannelInStore first(tid), second(tid);
        first.load(xml);
        EXPECT_EQ(first.store(), xml);
        second.load(first.store());
        // Compares from the roots, so a value that landed on a wrong item is found even if the XML
        // looks right.
        EXPECT_TRUE(Velmora5::areSubtreesEqual(first.session.root(), second.session.root()));
        // Loading into a channel that is already filled must replace its lists. If the entries
        // were appended, the three cases of "Case" would become six and the stores would differ.
        second.load(xml);
        EXPECT_TRUE(Velmora5::areSubtreesEqual(first.session.root(), second.session.root()));
    }
}

// Each kind makes two undo steps, "Add" for the items and "Import" for the XML. Undoing the second
// has to give back the exact bytes from before the import.
TEST(SensorProperties, ComeAndGoWithOneUndoStep) {
    OpenSetup open;
    for (const auto& [kind, xml] : settings) {
        SCOPED_TRACE(kind);
        std::optional<ChannelInStore> channel;
        {
            const SetupUndoScope scope(*open.setup, "Add");
            // The parent puts the items into the open setup, where the scope records them, and not
            // into the session of ChannelInStore. The optional lets the channel outlive the block
            // that closes the undo step.
            channel.emplace(sensorTypeInfoByName(kind).tid, open.info.get());
        }
        // Taken between the two scopes, when "Add" is complete and "Import" hasn't begun.
        const std::vector<char> before = open.setup->getSession().toBytes();
        {
            const SetupUndoScope scope(*open.setup, "Import");
            channel->load(xml);
        }
        EXPECT_EQ(channel->store(), xml);
        open.history.undo();
        EXPECT_EQ(open.setup->getSession().toBytes(), before);
        // Takes back "Add" too, so that the next kind doesn't start among the items of this one.
        // The channel mustn't be used after this.
        open.history.undo();
    }
}

// Guards the settings table against gaps. A kind for which the factory makes a class derived from
// SensorProperties must have a row, and a kind that gets the plain base class must have none.
// Whoever adds a kind with settings has to add its XML as well.
TEST(SensorProperties, OfEveryKindAreTested) {
    for (const SensorTypeInfo& type : sensorTypeTable()) {
        const auto properties = createSensorProperties(type.tid);
        const SensorProperties& made = *properties;
        // Applied to a reference to a polymorphic object, typeid gives the class that was really
        // made, not the declared one.
        const bool hasSettings = typeid(made) != typeid(SensorProperties);
        const auto isOfType = [&](const auto& each) { return each.kind == type.name; };
        EXPECT_EQ(std::ranges::any_of(settings, isOfType), hasSettings) << type.name;
    }
}

// Two channels refer to one sensor here. Loading the settings through one of them must touch
// neither the sensor nor the other channel, although the XML has them inside the sensor element.
TEST(SensorProperties, OfSharedSensorsLieOnTheirChannels) {
    ChannelInStore timeout(TID_TIMEOUT_SSR);
    SetupItemAdaptor other = timeout.setupItem.appendItem(TID_OUTPUT);
    other.createReference(RID_SENSOR, VID_NAME, timeout.sensor);
    other.insertValueT<double>(VID_DOUBLE, 5);
    timeout.load("<sensor><default_value>7</default_value><timeout_ms>65000</timeout_ms></sensor>");
    EXPECT_EQ(timeout.channel.getValueTP<double>(VID_DOUBLE), 7);
    // 65000 would fit into 16 bits, but the timeout is limited to 60000.
    EXPECT_EQ(timeout.channel.getValueTP<uint16_t>(VID_MILLISECS), 60000);
    EXPECT_FALSE(timeout.sensor.hasValue(VID_DOUBLE));
    EXPECT_EQ(other.getValueTP<double>(VID_DOUBLE), 5);

    ChannelInStore manager(TID_EVENT_MGR);
    manager.load(
        "<sensor><legacy_page_select_id>#123</legacy_page_select_id>"
        "<external_buttons_id>#124</external_buttons_id></sensor>");
    // Three hex digits after the "#" make a standard identifier.
    EXPECT_EQ(readCanId(manager.channel, pageSelectCanId), quor::CanId::standard(0x123));
    EXPECT_EQ(readCanId(manager.channel, externalButtonsCanId), quor::CanId::standard(0x124));
}

// An element that is missing has no common meaning: scalars and logic conditions keep what they
// had, while a bitmask is set to 0 and the items of a notification are removed.
TEST(SensorProperties, MissingElementsChangeWhatTheKindSays) {
    ChannelInStore scalar(TID_SCALAR);
    scalar.load("<sensor><factor>2</factor></sensor>");
    scalar.load("<sensor/>");
    EXPECT_EQ(scalar.store(), "<sensor><factor>2</factor></sensor>");

    ChannelInStore bitmask(TID_BITMASK);
    // A sensor may have its mask as a 16-bit value. It is written like any other, but loading
    // stores the 32-bit value and removes the narrow one, so that the old 15 can't remain beside
    // the new 0.
    bitmask.sensor.insertValueT<uint16_t>(VID_BITMASK, 0x0F);
    EXPECT_EQ(bitmask.store(), "<sensor><mask>15</mask></sensor>");
    bitmask.load("<sensor/>");
    EXPECT_EQ(bitmask.sensor.getValueTP<uint32_t>(VID_LONG_BITMASK), 0u);
    EXPECT_FALSE(bitmask.sensor.hasValue(VID_BITMASK));

    ChannelInStore logic(TID_ALARM);
    logic.load("<sensor><conditions><condition/></conditions></sensor>");
    logic.load("<sensor><retrigger_time>5</retrigger_time></sensor>");
    // The condition is still there although the second load didn't mention it. Its empty element
    // was read as Less and None, and as it has no limit, none is written.
    EXPECT_EQ(logic.store(),
              "<sensor><retrigger_time>5</retrigger_time><conditions><condition>"
              "<comparator>Less</comparator><logic>None</logic>"
              "</condition></conditions></sensor>");

    ChannelInStore notification(TID_ERROR_STRING);
    notification.load("<items><item><input>Gear</input></item></items>");
    notification.load("<sensor/>");
    // The counts can't be negative, so a sum of 0 shows that neither the channel nor the sensor
    // has kept an item.
    EXPECT_EQ(notification.channel.itemCount(TID_GROUP) + notification.sensor.itemCount(TID_GROUP), 0);

    ChannelInStore filter(TID_TIME_FILTER_SSR);
    filter.load("<sensor/>");
    // Without a filter type in the XML, the filter is written as "max".
    EXPECT_EQ(filter.store(), "<sensor><filter_type>max</filter_type></sensor>");
}

TEST(SensorProperties, FramesAndIdentifiersAreCheckedWhenTheyAreRead) {
    ChannelInStore request(TID_CAN_TX_WAKEUP);
    // The lowest byte comes first in the frame: 88 77 66 55 44 33 22 11. Loading "1  ff" replaces
    // the first two and leaves the other six, which gives 01 FF 66 55 44 33 22 11.
    request.channel.insertValueT<uint64_t>(VID_RAW_VALUE_64, 0x1122334455667788);
    // Four digits after the "#" already mean an extended identifier, which is written back with
    // eight. The response identifier lacks the "#", so it is ignored and doesn't appear in the
    // output.
    request.load("<can_id>#0123</can_id><rsp_can_id>123</rsp_can_id><bytes>1  ff</bytes>");
    // Again without "#": the identifier that was read before stays.
    request.load("<can_id>123</can_id>");
    EXPECT_EQ(request.store(), "<sensor/><can_id>#00000123</can_id><bytes>01 FF 66 55 44 33 22 11</bytes>");
    // The bytes are hexadecimal, so 100 is 256 and too large for one byte. The next line has nine
    // bytes where a frame holds eight.
    EXPECT_THROW(request.load("<bytes>100</bytes>"), quor::Exception);
    EXPECT_THROW(request.load("<bytes>1 2 3 4 5 6 7 8 9</bytes>"), quor::Exception);

    // The input of the 64th case would replace the reference to the sensor.
    std::string cases;
    for (int i = 0; i < 64; ++i) cases += "<case in=\"Speed\"/>";
    ChannelInStore channel(TID_CASE);
    EXPECT_THROW(channel.load(cases), quor::Exception);
    // The refusal must come before the reference is overwritten; an exception thrown afterwards
    // would leave the channel without its sensor.
    EXPECT_EQ(channel.channel.getReference(RID_SENSOR), channel.sensor);
}

TEST_F(SensorPropertiesInGerman, KeepEnglishNamesInFiles) {
    ChannelInStore filter(TID_MIN);
    // The translated name is understood when read, but the file gets the English one, so it can be
    // read under any language.
    filter.load("<reset_type>Jede Flanke</reset_type>");
    EXPECT_EQ(filter.store(), "<sensor/><reset_type>Any Edge</reset_type>");
}
