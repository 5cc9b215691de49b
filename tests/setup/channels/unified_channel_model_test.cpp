/*
 * Edits channels through the model of all channels and checks that rows, names and filtered lists
 * keep up with the setup, also after undo and redo. Names get the most attention: they must be
 * unique, must not collide with the endings used for companions, and must not revive references to
 * a removed channel. The last test mixes random edits to look for combinations that break these
 * rules.
 */
#include "setup/channels/unified_channel_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "framework/base/exception.h"
#include "setup/channels/channel_setup.h"
#include "support/edit_checks.h"
#include "support/window_test.h"

using testing::ElementsAre;

namespace {

class UnifiedChannelModelTest : public testing::Test, protected ChannelSetup {
  protected:
    // Lists the names in row order, so comparing the result also checks the order of the channels.
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        for (const auto& channel : channels.rows()) all.push_back(channel->name().toUtf8());
        return all;
    }
};

} // namespace

TEST_F(UnifiedChannelModelTest, ChannelsFollowTheSetup) {
    add(ChannelKind::Scalar, "Oil");
    add(ChannelKind::Scalar, "Fuel");
    EXPECT_THAT(names(), ElementsAre("Oil", "Fuel"));
    EXPECT_EQ(channels.findByName("Fuel"), channels.rows()[1].get());
    history.undo();
    EXPECT_THAT(names(), ElementsAre("Oil"));
    EXPECT_EQ(channels.findByName("Fuel"), nullptr);
    history.redo();
    EXPECT_THAT(names(), ElementsAre("Oil", "Fuel"));
}

TEST_F(UnifiedChannelModelTest, ANewChannelInheritsNoUsersOfARemovedOne) {
    const std::string lost = channels.createChannel(ChannelKind::Scalar)->name().toUtf8();
    const quor::RCPtr<SetupItem> reader = add(ChannelKind::Scalar, "Reader").item();
    {
        const SetupUndoScope scope(*setup, "Read");
        // This reference goes on waiting for its name after the channel is removed. The next new
        // channel must therefore get another default name, or Reader would silently be connected
        // to it.
        reader->setReference(RID_INPUT, setup->findChannelItem(lost));
    }
    channels.findByName(lost)->remove();
    channels.createChannel(ChannelKind::Scalar);
    EXPECT_FALSE(reader->getReference(RID_INPUT));
    {
        const SetupUndoScope scope(*setup, "Forget");
        reader->removeReference(RID_INPUT);
    }
    EXPECT_EQ(channels.defaultChannelName(ChannelKind::Scalar), lost) << "no reference waits for it";
    channels.createChannel(ChannelKind::Scalar, lost);
}

TEST_F(UnifiedChannelModelTest, NamesAreRefusedThatCantBeHad) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    add(ChannelKind::Scalar, "Fuel");
    // Blanks around a name don't make it different, and a name with a companion's ending counts as
    // that of Fuel itself.
    for (const char* name : {"Fuel", "", " Fuel ", "Fuel:Value", "Fuel:Sensor.1"})
        EXPECT_THROW(channels.renameChannel(oil, name), quor::Exception) << name;
    // Here the same kinds of endings are added to the channel's own name. They are dropped, so
    // each of these leaves it as Oil.
    for (const char* name : {"Oil", "Oil ", "Oil_string", "Oil_string_2"}) channels.renameChannel(oil, name);
    EXPECT_EQ(oil.name(), "Oil");
    channels.renameChannel(oil, "Water");
    EXPECT_THAT(names(), ElementsAre("Water", "Fuel"));
    history.undo();
    EXPECT_THAT(names(), ElementsAre("Oil", "Fuel"));
}

TEST_F(UnifiedChannelModelTest, OnePredefinedChannelKeepsTheSelection) {
    add(ChannelKind::Scalar, "Oil");
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    {
        const SetupUndoScope scope(*setup, "Predefine");
        fuel.item()->setInteger(VID_PREDEFINED, 1);
    }
    quor::ModelSelection selection(channels.index(0, 0));
    selection.add(channels.index(1, 0));
    // One predefined channel in the selection is enough to refuse it all. Oil must not be gone
    // already when the exception is thrown, though it can be removed by itself.
    EXPECT_THROW(channels.eraseSelection(selection), quor::Exception);
    EXPECT_EQ(channels.rowCount(), 2);
    channels.eraseRow(0);
    EXPECT_THAT(names(), ElementsAre("Fuel"));
}

TEST_F(UnifiedChannelModelTest, ListsShowWhatPassesTheirFilter) {
    const auto list = channels.getChannelFilterModel(FilterWord::WithoutPredefined);
    // Asking again for the same filter returns the same list, which was made before there were
    // channels and has to pick up Oil later.
    EXPECT_EQ(list, channels.getChannelFilterModel(FilterWord::WithoutPredefined));
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    EXPECT_EQ(list->getChannel(0), &oil);
    EXPECT_EQ(list->findByItem(*oil.item()), &oil);
    {
        const SetupUndoScope scope(*setup, "Hide");
        oil.item()->setInteger(VID_HIDDEN, 1);
    }
    EXPECT_EQ(list->rowCount(), 0);
    EXPECT_EQ(list->findByName("Oil"), nullptr);
}

