/*
 * Drives an AutoCompleteHandler through a real text field and checks which suggestions its popup
 * shows, which one is current and how one is accepted. Typed text raises wxEVT_TEXT, which leads
 * through suggest() to showSuggestions(), while key presses go to onKeyDown() and accepted names
 * are collected in a vector. The popup sorts its rows without regard to case, but the handler
 * reports indexes of the source model, so the two orders must not be mixed up. The last test sets
 * up a second handler inside a modal dialog.
 */
#include "widgets/grid/auto_complete_handler.h"

#include <wx/panel.h>
#include <wx/textctrl.h>

#include <gmock/gmock.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using qwx::BestSuggestion;
using qwx::SuggestionFilter;
using testing::ElementsAre;

namespace {

/// A text field that suggests channels.
class Suggestions : public WindowTest {
  protected:
    // Declared before the handler and so destroyed after it, because the handler keeps using the
    // model.
    quor::StandardItemModel model;
    wxPanel* const page = new wxPanel(frame);
    wxTextCtrl* const field = new wxTextCtrl(page, wxID_ANY, wxString(), wxPoint(50, 50), wxSize(250, 30));
    qwx::AutoCompleteHandler handler{field};
    std::vector<std::string> accepted;

    void SetUp() override {
        // Deliberately unsorted, so that a model row differs from its popup row: "Coil Charge" is
        // row 4 here but row 0 in the popup.
        for (const char* const name : {"Oil Temp", "Oil Pressure", "Fuel Level", "oil", "Coil Charge"})
            add(name);
        handler.setModel(&model);
        handler.accepted.connect(
            [this](const ModelIndex& index) { accepted.push_back(model.getText(index).toUtf8()); });
        field->Bind(wxEVT_KEY_DOWN, &qwx::AutoCompleteHandler::onKeyDown, &handler);
        // Stands in for the owner of the field: each change of the text, even by a single typed
        // letter, asks for suggestions again.
        field->Bind(wxEVT_TEXT, [this](wxCommandEvent&) { suggest(field->GetValue()); });
        field->SetFocus();
        settle();
    }
    void add(const char* name) { model.append(quor::RCPtr(new quor::StandardModelItem(quor::String(name)))); }
    void suggest(const quor::String& text) { handler.showSuggestions(text, field->GetScreenRect()); }
    std::vector<std::string> shown() {
        std::vector<std::string> names;
        const auto& grid = handler.popupGrid();
        // A hidden popup counts as empty, so rows left in its grid from an earlier text can't pass
        // for suggestions.
        const int count = handler.isPopupShown() ? grid.rowCount() : 0;
        for (int row = 0; row < count; ++row) names.push_back(grid.cellText(row, 0).toUtf8());
        return names;
    }
    std::string selected() const { return model.getText(handler.currentSuggestion()).toUtf8(); }
};

TEST_F(Suggestions, AreFilteredByTheText) {
    // In the order of the popup, where "oil" comes before "Oil Pressure" as the shorter of two
    // names that begin alike.
    const std::vector<std::string> all{"Coil Charge", "Fuel Level", "oil", "Oil Pressure", "Oil Temp"};
    const struct {
        SuggestionFilter filter;
        const char* text;
        std::vector<std::string> shown;
    } cases[] = {
        {SuggestionFilter::Matching, "OIL", {"Coil Charge", "oil", "Oil Pressure", "Oil Temp"}},
        {SuggestionFilter::Matching, "", {}},
        {SuggestionFilter::Matching, "el", {"Fuel Level"}},
        {SuggestionFilter::Matching, "xyz", {}},
        {SuggestionFilter::AllWithoutText, "", all},
        {SuggestionFilter::AllWithoutText, "el", {"Fuel Level"}},
        {SuggestionFilter::All, "xyz", all},
    };
    // The popup isn't closed between the cases, so a text without suggestions must also take away
    // the rows of the case before it.
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.text);
        handler.filter = entry.filter;
        suggest(entry.text);
        EXPECT_EQ(shown(), entry.shown);
    }
    // Both hooks get indexes of the source model. Row 0 is "Oil Temp", which is left out although
    // it begins with the text, and the case-sensitive StartsWith rejects "oil" and "Coil Charge",
    // so one name remains.
    handler.excludes = [](const ModelIndex& index) { return index.row() == 0; };
    handler.matches = [this](const quor::String& text, const ModelIndex& index) {
        return model.getText(index).StartsWith(text);
    };
    handler.filter = SuggestionFilter::Matching;
    suggest("Oil");
    EXPECT_THAT(shown(), ElementsAre("Oil Pressure"));
}

TEST_F(Suggestions, BeginWithTheBestOne) {
    const struct {
        BestSuggestion best;
        const char* text;
        const char* selected;
    } cases[] = {
        {BestSuggestion::LongestPrefix, "oil", "oil"}, // a whole name is best
        {BestSuggestion::LongestPrefix, "oil p", "Oil Pressure"},
        {BestSuggestion::LongestPrefix, "fu", "Fuel Level"},
        {BestSuggestion::LongestPrefix, "charge", "Coil Charge"},
        {BestSuggestion::LongestPrefix, "oil x", "Oil Pressure"}, // has most of the text's beginning
        {BestSuggestion::LeastDistance, "feul levl", "Fuel Level"},
        {BestSuggestion::LeastDistance, "oil tmep", "Oil Temp"},
        {BestSuggestion::First, "fu", "Coil Charge"},
    };
    // With all five names listed, the choice depends on the ranking alone, even for a text such as
    // "oil x" that no name contains. There "Oil Pressure" and "Oil Temp" both share four
    // characters with the text, and the upper row wins.
    handler.filter = SuggestionFilter::All;
    for (const auto& [best, text, name] : cases) {
        SCOPED_TRACE(text);
        handler.best = best;
        // A suggestion chosen earlier can be kept when the list is shown again, so each case
        // starts with a closed popup and no selection.
        handler.close();
        handler.popupGrid().clearSelection();
        suggest(text);
        EXPECT_EQ(selected(), name);
    }
    // The popup now opens without a current suggestion. The selection of the last case has to be
    // cleared first, or it could still be there.
    handler.selectsAtOnce = false;
    handler.popupGrid().clearSelection();
    suggest("oil");
    EXPECT_FALSE(handler.currentSuggestion().isValid());
}

