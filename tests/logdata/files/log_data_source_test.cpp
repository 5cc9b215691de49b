/*
 * Drives a log data source through loading, lookup, recomputed maths channels, laps, suspension,
 * dates and closing. A test fills the shared source, either through fileChannels before open() or
 * with fixed() and maths(); startChannels() then compiles the maths channels and valuesOf() reads
 * the results. The shared host supplies lap info to scripts and counts changes of the channel
 * list. The last two tests use a global source, whose scripts read channels from numbered layers.
 */
#include "logdata/files/log_data_source_global.h"

#include <fstream>

#include <gmock/gmock.h>

#include "logdata/evaluation/math_layer.h"
#include "logdata/files/distance_channel.h"
#include "logdata/files/log_channel_proxy.h"
#include "logdata/script_test.h"
#include "logdata/stf/log_notes.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"

using namespace qtr;
using testing::ElementsAre;

namespace {

// The definition stays changeable through the returned pointer, so a test can edit it and pass the
// same object again.
std::shared_ptr<LogChannelInfo> definitionOf(const quor::String& name, const quor::String& script) {
    const auto info = std::make_shared<LogChannelInfo>();
    info->name = name;
    info->script = script;
    return info;
}

} // namespace

struct LogDataSources : ScriptTest {
    LogDataSources() { source->setSuspended(false); }

    std::vector<quor::String> fileChannelNames() const {
        std::vector<quor::String> names;
        for (const auto& channel : source->channels()) names.push_back(channel->name());
        return names;
    }
};

TEST_F(LogDataSources, ListWhatTheirFileHolds) {
    const auto recorded = describe("Recorded", {.values = {1, 2}, .period = second});
    // With a zero trigger index the channel is listed twice: a proxy comes first and answers to
    // the name, while the recorded channel itself sits at index 4 and is found by its guid.
    recorded->zeroTriggerIndex = 0;
    const auto maths = definitionOf("Maths", "'Recorded' * 2");
    maths->hasOwnData = true;
    const auto derived = maths->cloneBare();
    derived->name = "Derived";
    derived->guid = quor::Uuid::create();
    derived->hasOwnData = false;
    derived->attachSource(maths);
    const auto variable = describe("Variable", {.values = {7}, .times = {5}});
    const auto empty = describe("Empty", {.period = second});
    const auto off = describe("Off", {.values = {1}, .period = second});
    off->ownRate = {};
    source->fileChannels = {recorded, variable, empty, off, maths, derived};
    source->fileOutputs = {definitionOf("Output", "1")};
    source->open("log");

    EXPECT_THAT(fileChannelNames(), ElementsAre("Recorded", ":Time", ":LapTime", ":Lap", "Recorded",
                                                "Variable", "Maths", "Output", "Derived"));
    EXPECT_TRUE(dynamic_cast<LogChannelProxy*>(source->findChannel("Recorded").get()));
    EXPECT_EQ(source->findChannelByGuid(recorded->guid), source->channels()[4]);
    source->startChannels();
    // Derived follows the source attached to it: Maths doubles the recorded 1 and 2 to 2 and 4.
    EXPECT_THAT(valuesOf(source->findChannel("Derived")), ElementsAre(2, 4));
    EXPECT_THAT(valuesOf(source->findChannel(":Time")).size(), 2000u);
}

TEST_F(LogDataSources, OpenOnce) {
    // A load that throws must leave the source closed and without channels, so that the same
    // object can be opened again.
    source->onLoad = [] { throw quor::Exception("Damaged"); };
    EXPECT_EQ(messageThrownBy([&] { source->open("damaged"); }), "Damaged");
    EXPECT_FALSE(source->isOpen());
    EXPECT_TRUE(source->channels().empty());
    source->onLoad = nullptr;
    source->open("log");
    EXPECT_EQ(messageThrownBy([&] { source->open("log"); }), "File is already open.");
    EXPECT_TRUE(source->isOpen());
    const Channel time = source->findChannel(":Time");
    source->close();
    EXPECT_TRUE(time->isClosing());
    EXPECT_FALSE(source->isOpen());
}

