/*
 * Checks that the main window leads from a message of the setup check to the page where its cause
 * can be mended. The first test damages a fresh setup in one way at a time, follows the last
 * message and compares the name of the page. The second adds more items than a list can show and
 * checks that the one asked for is scrolled into sight. The window shows whichever setup is
 * current, so each round sets its own and clears it before that setup is destroyed.
 */
#include "app/shell/configure_tab.h"
#include "app/with_main_window.h"
#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/events/keypad_events.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/pdu_model.h"
#include "setup/channels/channel_links.h"
#include "setup/store/can_identifiers.h"
#include "support/window_test.h"
#include "widgets/grid/abstract_grid.h"

namespace {

using S = CheckedSetup;
using Item = S::Item;

class SetupCheckRoads : public WithMainWindow<WindowTest> {
  protected:
    /// Follows the last message, and returns the names of the page and subpage to which it leads.
    std::string follow(const ::Setup& setup) {
        ConfigureTab& pages = window->parts().pages;
        // Starts from a page that no fault leads to, so the right page can't be in front by
        // chance.
        pages.selectPageByName("simulator");
        // Takes the last message, so a fault in the table must be the one that is told last. There
        // must be at least one message.
        const SetupCheckItem& message = *setup.getSetupCheck().rows().back();
        SCOPED_TRACE(message.message);
        // No page has this name, so the comparison fails and shows that the message leads nowhere.
        if (!window->showNode(message.location.node)) return "nowhere";
        settle();
        // Only some pages have pages within them: can with can_rx gives "can/can_rx", while logic
        // stays "logic".
        const quor::String inner = pages.currentPage()->currentPageName();
        return (pages.currentPageName() + (inner.empty() ? "" : "/") + inner).toUtf8();
    }
};

// Leaves a reference to a name that the setup doesn't contain.
void referToNothing(const Item& user, uint16_t number = RID_INPUT) {
    setReferenceByName(*user, number, TID_OUTPUT, "Gone");
}

TEST_F(SetupCheckRoads, EndWhereTheUserCanMendIt) {
    const struct {
        const char* page;
        // A plain function pointer is enough, as the lambdas capture nothing and get the setup
        // passed in.
        void (*damage)(S& s);
        // Rows that name no display get this one. Only the last row needs another.
        uint16_t display = DISPLAY_JW6;
    } faults[] = {
        {"channels", [](S& s) { referToNothing(s.scalar("A")); }},
        {"logic", [](S& s) { s.logic("L", s.received("A").channelItem(), Comparator::Greater, 300); }},
        {"image_selectors", [](S& s) { s.channel(TID_BITMAP_SEL, "G"); }},
        {"design", [](S& s) { s.gauge(GAUGE_VALUE, "Value"); }},
        {"events",
         [](S& s) {
             const Item raising = s.logic("Hot", s.scalar("A"), Comparator::Less, 1);
             KeypadEvents events(*s.setup);
             events.findOrCreateKeypadEvent(2, EventEffectCode::RevertToPreviousScreen,
                                            events.userEventForChannel(raising), EventKind::OutputEvent,
                                            nullptr);
             // Removed after the event was made for it, so the event is left without the channel
             // that raises it.
             raising->remove();
         }},
        {"can/can_rx", [](S& s) { CanPortSetup(*s.setup, 1).setDataBitRate(100'000); }},
        {"can/can_request",
         [](S& s) {
             // A received message and a request use the same identifier on the same port.
             s.received("A", 1).setCanId(quor::CanId(0x123));
             CanRequestItem::create(*s.setup, {}, 1, quor::CanId(0x123));
         }},
        {"can/can_tx",
         [](S& s) {
             const auto message = CanTransmitMsg::createOnPort(*s.setup, {}, 0);
             // Damages the signal within the message and not the message itself, so the road must
             // lead from an inner item to the page.
             referToNothing(message.addChannelSignals(-1, std::array{s.scalar("A")}).front().item());
         }},
        {"setup/leds",
         [](S& s) {
             const Item rule = addLedRule(*s.info->itemAt(TID_LED_GROUP, 0), "Hot");
             LEDRuleLogicModel(rule->itemAt(TID_CONDITION, 0)).setTermChannel(0, s.scalar("A"));
             // The rule's condition used this channel, so removing it leaves the rule incomplete.
             removeChannelItem(*s.item("A"));
         }},
        {"logger", [](S& s) { s.received("Oil").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3); }},
        {"setup/odometer", [](S& s) { s.item("Speed Input")->setReference(RID_INPUT, s.scalar("A")); }},
        {"setup/odometer", [](S& s) { referToNothing(s.item("IntTripRaw")); }},
        {"setup/brightness_input", [](S& s) { referToNothing(s.item("EVENT MGR"), 3); }},
        {"setup/power", [](S& s) { referToNothing(ensureSensorSupplyItem(*s.setup), RID_SENSOR_SUPPLY); }},
        {"setup/low_side_drivers",
         [](S& s) { DriverOutput::listAll(*s.setup).front().setMode(OutputDriveMode::VariableDuty); }},
        {"pdu",
         [](S& s) {
             PduModel(*s.setup, 0).setModeControl();
             PduModel(*s.setup, 0).output(0).setEnabled(true);
         },
         DISPLAY_KLX_JW7},
    };
    for (const auto& [page, damage, display] : faults) {
        S s(display);
        current.set(s.setup);
        // The damage is done as one edit on the setup that the window already shows.
        s.edit([&] { damage(s); });
        EXPECT_EQ(follow(*s.setup), page) << messagesOf(*s.setup).back();
        // The window must let go of the setup before s is destroyed at the end of the round.
        current.set(nullptr);
    }
}

/// Returns the last list with a selection. The lists before it contain pages.
const qwx::AbstractGrid* findSelection(const wxWindow& parent) {
    const qwx::AbstractGrid* found = nullptr;
    for (const wxWindow* const child : parent.GetChildren()) {
        if (!child->IsShownOnScreen()) continue;
        const auto* const grid = dynamic_cast<const qwx::AbstractGrid*>(child);
        if (grid && !grid->selection().isEmpty()) found = grid;
        // A selection further down replaces that of the list around it, and a later sibling
        // replaces an earlier one.
        if (const auto* const below = findSelection(*child)) found = below;
    }
    return found;
}

TEST_F(SetupCheckRoads, EndWithinSightAlsoOnANewPage) {
    // Each maker adds one item with the given name and returns the node that the window is asked
    // to show.
    const std::pair<const char*, Item (*)(S&, const char*)> makers[] = {
        {"setup/leds", [](S& s, const char* name) { return s.ledRule(name); }},
        {"channels", [](S& s, const char* name) { return s.scalar(name); }},
        {"logic",
         [](S& s, const char* name) {
             return s.logic(name, s.setup->getEventManagerItem(), Comparator::Less, 1);
         }},
        {"can/can_rx", [](S& s, const char* name) { return s.received(name).sourceItem(); }},
    };
    for (const auto& [page, make] : makers) {
        SCOPED_TRACE(page);
        S s(DISPLAY_JW6);
        current.set(s.setup);
        Item last;
        s.edit([&] {
            // Makes X0 to X60. The last one lies far down the list, so it is only seen if the list
            // scrolls to it.
            for (int count = 0; count < 61; ++count) last = make(s, ("X" + std::to_string(count)).c_str());
        });
        ASSERT_TRUE(window->showNode(last));
        settle();
        const qwx::AbstractGrid* const grid = findSelection(*window->parts().pages.currentPage());
        ASSERT_TRUE(grid);
        // The rectangle is relative to the viewport, so it is converted to screen coordinates
        // before it is compared with the windows.
        const wxRect row = grid->cellClientRect(grid->selection().first().row(), 0);
        const wxRect shown(grid->viewport().ClientToScreen(row.GetPosition()), row.GetSize());
        // Only the upper left corner is checked, so a row that is cut at its lower edge still
        // passes.
        EXPECT_TRUE(grid->viewport().GetScreenRect().Contains(shown.GetPosition()));
        // The viewport itself could reach beyond the window, and a row within it would then still
        // be out of sight.
        EXPECT_TRUE(window->GetScreenRect().Contains(shown.GetPosition()));
        // A slash can't be part of a file name, so "setup/leds" gives road_leds.
        keepPicture(*window, std::string("road_") + (strrchr(page, '/') ? strrchr(page, '/') + 1 : page));
        current.set(nullptr);
    }
}

} // namespace