TEST_F(Suggestions, AreTakenWithTheKeyboard) {
    type("oil");
    EXPECT_EQ(selected(), "oil");
    keepPicture(*frame, "auto_complete_handler");
    // The rows are "Coil Charge", "oil", "Oil Pressure" and "Oil Temp". Down goes from the second
    // to the third, Page Down to the last, and Up back to the third, which Return accepts.
    press(WXK_DOWN);
    EXPECT_EQ(selected(), "Oil Pressure");
    suggest("oil");
    EXPECT_EQ(selected(), "Oil Pressure") << "The user has chosen it for the same text";
    press(WXK_PAGEDOWN);
    EXPECT_EQ(selected(), "Oil Temp");
    press(WXK_UP);
    press(WXK_RETURN);
    EXPECT_THAT(accepted, ElementsAre("Oil Pressure"));
    EXPECT_FALSE(handler.isPopupShown());
    EXPECT_EQ(field->GetValue(), quor::String("oil")) << "The list doesn't write the text";

    // The text becomes "oil ", which differs from the accepted one and still matches two names, so
    // the list opens again. Escape then closes it without accepting anything, and the count stays
    // at 1.
    type(" ");
    EXPECT_TRUE(handler.isPopupShown());
    press(WXK_ESCAPE);
    EXPECT_FALSE(handler.isPopupShown());
    EXPECT_TRUE(field->HasFocus());
    EXPECT_EQ(accepted.size(), 1U);
}

TEST_F(Suggestions, AreTakenWithTheMouse) {
    type("oil");
    const auto& rows = handler.popupGrid().viewport();
    // Rows are of equal height, so a y of three heights plus 5 lies in the fourth row, "Oil Temp",
    // and a y of 5 in the first, "Coil Charge". Moving over a row selects it, and a click accepts
    // it while the field keeps the focus.
    const int height = int(handler.popupGrid().rowAxis().defaultItemSize());
    // The toolkit may leave out some moves.
    for (int x = 50; x < 60; ++x) moveMouse(rows, {x, height * 3 + 5});
    EXPECT_EQ(selected(), "Oil Temp");
    click(rows, {50, 5});
    EXPECT_THAT(accepted, ElementsAre("Coil Charge"));
    EXPECT_FALSE(handler.isPopupShown());
    EXPECT_TRUE(field->HasFocus());
}

TEST_F(Suggestions, ShowTwelveRowsAtMost) {
    suggest("oil");
    const int height = int(handler.popupGrid().rowAxis().defaultItemSize());
    EXPECT_EQ(handler.popupGrid().GetClientSize().y, 4 * height);
    // Equal names each get a row of their own, which makes 24 matches. The text stays the same,
    // yet the next call must count the new rows and stop growing at twelve, so row 12, the
    // thirteenth, is out of sight.
    for (int number = 0; number < 20; ++number) add("Oil Level");
    suggest("oil");
    settle();
    EXPECT_EQ(handler.popupGrid().GetClientSize().y, 12 * height);
    EXPECT_FALSE(handler.popupGrid().isCellVisible(12, 0)) << "The others are scrolled to";
    handler.setModel(nullptr);
    EXPECT_FALSE(handler.isPopupShown());
}

TEST_F(Suggestions, LeaveAModalDialogItsKeyboardAndItsMouse) {
    for (char letter = 'a'; letter <= 'z'; ++letter)
        add((std::string("Oil ") + letter).c_str()); // enough rows for a scroll bar
    qwx::Dialog dialog(frame, "Form");
    auto* const inside = new wxTextCtrl(&dialog, wxID_ANY);
    auto* const ok = qwx::createOkButton(&dialog);
    dialog.setContent(qwx::SizerChain::vertical().add(inside, 0, wxEXPAND).addSpacer(0, 1).add(ok),
                      {400, 300});
    // Declared after the dialog, so that it is destroyed before the dialog and the text field it
    // is attached to.
    qwx::AutoCompleteHandler list(inside);
    list.setModel(&model);
    inside->Bind(wxEVT_TEXT,
                 [&](wxCommandEvent&) { list.showSuggestions(inside->GetValue(), inside->GetScreenRect()); });
    // ShowModal() blocks, so the steps are queued beforehand and run in its event loop. The
    // captured locals stay alive until it returns.
    dialog.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        inside->SetFocus();
        settle();
        type("oil");
        EXPECT_TRUE(list.isPopupShown());
        EXPECT_EQ(inside->GetValue().utf8_string(), "oil");
        // Escape must close the list and leave the dialog open, or the "x" typed next would not
        // reach the field.
        press(WXK_ESCAPE);
        EXPECT_FALSE(list.isPopupShown());
        type("x");
        EXPECT_EQ(inside->GetValue().utf8_string(), "oilx");
        click(*ok);
        EXPECT_TRUE(runUntil([&] { return dialog.hasEnded(); }));
        // Ends the dialog even if the click failed, so that ShowModal() can't hang. After a
        // successful click the result must still be wxID_OK.
        dialog.cancel();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
}

} // namespace
