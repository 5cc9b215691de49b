/*
 * Gives small definitions an extension text with functions and conditions, then checks which
 * objects are inactive. A test adds objects and texts first, calls start(), and then changes bytes
 * with set() or put(), after which the conditions have to be computed anew. The fixture joins the
 * inactive names to one string, so a comparison also covers what should have stayed active. Random
 * functions are checked against a second, simpler computation of the same states.
 */
#include "ecu/extension/runtime_functions.h"

#include <random>

#include "ecu/calibration/test_calibration.h"

using namespace quorcom;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class FunctionsAtWork : public testing::Test, protected TestCalibration {
  protected:
    FunctionsAtWork() { addRegion("Flash", {0, 0x100}); }

    // A name occurs once for each inactive object that has it: an option and a parameter named
    // Both give "Both;Both;". An empty string means that everything is active.
    std::string switchedOff() const {
        std::string names;
        for (const EcuObject* const object : qin->dataObjectList())
            if (!object->isActive()) names += object->name().toUtf8() + ";";
        return names;
    }
};

/// Functions that are nested in each other at random. Some depend on the option with their number.
struct RandomFunctions {
    static constexpr int count = 7;
    // A function may list itself or others that lead back to it, and may list the same index
    // twice.
    struct Function {
        bool hasCondition;
        std::vector<int> nested, tables;
    };

    explicit RandomFunctions(std::minstd_rand& random) {
        for (Function& function : functions) {
            function.hasCondition = random() % 3 != 0;
            for (auto left = random() % 3; left > 0; --left) function.nested.push_back(random() % count);
            for (auto left = random() % 3; left > 0; --left) function.tables.push_back(random() % count);
        }
    }

    std::string text() const {
        std::string all = "{functions: [";
        for (int index = 0; index < count; ++index) {
            all += "{id: " + std::to_string(index);
            if (functions[index].hasCondition) all += ", enable_if: {option: " + std::to_string(index) + "}";
            for (const int nested : functions[index].nested) all += ", functions: " + std::to_string(nested);
            for (const int table : functions[index].tables) all += ", tables: " + std::to_string(table);
            all += "},";
        }
        return all + "]}";
    }

    /// Determines the states by passing them on to nested functions until they stay the same.
    std::string switchedOff(const std::array<bool, count>& options) const {
        // A function is a root until some function lists it. Two functions that list just each
        // other are therefore not reached, and neither switches its tables.
        std::array<bool, count> isReached, isEnabled{}, isControlled{};
        isReached.fill(true);
        for (const Function& function : functions)
            for (const int nested : function.nested) isReached[nested] = false;
        const auto holds = [&](int index) { return !functions[index].hasCondition || options[index]; };
        for (int index = 0; index < count; ++index) isEnabled[index] = isReached[index] && holds(index);
        // These 56 steps let each of the 7 functions pass on its states 8 times. States go from
        // false to true and not back, so a loop can't make them alternate.
        for (int step = 0; step < count * (count + 1); ++step) {
            const int parent = step % count;
            // Control starts at a reached function with a condition and spreads downwards. A
            // function without a condition in or above it has no vote on its tables.
            isControlled[parent] |= isReached[parent] && functions[parent].hasCondition;
            for (const int child : functions[parent].nested) {
                isReached[child] |= isReached[parent];
                isControlled[child] |= isControlled[parent];
                isEnabled[child] |= isEnabled[parent] && holds(child);
            }
        }
        // The set keeps the distinct votes: {false} switches the table off, {false, true} leaves
        // it on, and an empty set means that no controlled function lists it, so it stays on too.
        std::array<std::set<bool>, count> votes;
        for (int index = 0; index < count; ++index)
            for (const int table : functions[index].tables)
                if (isControlled[index]) votes[table].insert(isEnabled[index]);
        std::string names;
        for (int table = 0; table < count; ++table)
            if (votes[table] == std::set{false}) names += std::to_string(table) + ";";
        return names;
    }

    std::array<Function, count> functions;
};

} // namespace

