#pragma once

class wxWindow;
struct Shell;

namespace qwx {
class MenuPopup;
}

/// The command that shows the first CAN port's window, and the fields of the open ports in the status bar.
void addCanPortCommands(Shell& shell);

/// Adds the menu of all ports to one of the window's menus. It follows the ports whenever that one opens.
void appendCanPortsMenu(qwx::MenuPopup& parent, wxWindow& window);
