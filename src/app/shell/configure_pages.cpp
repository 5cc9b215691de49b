/*
 * Holds the fixed table of the main window's pages. A row joins a page's texts with the function
 * that makes it and with the tests that decide when it is offered and which items it is asked for.
 * `ConfigureTab` uses the position in the table as the page's number and searches from the top, so
 * the order also decides which page is shown or asked first.
 */
#include "app/shell/configure_pages.h"

#include "app/shell/file_info_tab.h"
#include "app/shell/setup_tab.h"
#include "can/pages/can_tab.h"
#include "features/channels/editor/channels_tab.h"
#include "features/events/events_tab.h"
#include "features/events/timers_tab.h"
#include "features/logic/logic_channels_tab.h"
#include "features/logic/notifications_tab.h"
#include "features/panels/pdu_tab.h"
#include "graphics/bitmaps/graphic_bitmap_panel.h"
#include "graphics/bitmaps/graphic_selector_panel.h"
#include "logdata/logger/logger_tab.h"
#include "screens/editor/screens_tab.h"
#include "screens/editor/screens_tab_panel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "sim/tab/simulator_tab.h"

namespace {

// Gives each page class a plain function with the same signature, whose address can stand in a
// constant table. The caller takes over the new page.
template <class Page>
AppPanel* makePage(wxWindow* parent) {
    return new Page(parent);
}

} // namespace

// Rows that don't set `setups` are for editable setups. A locked setup therefore gets only
// "screens", which is for all, and "file_info". Two rows want to be asked first for `TID_GAUGE`:
// "design" stands higher and is asked before "logger".
std::span<const ConfigurePage> configurePages() {
    using Type = const DisplayTypeInfo&;
    using enum ConfigurePage::Setups;
    // Static, because the returned span refers to the array after the call. Rows without member
    // names depend on the order of the members in `ConfigurePage`, so a member inserted between
    // others would shift their values.
    static constexpr ConfigurePage pages[] = {
        // What the display shows
        {.key = "screens",
         .title = "Screens",
         .icon = "display-all",
         .make = makePage<ScreensTab>,
         .setups = All,
         .isAskedForOthers = false},
        {.key = "design",
         .title = "Design",
         .icon = "display",
         .make = makePage<ScreensTabPanel>,
         .isAskedFirst = [](uint16_t tid) { return tid == TID_SCREEN_PAGES || tid == TID_GAUGE; },
         .isAskedForOthers = false},
        {.key = "simulator",
         .title = "Simulator",
         .icon = "simulator",
         .make = makePage<SimulatorTab>,
         .isAskedForOthers = false},
        // What it computes
        {"channels", "Channels", "channels", makePage<ChannelsTab>},
        {"logic", "Logic Channels", "logic", makePage<LogicChannelsTab>,
         [](Type type) { return type.supportsSensor(TID_ALARM); }},
        {"notifications", "Notifications", "warningmsg", makePage<NotificationsTab>,
         [](Type type) { return type.supportsSensor(TID_ERROR_STRING); }},
        {"timers", "Timers", "timer", makePage<TimersTab>,
         [](Type type) {
             // One of the three kinds of timer is enough.
             return type.supportsSensor(TID_JW_TIMER_SSR) || type.supportsSensor(TID_STOPWATCH) ||
                    type.supportsSensor(TID_PERFORMANCE_TIMER);
         }},

        // What it receives, sends and logs
        {"can", "CAN", "can-bus", makePage<CanTab>},
        {.key = "logger",
         .title = "Logger",
         .icon = "logger",
         .make = makePage<LoggerTab>,
         .isOffered = [](Type type) { return type.hasLogging; },
         .isAskedFirst = [](uint16_t tid) { return tid == TID_GAUGE; }, // gauges store log settings
         .isAskedForOthers = false},

        // Its pictures
        {"images", "Images", "graphic-single", makePage<GraphicBitmapPanel>},
        {"image_selectors", "Image Selectors", "graphic-multi", makePage<GraphicSelectorPanel>,
         [](Type type) { return type.supportsSensor(TID_BITMAP_SEL); }},

        // The display itself
        {"setup", "Setup", "wrench", makePage<SetupTab>},
        {"events", "Events", "events", makePage<EventsTab>,
         [](Type type) { return type.hasConfigurableEvents; }},

        {"pdu", "Power Distribution", "pdu", makePage<PduTab>,
         [](Type type) { return type.id == DISPLAY_KLX_JW7; }},
        // The file
        {"file_info", "File Info", "info", makePage<FileInfoTab>, nullptr, Locked},
    };
    return pages;
}
