#pragma once

class CanPortsManager;
class wxWindow;

namespace qwx {
class MenuPopup;
}

/// Fills a menu anew with an item for each port, which shows that port's window over the parent.
void BuildCanPortsMenu(qwx::MenuPopup& menu, wxWindow* parent, CanPortsManager& ports);
