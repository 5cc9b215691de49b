/*
 * Follows parser messages from the reporter through the shared model into the dialog, and from an
 * activated row to the source. `PATH` is reduced to the temporary folder, so an editor is found
 * only if a test puts one there. With an editor, the row's place is passed on its command line;
 * without one, a read-only source window opens or is used again.
 */
#include "widgets/dialogs/parser_messages_dialog.h"

#include <cstdlib>
#include <fstream>
#include <thread>

#include "framework/base/paths.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/dialogs/parser_script_dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"

namespace {

namespace fs = std::filesystem;
using quor::parsers::Code;
using quor::parsers::Message;

/// Messages of a parser about a source in a temporary folder.
class SourceMessages : public WindowTest {
  protected:
    const TemporaryFolder folder;
    const fs::path source = folder.path / "engine.a2l";
    // A copy is kept because `setenv` may invalidate the pointer that `getenv` returned.
    // `TearDown` restores the variable from it for the tests that follow.
    const std::string searched = std::getenv("PATH");
    const std::shared_ptr<qwx::ParserMessageModel> model = std::make_shared<qwx::ParserMessageModel>();
    qwx::ParserMessageReporter reporter{model};

    void SetUp() override {
        // The stream is a temporary, so the source is written and closed at the end of this
        // statement. The µ takes two bytes in UTF-8, so byte positions after it differ from
        // character counts.
        std::ofstream(source)
            << "/begin PROJECT \"Engine\" // µ\n\t/begin MODULE 12\n\t/end MODULE\n/end PROJECT\n";
        setenv("PATH", folder.path.c_str(), true);
    }
    void TearDown() override { setenv("PATH", searched.c_str(), true); }

    Message message(Code code, int line, int column, const char* text) const {
        return {code, {source.native(), line, column}, text};
    }
    std::string cell(int row, int column) const { return model->getText({row, column}).toUtf8(); }

