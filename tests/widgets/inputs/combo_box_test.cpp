/*
 * Works combo boxes by keys, clicks and the wheel, and checks the chosen item, the open list, the
 * focus and the drawing. ComboBox takes its items as texts, while ModelComboBox shows the rows of
 * a model, here the units of the fixture. Where both must behave alike, a test goes through them
 * as wxComboCtrl. Lists and focus may change some events later, so tests wait with settle or
 * runUntil before they look.
 */
#include "widgets/inputs/combo_box.h"

#include <wx/combobox.h>
#include <wx/sizer.h>

#include <gmock/gmock.h>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/colour_cell_renderer.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/cell_combo_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::String;
using testing::ElementsAre;

namespace {

class ComboBoxes : public WindowTest {
  protected:
    // The rows are km/h, mph, m/s and knots, from 0 to 3. Tests that need other rows change this
    // model while a box shows it.
    quor::StandardItemModel units;

    void SetUp() override {
        for (const char* const name : {"km/h", "mph", "m/s", "knots"})
            units.append(quor::RCPtr(new quor::StandardModelItem(String(name))));
    }
    qwx::ModelComboBox* createModelBox(wxWindow* parent) {
        auto* const box = new qwx::ModelComboBox(parent);
        box->setModel(&units);
        return box;
    }
};

TEST_F(ComboBoxes, FindTheItemThatBeginsWithWhatIsTyped) {
    using Items = std::vector<String>;
    const Items types{"Unsigned Integer", "Signed Integer", "IEEE Float", "IEEE Double", "Mm"},
        orders{"LE/Intel", "BE/Motorola"}, signs{"<>", "=", "<", "<="},
        rates{"Off", "100Hz", "50Hz", "10Hz", "5Hz", "0.5Hz"}, logRates{"Off", "1kHz", "100Hz", "1Hz"};
    // The typed letters count together, in either case, as the beginning of an item. An exact item
    // or number goes before an earlier, longer one: 5 finds 5Hz although 50Hz comes first, and <
    // finds itself although <> comes first. Repeating one letter steps through its items, so ii
    // passes IEEE Double and returns to IEEE Float. If the whole text fits no item, the former one
    // returns, even if its first letter had matched, as with us.
    const struct {
        Items items;
        const char *former, *typed, *chosen;
    } cases[] = {
        {types, "IEEE Float", "signed", "Signed Integer"},
        {types, "IEEE Float", "ieee d", "IEEE Double"},
        {types, "IEEE Float", "i", "IEEE Double"}, // goes to the next item with that letter
        {types, "IEEE Float", "ii", "IEEE Float"},
        {types, "IEEE Float", "mm", "Mm"},
        {types, "IEEE Float", "us", "IEEE Float"}, // no item begins with it
        {orders, "LE/Intel", "m", "LE/Intel"},
        {signs, "=", "<", "<"},
        {signs, "<", "<", "<"},
        {signs, "=", "<=", "<="},
        {signs, "=", "<>", "<>"},
        {rates, "Off", "5", "5Hz"},
        {rates, "Off", "10", "10Hz"},
        {rates, "Off", "100", "100Hz"},
        {rates, "Off", "0.5", "0.5Hz"},
        {rates, "50Hz", "15", "50Hz"},
        {logRates, "Off", "1", "1Hz"},
        {logRates, "Off", "1k", "1kHz"},
    };
    for (const auto& [items, former, typed, chosen] : cases) {
        // A new box for each case begins without letters typed in the case before.
        auto* const box = new qwx::ComboBox(frame, former, items);
        settle();
        box->SetFocus();
        type(typed);
        EXPECT_EQ(String(box->GetValue()), chosen) << former << ": " << typed;
        box->Destroy();
    }
}

TEST_F(ComboBoxes, ChooseNoItemOfTheOpenListBeforeItIsPicked) {
    auto* const box = new qwx::ComboBox(frame, "Off", {"Off", "Variable Frequency", "Variable Duty"});
    settle();
    box->SetFocus();
    // The same letters are typed twice: Escape must drop the row they found, and Return must take
    // it.
    for (const auto& [key, chosen] : {std::pair(WXK_ESCAPE, "Off"), {WXK_RETURN, "Variable Duty"}}) {
        press(WXK_DOWN, wxMOD_ALT);
        ASSERT_TRUE(box->IsPopupShown());
        // Two items begin with the same word, so the text after the space decides. The space has
        // to count as a letter and must not pick a row.
        type("variable duty");
        EXPECT_EQ(String(box->GetValue()), "Off");
        press(key);
        EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
        EXPECT_EQ(String(box->GetValue()), chosen);
    }
}

TEST_F(ComboBoxes, StayWithSeveralValuesUntilAnItemIsPicked) {
    auto* const box = new qwx::ComboBox(frame, "5Hz", {"10Hz", "5Hz"});
    box->setMultiple();
    settle();
    box->SetFocus();
    for (const int key : {WXK_ESCAPE, WXK_RETURN}) {
        // No item begins with 7. The others fail at their second letter: 5 fits 5Hz, but 55 fits
        // nothing, so that first match must not remain.
        for (const char* const word : {"7", "55", "1x"}) {
            type(word);
            press(key);
            EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
            EXPECT_EQ(box->GetSelection(), wxNOT_FOUND) << word;
            EXPECT_EQ(String(box->GetHint()), "{Multiple}") << word;
        }
    }
    // Now the whole text fits 10Hz, and Return ends the state of several values.
    type("1");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return box->GetSelection() == 0; }));
}

