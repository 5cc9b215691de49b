#pragma once

#include <wx/menu.h>

class MainFrameActions;
class RecentFilesMenu;

/// Makes the menus of the main window. Commands that the program doesn't have are left out.
wxMenuBar* createMainMenu(wxWindow& window, const MainFrameActions& actions, RecentFilesMenu& recentFiles);
