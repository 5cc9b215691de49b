/*
 * Shows check messages in a window and compares the list view and the status panel with what was
 * put into the check model. The view gets its model by hand, while the panel finds its messages
 * through CurrentSetup. After adding messages the tests let events run, with settle() or
 * runUntil(), before they read a widget.
 */
#include "checks/setup_check_view.h"

#include "checks/checked_setup.h"
#include "checks/setup_check_status_panel.h"
#include "setup/panels/current_setup.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"

namespace {

class SetupCheckWindows : public WindowTest, protected CheckedSetup {
  protected:
    // The tests compare exact rows and counts, so messages that the setup already has must go
    // first.
    SetupCheckWindows() { model.clear(); }
    // CurrentSetup is a single instance that outlasts the test, so a setup left in it would reach
    // the next one.
    ~SetupCheckWindows() override { CurrentSetup::instance().set(nullptr); }

    SetupCheckModel& model = setup->getSetupCheck();
    int updates = 0;
};

TEST_F(SetupCheckWindows, TheViewLeadsToThePlaceOfASortedMessage) {
    auto* const view = new SetupCheckView(frame);
    view->setModel(&model);
    std::vector<quor::RCPtr<SetupNode>> chosen;
    view->locationChosen.connect([&](const SetupLocation& location) { chosen.push_back(location.node); });
    model.addAdhocInfo("Later", getPageItem(*setup, 1));
    model.addAdhocError("Sooner", getPageItem(*setup, 2));
    settle();
    ASSERT_EQ(view->grid().cellText(0, 0), "Error") << "what the user has to do comes first";

    // Row 0 is the error about page item 2. The double click goes to the middle of its text cell,
    // then Down and Return choose row 1, the info about item 1, which was added first.
    const wxRect cell = view->grid().cellClientRect(0, 1);
    doubleClick(view->grid().viewport(), cell.GetPosition() + cell.GetSize() / 2);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_THAT(chosen, testing::ElementsAre(getPageItem(*setup, 2), getPageItem(*setup, 1)));
    press(WXK_DELETE);
    EXPECT_EQ(model.rowCount(), 2);

    EXPECT_TRUE(changesNothing(*setup, [&] { click(*findIn<qwx::Button>(*view)); }));
    EXPECT_THAT(newMessages(*setup), testing::IsEmpty());
}

class MendingCheck final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {
        const Item page = getPageItem(model.getSetup(), 1);
        // The mended warning is added first, so the expected order, open before mended, cannot
        // come from the order of adding.
        for (const bool isMended : {true, false})
            model.addWarning(isMended ? "Mended" : "Open", page, isMended);
    }
};

TEST_F(SetupCheckWindows, TheViewBeginsWithWhatIsStillToDo) {
    auto* const view = new SetupCheckView(frame);
    view->setModel(&model);
    model.runCheck<MendingCheck>();
    settle();
    EXPECT_EQ(view->grid().cellText(0, 1), "Open");
    EXPECT_EQ(view->grid().cellText(1, 1), "Mended");
}

TEST_F(SetupCheckWindows, TheStatusPanelTellsTheWorstOnceForABurst) {
    CurrentSetup::instance().set(setup);
    auto* const panel = new SetupCheckStatusPanel(frame);
    EXPECT_EQ(panel->text(), "No Issues");
    panel->updated.connect([&] { ++updates; });
    for (int number = 0; number < 100; ++number) model.addAdhocInfo("Note " + quor::toString(number));
    ASSERT_TRUE(runUntil([&] { return !panel->isFlashing(); }));
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(panel->text(), "100 Messages(s)");
    // Six notes are listed and the rest counted: 6 + 94 = 100.
    EXPECT_TRUE(panel->GetToolTipText().EndsWith(
        L".\n\nNote 0\nNote 1\nNote 2\nNote 3\nNote 4\nNote 5\nand 94 more\n"));

    // One error outranks the hundred notes: text and tooltip now tell only of the error.
    model.addAdhocError("Broken");
    ASSERT_TRUE(runUntil([&] { return updates == 2; }));
    EXPECT_TRUE(panel->isFlashing());
    EXPECT_EQ(panel->text(), "1 Error(s)");
    EXPECT_EQ(panel->state(), SetupCheckSeverity::Error);
    EXPECT_TRUE(panel->GetToolTipText().EndsWith(L".\n\nBroken\n"));
}

TEST_F(SetupCheckWindows, MessagesNameIdentifiersAsTheUserHasThemShown) {
    CheckedSetup other(DISPLAY_WZN_700);
    CurrentSetup::instance().set(other.setup);
    new SetupCheckStatusPanel(frame);
    other.edit([&] { other.received("A").setCanId(quor::CanId::standard(0x410)); });
    // 0x410 is 4 * 256 + 16 = 1040. Switching the notation must leave the setup unchanged, yet the
    // message text has to follow it.
    for (const auto& [isHex, id] : {std::pair{false, "1040"}, {true, "0x410"}}) {
        EXPECT_TRUE(changesNothing(*other.setup, [&] { qwx::setHexCanIds(isHex); }));
        EXPECT_THAT(other.newMessages(*other.setup),
                    testing::ElementsAre(std::string("E: CAN Source 'A' CAN ID ") + id +
                                         " may not be configured on this display."));
    }
    // The local setup is destroyed before the fixture's destructor runs, so CurrentSetup has to
    // drop it here.
    CurrentSetup::instance().set(nullptr);
}

TEST_F(SetupCheckWindows, BothOutliveTheirSetup) {
    auto* const view = new SetupCheckView(frame);
    auto* const panel = new SetupCheckStatusPanel(view);
    std::shared_ptr<::Setup> other = setup->clone();
    view->setModel(&other->getSetupCheck());
    CurrentSetup::instance().set(other);
    other->getSetupCheck().addAdhocError("Broken");
    ASSERT_TRUE(runUntil([&] { return panel->text() == L"1 Error(s)"; }));
    // From here the test holds no pointer to the clone, while the view was given that clone's
    // model and never told of a change.
    other = nullptr;
    CurrentSetup::instance().set(nullptr);
    settle();
    EXPECT_EQ(panel->text(), "No Issues");
    click(*findIn<qwx::Button>(*view));
    EXPECT_EQ(view->grid().model()->rowCount(), 0);
}

} // namespace
