/*
 * Checks how panels get the open setup, follow one item of it and pass screen commands to the page
 * around them. CurrentSetup hands a setup to the panels, and a SetupPanel looks up its node with
 * findNode and shows it in update. Changes to that node lead to posted updates, so tests run the
 * posted events before they look at a panel. The small panels below only count calls or keep what
 * they would show.
 */
#include "setup/panels/app_panel.h"

#include <wx/clipbrd.h>

#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/setup_panel.h"
#include "setup/store/ids.h"
#include "support/modal_dialog_test.h"

namespace {

class AppPanelTest : public ModalDialogTest {
  protected:
    // The current setup is shared by the whole process, so a test has to clear it or the next one
    // would start with it.
    ~AppPanelTest() override { current.set(nullptr); }

    CurrentSetup& current = CurrentSetup::instance();
};

class ScreenPage final : public AppPanel {
  public:
    explicit ScreenPage(wxWindow* parent) : AppPanel(parent, "ScreenPage") {}

    void screenClear() override { ++cleared; }
    // Without asksBack the page itself agrees. With it, the question returns to the panel that may
    // just have passed it up, which makes a circle that the panel has to break.
    bool canScreenMove() override { return !asksBack || asksBack->canScreenMove(); }

    int cleared = 0;
    AppPanel* asksBack = nullptr;
};

class GaugePanel final : public SetupPanel {
  public:
    using SetupPanel::SetupPanel;

    std::string shown;

  private:
    // Without a gauge there is nothing to follow; followedItem is then null and update shows
    // "none".
    quor::RCPtr<SetupNode> findNode(Setup& setup) override {
        return setup.getInfoItem()->itemAt(TID_GAUGE, 0);
    }
    void update() override { shown = followedItem() ? followedItem()->getString(VID_NAME).toUtf8() : "none"; }
};

class NamePanel final : public SetupPanel {
  public:
    explicit NamePanel(wxWindow* parent) : SetupPanel(parent) {}

    int updates = 0;
    bool couldWrite = false;

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override { return setup.getInfoItem(); }
    void update() override {
        ++updates;
        couldWrite = mayWrite();
    }
};

} // namespace

TEST_F(AppPanelTest, PanelsFollowTheOpenSetupWhoseStepsGoWithIt) {
    const AppPanel panel(frame, "panel");
    const auto first = Setup::createNew(DISPLAY_JW24);
    current.set(first);
    EXPECT_EQ(panel.getSetup(), first);
    {
        const SetupUndoScope scope(*first, "Rename");
        first->getInfoItem()->setString(VID_NAME, "Night race");
    }
    EXPECT_TRUE(current.history()->canUndo());

    // The signal comes before the change, while panels still have the old setup.
    current.aboutToChange.connect(&panel, [&] { EXPECT_EQ(panel.getSetup(), first); });
    current.set(Setup::createNew(DISPLAY_JW24));
    EXPECT_FALSE(current.history()->canUndo());
    EXPECT_NE(panel.getSetup(), first);
    // Only this test's own variable still holds the first setup: neither the panel nor
    // CurrentSetup nor a step in the history keeps it alive.
    EXPECT_EQ(first.use_count(), 1);
}

TEST_F(AppPanelTest, ANewPanelIsToldOfTheOpenSetupOnce) {
    struct Counting final : AppPanel {
        using AppPanel::AppPanel;
        void setSetup(const std::shared_ptr<::Setup>& open) override {
            AppPanel::setSetup(open);
            ++told;
        }
        int told = 0;
    };
    current.set(Setup::createNew(DISPLAY_JW24));
    const Counting waiting(frame, "waiting");
    Counting eager(frame, "eager");
    // The eager panel is given the setup before the posted events run, the waiting one isn't. Both
    // end with one call, so a panel that already has the setup isn't told again.
    eager.setSetup(current.get());
    EXPECT_EQ(waiting.getSetup(), current.get());
    runPosted();
    EXPECT_EQ(waiting.told, 1);
    EXPECT_EQ(eager.told, 1);
}

