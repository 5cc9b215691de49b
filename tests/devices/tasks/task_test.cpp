/*
 * Runs the display tasks against a simulated display, over real files in a temporary folder. A
 * test sets the display's state or faults, runs a task to its end, and then compares three things:
 * the returned text, the messages on the way, and what the display holds or which commands changed
 * it. DeviceTasks covers tasks in general, tracks and firmware; SetupUploads adds a current setup
 * and the answers of a scripted user.
 */
#include "devices/tasks/task.h"

#include <random>

#include <gmock/gmock.h>

#include "devices/attached_display.h"
#include "devices/tasks/download_setup_task.h"
#include "devices/tasks/track_database_tasks.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/export/device_image.h"
#include "exchange/export/export_setup.h"
#include "exchange/export/raw_setup.h"
#include "features/panels/lap_timing_setup.h"
#include "framework/base/paths.h"
#include "framework/serial/streams/stream.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "logdata/logger/logger_channel.h"
#include "logdata/logger/logger_setup.h"
#include "screens/screen.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using namespace Display;
using enum Opcode;
using quor::String;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class DeviceTasks : public UiThread, protected AttachedDisplay {
  protected:
    /// Runs a task. Returns "done", or the reason why it has failed.
    std::string run(const std::shared_ptr<Task>& task) {
        messages.clear();
        task->message.connect(task.get(),
                              [this](auto, const String& text) { messages.push_back(text.toUtf8()); });
        task->start();
        return task->waitForCompletion() ? "done" : task->errorText().toUtf8();
    }
    String write(const char* name, const std::string& bytes) {
        const String path = quor::appendPath(quor::fromSystemPath(folder.path), name);
        quor::writeFileBytes(path, bytes);
        return path;
    }
    std::shared_ptr<Task> programTracks(const std::string& bytes) {
        return controller->makeTask<ProgramTrackDbTask>(
            "Tracks", [&](quor::Stream& file) { file.write(bytes); }, nullptr);
    }

    const TemporaryFolder folder;
    std::vector<std::string> messages;
};

class SetupUploads : public DeviceTasks {
  protected:
    SetupUploads() { open(DISPLAY_JW6); }
    ~SetupUploads() override {
        CurrentSetup::instance().set(nullptr);
        // Firmware left here would be offered to the uploads of later tests.
        std::filesystem::remove_all(quor::toSystemPath(firmwareFolder()));
    }

    void open(uint16_t type) {
        const NewSetup plugged(type, {plugInFonts, plugInGraphics, plugInScreens});
        CurrentSetup::instance().set(::Setup::createNew(type));
    }
    static ::Setup& setup() { return *CurrentSetup::instance().get(); }
    // Writes the open setup, with changes not yet saved, to a file with the ending that suits it.
    // Each call uses the same name, so a later copy of the same kind replaces the earlier one.
    String saveCopy() {
        const String path = withFileExtension(setup(), write("copy", ""));
        setup().saveCopy(path);
        return path;
    }
    // The questions and the recorded changes are cleared before the task is made, because
    // uploadSetup() can already ask about saving. The user's scripted answers stay, and hold for
    // later uploads until a test clears them.
    std::string upload(const UploadSetupOptions& options = {}) {
        user.asked.clear();
        display->change([](State& state) { state.changes.clear(); });
        return run(controller->uploadSetup(options));
    }
};

class ThrowingTask final : public Task {
  public:
    ThrowingTask(const TaskParams& params, std::function<void()> fail)
        : Task(params, 1), fail(std::move(fail)) {}

  private:
    void runOperation() override {
        inform("Last words");
        fail();
    }
    const std::function<void()> fail;
};

} // namespace

