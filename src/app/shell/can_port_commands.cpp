/*
 * Connects the CAN ports to the main window through a command, a question before closing, fields
 * in the status bar and a submenu. Ports may be added while the program runs, so the status bar
 * catches up in idle time and the submenu when its parent opens.
 */
#include "app/shell/can_port_commands.h"

#include "app/shell/shell.h"
#include "app/shell/status_bar.h"
#include "can/ports/can_ports_menu.h"
#include "can/ports/can_ports_window.h"
#include "can/ports/lost_capture_questions.h"
#include "framework/services/help_ids.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/find_icon.h"

void addCanPortCommands(Shell& shell) {
    shell.actions.add("canPorts", "comms-monitor",
                      [&shell] { CanPortsWindow::showForPort(&shell.window, 0); });

    shell.closeChecks.emplace_back(
        [&shell] { return confirmLeavingCaptures(&shell.window, CanPortsManager::instance()); });

    // Setups and simulations add ports, and each port gets a field in the status bar.
    shell.statusBar.Bind(wxEVT_IDLE, [&shell, fields = size_t(0)](wxIdleEvent& event) mutable {
        event.Skip();
        // `fields` lives on in the handler between events. With 2 fields and 4 ports, the loop
        // adds fields for the ports 2 and 3; the next idle event adds none.
        for (; fields < CanPortsManager::instance().portCount(); ++fields) {
            // `index` is a copy, since `fields` goes on counting while the callbacks must keep
            // their port.
            shell.statusBar.addCanPort(
                [index = fields] { return CanPortsManager::instance().status(index).open; },
                [&shell, index = fields] { CanPortsWindow::showForPort(&shell.window, index); });
        }
    });
}

void appendCanPortsMenu(qwx::MenuPopup& parent, wxWindow& window) {
    const auto help = quor::helpId("Configure/canPorts");
    qwx::MenuPopup* const menu = parent.appendSubMenu(help.title, FindThemedPng("can-bus"), help.status);
    const auto fill = [menu, &window] {
        CanPortsManager& ports = CanPortsManager::instance();
        // The number of items stands for the number of ports, so the submenu is rebuilt only when
        // the two differ.
        if (menu->GetMenuItemCount() != ports.portCount()) BuildCanPortsMenu(*menu, &window, ports);
    };
    fill();
    parent.Bind(wxEVT_MENU_OPEN, [fill](wxMenuEvent& event) {
        event.Skip();
        fill();
    });
}
