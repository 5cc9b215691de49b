/*
 * Checks that the undo history moves only when a step in the panel's list is clicked with the left
 * button. Both tests add Oil and Water and undo once, which leaves the history at position 1 with
 * one step to redo. Row 0 is the state before the first step, so a row number equals a history
 * position.
 */
#include "app/shell/undo_history_panel.h"

#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "support/new_setup.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class UndoHistoryPanels : public WindowTest, protected NewSetup {};

TEST_F(UndoHistoryPanels, GoOnlyToAStepThatIsClicked) {
    auto* const panel = new UndoHistoryPanel(frame);
    panel->setSetup(setup);
    add(ChannelKind::Scalar, "Oil");
    add(ChannelKind::Scalar, "Water");
    history.undo();
    settle();
    auto& grid = dynamic_cast<qwx::AbstractModelGrid&>(*panel->GetChildren().GetFirst()->GetData());
    // Row 2 is the step that adds Water, which has been undone.
    const wxRect last = grid.cellClientRect(2, 0);
    // Forty pixels below the last row there is only empty space, so Water must stay undone.
    click(grid.viewport(), last.GetBottomLeft() + wxPoint(20, 40));
    EXPECT_TRUE(history.canRedo());
    click(grid.viewport(), last.GetPosition() + last.GetSize() / 2);
    EXPECT_FALSE(history.canRedo());
    // The letter begins the text of row 0. A list that searches by typing would select that row
    // and so undo both steps.
    type(grid.cellText(0, 0).Left(1).Lower().utf8_string());
    EXPECT_FALSE(history.canRedo()) << "No letter leads to a step";
    click(grid.viewport(), grid.cellClientRect(0, 0).GetPosition() + wxPoint(20, 5), wxMOUSE_BTN_RIGHT);
    EXPECT_FALSE(history.canRedo()) << "A right click must not undo any step";
}

TEST_F(UndoHistoryPanels, LeadToStepsWhileSomebodyTypes) {
    auto* const panel = new UndoHistoryPanel(frame);
    auto* const name = new qwx::TextEdit(frame);
    frame->SetSizer(qwx::SizerChain::vertical().add(name).add(panel, 1, wxEXPAND).build());
    panel->setSetup(setup);
    // Committing the text adds a channel and so an undo step of its own. The click on the list
    // takes the focus away from the field, so both happen together.
    name->committed.connect(
        name, [this](const quor::String& text) { add(ChannelKind::Scalar, text.toUtf8().c_str()); });
    for (const char* const channel : {"Oil", "Water"}) add(ChannelKind::Scalar, channel);
    history.undo();
    settle();
    auto& grid = dynamic_cast<qwx::AbstractModelGrid&>(*panel->GetChildren().GetFirst()->GetData());
    for (const int step : {2, 1}) {
        click(*name);
        type("Fu");
        click(grid.viewport(), grid.cellClientRect(step, 0).GetPosition() + wxPoint(20, 5));
        // Whatever becomes of the typed text, the history has to end at the row that was clicked.
        EXPECT_EQ(history.position(), unsigned(step));
    }
    EXPECT_TRUE(setup->findChannelItem("Oil"));
    click(*name);
    type("Fuel");
    // The click below the rows takes the focus from the field but chooses no step, so the new
    // channel must be there and stay.
    click(grid.viewport(), grid.cellClientRect(2, 0).GetBottomLeft() + wxPoint(20, 40));
    EXPECT_TRUE(setup->findChannelItem("Fuel")) << "no step was clicked";
}

} // namespace
