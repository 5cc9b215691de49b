/*
 * Fills a menu with one item for each port, numbered from 1 for the user, and lets each item open
 * the window of its port.
 */
#include "can/ports/can_ports_menu.h"

#include "can/ports/can_ports_manager.h"
#include "can/ports/can_ports_window.h"
#include "framework/services/help_ids.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/windows/run_guarded.h"

void BuildCanPortsMenu(qwx::MenuPopup& menu, wxWindow* parent, CanPortsManager& ports) {
    while (menu.GetMenuItemCount() > 0) menu.Destroy(menu.FindItemByPosition(0));
    const auto help = quor::helpId("CanPorts/port%0");
    for (size_t index = 0; index < ports.portCount(); ++index) {
        // `index` is copied, but `parent` and `ports` are used when the item is chosen, so they
        // must outlive it.
        menu.append(wxID_ANY, help.title.arg(index + 1), help.status.arg(index + 1), [parent, &ports, index] {
            runGuarded(parent, [&] { CanPortsWindow::showForPort(parent, index, ports); });
        });
    }
}
