/*
 * Drives macros made of small recording commands and compares what happened with one expected
 * string. Each Step writes "+" for redo, "-" for undo and "~" when destroyed, followed by its
 * name, into the journal that the fixture owns, so the string shows both which calls came and in
 * what order. The fixture builds the macros and lists the names of their commands. Compacting and
 * merging are checked through those names, and through the journal where it matters which commands
 * were destroyed or that none ran.
 */
#include "framework/models/command.h"

#include <stdexcept>

#include <gtest/gtest.h>

#include "framework/models/undo_handler.h"

using quor::Command;
using quor::MacroCommand;
using quor::String;

namespace {

/// A command that records its calls in a journal. It takes over earlier commands with the same first letter.
class Step : public Command {
  public:
    Step(String name, String& journal, bool fails = false) : name(name), journal(journal), fails(fails) {}
    ~Step() override { journal += "~" + name + " "; }

    void redo() override { run("+"); }
    void undo() override { run("-"); }
    // The later command is asked and the earlier one is the argument: W2 accepts W1, but W1
    // doesn't accept V1.
    bool mergeWith(Command& earlier) override { return earlier.getName().StartsWith(name.Left(1)); }
    String getName() const override { return name; }

  private:
    void run(const String& sign) {
        // Throws before anything is written, so a failing step leaves no "+" or "-" in the
        // journal.
        if (fails) throw std::runtime_error("");
        journal += sign + name + " ";
    }

    const String name;
    // Written to even by the destructor, so the journal must outlive the step. The fixture's
    // member outlives the macros, which are local to the tests.
    String& journal;
    const bool fails;
};

/// A derived class, which other macros must not take over.
class RenameMacro : public MacroCommand {
    using MacroCommand::MacroCommand;
};

struct MacroCommandTest : testing::Test {
    String journal;

    template <class Macro = MacroCommand>
    std::unique_ptr<Macro> macro(const String& name, std::initializer_list<const char*> steps) {
        auto made = std::make_unique<Macro>(name);
        for (const char* step : steps) made->add(std::make_unique<Step>(step, journal));
        return made;
    }
    static String namesIn(const MacroCommand& macro) {
        String names;
        for (const auto& command : macro.commands()) names += command->getName() + " ";
        return names;
    }
};

} // namespace

TEST_F(MacroCommandTest, ItIsNamedAfterItsFirstCommandsUnlessItHasAName) {
    EXPECT_EQ("Move", macro("Move", {"A", "B"})->getName());
    EXPECT_EQ("", macro("", {})->getName());
    EXPECT_EQ("A", macro("", {"A"})->getName());
    EXPECT_EQ("A, B", macro("", {"A", "B"})->getName());
    EXPECT_EQ("A, B, ...", macro("", {"A", "B", "C"})->getName());
}

TEST_F(MacroCommandTest, CommandsAreUndoneAndDestroyedBackwards) {
    auto steps = macro("", {"A", "B", "C"});
    steps->undo();
    steps->redo();
    // Destroyed before the check, so that the "~" entries are in the journal too.
    steps.reset();
    EXPECT_EQ("-C -B -A +A +B +C ~C ~B ~A ", journal);
}

// redo() does A and B, fails at X, and undoes B and A. undo() starts at the other end: it undoes
// D, fails at X and does D again. A and B stay untouched by the second call.
TEST_F(MacroCommandTest, AFailureReversesWhatWasDoneBefore) {
    auto steps = macro("", {"A", "B"});
    steps->add(std::make_unique<Step>("X", journal, true));
    steps->add(std::make_unique<Step>("D", journal));
    EXPECT_THROW(steps->redo(), std::runtime_error);
    EXPECT_THROW(steps->undo(), std::runtime_error);
    EXPECT_EQ("+A +B -B -A -D +D ", journal);
}

TEST_F(MacroCommandTest, PlainMacrosDissolveWhenTheirMacroIsCompacted) {
    auto outer = macro("", {"A"});
    outer->add(macro("", {"B", "C"}));
    outer->add(macro<RenameMacro>("Rename", {"E"}));
    outer->add(std::make_unique<Step>("D", journal));
    outer->compact();
    EXPECT_EQ("A B C Rename D ", namesIn(*outer));
    // Five unnamed commands would give "A, B, ..." by the rule of the first test, but a compacted
    // macro is expected to be called "A" alone.
    EXPECT_EQ("A", outer->getName());
    EXPECT_EQ("", journal);
}

// Merging runs from the back: V3 takes over V2, then W3 takes over W2 and W1, which gives the
// order of the "~" entries. V1 stays, because W3 stands between it and V3.
TEST_F(MacroCommandTest, NeighboursThatMergeBecomeOneCommand) {
    auto steps = macro("", {"V1", "W1", "W2", "W3", "V2", "V3"});
    steps->compact();
    EXPECT_EQ("V1 W3 V3 ", namesIn(*steps));
    EXPECT_EQ("~V2 ~W2 ~W1 ", journal);
}

TEST_F(MacroCommandTest, OnlyPlainMacrosAreTakenOver) {
    auto later = macro("Later", {"C"});
    const auto rename = macro<RenameMacro>("", {"R"});
    EXPECT_FALSE(later->mergeWith(*rename));
    const auto earlier = macro("Earlier", {"A", "B"});
    EXPECT_TRUE(later->mergeWith(*earlier));
    // The commands taken over go in front, since they were done earlier.
    EXPECT_EQ("A B C ", namesIn(*later));
    EXPECT_EQ("Later", later->getName());
    EXPECT_TRUE(earlier->commands().empty());
}
