/*
 * Applies and checks maths scripts on a channel Sum that can read the channels A and B. A script
 * gives its inputs by name ('A') or by number ($1), and the item keeps a numbered reference for
 * each place where the script reads an input that has a channel. The tests follow three things
 * that can drift apart: the script text, the references and the compiled program. A faulty script
 * replaces only the text, so many tests put one between two valid scripts to see what survives it.
 */
#include "setup/channels/maths_channel.h"

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/logic_terms.h"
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
    // The members below are bound by now. They are initialised in the order of their declaration,
    // so item has to stay below sum, which it reads.
    MathsScripts() { sum.changeSensorType(TID_MATHS); }

    /// Returns the numbers and channels of the references, such as "1B 2A ".
    std::string references() const {
        // A reference whose channel was removed still counts but has no name, so "1 2C " means
        // that place 1 waits for its channel and place 2 reads C.
        std::string names;
        for (uint16_t number = 1; number <= 64; ++number)
            if (item.hasReference(number))
                names += std::to_string(number) + getReferenceName(item, number).toUtf8() + " ";
        return names;
    }
    quor::String script() const { return getMathScript(sum.sensorItem().get()); }
    std::string statusOf(const quor::String& text) const {
        return MathsChannel(item).check(text).statusText().toUtf8();
    }

    UnifiedChannel& first = add(ChannelKind::Scalar, "A");
    UnifiedChannel& second = add(ChannelKind::Scalar, "B");
    UnifiedChannel& sum = add(ChannelKind::Scalar, "Sum");
    SetupItem& item = *sum.item();
};

} // namespace

TEST_F(MathsScripts, HaveAReferenceForEachPlaceOfAnInput) {
    // Places count from left to right: $2 is read at 1 and 3, 'A' at 2. As $2 has no channel yet,
    // only place 2 gets a reference.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { MathsChannel(item).apply("$2 - 'A' - $2"); }));
    EXPECT_EQ(references(), "2A ");
    // Input indexes count from zero, so index 1 is $2, and giving it B fills places 1 and 3.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { MathsChannel(item).setInput(script(), 1, second.item()); }));
    EXPECT_EQ(references(), "1B 2A 3B ");
    EXPECT_EQ(sum.sensorItem()->getString(VID_LONG_VARSTR), "'B' - 'A' - 'B'");
    EXPECT_TRUE(changesNothing(*setup, [&] { MathsChannel(item).apply(script()); }));

    MathsChannel(item).apply("$2 * 2");
    EXPECT_EQ(references(), "1B ");
    MathsChannel(item).setInput(script(), 1, nullptr);
    EXPECT_EQ(references(), "");
    EXPECT_FALSE(MathsChannel(item).check(script()).inputs.at(1).channel);
}

TEST_F(MathsScripts, KeepProgramAndReferencesWhileTheyHaveErrors) {
    MathsChannel(item).apply("'A' - 'B'");
    const auto program = loadMathFormula(sum.sensorItem().get()).entries;
    // An unfinished term, an unknown channel and a channel that reads itself. The references stay
    // those of 'A' - 'B', which the display still computes.
    for (const char* wrong : {"'B' -", "'A' + 'Gone'", "'Sum' + 1"}) {
        MathsChannel(item).apply(wrong);
        EXPECT_EQ(script(), wrong);
        EXPECT_EQ(references(), "1A 2B ") << wrong;
        EXPECT_EQ(loadMathFormula(sum.sensorItem().get()).entries, program) << wrong;
    }
    for (const char* const nothing : {"", " \n"})
        EXPECT_TRUE(changesNothing(*setup, [&] { MathsChannel(item).apply(nothing); }));
}

