/*
 * Checks the logger's start, stop and loop settings, both as edits of a setup and as XML. The
 * tests change them through a LoggerSetup, then compare mode(), the rates or the stored items.
 * xmlOf() and load() run the same serialize() in opposite directions, and loading returns messages
 * about what could not be taken. Edits and loads are also checked for their effect on the undo
 * history: one step if something changes, none if nothing does.
 */
#include "logdata/logger/logger_setup.h"

#include <fstream>

#include <gmock/gmock.h>

#include "framework/serial/xml/archive_xml_doc.h"
#include "logdata/logger/logging_setup.h"
#include "setup/model/unit_preferences.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Trigger = LoggerSetup::Trigger;

namespace {

class LoggerSetups : public testing::Test, protected LoggingSetup {
  protected:
    /// Returns what starts and stops the logger.
    std::string mode() const {
        // The text reads always/single/start/stop, with empty places for what isn't set.
        // "//Water/Fuel" means that Water starts the logger and Fuel stops it.
        std::string text = logger.isLogAlways() ? "always" : "";
        for (const Trigger trigger : {Trigger::Single, Trigger::Start, Trigger::Stop})
            text += "/" + (logger.trigger(trigger) ? logger.trigger(trigger)->getUtf8String(VID_NAME) : "");
        return text;
    }
    static std::string xmlOf(const LoggerSetup& settings) {
        quor::ArchiveXml archive(quor::ArchiveMode::Store);
        // The scope has to end before the text is taken, because its end closes the element.
        if (const quor::ArchiveScope element("logger", archive); element) settings.serialize(archive);
        return archive.toStdString();
    }
    quor::StringList load(const std::string& xml) const {
        quor::ArchiveXmlDoc archive(quor::ArchiveMode::Load);
        archive.parseBytes(xml);
        const quor::ArchiveScope element("logger", archive);
        return logger.serialize(archive);
    }
    quor::StringList loadBlock(const std::string& block) const {
        return load("<logger>" + block + "</logger>");
    }

    // Can use setup here because the base class LoggingSetup is constructed before the members.
    const LoggerSetup logger{setup};
};

} // namespace

TEST_F(LoggerSetups, HaveOneWayToStartAtATime) {
    // The edits build on each other. A start trigger keeps the stop trigger, while a single
    // trigger and permanent logging exclude both. From "//Water/Fuel", permanent logging therefore
    // leads to "always///", and the next start trigger ends it again.
    const std::pair<std::function<void()>, const char*> edits[] = {
        {[&] { logger.setTrigger(Trigger::Single, item("Oil")); }, "/Oil//"},
        {[&] { logger.setTrigger(Trigger::Stop, item("Fuel")); }, "///Fuel"},
        {[&] { logger.setTrigger(Trigger::Start, item("Water")); }, "//Water/Fuel"},
        {[&] { logger.setLogAlways(true); }, "always///"},
        {[&] { logger.setTrigger(Trigger::Start, item("Oil")); }, "//Oil/"},
        {[&] { logger.setTrigger(Trigger::Single, item("Fuel")); }, "/Fuel//"},
        {[&] { logger.setTrigger(Trigger::Single, nullptr); }, "///"},
        {[&] { logger.setLogAlways(true); }, "always///"},
        {[&] { logger.setLogAlways(false); }, "///"},
    };
    for (const auto& [edit, expected] : edits) {
        // Clearing the settings that the new one excludes belongs to the same undo step, so that
        // one undo restores them together.
        EXPECT_TRUE(isOneUndoStep(*setup, edit)) << expected;
        EXPECT_EQ(mode(), expected);
    }
    // Switching permanent logging off removes the value instead of storing a 0.
    EXPECT_FALSE(logger.loggerItem()->hasValue(VID_BOOL));
}

TEST_F(LoggerSetups, GetTheirItemOnlyFromAnEdit) {
    // The scope lives as long as the if statement, so the removal is a finished undo step before
    // the checks begin.
    if (const SetupUndoScope scope(*setup, "Remove"); true) logger.loggerItem()->remove();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(mode(), "///");
        EXPECT_FALSE(logger.isLoopLogging());
        EXPECT_THAT(xmlOf(logger), HasSubstr("<channels"));
    }));
    // The first edit creates the missing item together with its VID_GAUGE. Unlike permanent
    // logging, loop logging is stored as 0 when it is switched off.
    logger.setLoopLogging(true);
    EXPECT_EQ(logger.loggerItem()->getInteger(VID_GAUGE), 30u);
    logger.setLoopLogging(false);
    EXPECT_EQ(logger.loggerItem()->getValueTP<uint8_t>(VID_LOOP_LOG_ENABLED), 0);
}

TEST_F(LoggerSetups, TakeNoEditsWithoutALogger) {
    // This display has no logger, so setters must return without creating an item, and the XML
    // leaves out the channels. A LoggerSetup without any setup is a different case: writing it
    // throws.
    const LoggingSetup other(DISPLAY_JW24);
    const LoggerSetup none(other.setup);
    EXPECT_TRUE(changesNothing(*other.setup, [&] {
        none.setLogAlways(true);
        none.setLoopLogging(true);
        none.setTrigger(Trigger::Start, other.item("Oil"));
    }));
    EXPECT_THAT(xmlOf(none), Not(HasSubstr("channels")));
    EXPECT_TRUE(LoggerChannel::listAll(*other.setup).empty());
    EXPECT_THROW(xmlOf(LoggerSetup()), quor::Exception);
}

