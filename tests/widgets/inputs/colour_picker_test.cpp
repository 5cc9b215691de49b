/*
 * Works a colour picker by keys and clicks and checks which colour it shows, holds and tells. The
 * fixture puts the picker on a panel, finds its text field and records the names told by
 * colourChanged. A modal dialog blocks its caller, so a test first hands its steps to inNextDialog
 * and then calls openDialog, which returns when the dialog has ended. Two tests look at the models
 * of recent colours and swatches directly.
 */
#include "widgets/inputs/colour_picker.h"

#include <wx/sizer.h>

#include <gmock/gmock.h>

#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/colour_picker_dialog.h"
#include "widgets/inputs/text_edit.h"

using quor::ColourRgba;
using quor::String;
using qwx::RecentColourModel;
using qwx::SmartColour;

namespace {

// Looks through direct children only and returns the first of the type, or null. An empty label
// matches any child; otherwise it has to equal the whole label, including the & of a mnemonic.
template <class Child>
Child* childOf(const wxWindow& parent, const String& label = {}) {
    for (wxWindow* const child : parent.GetChildren()) {
        auto* const found = dynamic_cast<Child*>(child);
        if (found && (label.empty() || found->GetLabel() == label)) return found;
    }
    return nullptr;
}

class ColourPickers : public ModalDialogTest {
  protected:
    qwx::ColourPicker* picker = nullptr;
    qwx::TextEdit* text = nullptr;
    std::vector<std::string> told;

    void SetUp() override {
        auto* const page = new wxPanel(frame);
        picker = new qwx::ColourPicker(page);
        picker->SetSize(20, 20, 250, 30);
        text = childOf<qwx::TextEdit>(*picker);
        picker->colourChanged.connect(
            picker, [this](const SmartColour& colour) { told.push_back(colour.name().toUtf8()); });
        settle();
        text->SetFocus();
    }
    /// Presses a key that opens the dialog, and returns when the dialog has ended.
    void openDialog(int key, int modifiers = wxMOD_NONE) {
        wxKeyEvent down(wxEVT_KEY_DOWN);
        down.m_keyCode = key;
        // Alt is set only if it is the sole modifier; other modifiers are not passed on.
        down.SetAltDown(modifiers == wxMOD_ALT);
        // The event is handled inside this call, so the loop of the modal dialog runs here too.
        text->ProcessWindowEvent(down);
    }
    static std::vector<std::string> names(const qwx::ColourModel& model) {
        std::vector<std::string> found;
        for (int row = 0; row < model.rowCount(); ++row) found.push_back(model.getText({row, 0}).toUtf8());
        return found;
    }
};

TEST_F(ColourPickers, ShowCodesInPlaceOfNamesWhereTheyAreAskedTo) {
    picker->setColour(SmartColour("Named/Red"));
    EXPECT_EQ("Red", String(text->GetValue()));
    picker->showColourCodes();
    // Compares without regard to case, so the digits of the code may be large or small.
    EXPECT_TRUE(text->GetValue().IsSameAs(L"#FF0000", false)) << text->GetValue();
}

TEST_F(ColourPickers, AreOneFieldForTab) {
    auto* const next = new qwx::TextEdit(picker->GetParent());
    next->SetPosition({20, 80});
    // The focus leaves the picker from its text at once, without a stop at another part of it.
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus());
}

TEST_F(ColourPickers, CompleteNamesAndTakeCodes) {
    type("darkora");
    keepPicture(*frame, "colour_picker");
    press(WXK_RETURN);
    EXPECT_EQ("DarkOrange", text->text());
    typeOver("#010203");
    press(WXK_RETURN);
    EXPECT_EQ(ColourRgba(1, 2, 3), picker->colour().colour());
    // Escape drops the unfinished name, brings back the last colour and tells nothing, so told has
    // two entries.
    typeOver("gre");
    press(WXK_ESCAPE);
    EXPECT_EQ("#010203", text->text());
    EXPECT_THAT(told, testing::ElementsAre("DarkOrange", "#010203"));
    // A plain value that equals a named colour is shown by its name.
    picker->setColour(ColourRgba(255, 0, 0));
    EXPECT_EQ("Red", text->text());
}

