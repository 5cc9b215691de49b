/*
 * Tests the test helpers themselves. Many tests give a helper something faulty on purpose and look
 * for words of its complaint, since a check that can't fail would hide faults elsewhere. Helpers
 * that return a result are asked for its message; those that fail the running test are wrapped in
 * GoogleTest's macro for expected failures.
 */
#include <cstdlib>
#include <set>

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>
#include <unistd.h>
#include <wx/msgdlg.h>

#include "framework/base/exception.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup_pages.h"
#include "support/damaged_input.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"

using testing::HasSubstr;

TEST(Printers, TextsAreReadable) {
    EXPECT_EQ(testing::PrintToString(quor::String("Oil")), "\"Oil\"");
    EXPECT_EQ(testing::PrintToString(std::vector{wxString(L"a\n")}), "{ \"a\\n\" }");
}

TEST(NewSetups, EveryDisplayHasPagesAndChannels) {
    for (const uint16_t type : selectableDisplayTypes()) {
        SCOPED_TRACE(type);
        NewSetup made(type);
        EXPECT_TRUE(getPageItem(*made.setup, PAGE_ALL_SCREENS));
        EXPECT_FALSE(made.setup->isModified());
        EXPECT_FALSE(made.history.canUndo());
        EXPECT_TRUE(isOneUndoStep(*made.setup, [&] { made.add(ChannelKind::Scalar, "Oil"); }));
    }
}

TEST(NewSetups, PluggingInTwiceDoesNothing) {
    // Static, since only a lambda without captures converts to a function pointer, as the unary
    // plus below demands.
    static std::string steps;
    const auto plugIn = [] {
        addSetupStep(SetupStage::AlarmTriggers, [](::Setup&) { steps += 'a'; });
        // This step and the next have the same type, a function pointer, so only their values tell
        // them apart.
        addSetupStep(SetupStage::AlarmTriggers, +[](::Setup&) { steps += 'b'; });
        addSetupStep(SetupStage::AlarmTriggers, +[](::Setup&) { steps += 'c'; });
    };
    const NewSetup made(DISPLAY_JW24, {plugIn, plugIn});
    // plugIn adds the three steps twice, yet each runs once, in the order of adding.
    EXPECT_EQ(steps, "abc");
}

TEST(EditChecks, FaultyEditsAreFound) {
    const std::pair<void (*)(::Setup&), const char*> cases[] = {
        {[](::Setup&) {}, "changes nothing"},
        {[](::Setup& setup) {
             setNotes(setup, "Wet");
             setSetupName(setup, "Spa");
         },
         "2 undo steps"},
        {[](::Setup& setup) {
             // Undo takes back this name, but not the notes, which change while no undo is
             // recorded.
             setSetupName(setup, "Spa");
             const NoUndoScope scope(setup);
             setNotes(setup, "Wet");
         },
         "Undo doesn't"},
        {[](::Setup& setup) {
             const SetupUndoScope scope(setup, "Make old");
             setup.getInfoItem()->insertValueT<uint32_t>(VID_COMPATIBILITY_VERSION, 0);
         },
         "has to mend"},
    };
    for (const auto& [edit, complaint] : cases) {
        const NewSetup made;
        // Without std::ref, std::bind would store a copy of the setup, and the edit would miss the
        // one being checked.
        EXPECT_THAT(isOneUndoStep(*made.setup, std::bind(edit, std::ref(*made.setup))).message(),
                    HasSubstr(complaint));
    }
}

TEST(EditChecks, PagesThatWriteAreFound) {
    const NewSetup made;
    ::Setup& setup = *made.setup;
    EXPECT_TRUE(changesNothing(setup, [&] { getNotes(setup); }));
    EXPECT_FALSE(changesNothing(setup, [&] { setNotes(setup, "Wet"); }));
    // The check above has already set "Wet", so the text ends as it began, but writing still
    // counts.
    EXPECT_FALSE(changesNothing(setup, [&] {
        setNotes(setup, "Dry");
        setNotes(setup, "Wet");
    }));
}

TEST(DamagedInputs, SeedsDoEveryKindOfDamage) {
    std::set<std::string> results;
    // The results must include an empty text, a cut end, a doubled "50", a lost word, a lost sign
    // and a changed number.
    for (unsigned seed = 0; seed < 10000; ++seed) results.insert(damaged("rate = 50;", seed));
    for (const char* expected : {"", "rate = 5", "rate = 5050;", " = 50;", "rate  50;", "rate = 99;"})
        EXPECT_TRUE(results.contains(expected)) << expected;
    EXPECT_EQ(damaged("rate = 50;", 7), damaged("rate = 50;", 7));
    EXPECT_EQ(damaged("", 7), "");
}

TEST(DamagedInputs, OnlyTheProgramsOwnExceptionsPass) {
    const auto refuse = [](const std::string& text) {
        if (text != "50") throw quor::Exception("Damaged");
    };
    EXPECT_TRUE(survivesDamage("50", refuse));
    EXPECT_THAT(survivesDamage("51", refuse).message(), HasSubstr("sound input"));
    // std::stoi reads "50", but throws std::invalid_argument for a text without digits, which
    // isn't a quor::Exception.
    EXPECT_THAT(survivesDamage("50", [](const std::string& text) { std::stoi(text); }).message(),
                HasSubstr("at seed"));
}

TEST(DamagedInputs, ACrashNamesItsSeed) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto crash = [](const std::string& text) {
        if (text.empty()) std::abort();
    };
    EXPECT_DEATH(survivesDamage("50", crash), "at seed [0-9]+");
}

using ForgottenDialogs = ModalDialogTest;

TEST_F(ForgottenDialogs, FailTheTestAndAreCancelled) {
    dialogPatience = {};
    wxDialog dialog(frame, wxID_ANY, quor::String("Forgotten"));
    inNextDialog([](wxDialog&) {});
    // The macro wants exactly one failure, so the dialog must also return wxID_CANCEL, or the
    // inner check would add a second.
    EXPECT_NONFATAL_FAILURE(EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL), "stays open");

    inNextNativeDialog([](GtkDialog*) {});
    EXPECT_NONFATAL_FAILURE(wxMessageBox(quor::String("Forgotten"), quor::String("Test"), wxOK, frame),
                            "stays open");
}

using SlowWindowManagers = WindowTest;

TEST_F(SlowWindowManagers, PassClicksOnBeforeTheTestGoesOn) {
    int clicks = 0;
    for (const auto& type : {wxEVT_LEFT_UP, wxEVT_LEFT_DCLICK})
        frame->Bind(type, [&](wxMouseEvent&) { ++clicks; });
    const std::string manager = " --parent " + std::to_string(getppid()) + " openbox; ";
    // The & covers only the braces: the shell returns at once, and the manager goes on a second
    // later, well after the half second in which waitForInput doesn't ask it.
    const std::string rest = "pkill -STOP" + manager + "{ sleep 1; pkill -CONT" + manager + "} &";
    ASSERT_EQ(std::system(rest.c_str()), 0);
    click(*frame, {100, 100});
    EXPECT_EQ(clicks, 1);
    ASSERT_EQ(std::system(rest.c_str()), 0);
    doubleClick(*frame, {200, 200});
    // A double click adds three events, up, double click and up: 1 + 3 = 4.
    EXPECT_EQ(clicks, 4);
}
