/*
 * Fills a submenu with numbered, shortened paths of the recent files and rebuilds it whenever the
 * list reports a change.
 */
#include "app/shell/recent_files_menu.h"

#include <wx/dcmemory.h>
#include <wx/settings.h>

#include "app/settings/recent_files.h"
#include "framework/base/translate.h"
#include "widgets/graphics/elide.h"

using quor::String;

RecentFilesMenu::RecentFilesMenu(RecentFiles& files, Open open) : files(files), open(std::move(open)) {
    files.changed.connect(this, &RecentFilesMenu::fill);
}

void RecentFilesMenu::appendTo(qwx::MenuPopup& parent) {
    menu = new RecentFilesList;
    parent.AppendSubMenu(menu, quor::translate("Recent Files"),
                         quor::translate("Select from recently opened or saved setup files."));
    fill();
}

void RecentFilesMenu::fill() {
    // The list can change before `appendTo` has made the menu or after the menu is gone; the weak
    // reference is null in both cases.
    if (!menu) return;
    while (menu->GetMenuItemCount() > 0) menu->Destroy(menu->FindItemByPosition(0));
    constexpr int mostWidth = 480; // a single long path would make the menu as wide as the screen
    wxMemoryDC dc;
    dc.SetFont(wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT));
    for (int index = 0; index < files.count(); ++index) {
        const String path = files.at(index);
        String label = qwx::shortenPath(path, mostWidth, dc);
        // A single "&" would mark an access key, so "R&D" becomes "R&&D". This follows the
        // shortening, which has to measure the text as it will be seen.
        label.Replace(L"&", L"&&");
        // The first file gets "&1", with 1 as its access key. The action keeps the full path, as
        // the label may be shortened.
        menu->append(wxID_ANY, String("&%1 %2").arg(index + 1).arg(label), path,
                     [this, path] { open(path); });
    }
}
