/*
 * Exercises a log file object that loads and computes on a thread of its own while the test plays
 * the UI thread. A test creates the log, hands it maths channels, markers, cursors or questions,
 * and then runs events until the result has arrived, since requests are answered later. Signals
 * such as loaded come in while those events run. Other tests close, destroy, suspend or truncate
 * the log in the middle of its work. The last fixture adds a password dialog, which the test
 * answers through a hook.
 */
#include "logdata/files/log_file.h"

#include <future>

#include <gmock/gmock.h>
#include <wx/modalhook.h>

#include "ecu/model/ecu_identity.h"
#include "ecu/model/qin.h"
#include "ecu/qin/definition_provider.h"
#include "logdata/access/protected_session.h"
#include "logdata/channels/log_channel_info.h"
#include "logdata/files/itlog_file.h"
#include "logdata/memory_log.h"
#include "logdata/stf/log_store.h"
#include "support/modal_dialog_test.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace qtr {

namespace {

// Each call makes a new definition. A test that wants to change one after passing it on must pass
// a copy, as the log's thread may still read it.
std::shared_ptr<LogChannelInfo> mathChannel(const quor::String& name, const quor::String& script) {
    const auto info = std::make_shared<LogChannelInfo>();
    info->name = name;
    info->script = script;
    return info;
}

// Listens to the loaded signal and keeps its outcome. The flag and the text are plain members, so
// the handler has to run on the test's own thread, which happens while the test runs events.
class LogFiles : public UiThread {
  protected:
    /// There are 500 records per second. The speed in km/h is half the record's number.
    const ITLogFile file{false};
    const DistanceSettings speedSettings{.speedNames = {"Speed"}};

    // Returns before loading has ended, so a test can make requests of a log that is not loaded
    // yet. Connecting after construction is early enough because the test has run no events in
    // between.
    LogFile::Pointer open(LogFile::Options options) {
        LogFile::Pointer log(new LogFile(std::move(options)));
        log->loaded.connect(&listener, [this](bool isLoaded, const quor::String& why) {
            hasEnded = true;
            failure = isLoaded ? "" : why.toUtf8();
        });
        return log;
    }
    LogFile::Pointer load(LogFile::Options options) {
        // Must be reset before the log is made, or a second load in the same test would take the
        // end of the first for its own.
        hasEnded = false;
        const LogFile::Pointer log = open(std::move(options));
        EXPECT_TRUE(runUntil([&] { return hasEnded; }));
        return log;
    }
    LogFile::Pointer load() { return load({.path = file.path, .distance = speedSettings}); }

    const quor::GuardedObject listener;
    bool hasEnded = false;
    std::string failure;
};

} // namespace