TEST_F(LogDataSources, FindChannelsByNameAndIdentifier) {
    // The third channel must be declared last, since from there on the name second is a channel
    // and hides the time unit. Lookup is exact in case, and of two channels with the same name the
    // one added first is found.
    const Channel first = fixed("rpm", second, {1}), other = fixed("RPM", second, {2}),
                  second = fixed("rpm", millisecond, {3});
    EXPECT_EQ(source->findChannel("rpm"), first);
    EXPECT_EQ(source->findChannel("RPM"), other);
    EXPECT_EQ(source->findChannel("Rpm"), nullptr);
    EXPECT_EQ(source->findChannel(second->idText()), second);
    EXPECT_EQ(source->findChannel(second->idText().upper()), nullptr);
    const auto state = source->channelsState();
    EXPECT_EQ(state->names().size(), 5u);
    // No channel is spelt 'Rpm', so this lookup has to ignore case, unlike findChannel().
    EXPECT_TRUE(state->findFirst({"speed", "Rpm"}));

    const int newsBefore = host.listChanges;
    source->addChannel(first);
    EXPECT_EQ(source->channels().size(), 3u);
    source->removeChannel(first);
    EXPECT_EQ(host.listChanges, newsBefore + 2);
    EXPECT_TRUE(first->isClosing());
    EXPECT_EQ(source->findChannel("rpm"), second);
    EXPECT_EQ(state->find("rpm"), first) << "a state never changes";
}

TEST_F(LogDataSources, KeepTheirMathsChannelsUpToDate) {
    fixed("A", second, {1, 2});
    // Twice is listed ahead of the Sum it reads, so the order of definitions must not matter: A
    // gives 1 and 2, Sum 2 and 3, Twice 4 and 6. Layered uses layer(), which keeps it out of an
    // ordinary log.
    const auto sum = definitionOf("Sum", "'A' + 1"), twice = definitionOf("Twice", "'Sum' * 2"),
               layered = definitionOf("Layered", "layer(1) 'A'");
    EXPECT_TRUE(source->updateMathChannels(1, std::vector{twice, sum, layered}));
    const Channel channel = source->findChannel("Sum"), reader = source->findChannel("Twice");
    source->startChannels();
    EXPECT_THAT(valuesOf(reader), ElementsAre(4, 6));
    EXPECT_EQ(source->findChannel("Layered"), nullptr);
    EXPECT_FALSE(source->updateMathChannels(1, std::vector{twice, sum, layered}));
    // A new order is a change, too.
    EXPECT_TRUE(source->updateMathChannels(1, std::vector{sum, twice}));
    EXPECT_EQ(source->channelsState()->maths[1][0], channel);

    // The definition is edited in place, so the source has to notice a change inside an object it
    // was given before. Twice must be computed again although its own script is the same: 3 and 4
    // become 6 and 8.
    sum->script = "'A' + 2";
    EXPECT_TRUE(source->updateMathChannels(1, std::vector{twice, sum}));
    EXPECT_EQ(source->findChannel("Sum"), channel);
    source->startChannels();
    EXPECT_THAT(valuesOf(reader), ElementsAre(6, 8));

    sum->isEnabled = false;
    EXPECT_TRUE(source->updateMathChannels(1, std::vector{twice, sum}));
    EXPECT_TRUE(channel->isClosing());
    source->startChannels();
    EXPECT_EQ(reader->mathsState().status.message, "Layer '1' does not have a channel named 'Sum'");
    EXPECT_THROW(source->updateMathChannels(3, {}), std::out_of_range);
}

