/*
 * Checks how a maths script, the program made from it and the channel references of its item stay
 * in step. A script is applied as text; if it has no errors, program and references follow it,
 * otherwise the text is stored and both stay as they were. Inputs are written as a quoted channel
 * name or as $ and a number, and setMathInput() gives the latter a channel. The tests share one
 * maths channel, Sum, with A and B to read, and compare its references as a short string.
 */
#include "features/channels/editor/maths_script_check.h"

#include <gmock/gmock.h>

#include "features/channels/editor/channel_conversion.h"
#include "framework/base/exception.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/maths_sensor.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"

using testing::HasSubstr;

namespace {

class MathsScripts : public testing::Test, protected NewSetup {
  protected:
    // Runs after the members are initialised, so A, B and Sum exist by then. The item is bound to
    // the item of sum and has to be declared after it.
    MathsScripts() { convertChannel(sum, ScalingKind::Maths); }

    /// The channels that the display reads, in its order.
    std::string references() const {
        // Gaps stay visible: A at 1 and B at 3 give "1A 3B ", with a space after each.
        std::string names;
        for (uint16_t number = 1; number <= 64; ++number)
            if (item.hasReference(number))
                names += std::to_string(number) + getReferenceName(item, number).toUtf8() + " ";
        return names;
    }
    quor::String script() const { return getMathScript(sum.sensorItem().get()); }
    // Checks a text against the item without applying it, so it need not be the script that is
    // stored.
    std::string statusOf(const quor::String& text) const {
        return MathScriptCheck(item, text).statusText().toUtf8();
    }

    UnifiedChannel& first = add(ChannelKind::Scalar, "A");
    UnifiedChannel& second = add(ChannelKind::Scalar, "B");
    UnifiedChannel& sum = add(ChannelKind::Scalar, "Sum");
    SetupItem& item = *sum.item();
};

} // namespace

TEST_F(MathsScripts, HaveAReferenceForEachPlaceOfAnInput) {
    // A reference is numbered by the place of the input in the script, not by its $ number. 'A'
    // stands second and gets 2, while $2 has no channel yet and leaves 1 and 3 empty.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { applyMathScript(item, "$2 - 'A' - $2"); }));
    EXPECT_EQ(references(), "2A ");
    // Indexes count from 0, so 1 means $2, and both of its places get B.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setMathInput(item, script(), 1, second.item()); }));
    EXPECT_EQ(references(), "1B 2A 3B ");
    EXPECT_EQ(sum.sensorItem()->getString(VID_LONG_VARSTR), "'B' - 'A' - 'B'");
    EXPECT_TRUE(changesNothing(*setup, [&] { applyMathScript(item, script()); }));

    // $2 keeps its channel B from the script before, but now stands first, so the reference
    // becomes 1.
    applyMathScript(item, "$2 * 2");
    EXPECT_EQ(references(), "1B ");
    setMathInput(item, script(), 1, nullptr);
    EXPECT_EQ(references(), "");
    EXPECT_FALSE(MathScriptCheck(item, script()).inputs.at(1).channel);
}

TEST_F(MathsScripts, KeepProgramAndReferencesWhileTheyHaveErrors) {
    applyMathScript(item, "'A' - 'B'");
    const auto program = loadMathFormula(sum.sensorItem().get()).entries;
    // One script is unfinished, one names a missing channel and one reads its own result. Each is
    // kept as text, while the program goes on subtracting B from A.
    for (const char* wrong : {"'B' -", "'A' + 'Gone'", "'Sum' + 1"}) {
        applyMathScript(item, wrong);
        EXPECT_EQ(script(), wrong);
        EXPECT_EQ(references(), "1A 2B ") << wrong;
        EXPECT_EQ(loadMathFormula(sum.sensorItem().get()).entries, program) << wrong;
    }
}