TEST_F(DeviceTasks, EndWithACodeWhateverIsThrown) {
    using Code = Error::Code;
    // Whatever leaves runOperation() must end as a code and a text. An abort has the same result
    // from either exception type, a standard exception keeps its own text, and a thrown 7, which
    // has none, becomes plain "Failed".
    const std::tuple<std::function<void()>, Code, const char*> cases[] = {
        {[] { throw Error(Code::NoData); }, Code::NoData, "No data to download"},
        {[] { throw Error(Code::Aborted); }, Code::Aborted, "Aborted"},
        {[] { throw quor::OperationAbortedException(); }, Code::Aborted, "Aborted"},
        {[] { throw std::range_error("Too far"); }, Code::Failed, "Too far"},
        {[] { throw 7; }, Code::Failed, "Failed"}};
    for (const auto& [fail, code, text] : cases) {
        const auto task = controller->makeTask<ThrowingTask>("Test", fail);
        EXPECT_EQ(run(task), text);
        EXPECT_EQ(task->errorCode(), code);
        // The progress reaches its full count of 1 even though the operation failed.
        EXPECT_EQ(task->progress(), 1);
        EXPECT_THAT(messages,
                    ElementsAre("Starting task: Test", "Opening display driver", "Last words", text));
    }
}

TEST_F(DeviceTasks, DoWhatTheModelCan) {
    display->change([](State& state) { state.logEntries = 300; });
    // The log is erased twice but recorded once below: with the log already empty, the second
    // round succeeds without sending the command.
    for (int round = 0; round < 2; ++round) EXPECT_EQ(run(controller->eraseLog()), "done");
    EXPECT_EQ(run(controller->programClock()), "done");
    EXPECT_THAT(display->state().changes, ElementsAre(EraseLog, SetClock));
    EXPECT_EQ(run(controller->downloadSetup()), "No data to download");
    EXPECT_THAT(messages.back(), HasSubstr("after an upload with \"Upload original setup\""));
    display->change([](State& state) { state.files[SourceSetup] = "no setup"; });
    EXPECT_EQ(run(controller->downloadSetup()), "Failed to read downloaded file - it may be corrupted");

    // This model can do none of these. Each task must end with its own code, and before it has
    // changed anything in the display.
    use("JW24");
    for (const auto& task :
         {controller->eraseLog(), controller->programClock(), controller->eraseModelFirmware(),
          std::shared_ptr<Task>(controller->downloadSetup()), programTracks("x")}) {
        run(task);
        EXPECT_EQ(task->errorCode(), Error::Code::NotSupported) << task->title();
    }
    EXPECT_THAT(display->state().changes, IsEmpty());
}

TEST_F(DeviceTasks, TellWhenTheyWaitForAnother) {
    // The busy answers hold the first task up long enough for the second to find it still running.
    display->change([](State& state) { state.faults.busyAnswers = 5; });
    const auto first = controller->programClock();
    first->start();
    EXPECT_EQ(run(controller->programClock()), "done");
    EXPECT_THAT(messages, ElementsAre("Waiting until another task has ended", "Starting task: Program clock",
                                      testing::_, testing::_));
}

TEST_F(DeviceTasks, TracksComeBackEqual) {
    use("JW35");
    EXPECT_EQ(run(programTracks(noise(3'000'001))), "done");
    std::string back;
    EXPECT_EQ(run(controller->makeTask<GetTrackDbTask>("Tracks",
                                                       [&](quor::Stream& file) { back = file.readRest(); })),
              "done");
    // Compared inside EXPECT_TRUE, since EXPECT_EQ would print megabytes of noise on a failure.
    // The comparison relies on noise() giving the same bytes for the same length.
    EXPECT_TRUE(back == noise(3'000'001));
    const auto fail = [this](const SimulatedDisplay::Faults& faults) {
        display->change([&faults](State& state) { state.faults = faults; });
        EXPECT_NE(run(programTracks("x")), "done");
    };
    // What the user is told depends on how far it got: if the link breaks before the first byte,
    // the old tracks are still there, but once the display refuses the transfer itself they may be
    // gone.
    fail({.breaksOffAfter = 0});
    EXPECT_THAT(messages, testing::Contains("The tracks in the display haven't been changed."));
    fail({.refuses = TrackDatabase});
    EXPECT_THAT(messages, testing::Contains(HasSubstr("the old ones may be lost")));
    display->change([](State& state) {
        state.faults = {};
        state.info.keepsTracks = false;
    });
    EXPECT_EQ(run(programTracks("x")), "Track database is not supported by the display");
}

