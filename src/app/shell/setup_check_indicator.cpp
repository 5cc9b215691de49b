/*
 * Builds the setup check's status panel as a child of the status bar, gives it the bar's own
 * preference colours and installs it in the bar's SetupCheck slot.
 */
#include "app/shell/setup_check_indicator.h"

#include "app/shell/shell.h"
#include "app/shell/status_bar.h"
#include "checks/setup_check_status_panel.h"
#include "widgets/graphics/smart_colour.h"

void addSetupCheckIndicator(Shell& shell) {
    auto* const panel = new SetupCheckStatusPanel(&shell.statusBar);
    panel->setBackgroundSmartColour(qwx::SmartColour("Preferences/StatusBar"));
    panel->setForegroundSmartColour(qwx::SmartColour("Preferences/StatusText"));
    shell.statusBar.setIndicator(StatusBar::Indicator::SetupCheck, panel);
}