TEST_F(MathsScripts, TellWhatIsWrong) {
    // An input that has no channel yet is not an error.
    EXPECT_EQ(statusOf("'A' + $3"), "No Errors");
    // The interpretation shows constants already combined, here 1 * 2 as 2.
    EXPECT_THAT(MathScriptCheck(item, "'A' + 1 * 2").details().toUtf8(),
                testing::StartsWith("Maths Interpretation:\n'A' + 2"));
    // Two errors give a general status, while a single one is told in full, as below.
    EXPECT_EQ(statusOf("'X' + 'Y'"), "Errors in Maths");
    EXPECT_THAT(statusOf("'Sum'"), HasSubstr("circular reference"));
    // Only the first 63 of the 90 characters are shown, and the dots take the place of the rest
    // and of the closing quote.
    const std::string name(90, 'x');
    EXPECT_EQ(statusOf("'" + name + "'"), "Error: Missing channel '" + name.substr(0, 63) + "...");

    std::string reads = "$1";
    // Adds 63 places to the first one. The limit of 64 counts places and not different inputs, so
    // $1 alone can exceed it.
    for (int count = 1; count < 64; ++count) reads += " + $1";
    EXPECT_EQ(statusOf(reads), "No Errors");
    EXPECT_THAT(statusOf(reads + " + $1"), HasSubstr("65 times"));

    channels.setPrimarySource(second, &sum);
    EXPECT_THROW(setMathInput(item, "$1", 0, second.item()), quor::Exception);
}

TEST_F(MathsScripts, FollowTheRenamingOfAChannel) {
    applyMathScript(item, "'A' + 'B' * 'A'");
    // Both places of the name change in the same undo step as the channel, and the apostrophe gets
    // a backslash, as it would otherwise end the name.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channels.renameChannel(first, "Driver's"); }));
    EXPECT_EQ(script(), "'Driver\\'s' + 'B' * 'Driver\\'s'");
    // Renaming must also reach a script that cannot be parsed, and keep the rest of its text, even
    // the last space.
    applyMathScript(item, "'B' + ( ");
    channels.renameChannel(second, "C");
    EXPECT_EQ(script(), "'C' + ( ");
}

TEST_F(MathsScripts, KeepInputsThatOnlyTheReferencesTell) {
    // Writes script and references without applyMathScript(). By place, $2 comes first and is B,
    // and $1 comes second and is A. Both must last through the unfinished script below, so that
    // "$1 - $2" ends as A and then B.
    runAsStep(*setup, "Import", [&] {
        setMathScript(sum.sensorItem().get(), "$2 - $1");
        item.setReference(1, second.item());
        item.setReference(2, first.item());
    });
    EXPECT_EQ(statusOf(script()), "No Errors");
    applyMathScript(item, "$1 -");
    applyMathScript(item, "$1 - $2");
    EXPECT_EQ(references(), "1A 2B ");
}

TEST_F(MathsScripts, AreMadeOfTheOldestForm) {
    runAsStep(*setup, "Old", [&] {
        setMathScript(sum.sensorItem().get(), "($1 + $2) * 3");
        sum.sensorItem()->deleteValue(VID_MATH_FUNCTION_SRC);
        const auto entries = sum.sensorItem()->getGroup(TID_GROUP);
        for (const auto& entry : entries->items()) // as older programs wrote it, who knew no precedence
            if (entry->getInteger(VID_OPERATOR) == 5 || entry->getInteger(VID_OPERATOR) == 6) entry->remove();
        item.setReference(1, second.item());
        item.setReference(2, first.item());
    });
    // The script has to be made from the entries that are left. Its parentheses matter: with B = 2
    // and A = 1 it gives 9, but without them it would give 5.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { upgradeMathScript(item); }));
    EXPECT_EQ(statusOf(script()), "No Errors");
    EXPECT_EQ(sum.sensorItem()->getString(VID_LONG_VARSTR), "('B' + 'A') * 3");
    // The message quotes the script with its $ numbers, while the text above has the channel
    // names.
    EXPECT_THAT(setup->getSetupCheck().rows().back()->message.toUtf8(), HasSubstr("as \"($1 + $2) * 3\""));
    EXPECT_TRUE(changesNothing(*setup, [&] { upgradeMathScript(item); }));
}

TEST_F(MathsScripts, GetTheirInputsBackWithTheirKind) {
    applyMathScript(item, "'A' * 2");
    convertChannel(sum, ScalingKind::Linear);
    // B becomes the source of the linear channel, but must not turn into a maths input when the
    // kind changes back.
    channels.setPrimarySource(sum, &second);
    convertChannel(sum, ScalingKind::Maths);
    EXPECT_EQ(references(), "1A ");
    EXPECT_EQ(statusOf(script()), "No Errors");
}