TEST_F(FunctionsAtWork, SwitchWhatTheyListAndAnnounceIt) {
    for (const char* const name : {"Driver's \\map", "Launch", "Both", "Kept"}) addOption(name);
    for (const char* const name : {"Local", "In", "Both"}) qin->add<Parameter>(name, DataRef{0x200, 1});
    qin->add<Table>("Without bytes", DataRef{0x40, 0}).setOldNames({"Old"});
    addMap("Shared", 0x50, 1, 1);
    addMap("Free", 0x60, 1, 1);
    // Names match without regard to case, and "old" finds the table by its former name. Plain has
    // no condition, so its listing Shared doesn't keep that on. Free stays on although the
    // expression of Apart gives 0; A excludes Apart.
    extend(R"({functions: [
        {id: A, enable_if: {option: "Driver's \\map", exclude: {objects: kept, functions: Apart}}, locals: local, inputs: In,
         objects: [both, Unknown], options: Kept, functions: [Inner, Apart, Unknown]},
        {id: Inner, tables: old, maps: Shared}, {id: Apart, enable_if: {expr: 'option("Kept") * 0'}, maps: Free}, {id: Plain, maps: [Shared, Free]},
        {id: B, enable_if: {option: Kept, expr: 'option("Launch") > 2 && version("1.*")'}, maps: Shared}]})");
    start();
    EXPECT_THAT(textsOf(calibration->extension()->messages), IsEmpty());
    // The option of A is 0, so A is off and takes along Inner, which it lists: hence "Without
    // bytes" and Shared.
    EXPECT_EQ(switchedOff(), "Local;Both;Both;Without bytes;Shared;");
    EXPECT_EQ(calibration->runtimeFunctions().find("A")->channels.size(), 2U);
    set("Launch", 3);
    // With Launch at 3 the expression of B holds, and one function that is on outweighs Inner,
    // which is still off.
    EXPECT_EQ(switchedOff(), "Local;Both;Both;Without bytes;");

    std::vector<uint32_t> announced;
    calibration->valuesChanged.connect([&](const ICalibration::Changes& changes) {
        for (const DataRef& range : changes) announced.push_back(range.address);
    });
    set("Driver's \\map", 1);
    EXPECT_EQ(switchedOff(), "");
    // First comes the option that was set, then what came back: Local and the parameter Both at
    // 0x200, and the option Both at 2. The table without bytes has no range to announce.
    EXPECT_THAT(announced, ElementsAre(0, 0x200, 0x200, 2));

    set("Driver's \\map", 0);
    const auto copy = calibration->clone();
    EXPECT_THAT(open(saved()), IsEmpty());
    EXPECT_EQ(switchedOff(), "Local;Both;Both;Without bytes;");
    // The inactive state is kept in the definition's objects, so the end of the calibration has to
    // undo it there.
    calibration.reset();
    EXPECT_EQ(switchedOff(), "");
    EXPECT_FALSE(copy->definition()->find<Option>("Both")->isActive());
}

// A condition that can't be compiled or evaluated counts as true, so A stays on although functions
// 1 and 4 list it.
TEST_F(FunctionsAtWork, MessagesPointIntoTheExtensionAndBrokenConditionsHold) {
    addOption("A");
    extend(
        "{functions: [\n {id: 1, options: A, enable_if: {expr: '0 + )'}},\n {id: 2, enable_if: {expr: `0 +\n "
        " no()`}},\n"
        " {id: 3, enable_if: {option: B}}, {id: 4, options: A, enable_if: {expr: X1}}]}");
    std::vector<std::string> messages;
    for (const auto& message : start().extension()->messages.messages())
        messages.push_back(formatMessage(message.location, message.text));
    EXPECT_THAT(
        messages,
        ElementsAre("test.edx (2,45): Unexpected symbol: RightParen \")\". Expected Expression",
                    "test.edx (4,3): Unknown function: no", "test.edx (5,30): OptionReference not found: 'B'",
                    "test.edx (5,73): Input variable index out of range"));
    EXPECT_EQ(switchedOff(), "");
}