TEST_F(ComboBoxes, TellSeveralValuesReadablyWhileFocused) {
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        qwx::App::useTheme(mode);
        auto* const box = new qwx::ComboBox(frame, "10Hz", {"10Hz", "A rate with a long name"});
        box->setMultiple();
        settle();
        box->SetFocus();
        settle();
        const wxImage shown = picture(*box);
        // Cuts out the part with the text and leaves 6 pixels off at the top and bottom, so that
        // the border adds no contrast of its own.
        const wxImage text = shown.GetSubImage({10, 6, 60, shown.GetHeight() - 12});
        std::vector<double> levels;
        for (int x = 0; x < text.GetWidth(); ++x)
            for (int y = 0; y < text.GetHeight(); ++y)
                levels.push_back(
                    wxColour(text.GetRed(x, y), text.GetGreen(x, y), text.GetBlue(x, y)).GetLuminance());
        const auto [darkest, lightest] = std::ranges::minmax(levels);
        // Luminance runs from 0 to 1. Text that is hardly visible would leave the darkest and
        // lightest pixels close together.
        EXPECT_GT(lightest - darkest, 0.3) << int(mode);
        box->Destroy();
    }
    // The theme belongs to the whole application, so it is put back for later tests.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(ComboBoxes, BeginATypedNumberAnewAfterAnUndo) {
    auto* const box = new qwx::ComboBox(frame, "50Hz", {"50Hz", "5Hz", "2Hz"});
    settle();
    box->SetFocus();
    type("5");
    // A selection by the program, as an undo makes it, has to end the typed text. Otherwise the 2
    // would continue the 5 to 52, which no item begins with.
    box->setSelection(0);
    type("2");
    EXPECT_EQ(String(box->GetValue()), "2Hz");
}

TEST_F(ComboBoxes, StayReadableInAnotherTheme) {
    // The box lives on the stack and leaves the frame by itself at the end of the test.
    const qwx::ComboBox box(frame, "km/h", {"km/h", "mph"});
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        qwx::App::useTheme(mode);
        settle();
        EXPECT_EQ(box.GetForegroundColour(), wxComboBox::GetClassDefaultAttributes().colFg);
    }
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(ComboBoxes, GrowToTheirWidestRow) {
    qwx::ModelComboBox* const box = createModelBox(frame);
    const String widest = "kilometres per hour, as the wheel on the left tells them";
    units.append(quor::RCPtr(new quor::StandardModelItem(widest)));
    box->fitWidthToRows();
    // The box has to be wider than the bare text, as its button and borders need room too.
    EXPECT_LT(box->GetTextExtent(widest).x, box->GetSize().x);
}

