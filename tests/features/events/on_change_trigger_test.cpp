/*
 * Tests the on change trigger model and the widgets around it on one setup. Picks move channels
 * between the model's available and selected lists, and reach the setup only with apply(), which
 * stores them in two trigger channels and adds the events that open and leave the on change page.
 * The other tests work the editor, its dialog and the property editor of a single event. The model
 * of the fixture watches the same setup, so it also shows what the windows have written.
 */
#include <gmock/gmock.h>

#include "features/events/channel_event_property_editor.h"
#include "features/events/keypad_events.h"
#include "features/events/on_change_trigger_editor.h"
#include "features/events/trigger_selector_dialog.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_pages.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/row_search.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/hyperlink.h"

using testing::ElementsAre;

namespace {

// Reads column 0 from top to bottom, so comparisons cover the order of the rows as well as their
// names.
std::vector<std::string> namesIn(const quor::Model& list) {
    std::vector<std::string> names;
    for (int row = 0; row < list.rowCount(); ++row) names.push_back(list.getText({row, 0}).toUtf8());
    return names;
}

class OnChangeTriggers : public WindowTest, protected NewSetup {
  protected:
    OnChangeTriggers() : NewSetup(DISPLAY_KLX_JW7) {}
    // Members and base classes are destroyed only after this body has run. Destroying the windows
    // here keeps them from outliving the setup they refer to.
    ~OnChangeTriggers() override { frame->DestroyChildren(); }

    // The name is looked up in the available list, so the channel has to be there at the time of
    // the call. The order of calls becomes the order of the selected list.
    void pick(const char* name) {
        model.moveToSelected(
            quor::ModelSelection(model.availableModel().find(name, quor::ValueRole::Text, true)));
    }
    // The null target restricts the count to events that belong to no channel.
    size_t eventsOn(uint16_t page, EventEffectCode effect) {
        return KeypadEvents(*setup).keypadEventsForKey(page, effect, nullptr, EventKey::OnChangePage).size();
    }

    UnifiedChannel& map = add(ChannelKind::Scalar, "Map");
    UnifiedChannel& traction = add(ChannelKind::Scalar, "Traction");
    // Members are initialised in the order of declaration, so Map and Traction exist before the
    // model is made.
    OnChangeTriggerModel model{*setup};
};

} // namespace

TEST_F(OnChangeTriggers, OpenAndLeaveTheirScreen) {
    // Picking alone must leave the setup as it is; the picks are pending until apply().
    EXPECT_TRUE(changesNothing(*setup, [&] {
        pick("Traction");
        pick("Map");
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { model.apply(); }));
    for (const char* name : {"On Change Trigger", "On Change Revert Trigger"}) {
        // Both trigger channels number their references from 1 in the order of picking: Traction
        // is 1 and Map is 2. Neither trigger channel may be offered as a pick itself.
        EXPECT_THAT(getReferenceNumbers(*setup->findChannelItem(name)), ElementsAre(1, 2));
        EXPECT_EQ(getReferenceName(*setup->findChannelItem(name), 2), "Map");
        EXPECT_THAT(namesIn(model.availableModel()), testing::Not(testing::Contains(name)));
    }
    EXPECT_EQ(eventsOn(PAGE_ALL_SCREENS, EventEffectCode::OpenScreen), 1U);
    EXPECT_EQ(eventsOn(PAGE_ON_CHANGE_SCREEN, EventEffectCode::RevertToPreviousScreen), 1U);
    // With the same picks stored already, another apply() must not write anything.
    EXPECT_TRUE(changesNothing(*setup, [&] { model.apply(); }));

    // The selection spans rows 0 and 1, so it takes back both picks. Applying an empty list
    // removes the trigger channels and their events instead of leaving them without references.
    model.moveToAvailable(quor::ModelSelection({0, 0}, {1, 0}, &model.selectedModel()));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { model.apply(); }));
    EXPECT_FALSE(setup->findChannelItem("On Change Trigger"));
    EXPECT_EQ(eventsOn(PAGE_ALL_SCREENS, EventEffectCode::OpenScreen), 0U);
    // With no trigger channel left to read from, the timeout is 1000.
    EXPECT_EQ(model.revertTimeout(), 1000);
    // The model has to follow the undo by itself and show the picks in their former order.
    history.undo();
    EXPECT_THAT(namesIn(model.selectedModel()), ElementsAre("Traction", "Map"));
}

