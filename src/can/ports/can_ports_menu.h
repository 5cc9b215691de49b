#pragma once

class CanPortsManager;
class wxWindow;

namespace qwx {
class MenuPopup;
}

/// Replaces all items of a menu by one for each port, which shows the port's window.
void BuildCanPortsMenu(qwx::MenuPopup& menu, wxWindow* parent, CanPortsManager& ports);