TEST_F(DeviceTasks, FirmwareGoesWithItsNameAndOtherFilesAreRefused) {
    const String firmware = write("JW6_MAIN_BOARD_02V15.bin", "code");
    EXPECT_EQ(run(controller->uploadFirmware(firmware, FirmwareType::Display)), "done");
    EXPECT_EQ(messages.back(), "Successfully programmed firmware.");
    // The display's own firmware is preceded by a name made from the file name, so
    // "JW6_MAIN_BOARD_02V15.bin" gives "JW6_MAIN02V15" and then the content. Firmware for the
    // model processor is stored without it, as the check for plain "code" further down shows.
    EXPECT_EQ(display->file(Firmware), "JW6_MAIN02V15code");
    EXPECT_EQ(run(controller->uploadFirmware(firmware, FirmwareType::ModelProcessor)), "done");

    const String image = write("setup_01V00.bin", writeDeviceImage(DISPLAY_JW6, Velmora5::Session()));
    EXPECT_THAT(run(controller->uploadFirmware(image, FirmwareType::Display)), HasSubstr("exported setup"));
    EXPECT_THAT(run(controller->uploadFirmware(write("a.bin", ""), FirmwareType::ModelProcessor)),
                HasSubstr("empty"));
    // An unsuitable type is refused when the task is made, so there is no task to run.
    EXPECT_THROW(controller->uploadFirmware(firmware, FirmwareType::ObdiiApplet), std::runtime_error);
    // The empty file was refused before anything was sent, so the earlier firmware is still in
    // place.
    EXPECT_EQ(display->file(ModelFirmware), "code");
    EXPECT_EQ(run(controller->eraseModelFirmware()), "done");
    EXPECT_EQ(display->file(ModelFirmware), "");

    // One whole command and a single byte more get through, so the display has begun to take the
    // firmware, and the message must warn about it.
    display->change([](State& state) { state.faults.breaksOffAfter = Command::size + 1; });
    EXPECT_NE(run(controller->uploadFirmware(firmware, FirmwareType::Display)), "done");
    EXPECT_THAT(messages, testing::Contains(HasSubstr("may not work without it")));
}

TEST_F(DeviceTasks, SearchForTheDisplayAgain) {
    // The first round succeeds and the second has its command refused; a new search must follow in
    // both cases.
    for (const std::optional<Opcode> refused : {std::optional<Opcode>(), std::optional(SetClock)}) {
        display->change([&](State& state) { state.faults.refuses = refused; });
        const int searches = listed->searches;
        EXPECT_EQ(run(controller->programClock()) == "done", !refused);
        EXPECT_GT(listed->searches, searches);
    }
}

TEST_F(DeviceTasks, CancellingAtAnyMomentLeavesOneWholeFile) {
    const std::string files[] = {noise(2'000'000), noise(2'000'001)};
    ASSERT_EQ(run(programTracks(files[0])), "done");
    // The fixed seed gives the same delays in each run, from 0 to 2999 yields, though the threads
    // still interleave differently.
    std::mt19937 random(1);
    for (int round = 1; round < 60; ++round) {
        const auto task = programTracks(files[round % 2]);
        task->start();
        // This thread is joined at the end of the round, before the task it refers to is released.
        const std::jthread user([&, steps = random() % 3000] {
            for (size_t step = 0; step < steps; ++step) std::this_thread::yield();
            task->cancel();
        });
        const bool isDone = task->waitForCompletion();
        EXPECT_NE(task->state(), Task::State::Failed) << task->errorText();
        const std::string held = display->file(TrackDatabase);
        // The two files differ in length and content, so a mixture would match neither. A finished
        // task must have left the new file, while a cancelled one may have left either, since the
        // cancel can come after the exchange.
        EXPECT_TRUE(held == files[round % 2] || (!isDone && held == files[1 - round % 2]));
    }
}

TEST_F(DeviceTasks, EndWithTheProgram) {
    display->change([](State& state) { state.faults.stallsAfter = 1; });
    // One task hangs in its transfer, one queues behind it, and one isn't started until the
    // controller is gone. All three must end as aborted instead of waiting.
    const auto stalled = programTracks("x"), waiting = controller->programClock(),
               late = controller->programClock();
    stalled->start();
    waiting->start();
    // One received byte shows that the first task is really in the middle of its transfer.
    ASSERT_TRUE(runUntil([this] { return display->state().bytesReceived == 1; }));
    EXPECT_TRUE(controller->hasRunningTasks());
    controller.reset();
    for (const auto& task : {stalled, waiting, late}) EXPECT_EQ(run(task), "Aborted");
}