TEST_F(LogDataSources, TellMathsChannelsOfLaps) {
    fixed("A", second, {1, 1, 1, 1});
    // Laps count from 0, so A's 1 stays 1 in the first lap. The marker at 2 seconds starts lap 1,
    // and the last two samples become 2.
    const auto lap = maths("Number", "'A' + lap()");
    source->open("log");
    host.laps = source->ownLapInfo();
    source->startChannels();
    EXPECT_THAT(valuesOf(lap), ElementsAre(1, 1, 1, 1));

    LogMarker marker;
    marker.time = 2 * second;
    source->selectLapBeacon(marker.beacon);
    const int newsBefore = host.listChanges;
    source->setMarkers({marker});
    EXPECT_GT(host.listChanges, newsBefore);
    // The host must be handed the new lap info before the scripts run again, as lap() reads it
    // from there.
    host.laps = source->ownLapInfo();
    source->startChannels();
    EXPECT_THAT(valuesOf(lap), ElementsAre(1, 1, 2, 2));

    LogDataLapInfo laps = *source->ownLapInfo();
    // Setting equal lap info keeps the version, while an added reference point raises it by one.
    source->setLapInfo(laps);
    EXPECT_EQ(source->ownLapInfo()->version, laps.version);
    laps.laps[1].referencePoints.push_back({100, 3 * second});
    source->setLapInfo(laps);
    EXPECT_EQ(source->ownLapInfo()->version, laps.version + 1);
}

TEST_F(LogDataSources, RestWhileTheyAreSuspended) {
    fixed("A", second, {1, 2});
    source->setSuspended(true);
    source->open("log");
    EXPECT_FALSE(source->isActive());
    const auto sum = maths("Sum", "'A' + 1");
    // While suspended, starting channels compiles nothing. Once the suspension is lifted,
    // updateActive() compiles Sum without another start.
    source->startChannels();
    EXPECT_TRUE(sum->needsCompile());
    source->setSuspended(false);
    source->updateActive();
    EXPECT_TRUE(source->isActive());
    EXPECT_FALSE(sum->needsCompile());
}

TEST_F(LogDataSources, TellWhenTheyWereMade) {
    const auto datesWith = [this](std::initializer_list<std::pair<const char*, const char*>> fields) {
        LogNotes notes;
        for (const auto& [path, text] : fields) notes.setValue(path, text);
        source->notes = notes.toText();
        return std::pair(source->loggedDate(), source->createdDate());
    };
    const auto logged = quor::DateTime::fromCivil(2026, 3, 5),
               created = quor::DateTime::fromCivil(2026, 3, 7);
    const std::pair createdField("notes/main/dates/created", "7 Mar 2026");
    // A logged date also serves as the created date and wins over the field for it.
    EXPECT_EQ(datesWith({createdField, {"notes/main/dates/logged", "5 Mar 2026"}}),
              std::pair(logged, logged));
    EXPECT_EQ(datesWith({createdField}), std::pair(quor::DateTime(), created));
    EXPECT_EQ(datesWith({}).second, quor::DateTime());
    // Without dates in the notes, the date of the file on disk is the fallback, so the file must
    // really exist.
    const TemporaryFolder folder;
    host.file = (folder.path / "made now").string();
    std::ofstream(folder.path / "made now").put('x');
    EXPECT_GT(datesWith({}).second, quor::DateTime::fromCivil(2020, 1, 1));
    // With the notes cleared altogether there is no such fallback, though the host still names the
    // file.
    source->notes.clear();
    EXPECT_EQ(source->createdDate(), quor::DateTime());
}

