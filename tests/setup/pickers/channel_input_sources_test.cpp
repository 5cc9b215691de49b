/*
 * Checks the list of inputs of a channel whose sensor type is TID_ON_CHANGE, first through the
 * model and then through the editor with its grid, buttons and dialog. The fixture's model and the
 * editor are set to the same channel, so an edit through one is visible in the other. Edits must
 * also reach the hidden companion, whose inputs ofCompanion() reads straight from its references.
 */
#include "setup/pickers/channel_input_sources.h"

#include <gmock/gmock.h>
#include <wx/sizer.h>

#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"

using testing::ElementsAre;

namespace {

using Names = std::vector<quor::String>;

class ChannelInputs : public ModalDialogTest, protected ChannelSetup {
  protected:
    ChannelInputs() {
        channel.changeSensorType(TID_ON_CHANGE);
        model.setChannel(&channel);
    }

    Names shown() const {
        Names names;
        for (int row = 0; row < model.rowCount(); ++row) names.push_back(model.getText({row, 0}));
        return names;
    }
    /// Returns the inputs of the channel's hidden companion.
    Names ofCompanion() const {
        const auto companion = getXref(*channel.item(), RID_REVERT_COMPANION);
        Names names;
        for (const uint16_t number : getReferenceNumbers(*companion))
            names.push_back(getReferenceName(*companion, number));
        return names;
    }

    UnifiedChannel& channel = add(ChannelKind::Scalar, "Changed");
    std::vector<UnifiedChannel*> inputs = {&add(ChannelKind::Scalar, "A"), &add(ChannelKind::Scalar, "B"),
                                           &add(ChannelKind::Scalar, "C"), &add(ChannelKind::Logic, "D"),
                                           &add(ChannelKind::Scalar, "E")};
    ChannelInputSourcesModel model;
};

TEST_F(ChannelInputs, AreNamedWhateverFiltersThem) {
    model.appendInputs(inputs);
    {
        const SetupUndoScope scope(*setup, "Filter");
        // References count from 1 and rows from 0, so reference 2 is the row of "B". The filter
        // now stands between the two, and the row must still show the channel's name.
        InputModifierChain(channel.item(), 2).addFilter();
    }
    EXPECT_THAT(shown(), ElementsAre("A", "B", "C", "D", "E"));
}

TEST_F(ChannelInputs, ComeAndGoInOneStepWithThoseOfTheCompanion) {
    const unsigned before = history.position();
    model.appendInputs(inputs);
    EXPECT_EQ(history.position(), before + 1);
    EXPECT_THAT(shown(), ElementsAre("A", "B", "C", "D", "E"));
    EXPECT_EQ(ofCompanion(), shown());

    // The rows are picked in descending order, 2 and then 0, and refer to the list before the
    // removal: "A" and "C" go, although "C" would be row 1 once "A" has gone.
    quor::ModelSelection rows(model.index(2, 0));
    rows.add(model.index(0, 0));
    EXPECT_TRUE(model.eraseSelection(rows));
    EXPECT_EQ(history.position(), before + 2);
    EXPECT_THAT(shown(), ElementsAre("B", "D", "E"));
    EXPECT_EQ(ofCompanion(), shown());

    history.undo();
    EXPECT_THAT(shown(), ElementsAre("A", "B", "C", "D", "E"));
    EXPECT_EQ(ofCompanion(), shown());
    history.undo();
    EXPECT_EQ(model.rowCount(), 0);
    EXPECT_FALSE(model.eraseRow(0));
}

TEST_F(ChannelInputs, AreAwaitedByNameWhileTheyAreMissing) {
    model.appendInputs(inputs);
    // A removed channel leaves its row behind, which waits for the name. Only "B" is still awaited
    // after row 0 is erased, so the new "B" is picked up and the new "A" is not.
    for (const int lost : {0, 1}) inputs[size_t(lost)]->remove();
    EXPECT_THAT(shown(), ElementsAre("Missing channel 'A'", "Missing channel 'B'", "C", "D", "E"));
    EXPECT_TRUE(model.eraseRow(0));
    add(ChannelKind::Scalar, "A");
    add(ChannelKind::Scalar, "B");
    EXPECT_THAT(shown(), ElementsAre("B", "C", "D", "E"));
    EXPECT_EQ(ofCompanion(), shown());
}

TEST_F(ChannelInputs, KeepGapsAndTheirLimit) {
    // Setting reference 3 alone leaves 1 and 2 unset, and they show as empty rows so that row and
    // reference numbers stay in step.
    channel.item()->setReference(3, inputs[0]->item());
    EXPECT_THAT(shown(), ElementsAre("", "", "A"));
    // Three rows are taken, so 60 of the 70 inputs fit below the limit of 63 and the rest are
    // dropped. Repeating one channel is allowed.
    model.appendInputs(std::vector<UnifiedChannel*>(70, inputs[1]));
    EXPECT_EQ(model.rowCount(), 63);

    channel.remove();
    EXPECT_EQ(model.rowCount(), 0);
    EXPECT_FALSE(model.eraseRow(0));
    // Has no result to check; it must merely do no harm once the channel is gone.
    model.appendInputs(inputs);
}

TEST_F(ChannelInputs, AreDeselectedWhenUndoBringsBackOthers) {
    auto* const panel = new qwx::Panel(frame);
    ChannelInputSourcesEditor editor;
    panel->SetSizer(editor.create(panel));
    editor.setChannel(&channel);
    model.appendInputs(inputs);
    settle();
    editor.grid().SetFocus();
    editor.grid().setSelection(quor::ModelSelection(model.index(0, 0)));
    press(WXK_DELETE);
    settle();
    EXPECT_THAT(shown(), ElementsAre("B", "C", "D", "E"));
    EXPECT_THAT(editor.grid().selection().rows(), ElementsAre(0));
    // Selects row 1, "C". Undo puts "A" back on top, which would turn row 1 into "B", so the
    // selection is cleared instead of passing to a channel that nobody chose.
    press(WXK_DOWN);
    history.undo();
    settle();
    EXPECT_TRUE(editor.grid().selection().isEmpty());
}

TEST_F(ChannelInputs, AreChosenInADialog) {
    auto* const panel = new qwx::Panel(frame);
    ChannelInputSourcesEditor editor;
    panel->SetSizer(editor.create(panel));
    editor.setChannel(&channel);
    settle();
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<ChannelSelectionDialog&>(window);
        // The channel cannot become its own input, so the dialog refuses to select it.
        dialog.selectChannel(&channel);
        EXPECT_FALSE(dialog.selectedChannel());
        dialog.selectChannel(inputs[3]);
        dialog.accept();
    });
    editor.button(qwx::GenericModelEditor::Action::Add)->press();
    EXPECT_THAT(shown(), ElementsAre("D"));

    editor.grid().setSelection(quor::ModelSelection(model.index(0, 0)));
    click(*editor.button(qwx::GenericModelEditor::Action::Remove));
    EXPECT_EQ(model.rowCount(), 0);
}

} // namespace
