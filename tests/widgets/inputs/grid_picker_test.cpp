/*
 * Drives a picker, a text box with a popup grid, by calls, keys, wheel and mouse, and checks which
 * row it ends up with and what it tells. SetUp() fills a model with 25 rows, connects both signals
 * to told and focuses the picker, so that keys reach it. A change of row leaves two entries in
 * told, first the text and then the row number.
 */
#include "widgets/inputs/grid_picker.h"

#include <gmock/gmock.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"

using quor::ModelIndex;
using quor::String;
using testing::ElementsAre;

namespace {

// Gives the tests the grid of the list, to click in it and to read its highlighted row.
class ChannelPicker final : public qwx::AbstractModelGridPicker {
  public:
    explicit ChannelPicker(wxWindow* parent) : AbstractModelGridPicker(parent) {}
    qwx::AbstractModelGrid& list() { return *grid; }
    int highlighted() const { return grid->selection().first().row(); }
};

class GridPickers : public WindowTest {
  protected:
    quor::StandardItemModel model;
    ChannelPicker* picker = nullptr;
    std::vector<std::string> told;

    void SetUp() override {
        // These are rows 0 to 4, two of which differ only in case; the 20 equal rows after them
        // make room for paging.
        for (const char* const name : {"Oil Temp", "oil", "Fuel Level", "OIL", "Speed"}) add(name);
        for (int number = 0; number < 20; ++number) add("Input");
        auto* const page = new wxPanel(frame);
        picker = new ChannelPicker(page);
        picker->SetSize(20, 20, 250, 30);
        picker->setModel(&model);
        picker->textPicked.connect(picker, [this](const String& text) { told.push_back(text.toUtf8()); });
        picker->indexChanged.connect(
            picker, [this](const ModelIndex& index) { told.push_back(std::to_string(index.row())); });
        settle();
        picker->SetFocus();
    }
    void add(const char* name) { model.append(quor::RCPtr(new quor::StandardModelItem(String(name)))); }
    String text() const { return picker->textBox().text(); }
};

TEST_F(GridPickers, ChooseTheRowThatATextNames) {
    // An exact match wins, so OIL finds row 3 although oil stands in row 1; without one, case is
    // ignored and speed finds Speed. The whole name counts, so oil passes over Oil Temp. An
    // unknown name clears the choice and tells an empty text and -1.
    const std::pair<const char*, int> cases[] = {{"oil", 1}, {"OIL", 3}, {"speed", 4}, {"rpm", -1}};
    for (const auto& [name, row] : cases) {
        picker->selectByText(name);
        EXPECT_EQ(row, picker->index().row()) << name;
    }
    EXPECT_THAT(told, ElementsAre("oil", "1", "OIL", "3", "Speed", "4", "", "-1"));
    type("fu");
    press(WXK_RETURN);
    EXPECT_EQ("Fuel Level", text());
    EXPECT_EQ(2, picker->index().row());
}

TEST_F(GridPickers, HaveAListThatKeysWorkOn) {
    press(WXK_F4);
    ASSERT_TRUE(picker->isPopupShown());
    // A page is ten rows here, from 1 to 11 and from 24 back to 14. Up stays at row 0.
    const std::pair<int, int> steps[] = {{WXK_DOWN, 0}, {WXK_DOWN, 1},    {WXK_PAGEDOWN, 11},
                                         {WXK_END, 24}, {WXK_PAGEUP, 14}, {WXK_UP, 13},
                                         {WXK_HOME, 0}, {WXK_UP, 0},      {WXK_DOWN, 1}};
    for (const auto& [key, row] : steps) {
        press(key);
        EXPECT_EQ(row, picker->highlighted()) << key;
    }
    keepPicture(*frame, "grid_picker");
    press(WXK_ESCAPE);
    EXPECT_FALSE(picker->isPopupShown());
    EXPECT_FALSE(picker->index().isValid());
    press(WXK_DOWN, wxMOD_ALT);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_FALSE(picker->isPopupShown());
    EXPECT_EQ("oil", text());
    press(WXK_DOWN);
    EXPECT_EQ("Fuel Level", text());
    // Two notches down move two rows, from 2 to 4.
    turnWheel(*picker, -2);
    EXPECT_EQ("Speed", text());
}

TEST_F(GridPickers, TellAChosenRowAgainWhenItIsPicked) {
    picker->setIndex({2, 0});
    picker->setIndex({2, 0});
    // One text and one row number: setting the same index again tells nothing.
    EXPECT_EQ(2u, told.size());
    press(WXK_F4);
    // Two and a half row heights down is the middle of row 2, which is already chosen.
    click(picker->list().viewport(), {30, int(picker->list().rowAxis().defaultItemSize() * 2.5)});
    EXPECT_THAT(told, ElementsAre("Fuel Level", "2", "Fuel Level", "2"));
}

TEST_F(GridPickers, RefuseRowsThatArentAccepted) {
    picker->accepts = [](const ModelIndex& index) { return index.row() != 1; };
    picker->setIndex({4, 0});
    EXPECT_FALSE(picker->setIndex({1, 0}));
    EXPECT_EQ(4, picker->index().row());
    EXPECT_EQ("Speed", text());
}

TEST_F(GridPickers, CloseTheListWhenTheyAreHidden) {
    press(WXK_F4);
    picker->GetParent()->Hide();
    // Waited for, since the list need not close within Hide().
    EXPECT_TRUE(runUntil([&] { return !picker->isPopupShown(); }));
}

} // namespace