TEST_F(ComboBoxes, TellWhatTheyHaveNoRoomFor) {
    const String longest = "kilometres per hour";
    units.append(quor::RCPtr(new quor::StandardModelItem(longest)));
    auto* const plain = new qwx::ComboBox(frame, longest, {"mph", longest});
    qwx::ModelComboBox* const ofModel = createModelBox(frame);
    ofModel->selectText(longest);
    // At 300 pixels the text fits and there is nothing to tell; at 90 it is cut, and the whole
    // text is expected.
    for (const auto& [width, told] : {std::pair(300, String()), {90, longest}}) {
        plain->SetSize(0, 0, width, 30);
        ofModel->SetSize(0, 40, width, 30);
        settle();
        for (wxWindow* const box : {static_cast<wxWindow*>(plain), static_cast<wxWindow*>(ofModel)}) {
            QwxToolTipQueryEvent question(box);
            // Asks the box directly, so the test needs neither a resting pointer nor a visible
            // tip. The box writes its answer into the event.
            box->ProcessWindowEvent(question);
            EXPECT_EQ(question.cutText, told) << width;
        }
    }
    keepPicture(*frame, "combo_boxes_narrow");
}

TEST_F(ComboBoxes, LeaveTheWheelToAFormThatBringsThemUnderThePointer) {
    auto* const form = new qwx::ScrolledWindow(frame, wxVSCROLL);
    auto* const box = new qwx::ComboBox(form, "b", {"a", "b", "c"});
    auto* const edit = new qwx::TextEdit(form);
    auto* const column = new wxBoxSizer(wxVERTICAL);
    box->SetMinSize({200, 34});
    edit->SetMinSize({200, 34});
    column->Add(edit);
    column->Add(box);
    // Makes the content much taller than the frame, as the form could not scroll otherwise.
    column->AddSpacer(3000);
    form->SetSizer(column);
    // With a rate of 1 a scroll unit is a pixel, so the distance between the two fields can go to
    // Scroll as it is.
    form->SetScrollRate(0, 1);
    box->SetFocus();
    settle();
    const int distance = box->GetPosition().y - edit->GetPosition().y;
    turnWheel(*edit, -1);
    // Brings the box to where the edit was, as if the turning wheel had moved it under the
    // pointer.
    form->Scroll(0, distance);
    settle();
    // The box has the focus, but the turn began on the form and so must not change the value.
    turnWheel(*box, -1);
    EXPECT_EQ(String(box->GetValue()), "b");
    // A turn of no steps on the form comes between. After it, the focused box takes the wheel
    // again and goes from b to c.
    turnWheel(*form, 0);
    form->Scroll(0, 0);
    settle();
    turnWheel(*box, -1);
    EXPECT_EQ(String(box->GetValue()), "c");
}

TEST_F(ComboBoxes, StepWithTheWheelOnlyWhileFocused) {
    auto* const form = new qwx::ScrolledWindow(frame, wxVSCROLL);
    auto* const column = new wxBoxSizer(wxVERTICAL);
    auto* const chosen = new qwx::ComboBox(form, "b", {"a", "b", "c", "d"});
    // Style 0 lets the user edit the text, so this box stands for the editable kind.
    auto* const typed = new qwx::ComboBox(form, "b", {"a", "b", "c", "d"}, 0);
    qwx::ModelComboBox* const rows = createModelBox(form);
    rows->setSelectedIndex({1, 0});
    column->Add(chosen);
    column->Add(typed);
    column->Add(rows);
    column->Add(new qwx::TextEdit(form));
    column->AddSpacer(3000);
    form->SetSizer(column);
    form->SetScrollRate(0, 5);
    settle();
    for (wxComboCtrl* const box : std::initializer_list<wxComboCtrl*>{chosen, typed, rows}) {
        const String before = box->GetValue();
        // The last child is the text field created after the boxes. It takes the focus away from
        // the box.
        form->GetChildren().GetLast()->GetData()->SetFocus();
        // Without the focus the box leaves the turn to the form, which scrolls while the value
        // stays.
        turnWheel(*box, -1);
        EXPECT_EQ(before, String(box->GetValue()));
        EXPECT_LT(0, form->viewOriginPixels().y);
        form->Scroll(0, 0);
        box->SetFocus();
        settle();
        // With the focus it is the other way round: the value steps forth and back, and the form
        // stays at the top.
        turnWheel(*box, -1);
        EXPECT_NE(before, String(box->GetValue()));
        turnWheel(*box, 1);
        EXPECT_EQ(before, String(box->GetValue()));
        EXPECT_EQ(0, form->viewOriginPixels().y);

        wxMouseEvent turn(wxEVT_MOUSEWHEEL);
        turn.m_wheelDelta = 120;
        // A full step is 120. Two turns of 50 make 100 and must change nothing, but the third
        // makes 150 and passes the step, so the parts have to be added up.
        turn.m_wheelRotation = -50;
        for (int part = 0; part < 2; ++part) box->ProcessWindowEvent(turn);
        EXPECT_EQ(before, String(box->GetValue()));
        box->ProcessWindowEvent(turn);
        EXPECT_NE(before, String(box->GetValue()));
    }
}

