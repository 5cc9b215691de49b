#pragma once

class wxWindow;
struct Shell;

namespace qwx {
class MenuPopup;
}

/// Adds the command that shows the first CAN port's window, and the status bar's fields for open ports.
void addCanPortCommands(Shell& shell);

/// Adds a submenu with all CAN ports, and updates it whenever the parent menu opens.
void appendCanPortsMenu(qwx::MenuPopup& parent, wxWindow& window);
