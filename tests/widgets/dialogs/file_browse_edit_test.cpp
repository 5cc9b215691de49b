/*
 * Feeds a file field with typed, dropped and programmatic paths and checks the path it reports,
 * the text it shows and the history it stores. The fixture collects pathChanged in paths from the
 * start, so a test can compare the whole sequence of reports.
 */
#include "widgets/dialogs/file_browse_edit.h"

#include <wx/dnd.h>

#include "framework/models/settings.h"
#include "framework/models/settings_properties.h"
#include "support/window_test.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

namespace {

using quor::String;

class FileBrowseEdits : public WindowTest {
  protected:
    qwx::FileBrowseEdit* const edit = new qwx::FileBrowseEdit(new qwx::Panel(frame));
    std::vector<String> paths;

    void SetUp() override {
        edit->SetSize(10, 10, 300, 34);
        edit->pathChanged.connect(edit, [this](const String& path) { paths.push_back(path); });
        settle();
    }
    void enter(std::string_view text) {
        edit->edit->SetFocus();
        typeOver(text);
        press(WXK_RETURN);
    }
};

TEST_F(FileBrowseEdits, TakeTypedPaths) {
    enter("/nowhere/a.dbc");
    // The folder of a typed path is kept, even though it doesn't exist, and completes later bare
    // names: "b.dbc" becomes "/nowhere/b.dbc".
    EXPECT_EQ("/nowhere", edit->options.directory);
    edit->showNameOnly = true;
    enter("b.dbc");
    EXPECT_EQ("b.dbc", edit->edit->text());
    // With showNameOnly the edit shows the name alone and the full path is left to the tooltip.
    EXPECT_EQ("/nowhere/b.dbc", String(edit->edit->GetToolTipText()));
    edit->clear();
    EXPECT_EQ((std::vector<String>{"/nowhere/a.dbc", "/nowhere/b.dbc", ""}), paths);
}

TEST_F(FileBrowseEdits, MayRefuseOtherExtensions) {
    edit->requiredExtension = "*.dbc";
    edit->options.defaultExtension = "*.*"; // the filter that the user has chosen last
    std::vector<String> refused;
    edit->pathRejected.connect(edit, [&](const String& path) { refused.push_back(path); });
    const auto drop = [&](const wchar_t* path) {
        wxArrayString paths;
        paths.Add(path);
        dynamic_cast<wxFileDropTarget&>(*edit->edit->GetDropTarget()).OnDropFiles(0, 0, paths);
    };
    // Extensions are compared without regard to case, so "/a.DBC" passes "*.dbc". The refused
    // "/a.txt" goes to pathRejected only and leaves the accepted path in place, although the
    // chosen filter "*.*" would admit it.
    drop(L"/a.DBC");
    drop(L"/a.txt");
    EXPECT_EQ(std::vector<String>{"/a.txt"}, refused);
    EXPECT_EQ(std::vector<String>{"/a.DBC"}, paths);
    EXPECT_EQ("/a.DBC", edit->path());
}

TEST_F(FileBrowseEdits, RememberTheLastTenPaths) {
    edit->setHistoryKey("test/files");
    // Twelve paths are committed, so "/a" and "/b" drop out of the ten that are kept. Committing
    // "/f" again moves it to the front instead of listing it twice.
    for (char name = 'a'; name <= 'l'; ++name) {
        edit->setPath(String(std::string{'/', name}));
        edit->commit();
    }
    edit->setPath("/f");
    edit->commit();
    EXPECT_EQ("/f;/l;/k;/j;/i;/h;/g;/e;/d;/c", quor::appSettings().getValue("test/files", "").toString());
    keepPicture(*edit, "file_browse_edit");
    // A value written through the setting must reach the field as well.
    edit->fileNameSetting("file")->setValue("/z");
    EXPECT_EQ("/z", edit->path());
}

} // namespace