TEST_F(ComboBoxes, TellEnterOnlyWhileTheListIsClosed) {
    // Runs once for a box that only offers its items and once for one with editable text.
    for (const long style : {long(wxCB_READONLY), 0L}) {
        auto* const box = new qwx::ComboBox(frame, "b", {"a", "b", "c"}, style);
        int entered = 0;
        box->enterSignal.connect(box, [&] { ++entered; });
        settle();
        box->SetFocus();
        press(WXK_DOWN, wxMOD_ALT);
        press(WXK_DOWN);
        // This Return picks c and closes the list, so it is not told. The next one meets a closed
        // list and is.
        press(WXK_RETURN);
        EXPECT_EQ("c", String(box->GetValue()));
        EXPECT_EQ(0, entered);
        press(WXK_RETURN);
        EXPECT_EQ(1, entered);
        box->Destroy();
    }
}

TEST_F(ComboBoxes, UseTheKeysOfTheOpenListAndNotTheDialog) {
    qwx::Dialog dialog(frame, "Units");
    auto* const column = new wxBoxSizer(wxVERTICAL);
    auto* const texts = new qwx::ComboBox(&dialog, "b", {"a", "b"});
    auto* const choices = new qwx::ComboBox(&dialog, "b", {"a", "b"}, wxCB_READONLY);
    qwx::ModelComboBox* const rows = createModelBox(&dialog);
    auto* const ok = qwx::createOkButton(&dialog);
    // Return would press this button and Escape would cancel the dialog, so an open list has to
    // keep both keys to itself.
    ok->SetDefault();
    column->Add(texts);
    column->Add(choices);
    column->Add(rows);
    column->Add(ok);
    dialog.SetSizerAndFit(column);
    // Shown without a modal loop, so that the test can go on sending keys. They reach the dialog
    // only once it is active.
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    for (wxComboCtrl* const box : std::initializer_list<wxComboCtrl*>{texts, choices, rows}) {
        box->SetFocus();
        settle();
        press(WXK_DOWN, wxMOD_ALT);
        ASSERT_TRUE(box->IsPopupShown());
        press(WXK_ESCAPE);
        EXPECT_FALSE(box->IsPopupShown());
        EXPECT_FALSE(dialog.hasEnded());
        press(WXK_DOWN, wxMOD_ALT);
        press(WXK_UP);
        press(WXK_RETURN);
        EXPECT_FALSE(box->IsPopupShown());
        EXPECT_FALSE(dialog.hasEnded());
    }
    for (const qwx::ComboBox* const box : {texts, choices}) EXPECT_EQ("a", String(box->GetValue()));
    // With all lists closed, Escape belongs to the dialog again.
    press(WXK_ESCAPE);
    EXPECT_TRUE(dialog.hasEnded());
}

