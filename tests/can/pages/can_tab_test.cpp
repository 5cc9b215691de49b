#include "can/pages/can_tab.h"

#include "can/can_setup.h"
#include "support/window_test.h"

namespace {

/// Makes a page that shows the items of one TID.
template <uint16_t tid>
AppPanel* makeTidPage(wxWindow* parent) {
    struct Page final : AppPanel {
        using AppPanel::AppPanel;
        bool showNode(const quor::RCPtr<SetupNode>& node) override { return node->getTid() == tid; }
    };
    return new Page(parent, "page");
}

// The last field asks the display whether it has the page; null means that no condition applies.
// Two pages accept TID_CONNECTION, so the order decides which one showNode() picks.
constexpr CanTab::Page threePages[] = {
    {"can_rx", "CAN Receive", makeTidPage<TID_SOURCE>, nullptr},
    {"can_request", "CAN Request", makeTidPage<TID_CONNECTION>, &DisplayTypeInfo::hasCanRequest},
    {"can_tx", "CAN Transmit", makeTidPage<TID_CONNECTION>, &DisplayTypeInfo::hasCanTransmit},
};

class CanTabs : public WindowTest, protected CanSetup {};

} // namespace

TEST_F(CanTabs, OfferOnlyWhatTheDisplayCan) {
    auto* const tab = new CanTab(frame, threePages);
    EXPECT_FALSE(tab->selectPageByName("can_request"));
    tab->setSetup(setup);
    EXPECT_EQ(tab->currentPageName(), "can_rx");
    EXPECT_FALSE(tab->selectPageByName("CAN Transmit"));
    EXPECT_TRUE(tab->selectPageByName("can_tx"));
    // Selecting the page that is already current reports false, like an unknown name.
    EXPECT_FALSE(tab->selectPageByName("can_tx"));
    EXPECT_FALSE(tab->showNode(info));
    EXPECT_TRUE(tab->showNode(port().item()));
    EXPECT_EQ(tab->currentPageName(), "can_request");

    const CanSetup listening(DISPLAY_WZN_700);
    tab->setSetup(listening.setup);
    EXPECT_EQ(tab->currentPageName(), "can_rx");
    EXPECT_FALSE(tab->selectPageByName("can_tx") || tab->showNode(listening.port().item()));
    tab->setSetup(setup);
    EXPECT_TRUE(tab->selectPageByName("can_tx"));
}

TEST_F(CanTabs, LeaveAnOldSetupAsItIsWhileEveryPageIsVisited) {
    addSignal("Oil");
    edit([&] { CanRequestItem::create(*setup, {}, 0).item()->deleteValue(VID_HIDDEN); });
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Uses the real pages and takes only the names from the table. Destroying the tab inside
        // the check also covers what the pages might write while closing.
        auto* const tab = new CanTab(frame);
        tab->setSetup(setup);
        for (const CanTab::Page& page : threePages) {
            tab->selectPageByName(page.name);
            settle();
        }
        tab->Destroy();
    }));
}
