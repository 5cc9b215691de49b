/*
 * Runs the desktop's file chooser through FileDialogOptions and checks what show writes back:
 * path, paths, folder and filter. Each test prepares a callback for the GTK dialog first, because
 * show doesn't return before the dialog is closed. The tests cover completed extensions, the
 * question before replacing a file, the choice of several files and cancelling.
 */
#include "widgets/dialogs/file_dialog.h"

#include <fstream>

#include <gmock/gmock.h>
#include <gtk/gtk.h>
#include <wx/modalhook.h>

#include "framework/services/message_suppression.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"

namespace {

class FileDialogs : public ModalDialogTest {
  protected:
    const TemporaryFolder folder;
    // The default extension matches the second of the three filters, so "*.dbc" is the one
    // selected at first. Tests change single fields before they call show.
    qwx::FileDialogOptions options{
        .message = "Export",
        .directory = folder.path.string(),
        .defaultExtension = "*.dbc",
        .wildcard = "Text (*.txt)|*.txt|CAN databases (*.dbc)|*.dbc|All files|*.*",
        .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT,
    };

    void save(GtkDialog* dialog, const char* name) {
        type(name);
        auto* button = gtk_dialog_get_widget_for_response(dialog, GTK_RESPONSE_ACCEPT);
        // The dialog reads the folder first.
        EXPECT_TRUE(runUntil([&] { return gtk_widget_get_sensitive(button); }));
        gtk_button_clicked(GTK_BUTTON(button));
    }

    quor::String inFolder(const char* name) const { return (folder.path / name).string(); }
};

TEST_F(FileDialogs, GiveSavedFilesTheExtensionOfTheFilter) {
    // ".5" is no extension that the filters know, so "Spa 1.5" gets ".dbc" appended. "can.TXT"
    // already ends in the extension of another filter, in whatever case, and is left alone.
    const std::pair<const char*, const char*> names[] = {
        {"Spa 1.5", "Spa 1.5.dbc"}, {"can.TXT", "can.TXT"}, {"can", "can.dbc"}};
    for (const auto& [typed, saved] : names) {
        options.path.clear(); // otherwise only the name before the extension would be replaced
        inNextNativeDialog([&](GtkDialog* dialog) { save(dialog, typed); });
        ASSERT_TRUE(options.show(frame));
        EXPECT_EQ(options.path, inFolder(saved));
    }
    EXPECT_EQ(options.paths, std::vector{options.path});
    EXPECT_EQ(options.directory, folder.path.string());
    EXPECT_EQ(options.defaultExtension, "*.dbc");
}

TEST_F(FileDialogs, TakeTheExtensionOfAPatternAlone) {
    // This wildcard has no description and doesn't contain the default extension "*.dbc"; the name
    // must still be completed from the pattern itself.
    options.wildcard = "*.stu";
    inNextNativeDialog([&](GtkDialog* dialog) { save(dialog, "log"); });
    ASSERT_TRUE(options.show(frame));
    EXPECT_EQ(options.path, inFolder("log.stu"));
}

TEST_F(FileDialogs, ShowFilesWhoseEndingIsInCapitals) {
    inNextNativeDialog([&](GtkDialog* dialog) {
        // Asks the active filter about a mere name, so no such files have to exist.
        const auto shows = [&](const char* name) {
            const GtkFileFilterInfo file{.contains = GTK_FILE_FILTER_DISPLAY_NAME, .display_name = name};
            return gtk_file_filter_filter(gtk_file_chooser_get_filter(GTK_FILE_CHOOSER(dialog)), &file);
        };
        EXPECT_TRUE(shows("A.DBC"));
        EXPECT_FALSE(shows("A.TXT"));
        gtk_dialog_response(dialog, GTK_RESPONSE_CANCEL);
    });
    EXPECT_FALSE(options.show(frame));
}

/// Cancels all dialogs but the first.
class OneDialog : public wxModalDialogHook {
  public:
    OneDialog() { Register(); }
    ~OneDialog() override { Unregister(); }
    // For this hook wxID_NONE lets a dialog open as usual, while another value becomes the result
    // of ShowModal without anything being shown.
    int Enter(wxDialog*) override { return wasShown ? wxID_CANCEL : wxID_NONE; }
    void Exit(wxDialog*) override { wasShown = true; }

  private:
    bool wasShown = false;
};

TEST_F(FileDialogs, AskBeforeTheyReplaceTheCompletedName) {
    // The file has the completed name, not the typed "can", so the question can only come up if
    // the check is made after ".dbc" was added.
    std::ofstream(folder.path / "can.dbc").put('x');
    const quor::MessageSuppression suppression; // makes the answer "no"
    const OneDialog hook;                       // the file dialog is shown again after that answer
    inNextNativeDialog([&](GtkDialog* dialog) { save(dialog, "can"); });
    // The answer "no" brings the file dialog back, the hook cancels it, and show therefore fails
    // instead of looping.
    EXPECT_FALSE(options.show(frame));
    EXPECT_THAT(quor::MessageSuppression::lastMessage().toUtf8(),
                testing::HasSubstr("can.dbc' already exists"));
}

TEST_F(FileDialogs, OpenSeveralFiles) {
    for (const char* const name : {"a.dbc", "b.dbc"}) std::ofstream(folder.path / name).put('x');
    options.style = wxFD_OPEN | wxFD_MULTIPLE;
    inNextNativeDialog([&](GtkDialog* dialog) {
        EXPECT_TRUE(runUntil([&] { // the dialog reads the folder first
            // Selecting is repeated in each round, since files that are read later aren't part of
            // an earlier selection. The list and its names belong to the caller and are freed each
            // time.
            gtk_file_chooser_select_all(GTK_FILE_CHOOSER(dialog));
            GSList* const chosen = gtk_file_chooser_get_filenames(GTK_FILE_CHOOSER(dialog));
            const guint count = g_slist_length(chosen);
            g_slist_free_full(chosen, g_free);
            return count == 2;
        }));
        gtk_dialog_response(dialog, GTK_RESPONSE_ACCEPT);
    });
    ASSERT_TRUE(options.show(frame));
    // The chooser promises no order for the selected files.
    EXPECT_THAT(options.paths, testing::UnorderedElementsAre(inFolder("a.dbc"), inFolder("b.dbc")));
}

TEST_F(FileDialogs, ChangeNothingWhenCancelled) {
    inNextNativeDialog([&](GtkDialog*) { press(WXK_ESCAPE); });
    EXPECT_FALSE(options.show(frame));
    // A cancelled dialog must leave the options as they were, since callers may show them again.
    EXPECT_EQ(options.path, "");
    EXPECT_EQ(options.defaultExtension, "*.dbc");
}

} // namespace