TEST_F(SetupUploads, SendTheOpenSetupAsItIsAndBringItBack) {
    {
        const SetupUndoScope scope(setup(), "Rename");
        setup().getInfoItem()->setString(VID_NAME, "Unsaved");
    }
    // Skipping the question goes on with the upload and leaves the file unsaved; the display must
    // get the changed name all the same.
    user.answers["save"] = UserTaskResult::Skip;
    display->change([](State& state) { state.logEntries = 1; });
    ASSERT_EQ(upload({.enableSetupDownload = true}), "done");
    EXPECT_THAT(user.asked, ElementsAre("save", "log"));
    // The log is erased first because the display holds an entry. The old source goes before the
    // new image arrives and the new source follows it, so a source in the display doesn't belong
    // to an older image.
    EXPECT_THAT(display->state().changes,
                ElementsAre(EraseLog, EraseSourceSetup, SetupImage, SourceSetup, LogSetup));
    EXPECT_TRUE(display->file(SetupImage) == exportSetup(saveCopy(), {.withLoggerSetup = true}).image);

    const auto download = controller->downloadSetup();
    ASSERT_EQ(run(download), "done");
    EXPECT_TRUE(download->result().file == display->file(SourceSetup));
    const String back = write(("back" + download->result().ending.toUtf8()).c_str(), download->result().file);
    EXPECT_EQ(::Setup::openPreview(back)->getInfoItem()->getString(VID_NAME), "Unsaved");
    // Neither the upload nor the download may leave its temporary files behind.
    for (const auto& file : std::filesystem::directory_iterator(quor::toSystemPath(quor::temporaryFolder())))
        EXPECT_THAT(file.path().filename().string(), testing::Not(testing::ContainsRegex("upload|dlsetup")));

    ASSERT_EQ(upload(), "done");
    EXPECT_EQ(display->file(SourceSetup), "") << "it would be another setup's";
}

TEST_F(SetupUploads, TellThatTheDisplayLogsNothingAndCountsNoLaps) {
    open(DISPLAY_MVK4);
    // Attaches the given model, uploads, and counts the messages that contain either warning. The
    // changes made to the setup between the calls add up, from no warning to one and then two.
    const auto warnings = [this](const char* model) {
        use(model);
        EXPECT_EQ(upload(), "done");
        return std::ranges::count_if(messages, [](const auto& text) {
            return text.find("has no logger") != text.npos ||
                   text.find("GPS will count no laps") != text.npos;
        });
    };
    EXPECT_EQ(warnings("MVK4"), 0);
    // Logging has to be wanted before its absence is worth a warning, so the setup is told to log
    // and one channel gets a rate.
    LoggerSetup(CurrentSetup::instance().get()).setLogAlways(true);
    LoggerChannel::listAll(setup()).front().setRate(LoggerChannel::slowestRate);
    EXPECT_EQ(warnings("MVK4"), 1);
    {
        const SetupUndoScope scope(setup(), "GPS");
        const LapTimingSetup timing(setup());
        timing.ensureItems();
        timing.setLapPredictMode(LapTimingSetup::Mode::Gps);
    }
    EXPECT_EQ(warnings("MVK4"), 2);
    // The same setup gives no warning here, so both depend on the display's model and not on the
    // setup alone.
    EXPECT_EQ(warnings("MVK4v3"), 0);
}