TEST_F(MathsScripts, TellWhatIsWrong) {
    EXPECT_EQ(statusOf("'A' + $3"), "No Errors");
    EXPECT_THAT(MathsChannel(item).check("'A' + 1 * 2").details().toUtf8(),
                testing::StartsWith("Maths Interpretation:\n'A' + 2"));
    EXPECT_EQ(statusOf("'X' + 'Y'"), "Errors in Maths");
    EXPECT_THAT(statusOf("'Sum'"), HasSubstr("circular reference"));
    const std::string name(90, 'x');
    EXPECT_EQ(statusOf("'" + name + "'"), "Error: Missing channel '" + name.substr(0, 63) + "...");

    // One read is there before the loop adds 63 more, which fills all 64 places. The read appended
    // below is the 65th and is refused.
    std::string reads = "$1";
    for (int count = 1; count < 64; ++count) reads += " + $1";
    EXPECT_EQ(statusOf(reads), "No Errors");
    EXPECT_THAT(statusOf(reads + " + $1"), HasSubstr("65 times"));

    // B now reads Sum, so letting Sum read B would close a circle.
    channels.setPrimarySource(second, &sum);
    EXPECT_THROW(MathsChannel(item).setInput("$1", 0, second.item()), quor::Exception);
}

TEST_F(MathsScripts, FollowTheRenamingOfAChannel) {
    MathsChannel(item).apply("'A' + 'B' * 'A'");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channels.renameChannel(first, "Driver's"); }));
    EXPECT_EQ(script(), "'Driver\\'s' + 'B' * 'Driver\\'s'");
    MathsChannel(item).apply("'B' + ( ");
    channels.renameChannel(second, "C");
    EXPECT_EQ(script(), "'C' + ( ");
}

TEST_F(MathsScripts, KeepInputsThatOnlyTheReferencesTell) {
    // Bypasses MathsChannel, so only the references tell the inputs: place 1 reads $2, which makes
    // it B, and place 2 makes $1 A.
    runAsStep(*setup, "Import", [&] {
        setMathScript(sum.sensorItem().get(), "$2 - $1");
        item.setReference(1, second.item());
        item.setReference(2, first.item());
    });
    EXPECT_EQ(statusOf(script()), "No Errors");
    // This knowledge has to outlast a faulty script: $1 is still A afterwards, now at place 1.
    MathsChannel(item).apply("$1 -");
    MathsChannel(item).apply("$1 - $2");
    EXPECT_EQ(references(), "1A 2B ");
}

TEST_F(MathsScripts, AreMadeOfTheOldestForm) {
    runAsStep(*setup, "Old", [&] {
        setMathScript(sum.sensorItem().get(), "($1 + $2) * 3");
        sum.sensorItem()->deleteValue(VID_MATH_FUNCTION_SRC);
        const auto entries = sum.sensorItem()->getGroup(TID_GROUP);
        for (const auto& entry : entries->items()) // older formulas have no parentheses
            if (entry->getInteger(VID_OPERATOR) == 5 || entry->getInteger(VID_OPERATOR) == 6) entry->remove();
        item.setReference(1, second.item());
        item.setReference(2, first.item());
    });
    // The grouping must survive although the parentheses were removed, since 'B' + 'A' * 3 would
    // compute something else.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { MathsChannel(item).upgrade(); }));
    EXPECT_EQ(statusOf(script()), "No Errors");
    EXPECT_EQ(sum.sensorItem()->getString(VID_LONG_VARSTR), "('B' + 'A') * 3");
    EXPECT_THAT(setup->getSetupCheck().rows().back()->message.toUtf8(), HasSubstr("as \"($1 + $2) * 3\""));
    EXPECT_TRUE(changesNothing(*setup, [&] { MathsChannel(item).upgrade(); }));
}

TEST_F(MathsScripts, GetTheirInputsBackWithTheirKind) {
    MathsChannel(item).apply("'A' * 2");
    // Sum reads B for a while as a plain channel. Once it is maths again, the reference has to
    // match the script, which names A.
    sum.changeSensorType(TID_SCALAR);
    channels.setPrimarySource(sum, &second);
    sum.changeSensorType(TID_MATHS);
    MathsChannel(item).connectInputs();
    EXPECT_EQ(references(), "1A ");
    EXPECT_EQ(statusOf(script()), "No Errors");
}

