/*
 * Checks that an edit to the input filters of one gauge leaves alone a second gauge that refers to
 * the same filter items. The tests go from the list model through the panel and the pickers up to
 * a property merged from both gauges. CopiedGauges builds the shared state, and descriptions()
 * lets both chains be compared by content after an edit. Steps are counted with
 * history.position(), and undo has to lead back to the starting state.
 */
#include "setup/pickers/channel_filter_list_panel.h"

#include <random>

#include <gmock/gmock.h>

#include "setup/channels/channel_setup.h"
#include "setup/pickers/channel_filter_form.h"
#include "setup/pickers/channel_filter_list_picker.h"
#include "setup/pickers/channel_filter_picker.h"
#include "setup/pickers/channel_filter_property.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/property_errors.h"

using quor::ModelSelection;
using testing::ElementsAre;

namespace {

/// Two gauges whose inputs share the same filters, as after copying a gauge.
struct CopiedGauges : ChannelSetup {
    CopiedGauges() : ChannelSetup(DISPLAY_HKVX4) {
        const SetupUndoScope scope(*setup, "Copy");
        // The temporary copies are needed because first is const. A copy still addresses the same
        // gauge input, so the edits land in the setup.
        InputModifierChain(first).setSource(channel.item());
        InputModifierChain(first).addFilter();
        InputModifierChain(first).addFilter();
        // Referring to the head of the first chain, instead of adding equal filters, makes both
        // gauges reach the very same items. An edit made in place through one gauge would show up
        // in the other.
        second.getOwner()->setReference(RID_INPUT, first.head());
    }

    UnifiedChannel& channel = add(ChannelKind::Scalar, "Oil Pressure");
    const InputModifierChain first{addItem(TID_GAUGE, "First"), RID_INPUT};
    const InputModifierChain second{addItem(TID_GAUGE, "Second"), RID_INPUT};
};

std::vector<quor::String> descriptions(const InputModifierChain& chain) {
    std::vector<quor::String> texts;
    for (const auto& filter : chain.filters()) texts.push_back(ChannelFilter::describe(filter));
    return texts;
}

class ChannelFilterLists : public ModalDialogTest, protected CopiedGauges {
  protected:
    SetupUndoTarget target{*setup};

    enum Buttons { Add, Remove, Up, Down };
    // Counts only the buttons among the direct children, so other controls in between do not shift
    // a position. The enum above must follow the order in which the panel adds its buttons; a
    // position past the last one throws.
    static qwx::Button* buttonOf(const wxWindow& panel, int position) {
        std::vector<qwx::Button*> buttons;
        for (wxWindow* const child : panel.GetChildren())
            if (auto* const button = dynamic_cast<qwx::Button*>(child)) buttons.push_back(button);
        return buttons.at(position);
    }
    // Searches depth first and tests a child before its descendants; nullptr means that nothing
    // below the parent matches.
    template <class Window>
    static Window* find(wxWindow& parent) {
        for (wxWindow* const child : parent.GetChildren()) {
            if (auto* const window = dynamic_cast<Window*>(child)) return window;
            if (auto* const window = find<Window>(*child)) return window;
        }
        return nullptr;
    }
};

} // namespace

TEST(ChannelFilterListModels, EditOneGaugeAndNeverItsCopy) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        CopiedGauges setup;
        // Taken after the "Copy" step, so the undo loop below takes back the random edits but not
        // the sharing.
        const unsigned start = setup.history.position();
        const auto original = descriptions(setup.second);
        ChannelFilter::ListModel list(setup.first);
        std::mt19937 random(seed);
        for (int edit = 0; edit < 10; ++edit) {
            // An empty list gives row -1, which also avoids a remainder by zero. Removal still
            // gets that selection and has to cope with it.
            const int row = list.rowCount() > 0 ? int(random() % list.rowCount()) : -1;
            const ModelSelection selected({row, 0});
            switch (random() % 4) {
                case 0:
                    EXPECT_TRUE(list.addFilter(TID_AVERAGE).isValid());
                    break;
                case 1:
                    list.removeFilters(selected);
                    break;
                case 2:
                    // A move past either end, such as row 0 with -1, can come up here and must not
                    // throw.
                    if (row >= 0) list.moveSelection(selected, random() % 2 ? 1 : -1);
                    break;
                default:
                    if (row < 0) break;
                    const auto& type = ChannelFilter::types()[random() % 4];
                    // apply() returns the filter that now stands in the chain. The model has to
                    // list that item in the same row without being told by the test.
                    const auto filter =
                        ChannelFilter::apply(setup.first, type, ChannelFilter::Params(list.rows()[row]));
                    EXPECT_EQ(list.rows()[row], filter);
            }
            ASSERT_EQ(descriptions(setup.second), original) << seed;
            ASSERT_EQ(list.rows(), setup.first.filters()) << seed;
        }
        while (setup.history.position() > start) setup.history.undo();
        EXPECT_EQ(descriptions(setup.first), original) << seed;
        EXPECT_EQ(list.rows(), setup.first.filters()) << seed;
    }
}