TEST_F(LogDataSources, ServeThreadsWhileTheyChangeAndClose) {
    fixed("A", millisecond, std::vector<double>(2000, 1));
    fixed("Speed", millisecond, std::vector<double>(2000, 10));
    source->open("log");
    std::atomic<bool> isEnding = false;
    std::atomic<int> rounds = 0;
    std::vector<std::jthread> readers;
    for (int thread = 0; thread < 3; ++thread)
        readers.emplace_back([&] {
            while (!isEnding) {
                source->startChannels();
                for (const Channel& channel : source->channels()) valuesOf(channel);
                ++rounds;
            }
        });

    const auto sum = definitionOf("Sum", "");
    // Runs at least 30 rounds and goes on until the readers have finished ten passes, so that
    // changes and reads overlap. The remainders switch Sum off every fifth round and the use of
    // speed every third.
    for (int round = 0; round < 30 || rounds < 10; ++round) {
        sum->script = quor::String("metres_abs() + lap() + 'Extra' + ") + std::to_string(round % 7);
        sum->isEnabled = round % 5 != 0;
        source->updateMathChannels(0, {{sum}});
        source->selectDistanceChannel({.usesSpeed = round % 3 != 0, .speedNames = {"Speed"}});
        const auto extra = maths("Extra", "'A' * 2");
        LogMarker marker;
        marker.time = round * millisecond;
        source->setMarkers({marker});
        if (round % 2 != 0) source->removeChannel(extra);
    }
    // Closes while the readers still run; they are told to end only afterwards, and clear() joins
    // them.
    source->close();
    isEnding = true;
    readers.clear();
    for (const Channel& channel : source->channels()) EXPECT_TRUE(channel->isClosing());
}

TEST_F(LogDataSources, GiveTheirScriptsTheLogsLaidOverOneAnother) {
    MemoryLog other;
    other.fixed("A", second, {10, 20});
    fixed("A", second, {1, 2});
    const quor::RCPtr global = new LogDataSourceGlobal(&host);
    global->open("qtr:/global_layer");
    global->setSuspended(false);
    // Layers count from 1. Before is defined while there are no layers and must pick them up
    // later: 1 + 10 and 2 + 20. After gives 10 - 1 and 20 - 2.
    global->updateMathChannels(0, {{definitionOf("Before", "layer(1) 'A' + layer(2) 'A'")}});
    global->setLayers({{makeLayer(source.get()), makeLayer(other.source.get())}});
    global->updateMathChannels(1, {{definitionOf("After", "layer(2) 'A' - layer(1) 'A'")}});
    global->startChannels();
    EXPECT_THAT(valuesOf(global->findChannel("Before")), ElementsAre(11, 22));
    EXPECT_THAT(valuesOf(global->findChannel("After")), ElementsAre(9, 18));

    // A log compiles only its own channels.
    fixed("B", second, {1, 2});
    const auto computed = other.maths("B", "'A' * 2");
    // Layer 1 also has a B, with 1 and 2, so 20 and 40 show that layer 2 was read. Starting the
    // global source leaves that B uncompiled, and Waiting with it, until compile() is called and
    // the host hears of the change.
    global->updateMathChannels(2, {{definitionOf("Waiting", "layer(2) 'B'")}});
    global->startChannels();
    const Channel waiting = global->findChannel("Waiting");
    EXPECT_TRUE(waiting->needsCompile() && computed->needsCompile());
    const int newsBefore = host.listChanges;
    computed->compile();
    EXPECT_GT(host.listChanges, newsBefore);
    global->startChannels();
    EXPECT_THAT(valuesOf(waiting), ElementsAre(20, 40));
    global->close();
}

TEST(GlobalLayers, HoldOnlyMathsOverLayers) {
    CountingHost host;
    const quor::RCPtr source = new LogDataSourceGlobal(&host);
    source->open("qtr:/global_layer");
    // One names no layer and is dropped, while Layered is kept even though no layers are set.
    source->updateMathChannels(0,
                               std::vector{definitionOf("One", "1"), definitionOf("Layered", "layer(1) 1")});
    EXPECT_EQ(source->findChannel("One"), nullptr);
    EXPECT_TRUE(source->findChannel("Layered"));
    EXPECT_EQ(source->ownLapInfo()->laps.size(), 1u);
    EXPECT_EQ(messageThrownBy([&] { source->save("file"); }), "Cannot save global maths data source");
    source->close();
}
