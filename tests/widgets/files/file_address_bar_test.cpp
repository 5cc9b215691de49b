/*
 * Uses the address bar as a user does: by its labels, arrows, drop-down list and text field. The
 * bar starts at "car/front" in a temporary documents folder, and the paths that it announces are
 * collected as display texts, such as "Documents/car". Clicks need positions, which the fixture
 * computes from the text widths. Menus and lists appear as child windows, so the tests search for
 * them after each step and wait where they open with a delay.
 */
#include "widgets/files/file_address_bar.h"

#include <gmock/gmock.h>
#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/files/address_bar_drop_window.h"
#include "widgets/files/documents_folder.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/layout/sizer_chain.h"

using quor::ShellPath;
using testing::ElementsAre;

namespace {

class FileAddressBars : public WindowTest {
  protected:
    const DocumentsFolder documents{"car/front/left", "car/front/right", "car/rear", "tools"};
    wxPanel* const panel = new wxPanel(frame);
    qwx::FileAddressBar* const bar = new qwx::FileAddressBar(panel);
    wxTextCtrl* const other = new wxTextCtrl(panel, wxID_ANY, {}, {10, 300});
    std::vector<std::string> told;

    void SetUp() override {
        bar->SetSize(10, 10, 500, bar->GetBestSize().y);
        // Gives the focus to another control, as the bar turns into a text field when it has the
        // focus.
        other->SetFocus();
        bar->pathSelected.connect(
            bar, [this](const ShellPath& path) { told.push_back(path.getDisplayPathAddressBar().toUtf8()); });
        // The slot is already connected, yet the list must stay empty: a path set by the program
        // is not announced.
        bar->setPath(documents.at("car/front"));
        settle();
    }

    /// Returns an open pop-up of the bar, or null.
    template <class Window>
    Window* openWindow() const {
        // Suggestions may belong to the text field and menus to the bar, so the children of both
        // are searched.
        for (const wxWindow* parent : {static_cast<const wxWindow*>(bar), field()}) {
            for (wxWindow* window : parent->GetChildren()) {
                auto* const found = dynamic_cast<Window*>(window);
                if (found && found->IsShown()) return found;
            }
        }
        return nullptr;
    }
    // The text field is the first child of the bar. It always exists and is only shown during an
    // edit.
    const wxWindow* field() const { return bar->GetChildren().front(); }
    bool isEditing() const { return field()->IsShown(); }