TEST_F(ComboBoxes, CloseTheListThatWouldCoverADialog) {
    auto* const texts = new qwx::ComboBox(frame, "b", {"a", "b"});
    qwx::ModelComboBox* const rows = createModelBox(frame);
    settle();
    for (wxComboCtrl* const box : std::initializer_list<wxComboCtrl*>{texts, rows}) {
        box->Popup();
        ASSERT_TRUE(box->IsPopupShown());
        qwx::Dialog question(frame, "Continue?");
        // Runs inside the loop of ShowModal, when the dialog is already open. The cancel is needed
        // as well, since ShowModal would not return without it.
        question.CallAfter([&] {
            EXPECT_FALSE(box->IsPopupShown());
            question.cancel();
        });
        question.ShowModal();
    }
}

TEST_F(ComboBoxes, OutliveKeysThatTheirListHasNoUseFor) {
    // Leaves the box with a list that has no rows, so none of the keys finds one to act on.
    units.clear();
    qwx::Dialog dialog(frame, "Units");
    qwx::ModelComboBox* const box = createModelBox(&dialog);
    qwx::createOkButton(&dialog)->Move(0, 60);
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    box->SetFocus();
    press(WXK_DOWN, wxMOD_ALT);
    ASSERT_TRUE(box->IsPopupShown());
    for (const int key : {int('7'), int(WXK_F2), int(WXK_RETURN)}) press(key);
    // Both ends are accepted: the list stays open, or Return goes through to the dialog and ends
    // it.
    EXPECT_TRUE(box->IsPopupShown() || dialog.hasEnded());
}

TEST_F(ComboBoxes, ChooseNoFirstRowWhereThereIsNone) {
    auto* const box = new qwx::ComboBox(frame, wxCB_READONLY);
    settle();
    box->SetFocus();
    press(WXK_DOWN, wxMOD_ALT);
    ASSERT_TRUE(box->IsPopupShown());
    // Each of these keys would go to a row or pick one. Without rows they must not leave an index
    // such as 0 behind.
    for (const int key : {WXK_HOME, WXK_END, WXK_PAGEDOWN, WXK_PAGEUP, WXK_UP, WXK_DOWN, WXK_RETURN})
        press(key);
    EXPECT_EQ(box->GetSelection(), wxNOT_FOUND);
}

TEST_F(ComboBoxes, ShowNoFocusThatTheyHaveLost) {
    auto* const panel = new qwx::Panel(frame);
    auto* const box = new qwx::ComboBox(panel, "a", {"a", "b"});
    auto* const grid = new qwx::ModelGridAuto(panel);
    grid->setModel(&units);
    grid->SetSize(0, 100, 300, 300);
    grid->SetFocus();
    settle();
    // Compares three bytes for each pixel. The size is taken from the first picture, so both must
    // be equally large.
    const auto isSame = [](const wxImage& one, const wxImage& other) {
        return std::equal(one.GetData(), one.GetData() + 3 * one.GetWidth() * one.GetHeight(),
                          other.GetData());
    };
    // The grid has the focus here, so this is the look of the box without it.
    const wxImage before = picture(*box);
    click(*box);
    // Closes the list that the click opened, which leaves the focus on the box and changes its
    // look.
    press(WXK_RETURN);
    settle();
    EXPECT_FALSE(isSame(before, picture(*box)));
    click(grid->viewport());
    EXPECT_TRUE(runUntil([&] { return isSame(before, picture(*box)); }));
    // The grid lets go of the model before the fixture destroys it.
    grid->setModel(nullptr);
}

TEST_F(ComboBoxes, AreReachedByTab) {
    for (const bool isEnabled : {true, false})
        for (const bool isShown : {true, false}) {
            auto* const form = new qwx::Panel(frame);
            auto* const before = new qwx::TextEdit(form);
            // The box is created while its parent is disabled, hidden, both or neither. Once the
            // form is enabled and shown, Tab must reach the box in all four cases.
            form->Enable(isEnabled);
            form->Show(isShown);
            auto* const box = new qwx::ComboBox(form, "Off", {"Off", "On"});
            auto* const after = new qwx::TextEdit(form);
            before->SetPosition({0, 0});
            box->SetPosition({0, 50});
            after->SetPosition({0, 100});
            form->SetSize(300, 200);
            form->Enable();
            form->Show();
            settle();
            before->SetFocus();
            press(WXK_TAB);
            EXPECT_TRUE(box->HasFocus()) << isEnabled << isShown;
            press(WXK_TAB);
            EXPECT_TRUE(after->HasFocus()) << isEnabled << isShown;
            form->Destroy();
        }
}