TEST_F(MathsScripts, DoNotTakeInputsFromTheProgramOfAnEarlierScript) {
    MathsChannel(item).setInput("$1 - $2", 0, first.item());
    MathsChannel(item).setInput("$1 - $2", 1, second.item());
    // $3 stands at place 1, where the former program still has its reference to A. That one
    // belongs to $1 and must not be handed to $3.
    MathsChannel(item).apply("$3 - 'Gone'");
    EXPECT_FALSE(MathsChannel(item).check(script()).inputs.at(2).channel);
    MathsChannel(item).apply("$3 - $2");
    EXPECT_EQ(references(), "2B ");
}

TEST_F(MathsScripts, DoNotTakeInputsFromTheProgramBeforeWhenTheirErrorHasGone) {
    MathsChannel(item).setInput("$1 - $2", 0, first.item());
    MathsChannel(item).setInput("$1 - $2", 1, second.item());
    MathsChannel(item).apply("$3 - 'Gone'");
    // The script is valid from here on, but the references are still those of $1 - $2, so place 1
    // says nothing about $3 until the script is applied again.
    add(ChannelKind::Scalar, "Gone");
    EXPECT_FALSE(MathsChannel(item).check(script()).inputs.at(2).channel);
    MathsChannel(item).apply(script());
    EXPECT_EQ(references(), "2Gone ");
}

TEST_F(MathsScripts, TellWhenTheDisplayStillComputesTheOneBefore) {
    MathsChannel(item).apply("'A' - 2");
    MathsChannel(item).apply("'A' + 'Gone'");
    add(ChannelKind::Scalar, "Gone");
    EXPECT_EQ(statusOf(script()), "No Errors, but not applied yet");
    EXPECT_EQ(statusOf("'A' + 3"), "No Errors") << "leaving the editor applies an edited script";
    MathsChannel(item).apply(script());
    EXPECT_EQ(statusOf(script()), "No Errors");

    // The references find the restored channel, but the display still computes the former script.
    MathsChannel(item).apply("'A' - 'B'");
    // Without B the product is kept as text only, and the program still subtracts. A new B suits
    // both scripts, so the references look right and only the program differs.
    removeChannelItem(*second.item());
    MathsChannel(item).apply("'A' * 'B'");
    add(ChannelKind::Scalar, "B");
    EXPECT_EQ(statusOf(script()), "No Errors, but not applied yet");
    EXPECT_EQ(references(), "1A 2B ");
}

TEST_F(MathsScripts, LetAnInputBeClearedWhileTheyHaveErrors) {
    MathsChannel(item).setInput("$1 * 2", 0, first.item());
    MathsChannel(item).apply("$1 * 'Gone'");
    // Clears the input for the script, while the reference stays for the program that still
    // computes $1 * 2. The next valid script drops it.
    MathsChannel(item).setInput(script(), 0, nullptr);
    EXPECT_FALSE(MathsChannel(item).check(script()).inputs.at(0).channel);
    EXPECT_EQ(references(), "1A ");
    MathsChannel(item).apply("$1 * 3");
    EXPECT_EQ(references(), "");
}

TEST_F(MathsScripts, WaitForMissingInputsWhateverElseIsEdited) {
    MathsChannel(item).setInput("$2 - $1", 0, first.item());
    MathsChannel(item).setInput(script(), 1, second.item());
    removeChannelItem(*first.item());
    removeChannelItem(*second.item());
    const UnifiedChannel& third = add(ChannelKind::Scalar, "C");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { MathsChannel(item).setInput(script(), 1, third.item()); }));
    // $1 moves from place 2 to place 1, and the reference that waits for A has to move with it.
    MathsChannel(item).apply("$1 + $2 * 2");
    EXPECT_EQ(references(), "1 2C ");
    EXPECT_EQ(findLostChannel(item, 1).value().name, "A");
    add(ChannelKind::Scalar, "A");
    EXPECT_EQ(statusOf(script()), "No Errors");
    EXPECT_TRUE(item.getReference(1));

    removeChannelItem(*item.getReference(1));
    MathsChannel(item).setInput(script(), 0, nullptr);
    EXPECT_EQ(references(), "2C ");
}