TEST_F(LoggerSetups, ReadBackTheXmlThatTheyWrite) {
    LoggingSetup other;
    const LoggerSetup written(other.setup);
    written.setLoopLogging(true);
    written.setTrigger(Trigger::Start, other.item("Oil"));
    written.setTrigger(Trigger::Stop, other.item("Fuel"));
    other.logged("Oil").setRate(3);
    // There is no text for rate 12, so Water is left out of the XML. That is why the query below
    // counts one channel.
    other.logged("Water").setRate(12);
    const std::string xml = xmlOf(written);

    const TemporaryFolder folder;
    const std::string path = folder.path / "logger.xml";
    std::ofstream(path) << xml;
    // An independent parser reads the file. Its output joins loop logging 1, the triggers Oil and
    // Fuel, the channel Oil with 100Hz, one channel, and zero elements for the other ways to
    // start.
    EXPECT_EQ(
        printedBy("xmllint --xpath 'concat(//loop_logging, //start_trigger, //stop_trigger, //name, //rate,"
                  " count(//channel), count(//single_trigger | //log_always))' " +
                  path),
        "1OilFuelOil100Hz10\n");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { load(xml); }));
    EXPECT_EQ(xmlOf(logger), xml);
    // Loading the same text again finds the values in place and must not add an undo step.
    EXPECT_TRUE(changesNothing(*setup, [&] { load(xml); }));
    EXPECT_TRUE(survivesDamage(xml, [&](const std::string& text) { load(text); }, 100));
}

TEST_F(LoggerSetups, GiveChannelsThatShareSourcesTheirRatesBack) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    logged("Oil").setRate(3);
    // Sum reads both channels, and a rate given to Sum goes to both. Loading must therefore not
    // let an entry for Sum replace the separate rates 3 and 9.
    logged("Water").setRate(9);
    load(xmlOf(logger));
    EXPECT_THAT(rates(), ElementsAre(3, 9, 255));
}

TEST_F(LoggerSetups, KeepATriggerInTheUnitsThatTheUserPrefers) {
    setup->part<UnitPreferences>().setUnits({"psi", "pressure"});
    channels.findByName("Oil")->setSensorUnits({"bar", "pressure"});
    const Item shown = channels.findByName("Oil")->firstMatching(ChannelFlag::Numeric)->item();
    // If the converted channel were the same item as Oil, the test could not tell which of the two
    // the XML leads back to.
    ASSERT_NE(shown, channels.findByName("Oil")->item());
    logger.setTrigger(Trigger::Start, shown);
    load(xmlOf(logger));
    EXPECT_EQ(logger.trigger(Trigger::Start), shown);
}

TEST_F(LoggerSetups, SettleWhatContradictsInXml) {
    // Each block starts from the mode that the previous one left. The second names an unknown
    // channel, so Oil stays the stop trigger. In the third, the start trigger wins although the
    // single trigger comes later in the text: the order of elements doesn't decide. An empty block
    // changes nothing.
    const std::pair<const char*, const char*> blocks[] = {
        {"<log_always>1</log_always><stop_trigger>Oil</stop_trigger>", "///Oil"},
        {"<stop_trigger>Nobody</stop_trigger><single_trigger/><log_always>0</log_always>", "///Oil"},
        {"<start_trigger>Water</start_trigger><single_trigger>Fuel</single_trigger>", "//Water/"},
        {"<log_always>1</log_always>", "always///"},
        {"", "always///"},
        {"<log_always>no</log_always><stop_trigger>Oil</stop_trigger>", "///Oil"},
        {"<log_always>1</log_always>", "always///"},
        {"<log_always>0</log_always>", "///"},
    };
    for (const auto& [block, expected] : blocks) {
        loadBlock(block);
        EXPECT_EQ(mode(), expected) << block;
    }
    EXPECT_FALSE(logger.loggerItem()->hasValue(VID_BOOL));
}

TEST_F(LoggerSetups, TellWhatTheyCantTake) {
    for (const char* name : {"Oil", "Water", "Fuel"}) logged(name).setRate(6);
    addChannelWithTID(*setup, TID_FUEL, "Used");
    const char* const block =
        "<channels><channel><name>Oil</name><rate>7Hz</rate></channel>"
        "<channel><name>Nobody</name><rate>1Hz</rate></channel>"
        "<channel><name>Used</name><rate>1Hz</rate></channel>"
        "<channel><name>Fuel</name><rate>100 hz</rate></channel>"
        "<channel><name>Water</name><rate>-</rate></channel></channels>";
    // Messages follow the order of the channels in the XML. Fuel and Water cause none: "100 hz" is
    // accepted as rate 3 in spite of its space and lower case, and "-" ends logging.
    EXPECT_THAT(loadBlock(block), ElementsAre("Channel 'Oil' keeps its log rate: \"7Hz\" is no rate.",
                                              "Channel 'Nobody' isn't logged: it isn't in the setup.",
                                              "Channel 'Used' isn't logged: the display can't log it."));
    EXPECT_THAT(rates(), ElementsAre(6, 255, 3));
    EXPECT_THAT(
        loadBlock("<log_always>maybe</log_always><start_trigger>Nobody</start_trigger>"),
        ElementsAre("log_always: Invalid boolean value", "start_trigger: there is no channel 'Nobody'."));
    // The wording depends on the present rate: with none to keep, the message for the same bad
    // text says that Oil isn't logged.
    logged("Oil").setRate(LoggerChannel::notLogged);
    EXPECT_THAT(loadBlock(block)[0].toUtf8(), HasSubstr("Oil' isn't logged"));
}
