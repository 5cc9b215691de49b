/*
 * Runs background tasks against a progress page and checks the text, icon, bar, colours and scroll
 * position that result. Some tests run a whole task through `show`; others attach a task that is
 * never started and add lines directly, which gives them control over the timing. The page writes
 * part of its text later, from the event loop, so the tests let events run before they look at the
 * end result.
 */
#include "widgets/dialogs/task_progress_page.h"

#include "framework/base/exception.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/progress_bar.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/app.h"

using quor::BackgroundTask;
using quor::logging::Level;

namespace {

class TaskProgressPages : public WindowTest {
  protected:
    // Resetting the theme in the destructor also covers a test that is left early by a failed
    // assertion.
    ~TaskProgressPages() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Runs the work to its end on a new page. The page belongs to the frame and is deleted by the
    // next call, so the returned reference is valid only until then.
    TaskProgressPage& show(BackgroundTask::Work work) {
        frame->DestroyChildren();
        auto* const page = new TaskProgressPage(frame);
        settle();
        const auto task = std::make_shared<BackgroundTask>("Upload", std::move(work));
        page->attachTask(task);
        bool hasEnded = false;
        // Connected before the start, because a short task could otherwise finish unnoticed and
        // the wait below would be in vain.
        task->finished.connect([&] { hasEnded = true; });
        task->start();
        EXPECT_TRUE(runUntil([&] { return hasEnded; }));
        // The task has ended, but the page may still have text to write and lines to lay out.
        settle();
        return *page;
    }
};

TEST_F(TaskProgressPages, EndWithTheOutcomeAndTheCounts) {
    // Warnings and errors get a sign in front and a count at the end; plain messages get neither.
    // An exception becomes an error line, as with "No link", except for the abort, which isn't
    // counted and leaves the bar at 0 instead of its full 1000.
    const struct {
        BackgroundTask::Work work;
        const char* text;
        const char* icon;
        int progress = 1000;
    } cases[] = {
        {[](auto& task) { task.postMessage(Level::Info, "Sent"); }, "Sent\nUpload completed successfully\n\n",
         "success"},
        {[](auto& task) { task.postMessage(Level::Warning, "Old"); },
         "⚠ Old\nUpload completed successfully\n\nWarnings: 1\n\n", "warning"},
        {[](auto&) { throw quor::Exception("No link"); }, "✖ No link\nUpload failed\n\nErrors: 1\n\n",
         "error"},
        {[](auto&) { throw quor::OperationAbortedException(); }, "Upload aborted\n\n", "cross", 0},
    };
    for (const auto& each : cases) {
        const TaskProgressPage& page = show(each.work);
        EXPECT_EQ(page.output->text(), each.text);
        EXPECT_TRUE(page.summaryIcon().name().Contains(quor::String(each.icon))) << each.text;
        EXPECT_EQ(page.bar->GetValue(), each.progress);
    }
}

TEST_F(TaskProgressPages, FollowTheEndUnlessTheUserHasScrolledUp) {
    TaskProgressPage& page = show([](auto& task) {
        for (int line = 0; line < 200; ++line) task.postMessage(Level::Info, "Block");
    });
    EXPECT_TRUE(page.output->isEndVisible());
    // Stands for a user who scrolls up to read; the message added next must not move the view.
    page.output->Scroll(0, 0);
    settle();
    page.addMessage(Level::Info, "More");
    settle();
    EXPECT_EQ(page.output->GetViewStart().y, 0);
}

/// Laying out a thousand lines at once would block the window.
TEST_F(TaskProgressPages, WriteLongTextsInParts) {
    auto* const page = new TaskProgressPage(frame);
    settle();
    // The task only has to be attached. All text comes from the calls below, so its amount is
    // known exactly.
    page->attachTask(std::make_shared<BackgroundTask>("Upload", [](auto&) {}));
    constexpr int lines = 1000;
    for (int line = 0; line < lines; ++line) page->addMessage(Level::Warning, "Not logged");
    page->appendHeading("Fonts");
    const auto writtenLines = [page] { return int(page->output->text().Freq('\n')); };
    EXPECT_GT(writtenLines(), 0);
    // No events have run yet, so this is what was written at once: something, but fewer than 250
    // of the 1000 lines.
    EXPECT_LT(writtenLines(), lines / 4);
    EXPECT_TRUE(runUntil([&] { return writtenLines() > lines; }));
    // The heading was added while most lines were still waiting, and must nevertheless come after
    // all of them.
    EXPECT_TRUE(page->output->text().Contains(quor::String("Not logged\n\n\nFonts")));
    EXPECT_TRUE(page->output->isEndVisible());
}

TEST_F(TaskProgressPages, EndWithTheOutcomeInSight) {
    const TaskProgressPage& page = show([](auto& task) {
        // The warning comes first and is far out of view at the end, so the outcome with its count
        // has to be what the user sees.
        task.postMessage(Level::Warning, "LED rules can't be converted");
        for (int line = 0; line < 200; ++line) task.postMessage(Level::Info, "Skipped");
    });
    EXPECT_TRUE(page.output->isEndVisible());
}

/// When the scroll bar appears, there is less room, and some lines are wrapped again.
TEST_F(TaskProgressPages, FollowTheEndWhenTheScrollBarComes) {
    // A frame stretches its only child to fill it. The panel in between lets the page keep the
    // small size that is set below.
    auto* const page = new TaskProgressPage(new wxPanel(frame));
    page->SetSize({300, 200});
    page->Layout();
    settle();
    page->attachTask(std::make_shared<BackgroundTask>("Upload", [](auto&) {}));
    // The lines grow by one character each, so some of them are bound to wrap differently once the
    // scroll bar takes its room.
    for (int length = 0; length < 40; ++length)
        page->addMessage(Level::Info, "Skipped " + std::string(size_t(length), 'x') + " a b c");
    page->appendHeading("Fonts");
    settle();
    // Added when the layout has settled, so the view has to be at the end for this heading as
    // well.
    page->appendHeading("Pictures");
    EXPECT_TRUE(page->output->isEndVisible());
}

TEST_F(TaskProgressPages, ColourOnlyTheLinesThatHaveALevel) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // The colours have to be registered again for the new theme before the page is created.
        qwx::registerThemeColours();
        const TaskProgressPage& page = show([](auto& task) {
            task.postMessage(Level::Error, "Bad");
            task.postMessage(Level::Info, "Plain");
            task.postHeading("Fonts");
            task.postMessage(Level::Warning, "Old");
        });
        const auto colourAt = [&](long position) {
            wxRichTextAttr style;
            page.output->GetStyle(position, style);
            return style.GetTextColour();
        };
        const bool isDark = mode == qwx::ThemeMode::Dark;
        // The text begins with "✖ Bad" and a line break at positions 0 to 5. Position 1 is
        // therefore in the error line, and position 6 is the P of "Plain", which must not have its
        // colour.
        EXPECT_EQ(colourAt(1), isDark ? wxColour(255, 85, 85) : wxColour(170, 0, 0));
        EXPECT_NE(colourAt(6), colourAt(1));
        keepPicture(page, isDark ? "task_progress_dark" : "task_progress_light");
    }
}

} // namespace
