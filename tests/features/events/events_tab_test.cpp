/*
 * Drives the events tab as a user does, with clicks and keys in its grids and in the dialog that
 * adds effects. A screen is chosen first, then an action, and the third grid lists the effects of
 * that pair. The tests compare this list and the selection with the setup, which they also change
 * behind the tab's back. As the tab follows such changes with a delay, they call settle before
 * reading it.
 */
#include "features/events/events_tab.h"

#include "features/events/add_effect_dialog.h"
#include "features/events/event_window_test.h"
#include "setup/panels/main_window.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/row_search.h"
#include "widgets/inputs/check_box.h"

namespace {

class EventsTabs : public EventWindowTest {
  protected:
    using Button = qwx::GenericModelEditor::Action;
    // Three buttons with four kinds of press come before Up, which makes 3 * 4 = 12.
    static constexpr int upClickRow = 12;

    EventsTabs() { open(); }

    // The frame owns the tab, so the pointer is valid only until the frame's children are
    // destroyed. Ticking the box lists screens without a page too, so that a row in the grid of
    // screens equals the number of its screen.
    void open() {
        tab = new EventsTab(frame);
        tab->setSetup(setup);
        tab->screens.showUnusedBox().SetValue(true);
        settle();
    }
    qwx::AbstractModelGrid& effects() const { return tab->effectsEditor.grid(); }
    qwx::Button& button(Button which) const { return *tab->effectsEditor.button(which); }
    Texts listed() const {
        Texts texts;
        for (int row = 0; row < effects().rowCount(); ++row)
            texts.push_back(effects().cellText(row, 0).toUtf8());
        return texts;
    }
    void clickAction(const char* text) { clickRow(tab->actionsGrid(), findRow(tab->actionsGrid(), text, 0)); }
    // The reaction to the dialog has to be set up before the button is pressed, as a modal dialog
    // returns only after it was closed. The clicks hold Ctrl, so each one extends the selection.
    void addEffects(Texts texts, bool isRefused = false) {
        inNextDialog([=, this](wxDialog& shown) {
            auto& dialog = dynamic_cast<AddEffectDialog&>(shown);
            EXPECT_FALSE(dialog.okButton->IsEnabled());
            for (const std::string& text : texts)
                clickRow(*dialog.grid, findRow(*dialog.grid, text, 0), wxMOD_CONTROL);
            EXPECT_TRUE(dialog.okButton->IsEnabled());
            dialog.okButton->press();
            // The refusal is a native message that appears after the dialog has closed, so its
            // answer is prepared while the dialog is being destroyed.
            if (isRefused)
                dialog.Bind(wxEVT_DESTROY, [this](wxWindowDestroyEvent& event) {
                    event.Skip();
                    // Destroy events of child windows also travel up to the dialog. Without this
                    // check the answer would be prepared once for each of them.
                    if (event.GetWindow()->IsTopLevel()) answerNextNativeDialog(GTK_RESPONSE_OK);
                });
        });
        button(Button::Add).press();
        settle();
    }

    EventsTab* tab = nullptr;
};

TEST_F(EventsTabs, AddMoveAndRemoveTheEffectsOfAnAction) {
    EXPECT_EQ(tab->screens.selectedPageIds(), std::vector<uint16_t>{0});
    EXPECT_FALSE(button(Button::Add).IsEnabled());
    EXPECT_TRUE(changesNothing(*setup, [&] {
        clickRow(tab->screens.grid(), 2);
        clickAction("Up click");
    }));
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { addEffects({"Open screen 3", "Stint : reset", "Stint : start"}); }));
    settle();
    // The dialog hands the effects over in the order of its grid, not in the order of the clicks.
    EXPECT_EQ(listed(), (Texts{"Stint : start", "Stint : reset", "Open screen 3"}));
    EXPECT_EQ(summary(Effect::Reset), "Screen 2: Up Button [Click]");

    clickRow(effects(), 2);
    click(button(Button::Up));
    EXPECT_EQ(listed(), (Texts{"Stint : start", "Open screen 3", "Stint : reset"}));
    EXPECT_EQ(effects().selection().rows(), std::vector{1});
    // Rows 0 and 1 are now selected and move down together, which gives reset, start, Open screen
    // 3. The selection moves along to rows 1 and 2, so the delete key leaves only the reset.
    clickRow(effects(), 0, wxMOD_CONTROL);
    click(button(Button::Down));
    EXPECT_EQ(effects().selection().rows(), (std::vector{1, 2}));
    effects().SetFocus();
    settle();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_DELETE); }));
    settle();
    EXPECT_EQ(listed(), Texts{"Stint : reset"});

    clickRow(tab->screens.grid(), 1);
    EXPECT_EQ(listed(), Texts{});
    // Changing the screen keeps the chosen action, although it has no effects there.
    EXPECT_EQ(tab->actionsGrid().selection().rows(), std::vector{upClickRow});
}