// The first two conditions are 0 as well, but consist of constants, so no change of the
// calibration could switch their options on again. The third reads an option, even if the product
// is 0 for every finite value.
TEST_F(FunctionsAtWork, AreOnUnlessTheirConditionReadsTheCalibration) {
    for (const char* const name : {"A", "B", "C"}) addOption(name);
    extend(R"({system_constants: {id: OFF, value: 0}, functions: [
        {id: 1, options: A, enable_if: {expr: '0'}}, {id: 2, options: B, enable_if: {expr: 'sysc(OFF)'}},
        {id: 3, options: C, enable_if: {expr: '0 * option("C")'}}]})");
    start();
    EXPECT_EQ(switchedOff(), "C;");
}

TEST_F(FunctionsAtWork, GetConstantsAndDescriptionsFromAllTexts) {
    Option& option = addOption("A");
    option.description = "Own.";
    qin->namedLists.push_back({"SYSTEM_CONSTANTS", "ON", "1", "KEPT", "2"});
    // This text breaks off after its constant, which counts nevertheless: ON becomes 0. With the
    // value 1 from the list above, the condition of F would give 0 + 1, and A would stay on.
    extend("{system_constants: {id: ON, value: 0}, broken");
    extend(
        "{functions: {id: F, options: A, enable_if: {expr: '0 * option(\"A\") + sysc(ON)'}}, extend: "
        "[{option: a, description: "
        "'New'}, {map: A, description: 'x'}]}");
    start();
    EXPECT_EQ(switchedOff(), "A;");
    EXPECT_EQ(calibration->systemConstant("KEPT"), "2");
    EXPECT_EQ(option.text(TextKind::Description, nullptr), "New");
    qin->namedLists.back().back() = "3";
    calibration->setValue("SYSTEM_CONSTANTS", 1);
    EXPECT_EQ(calibration->systemConstant("KEPT"), "3");
    calibration.reset();
    EXPECT_EQ(option.text(TextKind::Description, nullptr), "Own.");
}

TEST_F(FunctionsAtWork, ComeFromTheProgramToo) {
    addOption("A");
    extend("{system_constants: {id: S, value: 1}}");
    // The hook is static and would reach other tests, so it is emptied again below.
    Calibration::programExtensions = [](const Calibration& each) -> Calibration::ExtensionTexts {
        const std::string text =
            "{system_constants: {id: S, value: '" + each.definition()->name.toUtf8() + "'}}";
        return {std::make_shared<ExtensionFileSource>("", "program.edx", text)};
    };
    EXPECT_EQ(start().systemConstant("S"), qin->name.toUtf8());
    Calibration::programExtensions = {};
    EXPECT_EQ(start().systemConstant("S"), "1");
}

TEST_F(FunctionsAtWork, RandomOnesWithLoopsSwitchWhatARecomputationNames) {
    for (int index = 0; index < RandomFunctions::count; ++index) {
        addOption(quor::toString(index));
        qin->add<Table>(quor::toString(index), DataRef{0x80U + index, 1});
    }
    std::minstd_rand random;
    int withAnyOff = 0;
    for (int round = 0; round < 300; ++round) {
        const RandomFunctions functions(random);
        // The old calibration has to go first, to leave the objects active, and the old text has
        // to be removed, since extend() adds to those already there.
        calibration.reset();
        qin->extensionSources.clear();
        extend(functions.text());
        start();
        std::array<bool, RandomFunctions::count> options{};
        for (int change = 0; change < 20; ++change) {
            ASSERT_EQ(switchedOff(), functions.switchedOff(options)) << functions.text();
            withAnyOff += !switchedOff().empty();
            const int index = random() % RandomFunctions::count;
            options[index] = !options[index];
            set(quor::toString(index), int(options[index]));
        }
    }
    // At least a third of the 6000 comparisons must have had something switched off, or the test
    // would mostly compare empty strings.
    EXPECT_GT(withAnyOff, 2000);
}