// With a channel as the owner, the list ends with a row for the channel itself: the two added
// filters take rows 0 and 1, and "Oil" takes row 2.
TEST(ChannelFilterListModels, KeepTheRowOfTheirChannel) {
    ChannelSetup setup(DISPLAY_HKVX4);
    const quor::RCPtr<SetupItem> owner = setup.add(ChannelKind::Scalar, "Oil").item();
    ChannelFilter::ListModel list({owner, RID_INPUT});
    list.addFilter(TID_MIN);
    list.addFilter(TID_MAX);
    EXPECT_EQ(list.getText({0, 0}), "Minimum Since Reset");
    EXPECT_EQ(list.getText({2, 0}), "Oil");

    // Row 1 may not go down past the channel, and the channel's own row 2 may go neither down nor
    // up.
    for (const auto& [row, direction] : {std::pair(1, 1), {2, 1}, {2, -1}})
        EXPECT_THROW(list.moveSelection(ModelSelection({row, 0}), direction), quor::Exception) << row;
    list.moveSelection(ModelSelection({1, 0}), -1);
    EXPECT_EQ(list.getText({0, 0}), "Maximum Since Reset");

    const unsigned before = setup.history.position();
    ModelSelection all({0, 0});
    all.add({1, 0});
    all.add({2, 0});
    // The exception does not mean that nothing happened: both filters are gone, the channel's row
    // is left, and the removal counts as one undo step.
    EXPECT_THROW(list.removeFilters(all), quor::Exception);
    EXPECT_THAT(list.rows(), ElementsAre(owner));
    EXPECT_EQ(setup.history.position(), before + 1);

    int edits = 0;
    list.edited.connect([&] { ++edits; });
    EXPECT_THROW(list.removeFilters(ModelSelection({0, 0})), quor::Exception);
    EXPECT_EQ(edits, 0) << "other gauges would get the refused edit";
}

// Showing a shared chain and selecting its rows must leave the change count as it was. Add, Up and
// Delete then make one step each, so three undos have to bring back the same count.
TEST_F(ChannelFilterLists, ChangeNothingUnlessTheUserDoes) {
    auto* const panel = new ChannelFilterListPanel(frame, ChannelFilterListPanel::KindsInComboBox);
    const uint64_t before = setup->getChangeCount();
    panel->setChain(first);
    settle();
    auto* const grid = find<qwx::AbstractModelGrid>(*panel);
    for (int row = 0; row < 2; ++row) grid->setSelection(ModelSelection({row, -1}));
    settle();
    EXPECT_EQ(setup->getChangeCount(), before);

    buttonOf(*panel, Add)->press();
    settle();
    keepPicture(*panel, "channel_filters");
    EXPECT_THAT(descriptions(first).back(), "Average Since Reset");
    EXPECT_EQ(grid->modelSelection().first().row(), 2);
    buttonOf(*panel, Up)->press();
    EXPECT_EQ(descriptions(first)[1], "Average Since Reset");
    EXPECT_EQ(grid->modelSelection().first().row(), 1);
    grid->SetFocus();
    settle();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_DELETE); }));
    EXPECT_EQ(descriptions(first).size(), 2u);
    EXPECT_EQ(grid->rowCount(), 2);
    for (int steps = 0; steps < 3; ++steps) history.undo();
    settle();
    EXPECT_EQ(setup->getChangeCount(), before);
}

// The selection follows the item and not the row number. Three filters and the channel fill rows 0
// to 3; deleting row 1 leaves Bravo at row 2, undo moves it to 3, redo back to 2, and the
// selection goes along.
TEST_F(ChannelFilterLists, SelectNothingElseOnUndo) {
    const InputModifierChain chain(add(ChannelKind::Scalar, "Bravo").item(), RID_INPUT);
    auto* const panel = new ChannelFilterListPanel(frame);
    panel->setChain(chain);
    for (int filter = 0; filter < 3; ++filter) buttonOf(*panel, Add)->press();
    settle();
    auto& grid = *find<qwx::AbstractModelGrid>(*panel);
    const auto selected = [&] { return grid.modelSelection().rows(); };
    grid.SetFocus();
    grid.setSelection(ModelSelection({1, -1}));
    press(WXK_DELETE);
    EXPECT_THAT(selected(), ElementsAre(1)) << "the row after the removed one";
    press(WXK_DOWN);
    EXPECT_THAT(selected(), ElementsAre(2)) << "Bravo itself";
    history.undo();
    settle();
    EXPECT_THAT(selected(), ElementsAre(3));
    history.redo();
    settle();
    EXPECT_THAT(selected(), ElementsAre(2));
}

