/*
 * Checks what is suggested for a script that ends at the cursor, and which call is open there. The
 * kind of word and its start follow from the text alone, so those cases pass no info. Names and
 * units come from one constant info that the tests share.
 */
#include "maths/script_suggestions.h"

#include <gtest/gtest.h>

#include "maths/built_in_functions.h"

using namespace qtr;

namespace {

// Air stands twice with different quantities and Speed twice with the same one, to show that names
// are listed once but the units of all channels with that name are offered.
MathInfo makeInfo() {
    MathInfo info;
    info.channels = {{"Speed", {"km/h", "speed"}},      {"Gear", {}},
                     {"Driver's load", {"N", "force"}}, {"Air", {"kPa", "pressure"}},
                     {"Air", {"C", "temperature"}},     {"Speed", {"km/h", "speed"}}};
    info.constants = builtInConstants();
    info.functions = deviceFunctions();
    info.units = std::make_shared<quor::units::UnitSystem>();
    return info;
}

const MathInfo info = makeInfo();

// Collects the units of some quantities. The ids have to exist, because the result of findQuantity
// is dereferenced at once.
quor::StringList unitsOf(std::initializer_list<const char*> quantities) {
    quor::StringList units;
    for (const char* const id : quantities)
        for (const auto& unit : info.units->findQuantity(id)->units) units.push_back(unit.id.unit);
    return units;
}

} // namespace

TEST(ScriptSuggestions, ReplaceTheWordAtTheEnd) {
    // start is the byte where the replaced word begins, behind its quote or bracket. In '°'[ the
    // quotes take 2 bytes, the sign 2 and the bracket 1, which makes 5. Where nothing can be
    // suggested, as in a comment or after $, it is the end of the script.
    const struct {
        const char* script;
        ScriptWord kind;
        int start;
    } cases[] = {
        {"", ScriptWord::Identifier, 0},
        {"max(", ScriptWord::Identifier, 4},
        {"PI sq", ScriptWord::Identifier, 3},
        {"# speed\nlog10", ScriptWord::Identifier, 8},
        {"max('", ScriptWord::ChannelName, 5},
        {"max('Air T", ScriptWord::ChannelName, 5},
        {"# it's\n'", ScriptWord::ChannelName, 8},
        {"'Driver\\'s", ScriptWord::ChannelName, 1},
        {"'Speed'", ScriptWord::Identifier, 7},
        {"'Speed'[km", ScriptWord::Units, 8},
        {"'°'[", ScriptWord::Units, 5},
        {"# the driver'", ScriptWord::None, 13},
        {"$ge", ScriptWord::None, 3},
        {"$1", ScriptWord::None, 2},
    };
    for (const auto& [script, kind, start] : cases) {
        const ScriptSuggestions suggestions = suggestionsAtEnd(script, nullptr);
        EXPECT_EQ(suggestions.kind, kind) << script;
        EXPECT_EQ(suggestions.start, start) << script;
    }
}

TEST(ScriptSuggestions, AreSortedNames) {
    EXPECT_EQ(suggestionsAtEnd("'", &info).texts,
              (quor::StringList{"Air", "Driver's load", "Gear", "Speed"}));
    const quor::StringList names = suggestionsAtEnd("", &info).texts;
    EXPECT_TRUE(std::ranges::is_sorted(names));
    for (const char* const name : {"PI", "false", "abs", "clamp"})
        EXPECT_EQ(std::ranges::count(names, quor::String(name)), 1) << name;
}

TEST(ScriptSuggestions, AreUnitsOfTheValueBeforeThem) {
    const std::pair<const char*, quor::StringList> cases[] = {
        {"'Speed'[", unitsOf({"speed"})},
        {"'Driver\\'s load'[", unitsOf({"force"})},
        {"'Air'[", unitsOf({"pressure", "temperature"})},
        {"3[kPa][", unitsOf({"pressure"})},
    };
    for (const auto& [script, units] : cases) {
        // Both sides are sorted, because only the set of units is checked, not its order.
        quor::StringList found = suggestionsAtEnd(script, &info).texts, expected = units;
        std::ranges::sort(found);
        std::ranges::sort(expected);
        EXPECT_EQ(found, expected) << script;
    }
    size_t all = 0;
    for (const auto& quantity : info.units->effective().rows()) all += quantity->units.size();
    --all; // the unitless unit isn't suggested
    // Without a known quantity all units are offered: the channel has none or is unknown, a blank
    // parts it from the bracket, or a number has no unit or an unknown one.
    for (const char* const script : {"'Gear'[", "'Speed' [", "'Unknown'[", "3[", "3[bogus]["})
        EXPECT_EQ(suggestionsAtEnd(script, &info).texts.size(), all) << script;
}

TEST(ScriptSuggestions, FindTheCallWhoseArgumentsAreWritten) {
    // A null name means that no call is open. Brackets within names and comments don't count, so
    // max ('a)', 2 # ) is still open. A plain bracket inside a call hides it, and so does a unit
    // that is being written.
    const struct {
        const char* script;
        const char* name;
        int start;
    } cases[] = {
        {"1 + max(", "max", 4},          {"max(sin(1), ", "max", 0},
        {"max(sin(1", "sin", 4},         {"max ('a)', 2 # )\n", "max", 0},
        {"log10('Spe", "log10", 0},      {"'°' * abs(", "abs", 7},
        {"max(1) + 2", nullptr, 0},      {"max((1 + ", nullptr, 0},
        {"max('Speed'[", nullptr, 0},    {"(", nullptr, 0},
        {"max('Speed'[km/h]", "max", 0}, {") max(", "max", 2},
    };
    for (const auto& [script, name, start] : cases) {
        const auto call = openCallAtEnd(script);
        ASSERT_EQ(call.has_value(), name != nullptr) << script;
        if (!call) continue;
        EXPECT_EQ(call->name, name) << script;
        EXPECT_EQ(call->start, start) << script;
    }
}