TEST_F(SetupUploads, ChangeNothingUntilAllIsAnswered) {
    // Each case names the question, the state that raises it, and the text with which an
    // unattended upload refuses instead.
    const std::tuple<const char*, std::function<void(State&)>, const char*> cases[] = {
        {"type", [](State& state) { state.info.displayType = DISPLAY_JW35; }, "does not match"},
        {"memory", [](State& state) { state.info.setupMemory = 10; }, "the display has 10 B"},
        {"log", [](State& state) { state.logEntries = 2; }, "holds logged data"}};
    for (const auto& [question, prepare, refusal] : cases) {
        // A fresh display keeps the state prepared for one case out of the next.
        use("JW6");
        display->change(prepare);
        // Cancelling at the question must leave the display unchanged. The same state is then met
        // by an unattended upload, which asks nothing and fails, and by one with the default
        // answers, which goes through.
        user.answers = {{question, UserTaskResult::Cancel}};
        EXPECT_EQ(upload(), "Aborted");
        EXPECT_THAT(user.asked, ElementsAre("save", question));
        EXPECT_THAT(display->state().changes, IsEmpty());
        EXPECT_THAT(upload({.unattended = true, .fileName = saveCopy(), .checkFirmwareUpdate = false}),
                    HasSubstr(refusal));
        EXPECT_THAT(user.asked, IsEmpty());
        EXPECT_THAT(display->state().changes, IsEmpty());
        user.answers.clear();
        EXPECT_EQ(upload(), "done");
    }
    EXPECT_NE(upload({.fileName = write("damaged.jw6.qvn", "x"), .acceptEraseLog = true}), "done");
    // Unlike the unattended uploads in the loop, this one leaves the firmware check switched on,
    // and is refused for it.
    EXPECT_THAT(upload({.unattended = true, .fileName = saveCopy()}),
                HasSubstr("Unattended upload does not allow"));
    EXPECT_THAT(display->state().changes, IsEmpty());

    // Sets a wrong type and one log entry together. Both are accepted in the options, and the
    // setup comes from a file, so not even the question about saving is asked.
    display->change([](State& state) { state.logEntries = state.info.displayType = 1; });
    EXPECT_EQ(upload({.allowDisplayMismatch = true, .fileName = saveCopy(), .acceptEraseLog = true}), "done");
    EXPECT_THAT(user.asked, IsEmpty());
}

TEST_F(SetupUploads, AreNotMadeWithoutSetupConsentOrDisplay) {
    user.answers["save"] = UserTaskResult::Cancel;
    // A refusal at this stage gives an empty pointer, not a task that fails. The steps build on
    // each other: the setup is still missing when the displays are taken away, and the three calls
    // lead to two questions.
    EXPECT_FALSE(controller->uploadSetup({}));
    CurrentSetup::instance().set(nullptr);
    EXPECT_FALSE(controller->uploadSetup({}));
    listed->attach({});
    ASSERT_TRUE(runUntil([this] { return !controller->hasDriver(); }));
    EXPECT_FALSE(controller->uploadSetup({}));
    EXPECT_THAT(user.asked, ElementsAre("save", "not open"));
}

TEST_F(SetupUploads, OfferNewerFirmwareAndWaitForTheRestart) {
    open(DISPLAY_KLX_JW7);
    use("KLX JW-5");
    quor::writeFileBytes(quor::appendPath(firmwareFolder(), "JW-02V10.bin"), "code");
    // Skipping the offer sends the setup without the firmware. With the default answer the
    // firmware goes first, and the task has to wait for the display to answer again before it
    // sends the setup.
    user.answers["offer"] = UserTaskResult::Skip;
    EXPECT_EQ(upload(), "done");
    EXPECT_THAT(display->state().changes, ElementsAre(EraseSourceSetup, SetupImage));
    user.answers.clear();
    display->change([](State& state) { state.faults.deafAfterFirmware = 2; });
    EXPECT_EQ(upload(), "done");
    EXPECT_THAT(user.asked, ElementsAre("save", "offer", "wait"));
    EXPECT_THAT(display->state().changes, ElementsAre(Firmware, EraseSourceSetup, SetupImage));
    // The display now reports the new version, so there is nothing left to offer.
    EXPECT_EQ(upload(), "done");
    EXPECT_THAT(user.asked, ElementsAre("save"));

    use("KLX JW-7"); // this model doesn't report its version
    EXPECT_EQ(upload(), "done");
    EXPECT_THAT(user.asked, ElementsAre("save", "required"));
    // Consent in the options replaces the question. The firmware is sent once more, since this
    // display can't tell that it already has it.
    EXPECT_EQ(upload({.acceptFirmwareUpdate = true}), "done");
    EXPECT_THAT(user.asked, ElementsAre("save"));
    EXPECT_THAT(display->state().changes, testing::Contains(Firmware));
}