    static void activate(const qwx::ParserMessagesDialog& dialog, int row) {
        auto* const grid = gridOf(dialog);
        ASSERT_TRUE(grid);
        // Emits the grid's own signal in place of a double click, so the row needn't be visible.
        grid->activated.emit(grid->indexOf(row, 0));
    }
    static qwx::AbstractModelGrid* gridOf(const wxWindow& parent) {
        for (auto* const child : parent.GetChildren())
            if (auto* const grid = dynamic_cast<qwx::AbstractModelGrid*>(child)) return grid;
        return nullptr;
    }
    static std::vector<qwx::ParserScriptDialog*> sources() {
        std::vector<qwx::ParserScriptDialog*> found;
        for (auto* const window : wxTopLevelWindows) {
            auto* const dialog = dynamic_cast<qwx::ParserScriptDialog*>(window);
            // A dialog that has ended stays in wxWidgets' list until it is deleted, so it has to
            // be left out here.
            if (dialog && !dialog->hasEnded()) found.push_back(dialog);
        }
        return found;
    }
    static wxStyledTextCtrl& textOf(const qwx::ParserScriptDialog& dialog) {
        return dynamic_cast<wxStyledTextCtrl&>(*dialog.GetChildren().front());
    }
};

TEST_F(SourceMessages, ComeFromWorkersToo) {
    int changesElsewhere = 0;
    // The slot runs on the thread that inserts the row, so the counter stays 0 only if the
    // worker's messages are handed over to the main thread.
    model->rowsInserted.connect([&] { changesElsewhere += wxIsMainThread() ? 0 : 1; });
    reporter.report(message(Code::SyntaxError, 12, 5, "Überraschung"));
    std::thread([&] {
        reporter.report(message(Code::Warning, 0, 0, "no line"));
        reporter.report(message(Code::ExecutionError, 3, 0, "last"));
    }).join();
    // Joining only ensures that the worker has reported; its rows are expected once the posted
    // events have run.
    runPosted();
    EXPECT_EQ(changesElsewhere, 0);
    ASSERT_EQ(model->rowCount(), 3);
    EXPECT_EQ(cell(0, 0), "SyntaxError: Überraschung");
    EXPECT_EQ(cell(0, 1), "engine.a2l");
    EXPECT_EQ(cell(0, 2), "12");
    EXPECT_EQ(cell(1, 2), "");
    EXPECT_EQ(cell(2, 2), "3");
}

TEST_F(SourceMessages, OpenTheirSourceInTheEditorOfTheUser) {
    const fs::path told = folder.path / "told";
    const fs::path editor = folder.path / "code";
    // The script writes to a second file and then renames it, so the wait below can't see a file
    // that is only half written. `mv` needs its full path because `PATH` no longer leads to it,
    // whereas `echo` is built into the shell.
    std::ofstream(editor) << "#!/bin/sh\necho \"$@\" > '" << told.native() << ".new'\n/bin/mv '"
                          << told.native() << ".new' '" << told.native() << "'\n";
    fs::permissions(editor, fs::perms::owner_all);
    const struct {
        int line;
        int column;
        std::string place;
    } cases[] = {{12, 5, ":12:5"}, {12, 0, ":12"}, {0, 0, ""}};
    // The messages are reported in the order of the cases, so a row's number is also the index of
    // its expected place.
    for (const auto& [line, column, place] : cases)
        reporter.report(message(Code::SyntaxError, line, column, "?"));
    qwx::ParserMessagesDialog dialog(frame, model);
    EXPECT_EQ(dialog.GetTitle(), quor::String("Errors/Warnings"));
    for (int row = 0; row < 3; ++row) {
        SCOPED_TRACE(row);
        activate(dialog, row);
        ASSERT_TRUE(runUntil([&] { return fs::exists(told); }));
        std::string arguments;
        std::getline(std::ifstream(told), arguments);
        EXPECT_EQ(arguments, "-g " + source.native() + cases[row].place);
        // Otherwise the wait for the next row would end at once with the arguments of this one.
        fs::remove(told);
    }
    EXPECT_TRUE(sources().empty());
}

TEST_F(SourceMessages, ShowTheirSourceWithoutAnEditor) {
    reporter.report(message(Code::SyntaxError, 2, 9, "Unexpected MODULE"));
    reporter.report(
        message(Code::InexactConversion, 3, 99,
                "A long warning that tells about a value, about the type that it should have had, and "
                "about what the reader of the file has made of it in the end"));
    // The third message names a file that can't be read. Activating it must neither open a window
    // nor move the caret in the one that is open.
    reporter.report({Code::OpenFailed, {"/nowhere/to/be/found.a2l", 1, 1}, "No such file"});
    qwx::ParserMessagesDialog dialog(frame, model, "Import");
    dialog.Show();
    settle();
    keepPicture(dialog, "parser_messages_dialog");
    activate(dialog, 0);
    ASSERT_EQ(sources().size(), 1U);
    qwx::ParserScriptDialog* const shown = sources()[0];
    EXPECT_EQ(shown->GetTitle(), quor::String("engine.a2l"));
    auto& text = textOf(*shown);
    EXPECT_EQ(text.GetCurrentPos(), text.PositionFromLine(1) + 8);
    keepPicture(*shown, "parser_script_dialog");
    text.SetFocus();
    type("x");
    EXPECT_FALSE(text.GetModify()) << "nobody can edit the source";

    activate(dialog, 1);
    activate(dialog, 2);
    EXPECT_EQ(sources(), std::vector{shown});
    EXPECT_EQ(text.GetCurrentPos(), text.GetLineEndPosition(2));

    shown->cancel();
    EXPECT_TRUE(sources().empty());
    // A window that was cancelled isn't used again; the next activation has to open a new one.
    activate(dialog, 0);
    ASSERT_EQ(sources().size(), 1U);
    sources()[0]->cancel();
    // Waits until both cancelled windows are really deleted, which leaves the frame and the
    // messages dialog.
    EXPECT_TRUE(runUntil([&] { return wxTopLevelWindows.size() == 2; }));
}

} // namespace
