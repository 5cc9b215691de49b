#include "exchange/browse_setup_dialog.h"

#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/paths.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/core/panel.h"
#include "widgets/files/file_list_grid.h"

namespace {

using quor::String;

class BrowseSetupDialogs : public ModalDialogTest {
  protected:
    BrowseSetupDialogs() {
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, at("data"));
        quor::createDirectories(at("setups/2026"));
    }
    ~BrowseSetupDialogs() override { quor::overrideKnownFolder(quor::ProgramFolder::UserData, {}); }

    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }

    const TemporaryFolder folder;
};

TEST_F(BrowseSetupDialogs, OpenFoldersUntilAFileIsChosen) {
    const auto setup = Setup::createNew(1);
    setNotes(*setup, "Wet tyres");
    setup->saveAs(at("setups/2026/spa.jw24.qvn"));
    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
    inNextDialog([&](wxDialog&) {
        type("2026");
        press(WXK_RETURN);
        ASSERT_TRUE(runUntil([&] { return dialog.currentFolder() == at("setups/2026"); }));
        auto& list = *findIn<qwx::FileListGrid>(dialog);
        ASSERT_TRUE(runUntil([&] { return list.rowCount() == 1; }));
        settle();
        const wxRect file = list.cellClientRect(0, 0);
        click(list.viewport(), file.GetPosition() + file.GetSize() / 2);
        EXPECT_EQ(dialog.notes(), "Wet tyres");
        keepPicture(dialog, "browse_setup_dialog");
        press(WXK_RETURN);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/2026/spa.jw24.qvn"));
}

TEST_F(BrowseSetupDialogs, CompleteTheNameOfANewFile) {
    BrowseSetupDialog dialog(frame, "Save", BrowseSetupMode::ExportScreenPackage, at("setups/wet"), 1);
    dialog.setNotes("For the rain");
    inNextDialog([&](wxDialog&) { press(WXK_RETURN); });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/wet.qvnscreen"));
    EXPECT_EQ(dialog.notes(), "For the rain");
}

TEST_F(BrowseSetupDialogs, SaveBesideAFileOfAnOlderEnding) {
    quor::writeFileBytes(at("setups/old.qvn"), "");
    BrowseSetupDialog dialog(frame, "Save", BrowseSetupMode::SaveSetup, at("setups/old.qvn"), 1);
    EXPECT_EQ(dialog.selectedPath(), at("setups/old.jw24.qvn"));
}

TEST(WholeEndings, CompleteWhatANameHasOfThem) {
    for (const char* name : {"race", "race.jw24", "race.qvn", "race.JW24.qvn"})
        EXPECT_EQ(withWholeEnding(name, "jw24.qvn").lower(), "race.jw24.qvn") << name;
}

} // namespace
