/*
 * Types into fields of the main window and then, before Enter, saves, undoes, changes units,
 * leaves the page or removes the item being edited. A field is described by a function that
 * focuses it, a text to type and a function that finds its owner. The long test compares hashes of
 * the whole setup after each interruption, so a change in the wrong place is noticed too. Each
 * section must bring the setup back to its first state, as the next one starts from there.
 */
#include "app/shell/configure_tab.h"
#include "app/with_main_window.h"
#include "checks/checked_setup.h"
#include "features/logic/logic_condition_model.h"
#include "framework/base/paths.h"
#include "setup/channels/channel_links.h"
#include "setup/model/unit_preferences.h"
#include "setup/pickers/channel_picker.h"
#include "support/window_test.h"
#include "widgets/actions/help_id.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/property_form.h"

namespace {

/// Interrupts the typing in a field of each kind.
class OpenFields : public WithMainWindow<WindowTest> {
  protected:
    using Find = std::function<CheckedSetup::Item()>; ///< a function, as undo replaces items

    // One row of the test's table. Both functions are called again for each interruption, so they
    // must work on whatever items exist by then.
    struct Field {
        const char* name;
        std::function<void()> open; ///< focuses the field
        const char* typed;
        Find owner;
    };

    static wxWindow* findByHelp(wxWindow& window, std::string_view key) {
        // Windows that are hidden, or lie in a hidden parent, don't match, so a page that isn't in
        // front can't supply the field.
        if (quor::helpIdOf(window) == key && window.IsShownOnScreen()) return &window;
        for (wxWindow* const child : window.GetChildren())
            if (wxWindow* const found = findByHelp(*child, key)) return found;
        return nullptr;
    }
    wxWindow& shown(std::string_view key) {
        wxWindow* const found = findByHelp(*window, key);
        // Throwing ends the test with the missing key in its message, where a null reference would
        // crash the whole run.
        if (!found) throw std::runtime_error("There is no " + std::string(key));
        return *found;
    }
    void show(const Find& item) {
        // A failed ASSERT returns from this function only, and the caller goes on.
        ASSERT_TRUE(window->showNode(item()));
        settle();
    }
    std::function<void()> cellOf(const Find& channel, int column) {
        // Copies the finder and the column, as the returned function outlives the arguments of
        // this call. The cell is always in row 0, the first condition.
        return [this, channel, column] {
            show(channel);
            auto& grid = dynamic_cast<qwx::AbstractGrid&>(shown("LogicEditorPageChannel/conditionGrid"));
            ASSERT_TRUE(grid.editCell(0, column, true));
            settle();
        };
    }
    template <class Picker>
    std::function<void()> rowOf(const Find& gauge) {
        return [this, gauge] {
            show(gauge);
            auto& form = *findIn<qwx::PropertyForm>(*window->parts().pages.currentPage());
            // The focus goes to the text field inside the picker, as textInField() recognises just
            // a focused TextEdit.
            findIn<qwx::TextEdit>(*findIn<Picker>(form))->SetFocus();
            settle();
        };
    }