TEST_F(SetupUploads, ALockedSetupGoesOnlyToItsDisplays) {
    // The lock lists two displays, and the one attached is among them until its serial number is
    // changed to 2 below.
    const LockedSetup locked = buildLockedSetup(saveCopy(), {.serialNumbers = {1, 4711}});
    const String path = write("locked.qvnp", "");
    locked.save(path);
    CurrentSetup::instance().set(::Setup::openShared(path));
    EXPECT_EQ(upload(), "done");
    // The binary must arrive exactly as it was locked, not exported anew, while the logger setup
    // comes from an export of the open setup.
    EXPECT_TRUE(display->file(SetupImage) == locked.setupBinary());
    EXPECT_TRUE(display->file(LogSetup) == exportSetup(saveCopy(), {.withLoggerSetup = true}).loggerSetup);
    display->change([](State& state) { state.info.serialNumber = 2; });
    EXPECT_THAT(upload(), HasSubstr("locked to other displays"));
    EXPECT_THAT(display->state().changes, IsEmpty());
}

TEST_F(SetupUploads, ACutLinkLeavesTheOldSetup) {
    const Velmora5::Session contents;
    // The noise makes the image span several blocks of 64 KiB, so that the link can be cut between
    // them.
    SetupItemAdaptor(Velmora5::appendItem(contents.root(), EQUIP_JW24)).insertData(noise(300'000));
    const std::string image = writeDeviceImage(DISPLAY_JW6, contents);
    const UploadSetupOptions raw{.fileName = write("raw.bin", image), .rawSetup = true};
    display->change([](State& state) { state.files[SetupImage] = "old"; });
    // The connection breaks in each of the commands before the image, and around each of the image's blocks.
    constexpr uint64_t commands = 6 * Command::size;
    // The first cut withholds just the image's last byte: even then the display must keep the old
    // setup, as it isn't to be replaced until all has arrived.
    std::vector<uint64_t> cuts = {commands + image.size() - 1};
    for (uint64_t at = 1; at <= commands; at += 7) cuts.push_back(at);
    // Cuts in pairs, at the end of a block and one byte into the next: with the commands taken as
    // C bytes, at C and C + 1, then at C + 65536 and C + 65537, and so on.
    for (uint64_t at = commands; at < image.size(); at += 64 << 10) cuts.insert(cuts.end(), {at, at + 1});
    for (const uint64_t cut : cuts) {
        display->change([cut](State& state) { state.faults.breaksOffAfter = cut; });
        EXPECT_THAT(upload(raw), testing::MatchesRegex("Error (reading from|writing to) device")) << cut;
        EXPECT_EQ(display->file(SetupImage), "old");
    }
    display->change([](State& state) { state.faults = {}; });
    EXPECT_EQ(upload({.fileName = raw.fileName, .rawSetup = true, .rawLoggerSetup = write("log", "rates")}),
              "done");
    EXPECT_TRUE(display->file(SetupImage) == image);
    EXPECT_EQ(display->file(LogSetup), "rates");
}

TEST_F(SetupUploads, ARawSetupIsAnImageOrThePackageOfOne) {
    const ExportedSetup exported = exportSetup(saveCopy(), {.serialNumbers = {4711}});
    const String package = write("package.rawsetup", "");
    saveRawSetup(exported, package);
    // The bare image and its package must leave the same bytes in the display, so the wrapping of
    // the package is removed on the way.
    for (const String& file : {write("image.bin", exported.image), package}) {
        EXPECT_EQ(upload({.fileName = file, .rawSetup = true}), "done");
        EXPECT_TRUE(display->file(SetupImage) == exported.image);
    }
    // A normal setup file, noise, an empty file and half an image must all be recognised before
    // the first change in the display.
    for (const String& file : {saveCopy(), write("noise.bin", noise(2000)), write("empty.bin", ""),
                               write("cut.bin", exported.image.substr(0, exported.image.size() / 2))}) {
        EXPECT_NE(upload({.fileName = file, .rawSetup = true}), "done") << file;
        EXPECT_THAT(display->state().changes, IsEmpty());
    }
    // The package carries its lock with it, so another serial number is refused even for a raw
    // setup.
    display->change([](State& state) { state.info.serialNumber = 2; });
    EXPECT_THAT(upload({.fileName = package, .rawSetup = true}), HasSubstr("locked to other displays"));
    EXPECT_THAT(display->state().changes, IsEmpty());
}

TEST_F(SetupUploads, TellWhatTheDisplayIsLikeAfterAnyFault) {
    using Answers = SimulatedDisplay::Answers;
    using std::chrono_literals::operator""ms;
    const UploadSetupOptions options{.enableSetupDownload = true, .fileName = saveCopy()};
    ASSERT_EQ(upload(options), "done");
    // Keeps the files and the number of bytes of a faultless upload, as the measure for all the
    // faulty ones.
    const State sound = display->state();

    const auto has = [&](const char* text) {
        return !messages.empty() && testing::Value(messages, testing::Contains(HasSubstr(text)));
    };
    // Compares what the user was told with what the display holds. "done" needs all three new
    // files, "hasn't been changed" needs the old image and source, and "has the new setup, but"
    // needs the new image. Any other outcome must admit that the result is unconfirmed and mention
    // F7.
    const auto expectTruth = [&](const std::string& outcome, const std::string& fault) {
        const State after = display->state();
        const auto isNew = [&](Opcode file) { return after.files.at(file) == sound.files.at(file); };
        if (outcome == "done")
            EXPECT_TRUE(isNew(SetupImage) && isNew(SourceSetup) && isNew(LogSetup)) << fault;
        else if (has("in the display hasn't been changed"))
            EXPECT_TRUE(after.files.at(SetupImage) == "old" && after.files.at(SourceSetup) == "old") << fault;
        else if (has("has the new setup, but"))
            EXPECT_TRUE(isNew(SetupImage)) << fault;
        else
            EXPECT_TRUE(has("hasn't confirmed the new setup") && has("F7")) << fault;
    };
    const auto uploadWith = [&](const SimulatedDisplay::Faults& faults,
                                std::optional<uint64_t> cancelledAt = {}) {
        // Each upload starts from old files and a count of zero, so that the positions of faults
        // and cancels are counted from its own first byte.
        display->change([&](State& state) {
            state.files = {{SetupImage, "old"}, {SourceSetup, "old"}, {LogSetup, "old"}};
            state.faults = faults;
            state.bytesReceived = 0;
        });
        const auto task = controller->uploadSetup(options);
        // Declared after the task and joined on return. If the upload ends before the count is
        // reached, the stop request ends the waiting loop.
        std::jthread user;
        if (cancelledAt)
            user = std::jthread([&, task](const std::stop_token& end) {
                while (!end.stop_requested() && display->state().bytesReceived < *cancelledAt)
                    std::this_thread::yield();
                task->cancel();
            });
        return run(task);
    };

    // The lateness of 300 ms used below is longer than both of these times, so a late answer comes
    // after the task has stopped waiting for it.
    use("JW6", {.silence = 100ms, .work = 200ms});
    constexpr int answersOfAnUpload = 7;
    for (const Answers kind : {Answers::Late, Answers::Wrong, Answers::Half, Answers::TooLong})
        for (int count = 0; count < answersOfAnUpload; ++count)
            expectTruth(uploadWith({.answers = kind, .soundAnswers = count, .lateness = 300ms}),
                        "answer " + std::to_string(count) + " of kind " + std::to_string(int(kind)));
    use("JW6");
    // The fault happens in commands and in payloads.
    const uint64_t length = sound.bytesReceived;
    // From the first byte to the last but one, each position is tried twice. A broken link ends
    // the upload by itself, whereas a stalled display leaves it hanging until the cancel at the
    // same count.
    for (const uint64_t at : {uint64_t(1), uint64_t(50), uint64_t(70), uint64_t(90), uint64_t(110),
                              uint64_t(500), length / 2, length - 30, length - 1}) {
        expectTruth(uploadWith({.breaksOffAfter = at}), "break at " + std::to_string(at));
        EXPECT_EQ(uploadWith({.stallsAfter = at}, at), "Aborted");
        expectTruth("Aborted", "cancelled at " + std::to_string(at));
    }
}

TEST_F(SetupUploads, AQuestionThatNobodyAnswersEndsWithTheProgram) {
    // The wrong type raises a question once the task has read the display's information.
    display->change([](State& state) { state.info.displayType = DISPLAY_JW35; });
    // The question about saving is asked here, on the test's own thread, which is why it is the
    // one recorded. Later questions would need the UI loop, but this thread just yields and then
    // drops the controller, so the task must give up its wait for an answer.
    const auto task = controller->uploadSetup({});
    task->start();
    while (display->state().bytesReceived < 2 * Command::size) std::this_thread::yield();
    controller.reset();
    EXPECT_EQ(run(task), "Aborted");
    EXPECT_THAT(user.asked, ElementsAre("save"));
}