TEST_F(ComboBoxes, TakeTheKeyboardEachTimeThatTheirListOpens) {
    auto* const panel = new qwx::Panel(frame);
    auto* const edit = new qwx::TextEdit(panel);
    auto* const texts = new qwx::ComboBox(panel, "a", {"a", "b"});
    qwx::ModelComboBox* const rows = createModelBox(panel);
    texts->Move(0, 60);
    rows->Move(0, 120);
    settle();
    for (wxComboCtrl* const box : std::initializer_list<wxComboCtrl*>{texts, rows})
        for (int time = 0; time < 3; ++time) {
            // Moves the focus away before each round, so the box has to take it anew when its list
            // opens.
            click(*edit);
            // The toolkit ignores clicks on the box for a moment after its list has closed.
            ASSERT_TRUE(runUntil([&] { return click(*box), box->IsPopupShown(); }));
            press(WXK_RETURN);
            // The list is closed by now. If the focus had gone back to the edit, this key would
            // end up in its text.
            press('7');
            EXPECT_EQ("", edit->text()) << time;
        }
}

TEST_F(ComboBoxes, CloseTheListWithTheirPage) {
    auto* const page = new qwx::Panel(frame);
    auto* const box = new qwx::ComboBox(page, "b", {"a", "b"});
    settle();
    box->SetFocus();
    press(WXK_DOWN, wxMOD_ALT);
    ASSERT_TRUE(box->IsPopupShown());
    // The list is a window of its own, so it has to notice that the page with its box is gone.
    page->Hide();
    EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
}

TEST_F(ComboBoxes, ChooseRowsOfAModel) {
    auto* const page = new wxPanel(frame);
    qwx::ModelComboBox* const box = createModelBox(page);
    box->SetSize(20, 20, 200, 30);
    // Both signals write into one list, which also shows their order: the index comes before the
    // text.
    std::vector<std::string> told;
    box->indexSignal.connect(box,
                             [&](const ModelIndex& index) { told.push_back(std::to_string(index.row())); });
    box->textSignal.connect(box, [&](const String& text) { told.push_back(text.toUtf8()); });
    box->setCellRenderer(new qwx::ColourGridCellRenderer(
        [](const qwx::GridCellRenderInfo& cell) { return quor::ColourRgba(200, 60 * cell.row, 0); }));
    settle();
    // The text is found without regard to case, and a choice by the program is told as well.
    box->selectText("M/S");
    EXPECT_THAT(told, ElementsAre("2", "m/s"));
    // A text that no row has leaves the selected row as it is.
    box->selectText("furlongs");
    EXPECT_EQ(2, box->selectedIndex().row());

    // The list of a model box is itself a grid, so its row height and viewport can be used to aim
    // clicks.
    auto& list = dynamic_cast<qwx::AbstractModelGrid&>(*box->GetPopupControl()->GetControl());
    click(*box);
    ASSERT_TRUE(runUntil([&] { return box->IsPopupShown(); }));
    settle();
    keepPicture(*frame, "model_combo_box");
    // Moves within the open list only. Escape then leaves row 2 selected and tells nothing.
    press(WXK_UP);
    press(WXK_ESCAPE);
    ASSERT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
    EXPECT_EQ(2, box->selectedIndex().row());
    box->wxComboCtrl::Popup(); // not by a click, as the toolkit ignores clicks soon after the list has closed
    ASSERT_TRUE(runUntil([&] { return box->IsPopupShown(); }));
    picture(list); // waits until the list is drawn
    // One and a half row heights down is the middle of the second row, mph.
    click(list.viewport(), {30, int(list.rowAxis().defaultItemSize() * 1.5)});
    EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
    EXPECT_EQ("mph", String(box->GetValue()));
    // The click added an index and a text to the first two entries, and the cancelled move added
    // none.
    EXPECT_EQ(4u, told.size());

    box->wxComboCtrl::Popup();
    ASSERT_TRUE(runUntil([&] { return box->IsPopupShown(); }));
    settle();
    type("kn");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
    EXPECT_EQ("knots", String(box->GetValue()));
    box->SetFocus();
    type("mph"); // also opens the list
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
    EXPECT_EQ("mph", String(box->GetValue()));
    type("km");
    // Tab takes the row that was found by typing, just as Return does.
    press(WXK_TAB);
    EXPECT_TRUE(runUntil([&] { return !box->IsPopupShown(); }));
    EXPECT_EQ("km/h", String(box->GetValue()));

    told.clear();
    units.clear();
    EXPECT_FALSE(box->selectedIndex().isValid());
    EXPECT_EQ("", String(box->GetValue()));
    // An emptied model takes the selected row with it, which is told first as an invalid index
    // with row -1.
    EXPECT_EQ("-1", told.at(0));
}

