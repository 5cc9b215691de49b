/*
 * Checks that the menu of recent files shortens a long path in its label, yet shows the whole path
 * as help and passes it on when the item is chosen.
 */
#include "app/shell/recent_files_menu.h"

#include "app/settings/recent_files.h"
#include "framework/base/paths.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

using quor::String;

namespace {

using RecentFilesMenus = WindowTest;

TEST_F(RecentFilesMenus, StayNarrowWithALongPath) {
    const TemporaryFolder folder;
    RecentFiles files(quor::fromSystemPath(folder.path / "recent_files.xml"));
    // The folder name alone has 200 characters, so the label can stay below 600 pixels only by
    // leaving out a part, and the file name at the end must survive that.
    const String path = "/home/engineer/" + String(std::string(200, 'x')) + "/Le Mans.jw6.qvn";
    files.add(path);
    String opened;
    RecentFilesMenu recent(files, [&](const String& chosen) { opened = chosen; });
    qwx::MenuPopup parent;
    recent.appendTo(parent);
    wxMenu& menu = *parent.FindItemByPosition(0)->GetSubMenu();
    wxMenuItem& item = *menu.FindItemByPosition(0);
    EXPECT_LT(frame->GetTextExtent(item.GetItemLabelText()).x, 600);
    EXPECT_TRUE(item.GetItemLabelText().EndsWith(L"Le Mans.jw6.qvn"));
    EXPECT_EQ(item.GetHelp(), path);
    wxCommandEvent chosen(wxEVT_MENU, item.GetId());
    menu.ProcessEvent(chosen);
    EXPECT_EQ(opened, path);
}

} // namespace