    static std::string textInField() {
        const auto* const edit = dynamic_cast<const qwx::TextEdit*>(wxWindow::FindFocus());
        // An empty field and a focus on another kind of control both give an empty string.
        return edit ? edit->text().toUtf8() : std::string();
    }
    void save() {
        press('S', wxMOD_CONTROL);
        settle();
    }
    void replaceWith(const Field& field) {
        // Text that is there must be replaced, or 200 would be added to the 150 of a limit. Where
        // no text is seen, plain typing is enough.
        if (textInField().empty())
            type(field.typed);
        else
            typeOver(field.typed);
        settle();
    }
};

// The limit goes from 150 to 200, back to 150 by undo, and then to 300. No field is opened after
// the undo, so the 300 reaches the cell only if undo has put the focus back there, although the
// Down key had left it.
TEST_F(OpenFields, GoBackToTheCellWhoseNumberUndoTakesBack) {
    CheckedSetup s(DISPLAY_JW6);
    const auto hot = s.logic("Hot", s.scalar("Oil"), Comparator::Less, 150);
    current.set(s.setup);
    cellOf([&] { return hot; }, LogicConditionModel::Limit)();
    typeOver("200");
    press(WXK_DOWN);
    press('Z', wxMOD_CONTROL);
    settle();
    type("300");
    press(WXK_RETURN);
    settle();
    const auto& grid = dynamic_cast<qwx::AbstractGrid&>(shown("LogicEditorPageChannel/conditionGrid"));
    EXPECT_EQ(grid.cellText(0, LogicConditionModel::Limit), "300");
}

TEST_F(OpenFields, ShowAndTakeWhatHoldsWhateverHappens) {
    CheckedSetup s(DISPLAY_JW6);
    // Nothing uses this channel at first. It is the one that the channel fields switch to from
    // Oil.
    s.scalar("Water");
    const auto oil = s.scalar("Oil");
    channelOfItem(oil)->unifiedChannel()->setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    s.logic("Hot", oil, Comparator::Less, 150);
    s.gauge(GAUGE_VALUE, "Value", oil);
    // Looks the channel up by its name. The first field renames it to Boost, so that change must
    // be undone before the field can be opened again.
    const Find hot = [&] { return s.item("Hot"); };
    const Find gauge = [&] { return getPageItem(*s.setup, 1)->itemAt(TID_GAUGE, 0); };
    // Gives the setup a file of its own before the loop presses Ctrl+S.
    s.setup->saveAs(quor::appendPath(userFolder(), "fields.jw6.qvn"));
    current.set(s.setup);
    using Column = LogicConditionModel;
    const Field fields[] = {
        {"a name",
         [&] {
             show(hot);
             shown("LogicEditor/channelName").SetFocus();
             settle();
         },
         "Boost", hot},
        {"the number in a cell", cellOf(hot, Column::Limit), "200", hot},
        {"the channel in a cell", cellOf(hot, Column::Input), "Water", hot},
        {"the choice in a cell", cellOf(hot, Column::Condition), ">", hot},
        {"the channel in a form", rowOf<ChannelPicker>(gauge), "Water", gauge},
        {"the colour in a form", rowOf<qwx::ColourPicker>(gauge), "#12AB34", gauge},
    };
    for (const Field& field : fields) {
        SCOPED_TRACE(field.name);
        const auto state = [&] { return treeHash(*s.setup); };
        field.open();
        // Taken after opening, so that only what the typing does counts as a change.
        const auto before = state();
        const std::string textBefore = textInField();

        replaceWith(field);
        // No Enter comes first: saving itself must take the text that is still in the field.
        save();
        const auto typed = state();
        EXPECT_NE(typed, before);
        press('Z', wxMOD_CONTROL);
        settle();
        EXPECT_EQ(state(), before);
        field.open(); // opened again, as undo closes a cell's field
        // The field must show the old value again, not only the setup hold it.
        EXPECT_EQ(textInField(), textBefore);
        press('Y', wxMOD_CONTROL);
        settle();
        EXPECT_EQ(state(), typed);
        press('Z', wxMOD_CONTROL);
        settle();
        field.open();
        replaceWith(field);
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(state(), typed) << "typed once more after undo";
        // Goes to the history directly, so the focus and the keyboard have no part in this step.
        s.history.undo();
        settle();

        // The text is stored by the save and then the units change under the open field. A 200
        // that was typed as bar must not be stored by Enter as 200 of another unit.
        for (const auto preset : {UnitPreferences::Preset::US, UnitPreferences::Preset::SI}) {
            field.open();
            replaceWith(field);
            save();
            s.setup->part<UnitPreferences>().applyPreset(preset);
            settle();
            // The preferences are part of the setup, so the hash differs from the one before the
            // preset and has to be taken anew.
            const auto inOtherUnits = state();
            press(WXK_RETURN);
            settle();
            EXPECT_EQ(state(), inOtherUnits) << "Enter has stored the text of the former units";
            while (state() != before && s.history.canUndo()) s.history.undo();
            settle();
        }

        field.open();
        replaceWith(field);
        // Neither Enter nor a save comes before this, so leaving the page has to store the text.
        window->parts().pages.selectPageByName("simulator");
        settle();
        EXPECT_EQ(state(), typed) << "taken when its page was left";
        s.history.undo();

        field.open();
        replaceWith(field);
        // Marks where the history stood before the removal, so that undoing back to this point
        // brings the owner back.
        const unsigned position = s.history.position();
        // Removes the owner while its field holds text that isn't stored yet. The Enter below then
        // has to cope with an item that is gone.
        s.edit([&] {
            const CheckedSetup::Item owner = field.owner();
            // A channel goes through removeChannelItem, a gauge is simply taken out of its page.
            owner->getTid() == TID_GAUGE ? owner->remove() : removeChannelItem(*owner);
        });
        settle();
        press(WXK_RETURN);
        settle();
        while (s.history.position() > position) s.history.undo();
        settle();
        EXPECT_TRUE(field.owner());
        while (state() != before && s.history.canUndo()) s.history.undo();
        // The loop above also ends when nothing is left to undo, so a state that can't be reached
        // fails here and doesn't hang the test.
        EXPECT_EQ(state(), before);
    }
}

} // namespace