TEST_F(MathsScripts, SurviveBeingCutOrHuge) {
    const std::string whole = "max('A', $2) ** -(1.5e3 + $1) >= !'B' && $64";
    // Input numbers outside 1 to 64, one of which is 2^32 + 1 and would wrap to 1 in 32 bits, then
    // an empty name and very deep nesting. Every prefix of the script above follows.
    std::vector<std::string> texts{"$0", "$65", "$4294967297", "''", std::string(20'000, '(')};
    for (size_t length = 0; length <= whole.size(); ++length) texts.push_back(whole.substr(0, length));
    for (const std::string& text : texts) {
        MathsChannel(item).apply(text);
        EXPECT_LE(item.itemCount(TID_CHANNEL), 64U) << text;
        EXPECT_TRUE(changesNothing(*setup, [&] { MathsChannel(item).apply(text); })) << text;
    }
}

class FilteredInputs : public MathsScripts {
  protected:
    void filter(uint16_t number) {
        runAsStep(*setup, "Filter", [&] { InputModifierChain(&item, number).addFilter(); });
    }
    /// Returns the inputs that the display reads, such as "B A* ". A star marks filters.
    std::string filtered() const {
        std::string names;
        for (uint16_t number = 1; number <= 64; ++number) {
            const InputModifierChain input(&item, number);
            if (input.source())
                names += input.source()->getUtf8String(VID_NAME) + (input.filters().empty() ? " " : "* ");
        }
        return names;
    }
};

TEST_F(FilteredInputs, KeepTheirFiltersWhereverTheScriptReadsThem) {
    MathsChannel(item).setInput("$1 * $2", 0, first.item());
    MathsChannel(item).setInput("$1 * $2", 1, second.item());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { filter(1); }));
    // The cases build on one another: each starts from the script, inputs and filters that the one
    // before left.
    const struct {
        const char* script;
        const char* read;
    } cases[] = {
        {"$2 - $1", "B A* "},          {"$1 + $1 * $2", "A* A* B "},
        {"$2 - 'Gone", "A* A* B "}, // an error: the display keeps the former script
        {"'B' - 'A'", "B A* "},     // the channels are now given by their names
        {"'A' + $1 * $2", "A* A* B "}, {"$2 * 2", "B "},
        {"$2 + 'B' + $1", "B B A "}, // A wasn't read before, so its filters are lost
    };
    for (const auto& [script, read] : cases) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { MathsChannel(item).apply(script); })) << script;
        EXPECT_EQ(filtered(), read) << script;
        EXPECT_TRUE(changesNothing(*setup, [&] { MathsChannel(item).apply(script); })) << script;
    }
    // Each case left exactly one step, so two undos lead back to 'A' + $1 * $2, where A still had
    // its filters.
    setup->keepHistory().undo();
    setup->keepHistory().undo();
    EXPECT_EQ(filtered(), "A* A* B ");
    MathsChannel(item).setInput("$1 * $2", 0, add(ChannelKind::Scalar, "C").item());
    EXPECT_EQ(filtered(), "C* B ") << "another channel for the same input";
}

TEST_F(FilteredInputs, FilterAnInputWhereverItIsRead) {
    MathsChannel(item).apply("'B' - 'A' * 'B'");
    // B is read at places 1 and 3, so a filter added at one of them has to appear at both.
    filter(1);
    EXPECT_EQ(filtered(), "B* A B* ");
    runAsStep(*setup, "Clear", [&] { InputModifierChain(&item, 1).clear(); });
    EXPECT_EQ(filtered(), "B A B ");
    EXPECT_EQ(MathsChannel(item).firstInput().getNumber(), 1);
    // $2 has no channel, which leaves place 1 empty and makes A at place 2 the first input.
    MathsChannel(item).setInput("$2 - $1", 0, first.item());
    EXPECT_EQ(MathsChannel(item).firstInput().getNumber(), 2);

    MathsChannel(item).apply("'A' - 'B'");
    filter(1);
    MathsChannel(item).apply("'A' * 'A' - 'Gone'");
    EXPECT_EQ(filtered(), "A* B "); // the display still computes the former script
}