TEST_F(AppPanelTest, FeaturesFollowAnItemThatIsMadeLaterOrComesBack) {
    current.set(Setup::createNew(DISPLAY_JW24));
    auto* const panel = new GaugePanel(frame);
    panel->setSetup(current.get());
    const auto rename = [&](const char* name) {
        const SetupUndoScope scope(*current.get(), "Rename");
        // firstItem makes the gauge when there is none, so the first rename creates the item that
        // the panel was waiting for, and undoing that step removes it again.
        current.get()->getInfoItem()->firstItem(TID_GAUGE)->setString(VID_NAME, name);
    };
    // Updates are posted, so they have to run before the text is read.
    const auto shown = [&] { return runPosted(), panel->shown; };
    rename("Oil");
    EXPECT_EQ(shown(), "Oil");
    current.history()->undo();
    EXPECT_EQ(shown(), "none");
    current.history()->redo();
    EXPECT_EQ(shown(), "Oil");
    rename("Water");
    EXPECT_EQ(shown(), "Water");
}

TEST_F(AppPanelTest, ScreenCommandsClimbToThePageAroundOnce) {
    auto* const page = new ScreenPage(frame);
    auto* const inner = new AppPanel(page, "inner");
    inner->screenClear();
    EXPECT_EQ(page->cleared, 1);
    EXPECT_FALSE(page->canScreenClear());
    EXPECT_TRUE(inner->canScreenMove());
    // Now inner asks the page, which asks inner again. The second question is answered with false
    // instead of climbing once more, so the calls end.
    page->asksBack = inner;
    EXPECT_FALSE(inner->canScreenMove()) << "the page asks it back";
    page->asksBack = nullptr;
    EXPECT_TRUE(inner->canScreenMove());
}

TEST_F(AppPanelTest, ThePanelAndItsDockedWindowHaveOneTitle) {
    auto* const area = new MainDockPanel(frame);
    auto* const panel = new AppPanel(area, "panel");
    area->add(new DockedWindow(panel, "Undo History"), DockTop);
    settle();
    EXPECT_EQ(panel->getTitle(), "Undo History");

    inNextDialog([this](wxDialog&) {
        // The spaces around the new title are dropped. Escape in the second dialog leaves the
        // title as it is.
        typeOver("  My steps ");
        press(WXK_RETURN);
    });
    panel->renameView();
    EXPECT_EQ(panel->dockedWindow()->title(), "My steps");
    inNextDialog([this](wxDialog&) { press(WXK_ESCAPE); });
    panel->renameView();
    EXPECT_EQ(panel->getTitle(), "My steps");
}

TEST_F(AppPanelTest, TextsOnPagesHaveTheirOwnMenu) {
    auto* const text = new wxTextCtrl(new AppPanel(frame, "panel"), wxID_ANY);
    wxContextMenuEvent event(wxEVT_CONTEXT_MENU, text->GetId(), {1, 1});
    event.SetEventObject(text);
    // False means that no handler took the event, not even one of the panel around the text, so
    // the panel's menu doesn't replace that of the text.
    EXPECT_FALSE(text->ProcessWindowEvent(event));
}

TEST_F(AppPanelTest, FeaturesAreReadOnceAfterManyChanges) {
    const auto setup = Setup::createNew(DISPLAY_JW24);
    auto* const panel = new NamePanel(frame);
    panel->setSetup(setup);
    EXPECT_EQ(panel->updates, 1);
    EXPECT_FALSE(panel->couldWrite) << "controls that are being filled write nothing";
    for (int edit = 0; edit < 10; ++edit)
        setup->getInfoItem()->setString(VID_NAME, quor::String("Race ") + quor::toString(edit));
    // Ten edits have only asked for an update; one call answers them all when the posted events
    // run.
    EXPECT_EQ(panel->updates, 1);
    runPosted();
    EXPECT_EQ(panel->updates, 2);
    panel->setSetup(nullptr);
}
