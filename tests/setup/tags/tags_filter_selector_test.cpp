/*
 * Clicks through the tags filter selector and its popup, and checks the summary text, the filter
 * and the number of change signals. The fixture supplies three screens, which give the rows
 * Untagged, Favourites, Race and Rain, numbered from 0. The popup is found only by openPopup, so a
 * test has to call it before inPopup or clickCheckBoxOfRow.
 */
#include "setup/tags/tags_filter_selector.h"

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/popups/transient_window.h"
#include "widgets/windows/app.h"

namespace {

class TagsFilterSelectorTest : public WindowTest {
  protected:
    TagsFilterSelectorTest() {
        selector->SetPosition({100, 50});
        selector->SetSize(300, selector->GetBestSize().y);
        // Connected before the tags are set, so the count of 0 in the first test also shows that
        // new available tags raise no signal.
        selector->changed.connect([this] { ++changes; });
        TagFilterModel screens;
        screens.countItem("Race;Rain", false);
        screens.countItem("Race", true);
        screens.countItem("", false);
        selector->setAvailableTags(screens);
        settle();
    }
    ~TagsFilterSelectorTest() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    void openPopup() {
        click(*selector->button);
        for (wxWindow* child : selector->GetChildren())
            if (auto* const found = dynamic_cast<qwx::TransientWindow*>(child)) popup = found;
        // A failed assertion leaves only this function, not the test that called it.
        ASSERT_TRUE(popup && popup->IsShown());
        settle();
    }
    template <class Window>
    Window& inPopup(int position = 0) const {
        for (wxWindow* child : popup->GetChildren()) {
            auto* const found = dynamic_cast<Window*>(child);
            if (found && position-- == 0) return *found;
        }
        throw std::logic_error("no such window");
    }
    void clickCheckBoxOfRow(int row) {
        auto& grid = inPopup<qwx::AbstractModelGrid>();
        const wxRect cell = grid.cellClientRect(row, 0);
        // Aims at the left end of the cell, where the check box is.
        click(grid.viewport(), {cell.x + 10, cell.y + cell.height / 2});
    }
    std::string text() const { return selector->text().toUtf8(); }

    wxPanel* const area = new wxPanel(frame);
    TagsFilterSelector* const selector = new TagsFilterSelector(area);
    qwx::TransientWindow* popup = nullptr;
    int changes = 0;
};

} // namespace

TEST_F(TagsFilterSelectorTest, EveryClickInThePopupWorksAtOnce) {
    EXPECT_EQ(text(), "(None)");
    openPopup();
    auto& enabled = inPopup<qwx::CheckBox>(0);
    auto& allTags = inPopup<qwx::CheckBox>(1);
    // Untagged and Favourites are ticked by default, the two tags aren't, so the box for all rows
    // shows a mixture.
    EXPECT_EQ(allTags.Get3StateValue(), wxCHK_UNDETERMINED);
    EXPECT_EQ(changes, 0);

    click(enabled, {8, enabled.GetSize().y / 2});
    EXPECT_EQ(text(), "Any Of: Untagged, Favourites");
    // Takes the tick from Untagged; the next click gives one to Race.
    clickCheckBoxOfRow(0);
    clickCheckBoxOfRow(2);
    EXPECT_EQ(text(), "Any Of: Favourites, Race");
    auto& mode = inPopup<qwx::ItemSelectorStrip>();
    click(mode, {5, mode.GetSize().y / 2});
    EXPECT_EQ(text(), "All Of: Favourites, Race");
    // One signal for each click: the filter, two rows and the mode.
    EXPECT_EQ(changes, 4);
    EXPECT_EQ(selector->getFilter(),
              (TagFilter{.enabled = true, .untagged = false, .mode = TagFilterMode::All, .tags = {"Race"}}));
    keepPicture(*popup, "tags_filter_light");

    // From a mixture, the first click clears the ticks and the second sets them. The filter stays
    // on without a tick, so its text is empty and not "(None)".
    click(allTags, {8, allTags.GetSize().y / 2});
    EXPECT_EQ(text(), "");
    click(allTags, {8, allTags.GetSize().y / 2});
    EXPECT_EQ(text(), "All Of: Untagged, Favourites, Race, Rain");
    EXPECT_TRUE(popup->IsShown());
}

TEST_F(TagsFilterSelectorTest, ATickTurnsTheFilterOn) {
    openPopup();
    // The filter is still off. The tick turns it on as well, and both together raise a single
    // signal.
    clickCheckBoxOfRow(2);
    EXPECT_TRUE(inPopup<qwx::CheckBox>(0).GetValue());
    EXPECT_EQ(text(), "Any Of: Untagged, Favourites, Race");
    EXPECT_EQ(changes, 1);
    auto& enabled = inPopup<qwx::CheckBox>(0);
    click(enabled, {8, enabled.GetSize().y / 2});
    EXPECT_EQ(text(), "(None)");

    auto& allTags = inPopup<qwx::CheckBox>(1);
    // Clears the mixed ticks, which doesn't turn the filter on. The tick for Rain below does, and
    // Rain is then the only one.
    click(allTags, {8, allTags.GetSize().y / 2});
    EXPECT_EQ(text(), "(None)") << "no tick is left";
    clickCheckBoxOfRow(3);
    EXPECT_EQ(text(), "Any Of: Rain");
}

TEST_F(TagsFilterSelectorTest, ShowsTheFilterThatItIsGiven) {
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    selector->setFilter({.enabled = true,
                         .untagged = false,
                         .favourites = false,
                         .mode = TagFilterMode::All,
                         .tags = {"Gone", "Rain"}});
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(text(), "All Of: Gone, Rain");
    openPopup();
    EXPECT_TRUE(inPopup<qwx::CheckBox>(0).GetValue());
    // Untagged, Favourites, Race, Rain, and Gone, which has a row because the filter names it
    // although no screen has it.
    EXPECT_EQ(inPopup<qwx::AbstractModelGrid>().rowCount(), 5);
    keepPicture(*popup, "tags_filter_dark");
    // Even without available tags the filter keeps its names, and nothing is signalled.
    selector->setAvailableTags(TagFilterModel());
    EXPECT_EQ(text(), "All Of: Gone, Rain");
    EXPECT_EQ(changes, 1);
}