TEST_F(ColourPickers, RememberTheTenColoursThatWereChosenLast) {
    auto& recent = RecentColourModel::instance();
    // The newest colour comes first, and the eleventh pushes out the oldest: red 1 is gone, and
    // red 2 is in the last row.
    for (unsigned char red = 1; red <= 11; ++red) recent.add(ColourRgba(red, 2, 3));
    ASSERT_EQ(10, recent.rowCount());
    EXPECT_EQ(ColourRgba(2, 2, 3), recent.colourAt({9, 0}).colour());
    // A colour that is already listed moves to the front instead of appearing twice: 11, 10, 9, 8
    // becomes 9, 11, 10, 8.
    recent.add(ColourRgba(9, 2, 3));
    const auto first = names(recent);
    EXPECT_THAT(std::vector(first.begin(), first.begin() + 4),
                testing::ElementsAre("#090203", "#0B0203", "#0A0203", "#080203"));
    recent.add(ColourRgba(255, 0, 0));
    recent.add(SmartColour("Named/Red"));
    EXPECT_FALSE(recent.colourAt({0, 0}) == recent.colourAt({1, 0})) << "One is a name, one a value";
}

TEST_F(ColourPickers, OrderSwatchesFromGreysToFullColours) {
    const qwx::ColourSwatchModel swatches;
    EXPECT_EQ(9, swatches.rowCount());
    double last = -1;
    for (int row = 0; row < swatches.rowCount(); ++row) {
        const auto colour = swatches.colourAt({row, 0}).colour();
        const auto [least, most] = std::minmax({colour.red, colour.green, colour.blue});
        // Saturation is the spread of the channels divided by the largest one. Black has 0 as its
        // largest, so it is counted as 0 without a division.
        const double saturation = most ? double(most - least) / most : 0;
        EXPECT_LE(last, saturation);
        last = saturation;
    }
    EXPECT_EQ("Black", swatches.getText({0, 0}, quor::ValueRole::SecondText));
    // With nine rows, row 9 lies past the end and gives an unset colour.
    EXPECT_TRUE(swatches.colourAt({9, 1}).isUnset());
}

TEST_F(ColourPickers, OfferAllColoursInADialog) {
    picker->setColour(SmartColour("Named/Teal"));
    inNextDialog([this](wxDialog& dialog) {
        EXPECT_EQ("Pick Colour", String(dialog.GetTitle()));
        keepPicture(dialog, "colour_picker_dialog");
        press(WXK_HOME);
        type("indigo");
        press(WXK_RETURN);
    });
    openDialog(WXK_DOWN, wxMOD_ALT);
    EXPECT_EQ("Indigo", text->text());

    inNextDialog([this](wxDialog& dialog) {
        auto* const swatches = childOf<qwx::ModelGridAuto>(dialog);
        // This point lies in the first swatch, which is black. The double click also ends the
        // dialog.
        doubleClick(swatches->viewport(), {3, 3});
    });
    openDialog(WXK_F4);
    EXPECT_EQ("Black", text->text());

    // The button chooses and ends the dialog in one step.
    inNextDialog([this](wxDialog& dialog) { click(*childOf<qwx::Button>(dialog, "Unset")); });
    openDialog(WXK_F2);
    EXPECT_TRUE(picker->colour().isUnset());
    EXPECT_EQ("", text->text());
}

TEST_F(ColourPickers, LeaveSeveralColoursUntilOneIsChosen) {
    picker->setColour(SmartColour("Named/Red"));
    picker->setMultiple();
    // Forgets what the preparation may have told, so that only the dialogs count.
    told.clear();
    inNextDialog([this](wxDialog& dialog) {
        click(*childOf<qwx::Button>(dialog, "Reset to &Default")); // there is no common default
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    openDialog(WXK_F2);
    EXPECT_THAT(told, testing::ElementsAre());
    EXPECT_EQ("{Multiple}", String(text->GetHint()));
    inNextDialog([](wxDialog& dialog) {
        // Red is what the picker had before setMultiple, yet it must be told, as the other colours
        // may differ.
        dynamic_cast<qwx::ColourPickerDialog&>(dialog).setColour(SmartColour("Named/Red"));
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    openDialog(WXK_F2);
    EXPECT_THAT(told, testing::ElementsAre("Red"));
}

TEST_F(ColourPickers, ReturnToTheDefault) {
    picker->setColourAndDefault(ColourRgba(0, 128, 128));
    picker->setColour(SmartColour("Named/Red"));
    inNextDialog([this](wxDialog& dialog) {
        // Chooses black first, to show that the default replaces a choice made in the same dialog.
        click(childOf<qwx::ModelGridAuto>(dialog)->viewport(), {3, 3});
        click(*childOf<qwx::Button>(dialog, "Reset to &Default"));
    });
    openDialog(WXK_F2);
    EXPECT_EQ("Teal", text->text());
}

} // namespace