TEST_F(LogFiles, LoadOnTheirThread) {
    const LogFile::Pointer log = load();
    EXPECT_EQ(failure, "");
    ASSERT_TRUE(log->isLoaded());
    // The 5000 records are 2 ms apart, so the last one lies at 4999 * 2 = 9998 ms.
    EXPECT_EQ(log->dataSource()->getSummary().duration, 9'998 * millisecond);
    EXPECT_THAT(log->channelNames(), AllOf(Contains("Speed"), Contains("Gear")));
    EXPECT_EQ(valuesOf(log->findChannel("Speed")).size(), 5000u);
    EXPECT_EQ(log->lapInfo()->laps.size(), 1u);
    log->close();
    // Closing takes effect at once: the source is gone without any events being run.
    EXPECT_FALSE(log->isLoaded() || log->dataSource() || log->findChannel("Speed"));
}

TEST_F(LogFiles, TellWhyTheyCannotBeLoaded) {
    const std::string text = file.folder.path / "notes.txt";
    std::ofstream(text) << std::string(100, 'x');
    const LogFile::Pointer log = load({.path = text});
    EXPECT_EQ(failure, "Unrecognised file type for '" + text + "'");
    EXPECT_EQ(log->errorMessage(), failure);
    EXPECT_FALSE(log->isLoaded() || log->dataSource());
    // With a capital letter this is not the path of the global layer, so loading has to fail, and
    // the message must name the path.
    load({.path = "qtr:/Global_layer"});
    EXPECT_THAT(failure, HasSubstr("qtr:/Global_layer"));

    // The signature is enough for the file to be recognised, so the failure now comes from reading
    // it and has another message.
    std::ofstream(text) << "L-LE" << std::string(100, '\0');
    load({.path = text, .loadsQuietly = true});
    EXPECT_EQ(failure, "Unrecognised ITLOG version");
}

TEST_F(LogFiles, ShareTheChannelsOfTheGlobalLayer) {
    const LogFile::Pointer layer = load({.path = LogFile::globalLayerPath});
    ASSERT_EQ(failure, "");
    const LogFile::Pointer log = load({.path = file.path, .globalLayer = layer});
    log->setMathChannels(0, {mathChannel("Double", "'Speed' * 2")});
    // The channel appears once the log's thread has taken the definition, and has values only
    // after it is compiled, so the wait needs both conditions.
    ASSERT_TRUE(runUntil([&] {
        const LogFile::Channel channel = log->findChannel("Double");
        return channel && !channel->needsCompile();
    }));
    // Record 4999 has the speed 4999 / 2, and doubling it gives 4999 again.
    EXPECT_EQ(valuesOf(log->findChannel("Double")).at(4999), 4999);
    EXPECT_FALSE(layer->findChannel("Double"));
    EXPECT_EQ(log->findChannel(":Lap")->dataSource(), log->dataSource().get());
}

TEST_F(LogFiles, ComputeFromTheRecordedChannelOfTheSameName) {
    const LogFile::Pointer log = load();
    // The maths channel Speed reads Off, and Off reads Speed. If that name meant the maths
    // channel, the two would wait for each other, so it has to mean the recorded one.
    log->setMathChannels(
        0, {mathChannel("Speed", "'Speed' - 'Off'"), mathChannel("Off", "filter_lp('Speed', 1)"),
            mathChannel("Double", "'Off' * 2")});
    ASSERT_TRUE(runUntil([&] { return log->findChannel("Double") && !log->isBusy(); }));
    for (const auto& channel : log->dataSource()->channelsState()->maths[0]) {
        EXPECT_FALSE(channel->needsCompile());
        EXPECT_GE(valuesOf(channel).size(), 5000u);
    }
}

TEST_F(LogFiles, FollowChannelsThatAreRenamedWithTheirReaders) {
    const LogFile::Pointer log = load();
    const auto gain = mathChannel("Gain4", "'Speed' * 0 + 4"), use = mathChannel("Use", "'Gain4' + 1");
    // The last name is the first again, so a name that was given up must be usable once more. The
    // value stays the same throughout: Speed * 0 + 4 is 4, and Use adds 1.
    for (const char* name : {"Gain4", "Gain5", "Gain6", "Gain4"}) {
        gain->name = name;
        use->script = quor::String("'%0' + 1").arg(name);
        // Passes copies, since the log's thread reads the definitions later, while the test changes its own.
        log->setMathChannels(0, {use->copyForChange(), gain->copyForChange()});
        ASSERT_TRUE(runUntil([&] { return log->findChannel(name) && !log->isBusy(); }));
        EXPECT_THAT(valuesOf(log->findChannel("Use")), AllOf(testing::SizeIs(5000), testing::Each(5)))
            << name;
    }
}

TEST_F(LogFiles, FollowCursorsLapsAndDistance) {
    const LogFile::Pointer log = open({.path = file.path, .distance = speedSettings});
    int lapNews = 0;
    log->lapsChanged.connect(&listener, [&] { ++lapNews; });
    // These requests are made before the file is loaded and must be kept until it is. The markers
    // are given out of order, yet the second lap has to start at the earlier one.
    log->setCursors({.cursors = {{.id = 7, .time = second}}});
    log->setMarkers({{.time = 4 * second, .beacon = 32}, {.time = 2 * second, .beacon = 32}});
    log->setReferencePoints({10});
    ASSERT_TRUE(runUntil([&] { return hasEnded && lapNews > 0 && !log->cursorData().empty(); }));

    // The speed grows by 250 km/h per second.
    const double metresInSecond = 250 / 3.6 / 2;
    EXPECT_NEAR(log->timeToDistance(second), metresInSecond, 0.5);
    EXPECT_NEAR(secondsOf(log->distanceToTime(4 * metresInSecond)), 2, 0.01);
    const std::shared_ptr<const LogDataLapInfo> laps = log->lapInfo();
    ASSERT_EQ(laps->laps.size(), 3u);
    EXPECT_EQ(laps->laps[1].start, 2 * second);
    // The reference point was given as 10 metres, which count from the start of the lap and not of
    // the log.
    EXPECT_NEAR(
        log->timeToDistance(laps->laps[1].referencePoints.at(0).time) - log->timeToDistance(2 * second), 10,
        0.5);
    const CursorData cursor = log->cursorData().at(0);
    EXPECT_EQ(cursor.cursorId, 7);
    const auto speed = std::ranges::find(cursor.values, "Speed", &CursorValue::name);
    ASSERT_NE(speed, cursor.values.end());
    EXPECT_EQ(speed->value.toDouble(), 250);

    // Only flags are taken over, so the marker at 4 seconds stays although it is not passed. As a
    // split, the one at 2 seconds no longer ends a lap, which leaves two of the three.
    log->setMarkers({{.time = 2 * second, .beacon = 32, .isSplit = true}}, LogFile::MarkerEdit::Flags);
    EXPECT_TRUE(runUntil([&] { return log->lapInfo()->laps.size() == 2; }));
}

TEST_F(LogFiles, TakeFlagsForMarkersThatWereJustSet) {
    const LogFile::Pointer log = open({.path = file.path});
    LogDataMarkerInfo markers{{.time = 2 * second}, {.time = 4 * second}};
    log->setMarkers(markers);
    markers[0].isVisible = false;
    // The flags follow before the log has loaded, so they must be applied to the markers just set,
    // not to those in the file.
    log->setMarkers(markers, LogFile::MarkerEdit::Flags);
    ASSERT_TRUE(runUntil([&] { return hasEnded; }));
    const std::shared_ptr<const LogDataMarkerInfo> found = log->dataSource()->markerInfo();
    ASSERT_EQ(found->size(), 2u);
    EXPECT_FALSE(found->at(0).isVisible);
}

TEST_F(LogFiles, AreBusyOnlyWhileLimitsAreSought) {
    const LogFile::Pointer log = load();
    // Neither channel ever has a range.
    log->setMathChannels(0, {mathChannel("Constant", "'Speed' * 0"), mathChannel("Wrong", "'Speed' *")});
    // If the log waited for a range that never comes, it would stay busy for good. Wrong is listed
    // in spite of its broken script.
    EXPECT_TRUE(runUntil([&] { return log->findChannel("Wrong") && !log->isBusy(); }));
}

TEST_F(LogFiles, LeaveTheirSourceToWhoeverHoldsIt) {
    LogFile::Pointer log = load();
    const quor::RCPtr<LogDataSource> source = log->dataSource();
    // Destroying the log cuts the source off from it: the path and the maths info are gone. The
    // source itself must go on working, and falls back to its own lap info.
    log.reset();
    EXPECT_EQ(source->path(), "");
    EXPECT_EQ(source->mathInfo(), nullptr);
    source->setMarkers({{.time = second}});
    EXPECT_EQ(source->currentLapInfo(), source->ownLapInfo());
}

TEST_F(LogFiles, WorkOnWhenTheirFileIsCut) {
    LogStore store;
    store.addOutput("Oil", store.addSource("Oil in"));
    store.addSamples("Oil in", std::vector<uint8_t>(100'000));
    const std::string stored = store.save().toUtf8();
    for (const std::string& path : {stored, file.path}) {
        // Loading suspended leaves the samples unread, so that the file can be cut between opening
        // and reading. Both kinds of file are tried.
        const LogFile::Pointer log = load({.path = path, .isSuspended = true});
        std::filesystem::resize_file(path, 5000);
        log->setSuspended(false); // reads samples
        log->setCursors({.cursors = {{.time = 5 * second}}});
        const LogFile::Future question = log->requestDistance(0, second, &listener, [](double) {});
        // The answer itself does not matter here, only that the log's thread survives and finishes
        // the question.
        EXPECT_TRUE(runUntil([&] { return question->isFinished(); })) << path;
    }
}

TEST_F(LogFiles, AnswerQuestions) {
    const LogFile::Pointer log = load();
    std::vector<double> answers;
    // The cancelled question must not call back. Had it done so, its 0 would be among the answers.
    const LogFile::Future cancelled =
        log->requestDistance(0, second, &listener, [&](double) { answers.push_back(0); });
    cancelled->cancel();
    log->requestDistance(second, 2 * second, &listener, [&](double metres) { answers.push_back(metres); });
    log->requestDistances(second, {2 * second, 0}, &listener, [&](LogFile::DistanceRange metres) {
        answers.push_back(metres.start);
        answers.push_back(metres.end);
    });
    const LogFile::Future last = log->requestTimes(second, {0, -10}, &listener, [&](LogTimeRange times) {
        answers.push_back(secondsOf(times.end));
        EXPECT_LT(times.start, times.end);
    });
    ASSERT_TRUE(runUntil([&] { return last->isFinished() && answers.size() == 4; }));
    const double first = log->timeToDistance(second), next = log->timeToDistance(2 * second);
    // With about 34.7 metres at 1 second and 138.9 at 2, the answers are -104.2, -34.7, 104.2 and
    // 1. A single distance is the first time minus the second, whereas a range is measured from
    // the first time and comes back in rising order though it was asked for backwards.
    EXPECT_THAT(answers, ElementsAre(first - next, -first, next - first, testing::DoubleNear(1, 0.01)));
    EXPECT_FALSE(cancelled->isFinished());
}

TEST_F(LogFiles, TellEachChangeOnce) {
    const LogFile::Pointer resting = load({.path = file.path, .isSuspended = true}); // no limits are found
    std::vector<std::string> changed;
    resting->channelChanged.connect(
        &listener, [&](const auto& channel) { changed.push_back(channel->name().toUtf8()); });
    const LogFile::Channel speed = resting->findChannel("Speed");
    // Both notices are given before any events run, so they must be merged into a single signal.
    for (int time = 0; time < 2; ++time) resting->notifyChannelChanged(*speed);
    EXPECT_TRUE(runUntil([&] { return !changed.empty(); }));
    EXPECT_THAT(changed, ElementsAre("Speed"));

    const LogFile::Pointer log = load();
    bool isDistanceOther = false;
    log->distanceChanged.connect(&listener, [&] { isDistanceOther = true; });
    // A change of the distance channel has a signal of its own.
    log->notifyChannelChanged(*log->dataSource()->distanceChannel());
    EXPECT_TRUE(runUntil([&] { return isDistanceOther; }));
}

TEST_F(LogFiles, RestAndWake) {
    const LogFile::Pointer log = load({.path = file.path, .isSuspended = true});
    EXPECT_FALSE(log->dataSource()->isActive());
    // The definition is handed over while the log rests and must not be lost until it wakes.
    log->setMathChannels(1, {mathChannel("Double", "'Speed' * 2")});
    log->setSuspended(false);
    EXPECT_TRUE(runUntil([&] { return bool(log->findChannel("Double")); }));
    log->setSuspended(true);
    // Suspending does not take effect at once, so the test has to wait for it.
    EXPECT_TRUE(runUntil([&] { return !log->dataSource()->isActive(); }));
}

TEST_F(LogFiles, TellWhatScriptsMayName) {
    const auto namesOf = [](const LogFile& log) {
        std::vector<std::string> names;
        for (const MathInfo::Channel& channel : log.getMathInfo()->channels)
            names.push_back(channel.name.toUtf8());
        return names;
    };
    CountingHost language;
    const LogFile::Pointer log = load({.path = file.path, .language = &language});
    EXPECT_THAT(namesOf(*log), Contains("Speed"));
    EXPECT_EQ(log->getMathInfo()->units, language.context->units);

    int news = 0;
    log->mathInfoChanged.connect(&listener, [&] { ++news; });
    // The new language info has no units, yet the log must still offer some, along with its own
    // channel names. The count is checked without running events, so the signal has to be passed
    // on directly.
    language.context = std::make_shared<const MathInfo>(MathInfo{.functions = language.context->functions});
    language.mathInfoChanged.emit();
    EXPECT_EQ(news, 1);
    EXPECT_NE(log->getMathInfo()->units, nullptr);
    EXPECT_THAT(namesOf(*log), Contains("Speed"));
}

TEST_F(LogFiles, LookForDefinitionsOnTheUiThread) {
    // The return after the throw is never reached; it gives the lambda its return type.
    quorcom::setDefinitionProvider([uiThread = std::this_thread::get_id()](const auto&) {
        EXPECT_EQ(std::this_thread::get_id(), uiThread);
        throw quor::Exception("Nobody knows this ECU");
        return quor::RefCountedGuardedPtr<quorcom::Qin>();
    });
    const LogFile::Pointer log = load();
    const auto look = [&] { return bool(log->threadOpenQin({})); };
    std::future<bool> answer = std::async(std::launch::async, look);
    // The other thread's call is served by the UI thread, so the test has to keep running events.
    // Blocking on the answer here would leave both threads waiting for each other.
    EXPECT_TRUE(
        runUntil([&] { return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    EXPECT_FALSE(answer.get());
    EXPECT_EQ(log->errorMessage(), "Nobody knows this ECU");

    answer = std::async(std::launch::async, look);
    // No events run this time, so close() itself has to release the waiting thread with an
    // exception.
    log->close();
    EXPECT_THROW(answer.get(), quor::OperationAbortedException);
    // The provider is shared by the whole process and would otherwise stay set for later tests.
    quorcom::setDefinitionProvider({});
}

TEST_F(LogFiles, CloseAtAnyMoment) {
    // In turn the log is destroyed at once, after the events posted so far, or after loading. It
    // goes out of scope without close(), so destruction alone must stop the thread.
    for (int round = 0; round < 30; ++round) {
        LogFile::Pointer log = open({.path = file.path, .distance = speedSettings});
        log->setMathChannels(0, {mathChannel("Double", "'Speed' * 2")});
        if (round % 3 == 1) runPosted();
        if (round % 3 == 2) EXPECT_TRUE(runUntil([&] { return log->isLoaded() || hasEnded; }));
    }
    // Runs what the destroyed logs may have left in the queue, which must not touch them.
    runPosted();
}

TEST_F(LogFiles, CloseWhileTheyReadALongFile) {
    // Makes the file so long that reading it would take hours. Loggers reserve such room for what they may
    // record.
    std::filesystem::resize_file(file.path, uint64_t(1) << 43);
    // The first line of this Linux file counts the bytes that the process has read so far.
    const auto bytesRead = [] {
        std::string label;
        uint64_t count = 0;
        std::ifstream("/proc/self/io") >> label >> count;
        return count;
    };
    const uint64_t before = bytesRead();
    const LogFile::Pointer log = open({.path = file.path});
    while (bytesRead() < before + 100'000'000) std::this_thread::yield();
    // By now 100 MB have been read, so loading is well under way. Closing has to break it off
    // instead of waiting for the end.
    log->close();
    EXPECT_EQ(log->errorMessage(), "Aborted loading");
}

namespace {

/// A log of 100 samples that only the crew may view.
class ProtectedLogFiles : public ModalDialogTest, private wxModalDialogHook {
  protected:
    ProtectedLogFiles() {
        store.addOutput("Oil", store.addSource("Oil in"));
        store.addSamples("Oil in", std::vector<uint8_t>(200, 7));
        // The test's name serves as salt, so the two tests differ in their verifiers.
        const std::string salt = testing::UnitTest::GetInstance()->current_test_info()->name();
        addAccessGroup(store.session, "Crew", verifierBy(salt, "crew"), {{"view_log"}});
        path = store.save();
        Register();
    }
    ~ProtectedLogFiles() override { Unregister(); }

    /// What the user does in the dialog that the log shows.
    std::function<void()> whenAsked;

    LogFile::Pointer load() {
        const LogFile::Pointer log(new LogFile({.path = path}));
        bool hasEnded = false;
        log->loaded.connect(&listener, [&] { hasEnded = true; });
        EXPECT_TRUE(runUntil([&] { return hasEnded; }));
        return log;
    }

    const quor::GuardedObject listener;
    LogStore store;
    quor::String path;

  private:
    int Enter(wxDialog*) override {
        // The action is taken out and used up, so each dialog needs a new one. wxID_NONE lets the
        // dialog open as usual; another value would become its result without showing it.
        inNextDialog([act = std::exchange(whenAsked, {})](wxDialog&) { act(); });
        return wxID_NONE;
    }
};

} // namespace

TEST_F(ProtectedLogFiles, OpenForTheirPassword) {
    whenAsked = [this] {
        // The first password is wrong, and the dialog must stay open for the second.
        for (const char* password : {"drew", "crew"}) {
            type(password);
            press(WXK_RETURN);
        }
    };
    const LogFile::Pointer log = load();
    ASSERT_TRUE(log->isLoaded()) << log->errorMessage();
    EXPECT_EQ(valuesOf(log->findChannel("Oil")).size(), 100u);
    // No action is set for this load, so a dialog would find nobody to answer it.
    EXPECT_TRUE(load()->isLoaded()); // without a question
}

TEST_F(ProtectedLogFiles, StayClosedWithoutIt) {
    // Made directly and not with load(), because the action needs the log while the dialog is
    // open.
    LogFile::Pointer log(new LogFile({.path = path}));
    whenAsked = [&] {
        EXPECT_FALSE(log->findChannel("Oil") || log->dataSource());
        press(WXK_ESCAPE);
    };
    EXPECT_TRUE(runUntil([&] { return !log->isBusy(); }));
    EXPECT_EQ(log->errorMessage(), "Access denied");

    for (const bool isDestroyed : {false, true}) {
        bool hasClosed = false;
        log = new LogFile({.path = path});
        // Closes the log from inside its own dialog, and in the second round destroys it there as
        // well. The log must cope with being gone when the dialog returns.
        whenAsked = [&] {
            log->close();
            EXPECT_EQ(log->errorMessage(), "Aborted loading");
            if (isDestroyed) log.reset();
            hasClosed = true;
        };
        EXPECT_TRUE(runUntil([&] { return hasClosed; }));
    }
}

} // namespace qtr
