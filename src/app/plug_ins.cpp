/*
 * Runs the contributions of the features from one constexpr table, whose rows hold up to two
 * functions each. plugIntoSetups() walks the table once per process for the functions that take no
 * argument; plugIntoShell() walks it on each call for those that take a Shell. Both go from top to
 * bottom, so a row's place decides when its functions run relative to the others. A new feature
 * needs only its include and a row here.
 */
#include "app/plug_ins.h"

#include <mutex>

#include "app/shell/can_databases.h"
#include "app/shell/can_port_commands.h"
#include "app/shell/conversion_commands.h"
#include "app/shell/display_status.h"
#include "app/shell/model_packages.h"
#include "app/shell/panel_commands.h"
#include "app/shell/screen_packages.h"
#include "app/shell/setup_check_indicator.h"
#include "app/shell/setup_commands.h"
#include "app/shell/tool_windows.h"
#include "app/shell/transfer_commands.h"
#include "app/shell/update_commands.h"
#include "app/shell/view_commands.h"
#include "can/receive/can_request_item.h"
#include "checks/all_setup_checks.h"
#include "features/channels/editor/channels_tab.h"
#include "features/leds/led_program_builder.h"
#include "features/leds/led_rule_list_editor.h"
#include "features/leds/led_setup.h"
#include "features/logic/alarm_trigger_model.h"
#include "features/logic/alarm_trigger_model_editor.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/names_in_audits.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/private_fonts.h"
#include "screens/screen.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/predefined/predefined_channel_builder.h"

namespace {

// Either pointer may stay null, and the loops skip it. The row of plugInScreens serves both loops,
// while that of addCanPortCommands does nothing in plugIntoSetups().
struct PlugIn {
    void (*intoSetups)() = nullptr;
    void (*intoShell)(Shell&) = nullptr;
};

/// All features of the program. Their order matters if two of them add steps to one stage of loading, or
/// openers for one file.
constexpr PlugIn plugIns[] = {
    // setup/
    {.intoSetups = plugInPredefinedChannels},
    {.intoSetups = plugInChannels},

    // graphics/
    {.intoSetups = plugInFonts},
    {.intoSetups = loadPrivateFonts},
    {.intoSetups = plugInGraphics},

    // gauges/ and screens/
    {.intoSetups = plugInScreens, .intoShell = addScreenPackages},

    // can/
    {.intoSetups = plugInCanMessages, .intoShell = addCanDatabases},
    {.intoShell = addCanPortCommands},

    // ecu/ and logdata/ contribute nothing

    // features/
    {.intoSetups = plugInChannelWindows},
    {.intoSetups = plugInLedSetup},
    {.intoSetups = plugInLedProgram},
    {.intoSetups = plugInLedRuleList},
    {.intoSetups = plugInAlarmTriggers},
    {.intoSetups = plugInAlarmTriggerEditor},
    {.intoSetups = plugInLapTiming},
    {.intoSetups = plugInNamesInAudits},

    // checks/ and exchange/
    {.intoSetups = plugInSetupChecks, .intoShell = addSetupCheckIndicator},
    {.intoShell = addConversionCommands},

    // devices/ and sim/
    {.intoShell = addDisplayStatus},
    {.intoShell = addModelPackages},

    // app/
    {.intoShell = addSetupCommands},
    {.intoShell = addTransferCommands},
    {.intoShell = addPanelCommands},
    {.intoShell = addViewCommands},
    {.intoShell = addToolWindows},
    {.intoShell = addUpdateCommands},
};

} // namespace

void plugIntoSetups() {
    // Later calls return at once, and a call from another thread waits until the first has
    // finished. If a function throws, the flag stays unset, and the next call starts again at the
    // first row.
    static std::once_flag once;
    std::call_once(once, [] {
        for (const PlugIn& each : plugIns)
            if (each.intoSetups) each.intoSetups();
    });
}

void plugIntoShell(Shell& shell) {
    // No flag guards this loop, as each new Shell needs its own commands. Call it once per Shell,
    // or the functions run twice on the same one.
    for (const PlugIn& each : plugIns)
        if (each.intoShell) each.intoShell(shell);
}