TEST_F(OnChangeTriggers, KeepPicksOfChannelsThatStay) {
    pick("Map");
    pick("Traction");
    // The setup changes while picks are pending. The pick of the removed channel goes, and Map
    // stays although it has not been applied.
    add(ChannelKind::Scalar, "Other");
    traction.remove();
    EXPECT_THAT(namesIn(model.selectedModel()), ElementsAre("Map"));
    // Nothing was ever applied here, so going back to the stored state empties the selection.
    model.revert();
    EXPECT_EQ(model.selectedModel().rowCount(), 0);

    // 70 new channels exceed the 64 that can be selected, so moving the whole list fills the
    // selection up to 64 and leaves the rest.
    for (int count = 0; count < 70; ++count) channels.createChannel(ChannelKind::Scalar);
    pick("Map");
    quor::Model& available = model.availableModel();
    model.moveToSelected(quor::ModelSelection({0, 0}, {available.rowCount() - 1, 0}, &available));
    EXPECT_EQ(model.selectedModel().rowCount(), 64);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { model.apply(); }));
    EXPECT_TRUE(setup->findChannelItem("On Change Trigger")->getReference(RID_SENSOR));
}

TEST_F(OnChangeTriggers, AreEditedWithLimitedTimesAndInOneDialog) {
    // The frame owns the editor, as wxWidgets parents delete their children, so the test never
    // deletes it directly.
    auto* const editor = new OnChangeTriggerEditor(frame, *setup);
    settle();
    const auto enter = [&](const char* seconds) {
        typeOver(seconds);
        press(WXK_RETURN);
    };
    click(*findIn<qwx::DoubleEdit>(*editor));
    // 70 seconds would be 70000 milliseconds, more than a uint16_t holds, so 65535 is stored.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter("70"); }));
    EXPECT_EQ(model.initialDelay(), 65535);
    history.undo();
    EXPECT_EQ(findIn<qwx::DoubleEdit>(*editor)->value(), 0);
    // Revert timeouts are kept within 1000 to 30000: 45000 comes down to 30000 and 200 goes up to
    // 1000.
    for (const auto& [wanted, stored] : {std::pair(45000, 30000), {200, 1000}}) {
        model.setRevertTimeout(uint16_t(wanted));
        EXPECT_EQ(model.revertTimeout(), stored);
    }

    const size_t windows = wxTopLevelWindows.size();
    auto& button = *findIn<qwx::Button>(*editor);
    button.press();
    // The second press must not open another dialog, which is why exactly one more top level
    // window is expected.
    button.press();
    settle();
    ASSERT_EQ(wxTopLevelWindows.size(), windows + 1);
    auto& popup = *findIn<qwx::Dialog>(*editor);
    auto& available = *findIn<qwx::AbstractModelGrid>(popup);
    selectRow(available, "Map", 0);
    available.activated.emit(available.selection().first());
    keepPicture(popup, "on_change_trigger_popup");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { popup.accept(); }));
    EXPECT_THAT(namesIn(model.selectedModel()), ElementsAre("Map"));

    button.press();
    // No expectation follows. The test passes if the pending events are processed without a crash
    // after the editor has gone while its dialog was open.
    editor->Destroy(); // with its dialog open
    settle();
}

TEST_F(OnChangeTriggers, OfAPropertyFollowTheSetup) {
    auto* const editor =
        new ChannelEventPropertyEditor(frame, map, "Up", EventEffectCode::MenuUp, getPageItem(*setup, 1));
    EXPECT_TRUE(editor->selector.isUnconfigured());
    // The event is made behind the editor's back, with the same page, effect and channel that the
    // editor was given, so its selector has to notice it.
    runAsStep(*setup, "Trigger", [&] {
        KeypadEvents(*setup).findOrCreateKeypadEvent(1, EventEffectCode::MenuUp, EventKey::Down,
                                                     EventKind::Click, map.item());
    });
    settle();
    EXPECT_FALSE(editor->selector.isUnconfigured());
}

TEST_F(OnChangeTriggers, HaveADialogWhoseTitleSaysSelectOnce) {
    for (const auto& [caption, title] :
         {std::pair{"Up", "Select Up Trigger"}, {"Select", "Select Trigger"}}) {
        auto* const editor = new ChannelEventPropertyEditor(frame, map, caption, EventEffectCode::MenuSelect,
                                                            getPageItem(*setup, 1));
        editor->selector.link().clicked.emit();
        ASSERT_TRUE(editor->selector.dialog());
        EXPECT_EQ(quor::String(editor->selector.dialog()->GetTitle()), title);
        editor->Destroy();
    }
}
