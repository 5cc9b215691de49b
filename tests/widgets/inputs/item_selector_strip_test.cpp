/*
 * Drives a strip of four selectable cells by mouse, keyboard and program, and compares what is
 * selected and how often a change is told. The fixture lays the strip between two buttons, so that
 * the focus can enter from one and leave to the other. The selection is read as a string of
 * digits, one per item, and takeChanges() empties the counter between steps. The last test offers
 * an enumeration, whose names come from a traits specialization.
 */
#include "widgets/inputs/item_selector_strip.h"

#include <wx/sizer.h>

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/windows/app.h"

namespace {

enum class Match { Any, All };

class Strips : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    // Tab order follows the order of creation, so these three members must keep theirs for the
    // keyboard test.
    qwx::Button* const before = new qwx::Button(panel, "Before");
    qwx::ItemSelectorStrip* const strip = new qwx::ItemSelectorStrip(panel);
    qwx::Button* const after = new qwx::Button(panel, "After");
    int changes = 0;

    Strips() {
        for (const char* name : {"Press", "Release", "Hold", "Double"})
            strip->addItem({.text = name, .toolTip = quor::String("On ") + name, .value = name});
        auto* const row = new wxBoxSizer(wxHORIZONTAL);
        for (wxWindow* window : std::initializer_list<wxWindow*>{before, strip, after})
            row->Add(window, 0, wxALL, 10);
        panel->SetSizer(row);
        strip->selectionChanged.connect(panel, [this] { ++changes; });
        settle();
    }

    // Takes four cells of equal width: in a strip 400 wide, cell 1 has its middle at 400 * 3 / 8 =
    // 150.
    wxPoint middleOf(int cell) const {
        const wxSize size = strip->GetSize();
        return {size.x * (2 * cell + 1) / 8, size.y / 2};
    }
    std::string selected() const {
        std::string digits;
        for (const auto& item : strip->items()) digits += item.selected ? '1' : '0';
        return digits;
    }
    int takeChanges() { return std::exchange(changes, 0); }
};

TEST_F(Strips, TakeClicksAndDrags) {
    drag(*strip, middleOf(1), middleOf(3));
    EXPECT_EQ("0111", selected());
    EXPECT_EQ(3, takeChanges());
    holdMouse(*strip, middleOf(2), middleOf(2));
    // The button went down on a selected cell and turned it off, so the drag turns off what it
    // crosses: cell 1 changes, cell 0 was off already.
    moveMouse(*strip, {-20, 5}); // crosses two cells
    releaseMouse();
    EXPECT_EQ("0001", selected());
    click(*strip, middleOf(0));
    EXPECT_EQ("1001", selected());
    EXPECT_EQ(quor::String("On Press"), strip->GetToolTipText());
    keepPicture(*panel, "item_selector_strip");
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    keepPicture(*panel, "item_selector_strip_dark");
    qwx::App::useTheme(qwx::ThemeMode::Native);
    strip->Disable();
    keepPicture(*panel, "item_selector_strip_disabled");
    EXPECT_EQ(2, strip->selectedItems().size());
}

TEST_F(Strips, AreUsedWithTheKeyboard) {
    before->SetFocus();
    press(WXK_TAB);
    EXPECT_TRUE(strip->HasFocus());
    press(WXK_SPACE);
    press(WXK_RIGHT);
    press(WXK_RIGHT);
    press(WXK_RETURN);
    EXPECT_EQ("1010", selected());
    press(WXK_RIGHT);
    EXPECT_TRUE(strip->HasFocus());
    press(WXK_RIGHT);
    EXPECT_TRUE(after->HasFocus());
    strip->SetFocus();
    for (int i = 0; i < 4; ++i) press(WXK_LEFT);
    EXPECT_TRUE(before->HasFocus());
}

TEST_F(Strips, KeepOneItemWithSingleSelection) {
    strip->selectValues({"Release", "Double", "None"});
    EXPECT_EQ("0101", selected());
    strip->selectValue("Press");
    EXPECT_EQ("1101", selected());
    // Keeps the first of three selected items. This and the two calls before tell one change
    // apiece, however many items they touch.
    strip->setSingleSelection();
    EXPECT_EQ("1000", selected());
    EXPECT_EQ(3, takeChanges());
    strip->selectValue("Release");
    EXPECT_EQ("0100", selected());
    strip->selectValue("Press");
    EXPECT_EQ(2, takeChanges());
    // Neither a click nor setSelected() takes away the one selected item; clearSelection() below
    // does.
    click(*strip, middleOf(0));
    strip->setSelected(0, false);
    EXPECT_EQ("1000", selected());
    EXPECT_EQ(0, takeChanges());
    drag(*strip, middleOf(1), middleOf(3));
    EXPECT_EQ("0001", selected());
    strip->clearSelection();
    EXPECT_EQ(-1, strip->firstSelectedIndex());
}

} // namespace

// Stands outside the unnamed namespace, as a specialization must be in a namespace that encloses
// its template, and before the test that uses it.
template <>
const quor::EnumTraits<Match>& quor::EnumTraits<Match>::instance() {
    static const EnumTraits traits(Match::Any, {{Match::Any, "Any"}, {Match::All, "All"}});
    return traits;
}

TEST_F(Strips, OfferTheValuesOfAnEnumeration) {
    auto* const choice = new qwx::EnumToggleButtonStrip<Match>(panel, {Match::All, Match::Any});
    panel->GetSizer()->Add(choice, 0, wxALL, 10);
    settle();
    EXPECT_FALSE(choice->value());
    std::vector<Match> chosen;
    choice->valueChanged.connect(panel, [&](Match value) { chosen.push_back(value); });
    choice->selectValue(Match::All);
    // The last cell is Any, so the cells keep the order of the list given, not that of the
    // enumeration.
    click(*choice, {choice->GetSize().x - 5, 5});
    EXPECT_EQ((std::vector{Match::All, Match::Any}), chosen);
    EXPECT_EQ(Match::Any, choice->value());
}