// Row 1 is shared by both gauges, so an edit puts a copy in its place. The selection has to pass
// to that copy, which stays in row 1 when its kind changes and reaches row 0 when Up moves it.
TEST_F(ChannelFilterLists, StayWithAFilterThatIsCopiedToBeEdited) {
    auto* const panel = new ChannelFilterListPanel(frame);
    auto& grid = *find<qwx::AbstractModelGrid>(*panel);
    for (const bool moves : {false, true}) {
        panel->setChain(moves ? second : first);
        grid.setSelection(ModelSelection({1, -1}));
        if (moves)
            buttonOf(*panel, Up)->press();
        else
            ChannelFilter::apply(first, ChannelFilter::types()[4], ChannelFilter::Params(first.filters()[1]));
        settle();
        EXPECT_THAT(grid.modelSelection().rows(), ElementsAre(moves ? 0 : 1));
        history.undo();
    }
}

TEST_F(ChannelFilterLists, ConfigureAFilterInADialog) {
    channel.setSensorUnits({"km/h", "speed"});
    channel.setUnitsMode(ChannelUnitsMode::PassThrough);
    const auto filter = ChannelFilter::apply(first, ChannelFilter::types()[4],
                                             ChannelFilter::Params(first.filters().front()));
    auto* const picker = new ChannelFilterPicker(frame, first, filter);
    EXPECT_EQ(picker->text(), "Rate Reject");
    settle();
    // The handler must be in place before the button is pressed below, because that press returns
    // only after the dialog has closed.
    inNextDialog([&](wxDialog& dialog) {
        settle();
        keepPicture(dialog, "configure_filter");
        auto* const rate = find<qwx::DoubleEdit>(dialog);
        ASSERT_TRUE(rate);
        EXPECT_EQ(rate->endText(), "km/h");
        rate->SetFocus();
        rate->SelectAll();
        type("80,5");
        press(WXK_TAB);
        // The comma is read as a decimal sign, but the number waits in the dialog: the filter
        // still has 500 after Tab and gets 80.5 only through accept().
        EXPECT_EQ(ChannelFilter::Params(filter).rateReject.rate.value(), 500);
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    picker->button->press();
    EXPECT_EQ(ChannelFilter::Params(filter).rateReject.rate.value(), 80.5);
}

TEST_F(ChannelFilterLists, GiveAllSelectedGaugesTheSameFilters) {
    // The setter copies the other chain's filters into the captured gauge. It works on a
    // temporary, since a captured value is const inside the lambda.
    const auto propertyOf = [this](InputModifierChain chain) {
        return quor::makeAccessorProperty(
            quor::functionAccessor([chain] { return chain; },
                                   [chain](const InputModifierChain& other) {
                                       InputModifierChain(chain).copyFiltersFrom(other);
                                   }),
            std::make_shared<const quor::PropertyDescription>("filter", "Filter"),
            ChannelFilterPropertyPolicy(), &target);
    };
    const auto left = propertyOf(first);
    const auto right = propertyOf(second);
    quor::Property* const both[] = {left.get(), right.get()};
    const auto merged = left->createMultiProperty(both);
    auto* const picker = dynamic_cast<ChannelFilterListPicker*>(merged->createEditor(nullptr, frame));
    settle();
    EXPECT_EQ(picker->text(), "Multiple Filters");

    const unsigned before = history.position();
    click(*picker->button);
    // This dialog is still open when the click returns, so it is looked up among the picker's
    // children instead of being handled by inNextDialog().
    auto* const dialog = find<ChannelFilterListDialog>(*picker);
    ASSERT_TRUE(dialog);
    settle();
    keepPicture(*dialog, "input_filter");
    buttonOf(*dialog->panel, Remove)->press();
    settle();
    EXPECT_EQ(descriptions(first).size(), 1u);
    EXPECT_EQ(descriptions(second), descriptions(first));
    EXPECT_EQ(history.position(), before + 1);
    history.undo();
    settle();
    EXPECT_EQ(descriptions(first).size(), 2u);
    EXPECT_EQ(descriptions(second).size(), 2u);

    {
        const SetupUndoScope step(*setup, "Clear");
        // This goes straight to the setup and not through the properties, so the test has to
        // report the change to merged itself. The gauges now differ, two filters against none.
        InputModifierChain(second).clear();
    }
    merged->notifyValueChanged();
    EXPECT_EQ(picker->edit->GetHint(), L"{Multiple}");
    EXPECT_FALSE(picker->button->IsEnabled()) << "each gauge keeps its own";
    history.undo();
    merged->notifyValueChanged();
    EXPECT_EQ(picker->text(), "Multiple Filters");
    EXPECT_TRUE(picker->button->IsEnabled());

    EXPECT_EQ(left->getStringValue(), "");
    EXPECT_THROW(left->getVariant(), quor::PropertyError);
}
