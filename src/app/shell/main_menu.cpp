/*
 * Turns a fixed table of menus into the menu bar. menus() names the commands in groups, and
 * MenuBuilder looks each of them up in the actions and appends those it finds. Names without an
 * action are passed over, so separators and sub-menus are made only when there is something to put
 * after or into them. Within a menu, add(), addSubMenu() and separate() share `isFirstOfGroup`,
 * which build() sets again for every group.
 */
#include "app/shell/main_menu.h"

#include <memory>
#include <vector>

#include "app/shell/can_port_commands.h"
#include "app/shell/recent_files_menu.h"
#include "app/shortcuts/main_frame_actions.h"
#include "framework/base/translate.h"
#include "widgets/actions/menu_popup.h"

namespace {

/// A command, the menu of recent files or of CAN ports, or a menu of further commands.
struct Entry {
    // Not explicit, so that the table can name a command with a bare string.
    Entry(const char* key) : key(key) {}
    // Here `key` holds the title to translate and not the name of a command. A sub-menu that isn't
    // empty is what tells the two apart.
    Entry(const char* title, std::vector<const char*> keys) : key(title), subMenu(std::move(keys)) {}

    const char* key;
    std::vector<const char*> subMenu;
};

/// A menu of the menu bar, with separators between its groups.
struct Menu {
    const char* title;
    std::vector<std::vector<Entry>> groups;
};

// These two are recognised by their address, not their text. The table must use the constants
// themselves; a literal with the same words needn't compare equal.
constexpr const char* recentFilesEntry = "recent files";
constexpr const char* canPortsEntry = "CAN ports";

// The order here is the order on the screen. The inner braces are groups, and a nested pair of a
// title and a list is a sub-menu.
std::vector<Menu> menus() {
    return {
        {"&File",
         {{"fileNew", "fileOpen"},
          {recentFilesEntry},
          {"fileSave", "fileSaveAs", "fileSaveNewVersion"},
          {"fileConvertSetup", "fileConvertCurrentSetup"},
          {"uploadToDisplay",
           "downloadFromDisplay",
           "exportLockedSetup",
           "exportLoggerSetup",
           {"Export Raw", {"exportRawSetup", "exportSetupBinary"}}},
          {"exportXml", "importXml", "exportComponents", "importComponents"},
          {"lockLayout"},
          {"audit"},
          {"exit"}}},
        {"&Edit",
         {{"undo", "redo", "undoHistory"},
          {"editCut", "editCopy", "editPaste", "editDelete"},
          {"selectAll", "selectNone"},
          {"group", "ungroup"},
          {"raise", "lower", "raiseToTop", "lowerToBottom"},
          {"selectPrevious", "selectNext"}}},
        {"&Screen",
         {{"screenClear", "screenMove", "screenDuplicate", "screenImport", "screenExport"},
          {"screenSelect", "screenEnable"}}},
        {"&View",
         {{"pagePrevious", "pageNext"},
          {"toggleFullscreen"},
          {"resetWorkspaceLayout"},
          {"hexCanIDs"},
          {"setupCheck"}}},
        {"&Tools",
         {{"programClock", "canPorts", "uploadFirmware", "importModel", "reloadModel", "removeModel",
           "jwxProjectTools", "programModelProcessor", "eraseModelProcessor", "uniqueFonts", "trackDB"}}},
        {"&Configure",
         {{canPortsEntry},
          {"unitPreferences", "preferences", "keyboardShortcuts", "openLastSetupAtStartup", "darkTheme"}}},
        {"&Help", {{"help", "about"}, {"checkForUpdate", "updateUseBetaChannel", "checkForUpdateTest"}}},
    };
}

class MenuBuilder {
  public:
    MenuBuilder(wxWindow& window, const MainFrameActions& actions, RecentFilesMenu& recentFiles)
        : window(window), actions(actions), recentFiles(recentFiles) {}

    /// Returns null if the menu would be empty.
    std::unique_ptr<qwx::MenuPopup> build(const Menu& description) {
        auto menu = std::make_unique<qwx::MenuPopup>();
        for (const auto& group : description.groups) {
            isFirstOfGroup = true;
            for (const Entry& entry : group) add(*menu, entry);
        }
        // Special menus count as items too, so a menu without commands can still be kept.
        return menu->GetMenuItemCount() > 0 ? std::move(menu) : nullptr;
    }

  private:
    void add(qwx::MenuPopup& menu, const Entry& entry) {
        // The special entries are tested before the lookup, as they aren't names of actions.
        if (entry.key == recentFilesEntry) {
            separate(menu);
            recentFiles.appendTo(menu);
        } else if (entry.key == canPortsEntry) {
            separate(menu);
            appendCanPortsMenu(menu, window);
        } else if (!entry.subMenu.empty()) {
            addSubMenu(menu, entry);
        } else if (qwx::Action* const action = actions.find(entry.key)) {
            // Called once it is certain that an item follows, or a missing command would leave a
            // separator with nothing behind it.
            separate(menu);
            menu.append(*action);
        }
    }

    void addSubMenu(qwx::MenuPopup& menu, const Entry& entry) {
        qwx::MenuPopup* subMenu = nullptr;
        for (const char* key : entry.subMenu) {
            qwx::Action* const action = actions.find(key);
            if (!action) continue;
            // Made at the first command that exists. If none does, the menu gets neither an empty
            // sub-menu nor a separator for it.
            if (!subMenu) {
                separate(menu);
                subMenu = menu.appendSubMenu(quor::translate(entry.key));
            }
            subMenu->append(*action);
        }
    }

    void separate(wxMenu& menu) {
        // If the second of three groups has no commands, it never gets here, and one separator
        // stands between the first and the third. The item count keeps a separator from opening
        // the menu when the first groups are empty.
        if (isFirstOfGroup && menu.GetMenuItemCount() > 0) menu.AppendSeparator();
        // Cleared even if no separator was needed, so that later items of the group don't add one.
        isFirstOfGroup = false;
    }

    wxWindow& window;
    const MainFrameActions& actions;
    RecentFilesMenu& recentFiles;
    bool isFirstOfGroup = true;
};

} // namespace

wxMenuBar* createMainMenu(wxWindow& window, const MainFrameActions& actions, RecentFilesMenu& recentFiles) {
    auto* const bar = new wxMenuBar;
    MenuBuilder builder(window, actions, recentFiles);
    // The builder returns null for an empty menu, which is then left off the bar. An appended menu
    // belongs to the bar, hence the release().
    for (const Menu& description : menus())
        if (auto menu = builder.build(description))
            bar->Append(menu.release(), quor::translate(description.title));
    return bar;
}
