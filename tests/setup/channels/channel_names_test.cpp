/*
 * Checks how the endings that the program adds to names are taken off, and how a new channel name
 * spreads to the sensor and input behind it. Plain text functions are tested with a table, and the
 * rest with channels in a setup. An input follows its channel only if nothing else depends on its
 * name, and it gives way when the wanted name is taken.
 */
#include "setup/channels/channel_names.h"

#include <gtest/gtest.h>

#include "setup/channels/channel_setup.h"

using quor::RCPtr;

TEST(ChannelNames, TakeNoEndingsOfTheProgram) {
    // The typed form loses all endings, one after another: "Speed:Value_12:Sensor" drops
    // ":Sensor", then ":Value_12", and leaves "Speed". The imported form keeps the words and only
    // turns the separator of the last ending into a space. A bare number as in "Speed_2" is no
    // ending, and neither is a word followed by more letters, as in "A:ValueB".
    const struct {
        const char* name;
        const char* typed;
        const char* imported;
    } cases[] = {
        {"Speed:Value", "Speed", "Speed Value"},
        {"Speed:Value_12:Sensor", "Speed", "Speed:Value_12 Sensor"},
        {"Gear_string", "Gear", "Gear string"},
        {"Gear_string_2", "Gear", "Gear string_2"},
        {"Gear_OnChangeRevert   .3", "Gear", "Gear OnChangeRevert   .3"},
        {"Speed_2", "Speed_2", "Speed_2"},
        {"A:ValueB", "A:ValueB", "A:ValueB"},
        {"Oil\u00B0:Sensor\u00B0", "Oil\u00B0:Sensor\u00B0", "Oil\u00B0:Sensor\u00B0"},
        {"12", "12", "12"},
        {"", "", ""},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(withoutProgramEndings(each.name), each.typed) << each.name;
        EXPECT_EQ(withPlainEnding(each.name), each.imported) << each.name;
    }
    // An empty suffix matches at the end of each name and must take nothing away.
    EXPECT_EQ(withoutSuffix("Speed", ""), "Speed");
}

class ChannelRenamingTest : public testing::Test, protected ChannelSetup {
  protected:
    void rename(UnifiedChannel& channel, const char* name) {
        const SetupUndoScope scope(*setup, "Rename");
        channel.rename(name);
    }
    // Sets the reference directly, so the test decides exactly which item is read.
    void connect(UnifiedChannel& channel, const RCPtr<SetupItem>& input) {
        const SetupUndoScope scope(*setup, "Connect");
        channel.item()->setReference(RID_INPUT, input);
    }
    RCPtr<SetupItem> addCanItem(const char* name) {
        const RCPtr<SetupItem> item = addItem(TID_SOURCE, name);
        const SetupUndoScope scope(*setup, "Receive");
        item->setInteger(VID_CAN_OUTPUT, 0x100);
        return item;
    }

    // Created anew for each test, since each test gets its own fixture.
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
};

TEST_F(ChannelRenamingTest, NamesOfOutputsAreShownAsTheyAre) {
    EXPECT_EQ(add(ChannelKind::Scalar, "Oil:Value").name(), "Oil:Value");
    // The endings "_raw" and ":Value" are not shown, and " - CAN" appears once even if the stored
    // name already has it.
    const std::pair<const char*, const char*> inputs[] = {
        {"Air", "Air - CAN"}, {"Air_raw - CAN", "Air - CAN"}, {"Speed:Value_raw", "Speed - CAN"}};
    for (const auto& [name, shown] : inputs) EXPECT_EQ(channelDisplayName(*addCanItem(name)), shown);
}

TEST_F(ChannelRenamingTest, SensorAndInputFollow) {
    const RCPtr<SetupItem> input = addCanItem("Oil_raw");
    connect(oil, input);
    rename(oil, "Water");
    // The input takes the channel's name with ":Value" added, and the sensor takes it with ".1",
    // so the three names stay distinct.
    EXPECT_EQ(input->getString(VID_NAME), "Water:Value");
    EXPECT_EQ(oil.sensorItem()->getString(VID_NAME), "Water.1");
    EXPECT_EQ(oil.item()->getReference(RID_INPUT), input);
    // A single undo restores both names, as the rename of the channel and its input is one step.
    history.undo();
    EXPECT_EQ(input->getString(VID_NAME), "Oil_raw");
    EXPECT_EQ(oil.name(), "Oil");
}

TEST_F(ChannelRenamingTest, InputsKeepTheirNamesThatOthersNeed) {
    const RCPtr<SetupItem> shared = addCanItem("Engine");
    connect(oil, shared);
    // Fuel becomes a second reader, and its input must not be renamed after Oil.
    connect(add(ChannelKind::Scalar, "Fuel"), shared);
    rename(oil, "Water");
    EXPECT_EQ(shared->getString(VID_NAME), "Engine");

    // This input has one reader and even bears the channel's present name, yet it keeps it because
    // of its type.
    const RCPtr<SetupItem> measured = addItem(TID_A2D, "Water");
    connect(oil, measured);
    rename(oil, "Air");
    EXPECT_EQ(measured->getString(VID_NAME), "Water");
}

TEST_F(ChannelRenamingTest, AnInputGetsAFreeName) {
    const RCPtr<SetupItem> other = addCanItem("Water:Value");
    const RCPtr<SetupItem> input = addCanItem("Oil");
    connect(oil, input);
    rename(oil, "Water");
    // The wanted name "Water:Value" belongs to the other item, so a number is added. The link must
    // still lead to the channel's own input and not to the one that has the name.
    EXPECT_EQ(input->getString(VID_NAME), "Water:Value.1");
    EXPECT_EQ(oil.item()->getReference(RID_INPUT), input);
}