TEST_F(ComboBoxes, AreGreyOnlyWhenDisabled) {
    auto* const page = new wxPanel(frame);
    auto* const other = new qwx::TextEdit(page);
    qwx::ModelComboBox* const box = createModelBox(page);
    box->SetSize(20, 60, 200, 30);
    box->setCellRenderer(new qwx::ColourGridCellRenderer([](const auto&) { return quor::ColourRgba(); }));
    box->selectText("mph");
    // Moves the focus to the other field before the picture, so that two pictures cannot differ by
    // the focus. The raw bytes in a string make them easy to compare.
    const auto pixels = [&] {
        other->SetFocus();
        const wxImage image = picture(*box);
        return std::string(reinterpret_cast<const char*>(image.GetData()),
                           size_t(image.GetWidth()) * size_t(image.GetHeight()) * 3);
    };
    const std::string usual = pixels();
    box->wxComboCtrl::Popup();
    ASSERT_TRUE(runUntil([&] { return box->IsPopupShown(); }));
    // Opening and closing the list must leave the box looking exactly as before.
    box->Dismiss();
    EXPECT_EQ(pixels(), usual);
    box->Disable();
    EXPECT_NE(pixels(), usual);
}

TEST_F(ComboBoxes, StayWithTheirRowOfAModel) {
    qwx::ModelComboBox* const box = createModelBox(frame);
    settle();
    box->SetFocus();
    // Four times Down ends at knots, the last row, and Up goes back to m/s.
    for (const int key : {WXK_DOWN, WXK_DOWN, WXK_DOWN, WXK_DOWN, WXK_UP}) press(key);
    ASSERT_EQ("m/s", String(box->GetValue()));
    std::vector<int> told;
    box->indexSignal.connect(box, [&](const ModelIndex& index) { told.push_back(index.row()); });
    // The selection belongs to the item and not to the row number: with km/h gone, m/s moves from
    // 2 to 1 without a signal.
    units.eraseRow(0);
    EXPECT_EQ(1, box->selectedIndex().row());
    // The new row has the same text and takes row 1. The selection must follow its own item to row
    // 2 and not stay with the twin.
    units.insertRow(1, new quor::StandardModelItem("m/s"));
    EXPECT_EQ(2, box->selectedIndex().row());
    units.eraseRow(1);

    quor::ModelProxySort sorted;
    sorted.setSourceModel(&units);
    // The change to the sorted model keeps the item, whose row may now differ from that in units.
    box->setModel(&sorted);
    sorted.setSorted(true);
    units.append(quor::RCPtr(new quor::StandardModelItem("ft/s")));
    EXPECT_EQ("m/s", sorted.getText(box->selectedIndex()));
    EXPECT_THAT(told, ElementsAre());
    // Row 1 of units is the selected m/s itself. Only its removal ends the selection, and that is
    // the first thing told.
    units.eraseRow(1);
    EXPECT_THAT(told, ElementsAre(-1));
    EXPECT_EQ("", String(box->GetValue()));
}

} // namespace
