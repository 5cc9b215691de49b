/*
 * Checks that a ChannelSelectorPanel moves rows between its two lists by double click and by
 * buttons. The panel shows the two models of a selector and calls it to move a selection; the
 * selector here does so on plain lists of names, so the test can read the result directly.
 */
#include "setup/pickers/channel_selector_panel.h"

#include <gmock/gmock.h>

#include "framework/models/random_access_model.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"

using testing::ElementsAre;

namespace {

using Names = quor::VectorModel<quor::String>;

class NameSelector final : public ChannelSelectorInterface {
  public:
    quor::Model& availableModel() override { return available; }
    quor::Model& selectedModel() override { return selected; }
    void moveToSelected(const quor::ModelSelection& selection) override {
        move(available, selected, selection);
    }
    void moveToAvailable(const quor::ModelSelection& selection) override {
        move(selected, available, selection);
    }

    Names available;
    Names selected;

  private:
    static void move(Names& from, Names& to, const quor::ModelSelection& selection) {
        // Rows are copied before they are erased, as the indexes would no longer fit afterwards.
        for (const quor::ModelIndex& index : selection) to.append(from.rowAt(index));
        from.eraseSelection(selection);
    }
};

class ChannelSelectorPanels : public WindowTest {};

} // namespace

TEST_F(ChannelSelectorPanels, MoveChannelsBetweenTheirLists) {
    NameSelector selector;
    selector.available.assign({"Wheel", "Oil", "Engine"});
    auto* const panel = new ChannelSelectorPanel(frame);
    panel->setSelector(&selector);
    settle();
    std::vector<qwx::AbstractModelGrid*> grids;
    std::vector<qwx::Button*> buttons;
    for (wxWindow* const child : panel->GetChildren()) {
        if (auto* const grid = dynamic_cast<qwx::AbstractModelGrid*>(child)) grids.push_back(grid);
        if (auto* const button = dynamic_cast<qwx::Button*>(child)) buttons.push_back(button);
    }
    ASSERT_EQ(grids.size(), 2u);
    ASSERT_EQ(buttons.size(), 2u);

    // The order of child windows need not be that on the screen, so the left grid is taken as the
    // available one.
    const bool isLeft = grids[0]->GetPosition().x < grids[1]->GetPosition().x;
    qwx::AbstractModelGrid& available = *grids[isLeft ? 0 : 1];
    qwx::AbstractModelGrid& selected = *grids[isLeft ? 1 : 0];
    // "Engine" is on top though it was assigned last. Row 0 is then "Oil", which the button moves
    // next.
    doubleClick(available.viewport(), {20, 10}); // the lists are sorted
    EXPECT_THAT(selector.selected.rows(), ElementsAre("Engine"));
    available.setSelection(quor::ModelSelection({0, -1}));
    buttons[0]->press();
    EXPECT_THAT(selector.selected.rows(), ElementsAre("Engine", "Oil"));
    settle();
    keepPicture(*panel, "channel_selector");
    selected.setSelection(quor::ModelSelection({1, -1}));
    buttons[1]->press();
    EXPECT_THAT(selector.selected.rows(), ElementsAre("Engine"));
    // The selector is a local object and the panel belongs to the frame, so it is detached first.
    // The button must then change nothing.
    panel->setSelector(nullptr);
    buttons[0]->press();
    EXPECT_THAT(selector.available.rows(), ElementsAre("Wheel", "Oil"));
}
