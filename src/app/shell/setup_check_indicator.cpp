#include "app/shell/setup_check_indicator.h"

#include "app/shell/shell.h"
#include "app/shell/status_bar.h"
#include "checks/setup_check_status_panel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/panels/current_setup.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/graphics/smart_colour.h"

void addSetupCheckIndicator(Shell& shell) {
    auto* const panel = new SetupCheckStatusPanel(&shell.statusBar);
    panel->setBackgroundSmartColour(qwx::SmartColour("Preferences/StatusBar"));
    panel->setForegroundSmartColour(qwx::SmartColour("Preferences/StatusText"));
    shell.statusBar.setIndicator(StatusBar::Indicator::SetupCheck, panel);
    panel->listWanted.connect(
        panel, [] { qwx::ActionHandler::instance().findByName("actions/setupCheck")->trigger(); });

    const auto follow = [panel](const std::shared_ptr<Setup>& setup) {
        panel->setModel(setup ? &setup->getSetupCheck() : nullptr);
    };
    CurrentSetup::instance().changed.connect(panel, follow);
    follow(CurrentSetup::instance().get());
}
