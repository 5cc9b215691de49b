#pragma once

class CanPortsManager;
class wxWindow;

namespace qwx {
class MenuPopup;
}

/// Replaces all items of a menu by one for each port. An item shows the port's window, whose parent is
/// `parent`.
void BuildCanPortsMenu(qwx::MenuPopup& menu, wxWindow* parent, CanPortsManager& ports);