TEST_F(EventsTabs, UndoLeavesTheSelectedEffectSelected) {
    clickRow(tab->screens.grid(), 2);
    clickAction("Up click");
    addEffects({"Open screen 3", "Stint : reset", "Stint : start"});
    clickRow(effects(), 0);
    press(WXK_DELETE);
    settle();
    // The selection stays at the place of the erased row, which now holds the reset.
    EXPECT_EQ(effects().selection().rows(), std::vector{0});
    clickRow(effects(), 1);
    history.undo();
    settle();
    // Undo puts the start back as row 0, so "Open screen 3" moves from row 1 to row 2. The
    // selection follows the effect and not the row number.
    EXPECT_EQ(effects().selection().rows(), std::vector{2});
    press(WXK_DELETE);
    settle();
    EXPECT_EQ(listed(), (Texts{"Stint : start", "Stint : reset"}));
    history.undo();
    settle();
    EXPECT_EQ(effects().selection().rows(), std::vector{1}) << "the deletion has selected it";
}

TEST_F(EventsTabs, KeepTheChosenChannelWhileOthersComeAndGo) {
    choose(0, Effect::Start, {}, {"Dry"});
    clickAction("Dry");
    const int row = tab->actionsGrid().selection().first().row();
    channel("Hot").remove();
    channel("Dry").rename("Empty");
    settle();
    // Dry moves up by one as Hot disappears. It stays chosen despite its new name.
    EXPECT_EQ(tab->actionsGrid().selection().rows(), std::vector{row - 1});
    EXPECT_EQ(listed(), Texts{"Stint : start"});
    addAlarm("Later");
    channel("Empty").remove();
    settle();
    // Once the chosen channel is gone, the selection must not pass to another action, or the next
    // effect would be added to the wrong one.
    EXPECT_TRUE(tab->actionsGrid().selection().isEmpty());
    EXPECT_EQ(listed(), Texts{});
    EXPECT_FALSE(button(Button::Add).IsEnabled());
}

TEST_F(EventsTabs, TellWhyAnEffectCannotBeAdded) {
    // Hot has no key yet and finds none left, so its first effect is refused.
    takeKeys(0);
    clickAction("Hot");
    EXPECT_TRUE(changesNothing(*setup, [&] { addEffects({"Stint : start"}, true); }));
}

TEST_F(EventsTabs, LetGoOfASetup) {
    choose(0, Effect::Start, {upClick});
    clickAction("Up click");
    clickRow(effects(), 0);
    std::weak_ptr<::Setup> released;
    {
        const EventSetup other(DISPLAY_JW32);
        released = other.setup;
        tab->setSetup(other.setup);
        settle();
        EXPECT_EQ(tab->screens.selectedPageIds(), std::vector<uint16_t>{0});
        EXPECT_EQ(listed(), Texts{});
        // Gives the tab an action that refers to a channel of this setup, which it also has to
        // drop.
        clickAction("Hot");
        tab->setSetup(nullptr);
    }
    settle();
    EXPECT_TRUE(released.expired());
    EXPECT_EQ(tab->actionsGrid().rowCount() + tab->screens.grid().rowCount(), 0);
}

TEST_F(EventsTabs, OpenAScreenForDesignAndRememberWhichAreListed) {
    struct Window : MainWindow {
        AppPanel* currentPage() const override { return nullptr; }
        bool showNode(const quor::RCPtr<SetupNode>& node) override {
            return shown.push_back(node.get()), true;
        }
        void updateActions() override {}
        std::vector<SetupNode*> shown;
    } window;
    qwx::AbstractModelGrid& screens = tab->screens.grid();
    // Row 0 opens nothing, so only the page of row 3 reaches the window.
    for (const int row : {0, 3})
        doubleClick(screens.viewport(), screens.cellClientRect(row, 0).GetPosition() + wxSize(9, 9));
    EXPECT_EQ(window.shown, std::vector<SetupNode*>{page(3).get()});

    tab->Destroy();
    // Made here and not with open(), which would tick the box itself and hide whether it was
    // remembered.
    tab = new EventsTab(frame);
    EXPECT_TRUE(tab->screens.showUnusedBox().GetValue());
}

TEST_F(EventsTabs, ShowAnEventOnAScreenThatIsNotListed) {
    choose(2, Effect::Start, {upClick});
    tab->screens.showUnusedBox().SetValue(false);
    settle();
    // Brings screen 2 into the list although the box that shows unused screens is not ticked.
    ASSERT_TRUE(tab->showNode(events.keypadEvents(2).back()));
    EXPECT_EQ(tab->screens.selectedPageIds(), std::vector<uint16_t>{2});
    EXPECT_FALSE(tab->screens.showUnusedBox().GetValue()) << "the user's choice stays";
    EXPECT_EQ(listed(), Texts{"Stint : start"});
    EXPECT_EQ(effects().selection().rows(), std::vector{0});
}

TEST_F(EventsTabs, AreShownInBothThemes) {
    choose(1, Effect::Start, {upClick, selectLongClick}, {"Hot"});
    choose(1, Effect::Reset, {upClick});
    inBothThemes([this](const std::string& ending) {
        // The previous tab was destroyed when the theme changed, so a new one is needed before
        // anything is clicked.
        open();
        clickRow(tab->screens.grid(), 1);
        clickAction("Up click");
        keepPicture(*tab, "events_tab" + ending);
        inNextDialog([&](wxDialog& dialog) {
            keepPicture(dialog, "add_effect" + ending);
            dynamic_cast<qwx::Dialog&>(dialog).cancel();
        });
        EXPECT_TRUE(changesNothing(*setup, [&] { button(Button::Add).press(); }));
    });
}

} // namespace