class ChannelNameEditor : public WindowTest, protected ChannelSetup {};

TEST_F(ChannelNameEditor, RenamesTheChannelOfItsCell) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    wxWindow* const editor = channels.createEditor(frame, &channels, channels.index(0, 0), {}, nullptr);
    ASSERT_TRUE(editor);
    settle();
    editor->SetFocus();
    typeOver("Fuel");
    // Typing alone must not rename the channel; the editor hands over the name when Return is
    // pressed.
    EXPECT_EQ(oil.name(), "Oil");
    press(WXK_RETURN);
    EXPECT_EQ(oil.name(), "Fuel");
}

TEST_F(UnifiedChannelModelTest, AnInputAndAnOutputMayShareAName) {
    const UnifiedChannel* const input = unifiedChannelOfItem(addItem(TID_A2D, "Button L1"));
    const UnifiedChannel& output = add(ChannelKind::Scalar, "Button L1");
    // The name alone is ambiguous here, so the filter decides which of the two is found.
    EXPECT_EQ(channels.findChannel("Button L1", ChannelFlag::Numeric), &output);
    EXPECT_EQ(channels.findChannel("Button L1", FilterWord::Inputs), input);
}

TEST_F(UnifiedChannelModelTest, NewChannelsAreFoundWithinTheirStep) {
    add(ChannelKind::Scalar, "Oil");
    const SetupUndoScope scope(*setup, "Import");
    // The undo scope is still open, so each new channel has to be known at once for the next
    // default name to differ. All kinds share one numbering, but the source gets its row before
    // the outputs, which puts Channel 2 first.
    for (const ChannelKind kind : {ChannelKind::Scalar, ChannelKind::Source, ChannelKind::Scalar})
        EXPECT_TRUE(channels.createChannel(kind));
    EXPECT_THAT(names(), ElementsAre("Channel 2", "Oil", "Channel 1", "Channel 3"));
}

TEST_F(UnifiedChannelModelTest, ChannelsKeepTheirOrderHoweverManyComeToOnePlace) {
    const auto list = channels.getChannelFilterModel(FilterWord::Outputs);
    add(ChannelKind::Scalar, "Last");
    for (int number = 0; number < 60; ++number) {
        const SetupUndoScope scope(*setup, "Insert");
        // Each item goes in front of all earlier ones, so number 59 ends in row 0 and number 0 in
        // row 59. The filtered list exists beforehand and has to follow each insertion.
        info->insertItem(TID_OUTPUT, 0)->setUtf8(VID_NAME, std::to_string(number));
    }
    for (int row = 0; row < 60; ++row) {
        UnifiedChannel* const channel = channels.findByName(quor::toString(59 - row));
        EXPECT_EQ(channel->row(), row);
        EXPECT_EQ(list->indexOf(channel).row(), row);
    }
}

TEST_F(UnifiedChannelModelTest, NoNameHidesAChannelOrEndsIt) {
    const char* const stems[] = {"Oil", "Fuel", "Gear"};
    const char* const endings[] = {"",         ":Sensor",           ":Value", ":Source", "_string",
                                   ":Value.1", "_OnChangeRevert   "};
    const uint16_t sensors[] = {TID_SCALAR, TID_BIT_STRING, TID_ON_CHANGE, TID_FUNCTION};
    UnifiedChannel& source = add(ChannelKind::Scalar, "Volts");
    for (const char* const name : {"A", "B", "C", "D"})
        add(ChannelKind::Scalar, name).setSource(RID_INPUT, &source);
    // No step below adds or removes a channel, so this count has to hold throughout, whatever
    // companions the edits bring about.
    const size_t count = names().size();
    // The fixed seed repeats the same steps in each run of one build, so a failing step can be
    // found again.
    std::mt19937 random(7);
    const auto any = [&](size_t limit) { return random() % limit; };
    for (int step = 0; step < 400; ++step) {
        UnifiedChannel& channel = *channels.rows()[any(count)];
        switch (any(5)) {
            case 0:
            case 1:
                try {
                    channels.renameChannel(channel, quor::String(stems[any(3)]) + endings[any(7)]);
                } catch (const quor::Exception&) {
                    // Another channel already has the name.
                }
                break;
            case 2:
                // The source that the other channels read keeps its sensor type, but it may be
                // renamed and given other units.
                if (&channel != &source) channel.changeSensorType(sensors[any(4)]);
                break;
            case 3:
                channel.setSensorUnits({any(2) ? "bar" : "kPa", "pressure"});
                break;
            default:
                // The pair leaves the setup as it was, but makes the model follow the last edit
                // backwards and forwards.
                history.undo();
                history.redo();
        }
        const std::vector<std::string> all = names();
        ASSERT_EQ(std::set(all.begin(), all.end()).size(), all.size()) << "two of one name in step " << step;
        ASSERT_EQ(all.size(), count);
        // Reopening is done only in every 40th step, ten times in all. It shows whether the edits
        // left anything that loading would have to repair.
        if (step % 40 == 0) ASSERT_TRUE(reopensUnmodified(*setup));
    }
}