    // The bar shows "Documents > car > front >", and these are positions in it.
    wxPoint labelOf(const char* text) const {
        // The labels begin after 31 pixels, and each takes the width of its text and 20 more. With
        // texts 60 and 20 wide, "front" begins at 31 + 80 + 40 = 151. The 5 pixels added at the
        // end lead into the label.
        int x = 31;
        for (const char* label : {"Documents", "car", "front"}) {
            if (std::string_view(label) == text) break;
            x += bar->GetTextExtent(quor::String(label)).x + 20;
        }
        return {x + 5, 10};
    }
    wxPoint arrowOf(const char* text) const {
        // This is 13 pixels past the text's width. The arrow takes the last 12 of the 20 extra
        // pixels, so the point is 5 pixels inside it.
        return labelOf(text) + wxPoint(bar->GetTextExtent(quor::String(text)).x + 8, 0);
    }
};

TEST_F(FileAddressBars, LeadToTheFoldersOnTheWay) {
    // A press on one label and a release on another must choose neither.
    drag(*bar, labelOf("Documents"), labelOf("car"));
    EXPECT_THAT(told, ElementsAre());
    click(*bar, labelOf("car"));
    EXPECT_THAT(told, ElementsAre("Documents/car"));
    EXPECT_EQ(bar->path(), documents.at("car"));
    EXPECT_TRUE(other->HasFocus());
}

TEST_F(FileAddressBars, OpenTheNeighboursMenusAsTheMouseMoves) {
    moveMouse(*bar, labelOf("front"));
    // Moving over the bar opens a menu only if another one is open already.
    EXPECT_EQ(openWindow<qwx::ScrolledMenu>(), nullptr);
    click(*bar, arrowOf("front"));
    const quor::GuardedPtr<qwx::ScrolledMenu> first = openWindow<qwx::ScrolledMenu>();
    ASSERT_TRUE(first);
    moveMouse(*bar, labelOf("car"));
    settle();
    // The pointer became null, so the first menu is destroyed and not only hidden.
    EXPECT_FALSE(first);
    ASSERT_TRUE(openWindow<qwx::ScrolledMenu>());
    // The menu has "front" and "rear", so the second step reaches "rear".
    press(WXK_DOWN);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_THAT(told, ElementsAre("Documents/car/rear"));
    moveMouse(*bar, labelOf("Documents"));
    EXPECT_EQ(openWindow<qwx::ScrolledMenu>(), nullptr);
    click(*bar, {25, 10});
    ASSERT_TRUE(openWindow<qwx::ScrolledMenu>()) << "The top item has a menu, too";
    press(WXK_ESCAPE);
    EXPECT_EQ(openWindow<qwx::ScrolledMenu>(), nullptr);
}

// Nothing is announced for the current folder, a missing one, a relative name or an empty text.
// Spaces around a path and a slash at its end are ignored.
TEST_F(FileAddressBars, TakeTypedPaths) {
    const quor::String car = documents.at("car").getFileSystemPath();
    const struct {
        quor::String text;
        std::vector<std::string> told;
    } cases[] = {
        {car, {"Documents/car"}},
        {car + "/front", {}},
        {car + "/missing", {}},
        {"  " + car + "/rear/ ", {"Documents/car/rear"}},
        {"front", {}},
        {"", {}},
    };
    for (const auto& each : cases) {
        // Goes back to the same folder, as an accepted path has changed it, and only then clears
        // the list.
        bar->setPath(documents.at("car/front"));
        told.clear();
        // A click on the empty space behind the last label begins the edit.
        click(*bar, {400, 10});
        ASSERT_TRUE(isEditing());
        press(WXK_DELETE); // the whole text is selected
        type(each.text.toUtf8());
        press(WXK_RETURN);
        // Return ends the edit even if the text was refused.
        EXPECT_FALSE(isEditing()) << each.text;
        EXPECT_EQ(told, each.told) << each.text;
    }
}

TEST_F(FileAddressBars, SuggestFoldersWhileTheUserTypes) {
    click(*bar, {400, 10});
    press(WXK_END);
    // The slash after the current path asks for its subfolders, "left" and "right".
    type("/");
    ASSERT_TRUE(runUntil([this] { return openWindow<qwx::TransientWindow>(); }));
    press(WXK_DOWN);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_THAT(told, ElementsAre("Documents/car/front/right"));
}

TEST_F(FileAddressBars, AreEditedWhileTheyHaveTheFocus) {
    // The bar comes before the text control in the tab order, so this moves the focus to it and
    // begins the edit.
    press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_TRUE(isEditing());
    other->SetFocus();
    settle();
    EXPECT_FALSE(isEditing());
    EXPECT_TRUE(other->HasFocus());
}

TEST_F(FileAddressBars, EndTheirEditWithEscapeAndNotTheDialogAround) {
    qwx::Dialog dialog(frame, "Open");
    auto* const inside = new qwx::FileAddressBar(&dialog);
    dialog.setContent(qwx::SizerChain::vertical().add(inside, 0, wxEXPAND), {500, 200});
    // Runs inside ShowModal, which blocks until the dialog has ended.
    dialog.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        inside->beginEdit();
        settle();
        type("x");
        // The first Escape belongs to the text field, and only the next one reaches the dialog.
        press(WXK_ESCAPE);
        EXPECT_FALSE(inside->GetChildren().front()->IsShown());
        EXPECT_FALSE(dialog.hasEnded());
        press(WXK_ESCAPE);
        EXPECT_TRUE(dialog.hasEnded());
        // Lets ShowModal return even if the second Escape had no effect.
        dialog.cancel();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

TEST_F(FileAddressBars, ShowTheNeighbourhood) {
    // With lines of 16 pixels this is 28, of which a row takes 28 - 4 = 24. The list opens before
    // it is filled, so openList waits until it is higher than five rows, here 120 pixels.
    const int emptyHeight = qwx::guiFontLineHeight() + 12; // one row and the borders
    const auto openList = [&] {
        click(*bar, {490, 10});
        auto* const list = openWindow<qwx::FileAddressBarDropWindow>();
        EXPECT_TRUE(list && runUntil([&] { return list->GetSize().y > 5 * (emptyHeight - 4); }));
        settle();
        return list;
    };
    auto* const list = openList();
    press(WXK_UP);
    press(WXK_RETURN);
    EXPECT_THAT(told, ElementsAre("Documents/car/rear"));
    EXPECT_FALSE(list->IsShown());

    told.clear();
    openList();
    click(*list, {60, 4 * (emptyHeight - 4) + 10}); // the fifth row
    EXPECT_THAT(told, ElementsAre("Documents/car"));
}

} // namespace