TEST_F(MathsScripts, DoNotTakeInputsFromTheProgramOfAnEarlierScript) {
    setMathInput(item, "$1 - $2", 0, first.item());
    setMathInput(item, "$1 - $2", 1, second.item());
    // This has an error, so references 1A and 2B stay. They belong to "$1 - $2", and $3 must not
    // take A just because it now stands first. $2 still has B when it returns below.
    applyMathScript(item, "$3 - 'Gone'");
    EXPECT_FALSE(MathScriptCheck(item, script()).inputs.at(2).channel);
    applyMathScript(item, "$3 - $2");
    EXPECT_EQ(references(), "2B ");
}

TEST_F(MathsScripts, DoNotTakeInputsFromTheProgramBeforeWhenTheirErrorHasGone) {
    setMathInput(item, "$1 - $2", 0, first.item());
    setMathInput(item, "$1 - $2", 1, second.item());
    applyMathScript(item, "$3 - 'Gone'");
    // The error goes away without the script being applied, so the references are still those of
    // "$1 - $2". Applying it again gives 'Gone' reference 2, its place, and leaves $3 without a
    // channel.
    add(ChannelKind::Scalar, "Gone");
    EXPECT_FALSE(MathScriptCheck(item, script()).inputs.at(2).channel);
    applyMathScript(item, script());
    EXPECT_EQ(references(), "2Gone ");
}

TEST_F(MathsScripts, TellWhenTheDisplayStillComputesTheOneBefore) {
    applyMathScript(item, "'A' - 2");
    // Gone does not exist yet, so the program stays that of 'A' - 2, even after the channel is
    // added, until the script is applied again.
    applyMathScript(item, "'A' + 'Gone'");
    add(ChannelKind::Scalar, "Gone");
    EXPECT_EQ(statusOf(script()), "No Errors, but not applied yet");
    EXPECT_EQ(statusOf("'A' + 3"), "No Errors") << "another script is applied when the user leaves it";
    applyMathScript(item, script());
    EXPECT_EQ(statusOf(script()), "No Errors");

    // The references find a channel that is back, but the program is the old one.
    applyMathScript(item, "'A' - 'B'");
    removeChannelItem(*second.item());
    // B is missing at this point, so the program remains the subtraction.
    applyMathScript(item, "'A' * 'B'");
    add(ChannelKind::Scalar, "B");
    EXPECT_EQ(statusOf(script()), "No Errors, but not applied yet");
    EXPECT_EQ(references(), "1A 2B ");
}

TEST_F(MathsScripts, LetAnInputBeClearedWhileTheyHaveErrors) {
    setMathInput(item, "$1 * 2", 0, first.item());
    applyMathScript(item, "$1 * 'Gone'");
    // The clearing is kept although the references cannot change while the script has an error.
    // The next script without errors then drops reference 1.
    setMathInput(item, script(), 0, nullptr);
    EXPECT_FALSE(MathScriptCheck(item, script()).inputs.at(0).channel);
    EXPECT_EQ(references(), "1A ");
    applyMathScript(item, "$1 * 3");
    EXPECT_EQ(references(), "");
}

TEST_F(MathsScripts, SurviveBeingCutOrHuge) {
    const std::string whole = "max('A', $2) ** -(1.5e3 + $1) >= !'B' && $64";
    // $0 and $65 lie just outside 1 to 64, and $4294967297 is 2^32 + 1, which would wrap to 1 in
    // 32 bits. The 20,000 parentheses test deep nesting.
    std::vector<std::string> texts{"$0", "$65", "$4294967297", "''", std::string(20'000, '(')};
    // Cutting at each length leaves open quotes, half operators and shortened numbers, such as $6
    // from $64.
    for (size_t length = 0; length <= whole.size(); ++length) texts.push_back(whole.substr(0, length));
    for (const std::string& text : texts) {
        // The item is not reset between texts, so each one meets the script and references that
        // the last one left.
        applyMathScript(item, text);
        EXPECT_LE(item.itemCount(TID_CHANNEL), 64U) << text;
        EXPECT_TRUE(changesNothing(*setup, [&] { applyMathScript(item, text); })) << text;
    }
}
