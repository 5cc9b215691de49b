/*
 * Changes a folder field by drops, by setText and through the desktop's folder chooser, and
 * compares its text with what its inner edit reports as committed. The fixture connects to that
 * signal before a test starts, so told holds the reports in order and shows which changes were
 * made silently.
 */
#include "widgets/dialogs/dir_browse_edit.h"

#include <gmock/gmock.h>
#include <wx/dnd.h>

#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/text_edit.h"

namespace {

using quor::String;
using testing::ElementsAre;

class DirBrowseEdits : public ModalDialogTest {
  protected:
    qwx::DirBrowseEdit* const edit = new qwx::DirBrowseEdit(new qwx::Panel(frame));
    std::vector<String> told;

    void SetUp() override {
        edit->SetSize(10, 10, 300, 34);
        edit->edit->committed.connect([this](const String& text) { told.push_back(text); });
        settle();
    }
    // Calls the drop target directly instead of simulating a drag. The cast to a reference throws
    // if the edit has no file drop target.
    void drop(const wxArrayString& paths) const {
        dynamic_cast<wxFileDropTarget&>(*edit->edit->GetDropTarget()).OnDropFiles(0, 0, paths);
    }
};

TEST_F(DirBrowseEdits, TakeDroppedFolders) {
    wxArrayString two;
    two.Add(L"/logs/2025");
    two.Add(L"/logs/2026");
    drop(two);
    // While allowMultiple is off, only the first of the dropped folders is taken.
    EXPECT_EQ(edit->text(), "/logs/2025");
    edit->allowMultiple = true;
    edit->setText(" /models; ");
    drop(two);
    // Further folders are appended to the present text: " /models; " loses its spaces and last
    // semicolon before the two are added. The setText itself isn't reported in told.
    EXPECT_EQ(edit->text(), "/models;/logs/2025;/logs/2026");
    EXPECT_THAT(told, ElementsAre("/logs/2025", "/models;/logs/2025;/logs/2026"));
    edit->setText("/a;;/b;");
    EXPECT_THAT(edit->directories(), ElementsAre("/a", "/b"));
    EXPECT_EQ(edit->firstDirectory(), "/a");
}

TEST_F(DirBrowseEdits, LetTheUserChooseAFolder) {
    const TemporaryFolder folder;
    const String path = String(folder.path.native());
    edit->initialDirectory = path;
    inNextNativeDialog([&](GtkDialog* dialog) {
        const auto isThere = [&] {
            const std::unique_ptr<char, decltype(&g_free)> shown(
                gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(dialog)), g_free);
            return shown && shown.get() == folder.path;
        };
        // The chooser loads its folder in the background, so accepting at once could return no
        // folder or another one.
        EXPECT_TRUE(runUntil(isThere));
        gtk_dialog_response(dialog, GTK_RESPONSE_ACCEPT);
    });
    edit->button->press();
    EXPECT_EQ(edit->text(), path);
    EXPECT_THAT(told, ElementsAre(path));
}

} // namespace