TEST_F(FunctionsAtWork, LongChainsAndManyWaysTakeNoTime) {
    addOption("A");
    std::string text = "{functions: [{id: 0, enable_if: {option: A}},";
    // Each function leads to the next two, so the number of ways from 0 to 5000 grows like the
    // Fibonacci numbers. Following them one by one would not end. Id 0 occurs twice, and both
    // entries act as one function.
    for (int index = 0; index < 5000; ++index)
        text += "{id: " + std::to_string(index) + ", functions: [" + std::to_string(index + 1) + "," +
                std::to_string(index + 2) + "]},";
    extend(text + "{id: 5000, options: A, functions: 1}]}");
    start();
    EXPECT_EQ(switchedOff(), "A;");
}

TEST_F(FunctionsAtWork, ConditionsFollowTheCellsThatATableGains) {
    addOption("Points");
    addOption("A");
    qin->add<Table>("Curve", DataRef{0x10, 1})
        .axis()
        .setSettings({.axisFlags = Axis::bitSet | Axis::sizeFromOption, .size = 0, .allocatedSize = 8});
    extend(R"e({functions: {id: F, options: A, enable_if: {expr: 'max(table("Curve"))'}}})e");
    start();
    set("Points", 4);
    EXPECT_EQ(switchedOff(), "A;");
    // This cell belongs to the curve only since Points became 4. A condition that watched just the
    // cells from the start would miss the change.
    put(0x13, {1});
    EXPECT_EQ(switchedOff(), "");
}

TEST_F(FunctionsAtWork, ConditionsFollowTheInputThatAnOptionChooses) {
    addOption("A");
    Enumeration& inputs = qin->add<Enumeration>();
    inputs.entries = {{"First", 0}, {"Second", 1}};
    addOption("Choice").setEnumerationIndex(inputs.index());
    qin->add<Parameter>("First", DataRef{0x20, 1});
    qin->add<Parameter>("Second", DataRef{0x21, 1});
    qin->add<Table>("Curve", DataRef{0x10, 1}).axis().setSettings({.size = 2, .channelOptionIndex = 1});
    extend(R"e({functions: {id: F, options: A, enable_if: {expr: 'table("Curve")'}}})e");
    start();
    put(0x10, {0, 1});
    set("Choice", 1);
    EXPECT_EQ(switchedOff(), "A;");
    // Second goes from 0 to 1, so the curve now gives its cell 1 instead of cell 0. The condition
    // has to follow this parameter although another one was the input at the start.
    put(0x21, {1});
    EXPECT_EQ(switchedOff(), "");
}

TEST_F(FunctionsAtWork, AFewLinesCannotMakeEndlessFormulas) {
    addOption("A");
    const auto sumOf = [](const std::string& term, int count) {
        std::string sum = term;
        while (--count > 0) sum += "+" + term;
        return sum;
    };
    // Each instance contains the names of two others, and has a condition of half a million characters.
    for (const std::string ending : {"", " +"}) {
        calibration.reset();
        qin->extensionSources.clear();
        // S has 501 characters, L includes it 32 times, and the condition includes L 32 times,
        // which makes 32 * 32 * 501 = 513,024. T1 leads to T1a and T1b, these to two more each, so
        // the instances would multiply without end.
        extend("{system_constants: [{id: S, value: '0" + std::string(500, ' ') + "'}, {id: L, value: '" +
               sumOf("sysc(S)", 32) + "'}], function_templates: {id: 'T$+', functions: ['$&a', '$&b'], " +
               "enable_if: {expr: '" + sumOf("sysc(L)", 32) + ending + "'}}, functions: {id: F, " +
               "functions: T1, options: A, enable_if: {option: A}}}");
        // With the second ending the conditions fail to compile at their very end. They still have
        // to count towards the limit, which is reported once.
        EXPECT_THAT(textsOf(start().extension()->messages),
                    testing::Contains("EDX conditions are too large").Times(1));
        EXPECT_EQ(switchedOff(), "A;");
    }
}
