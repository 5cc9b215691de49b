/*
 * Tests the patterns that select names and the function templates built on them. In a pattern `$N`
 * stands for digits, `$*` and `$+` for a run of characters, `$?` for one character and `$$` for a
 * dollar sign. A set of patterns ignores the case of letters, whereas the captures that fill in a
 * template need the exact case. Random cases are compared with Python's `re`, and the other tests
 * cover long input, endless templates and the option filter.
 */
#include "ecu/extension/name_patterns.h"

#include "ecu/calibration/test_calibration.h"
#include "ecu/python.h"

using namespace quorcom;
using testing::ElementsAre;

namespace {

/// Prints for each case: three patterns, a name, whether a set of the patterns matches it, and the text that
/// a template with the first pattern as its id creates.
constexpr const char* patternsInRe = R"py(
import itertools, random, re
random.seed(5)
wildcards = {'$N': r'\d+', '$*': '.*', '$+': '.+', '$?': '.'}
def in_set(pieces):
    pieces = [each for key, run in itertools.groupby(pieces) for each in ([key] if key in ('$N', '$*', '$+') else run)]
    before_plain = [each not in wildcards for each in pieces[1:]] + [False]
    return ''.join('.+' if each == '$*' and not plain else wildcards.get(each) or re.escape(each[-1]) for each, plain in zip(pieces, before_plain))
for _ in range(10000):
    patterns = [random.choices(['a', 'B', '1', 'é', '.', '$$', *wildcards, '$*'], k=random.randint(1, 5)) for _ in range(3)]
    anything = lambda least: ''.join(random.choices('aabB112é.$', k=random.randint(least, 3)))
    name = ''.join(str(random.randrange(30)) if each == '$N' else anything(0) if each in wildcards else each[-1] for each in patterns[0])
    name = (name.swapcase().replace('É', 'é') if random.random() < 0.2 else name) or anything(1)
    found = re.fullmatch(''.join('(%s)' % wildcards[each] if each in wildcards else re.escape(each[-1]) for each in patterns[0]), name)
    is_made = found and re.fullmatch(in_set(patterns[0]), name, re.I)
    text = '<%s|%s|%s|%s>' % (name, *(found.groups() + ('',) * 3)[:3]) if is_made else 'none'
    print(*map(''.join, patterns), name, int(any(re.fullmatch(in_set(each), name, re.I) for each in patterns)), text)
)py";

std::string idsOf(const EcuDefExtension& extension) {
    std::string ids;
    for (const auto& function : extension.allFunctions) ids += function->id + " ";
    return ids;
}

} // namespace

TEST(NamePatterns, PythonsReAgreesOnMatchesAndInstances) {
    // The patterns contain 'é', so the output encoding is fixed instead of left to the locale. The
    // script starts with a line break, which ends the `reconfigure` line.
    const auto lines =
        linesOfPython("import sys\nsys.stdout.reconfigure(encoding='utf-8')" + std::string(patternsInRe));
    ASSERT_EQ(lines.size(), 10000U);
    for (const std::string& line : lines) {
        // The fields are the three patterns, the name, 0 or 1 for the set, and the text of the
        // instance. Splitting at spaces works because the script's alphabet has no space and it
        // replaces an empty name.
        const quor::StringList fields = quor::split(line, " ");
        NamePatternSet set;
        for (const int index : {0, 1, 2}) set.add(NamePattern(fields[index].view()));
        // The script models a set's own rules: a run of the same wildcard counts as one, and `$*`
        // may be empty only in front of a plain character. So `$*a` matches "a", but `a$*` does
        // not.
        ASSERT_EQ(set.match(fields[3].view()).has_value(), fields[4] == "1") << line;

        edx::RecordList<edx::Function> declared;
        edx::RecordList<edx::FunctionTemplate> templates;
        declared.findOrAdd("root").functions = {fields[3].toUtf8()};
        // Asks for the whole name and three captures, one of them written with two digits.
        // Captures that the pattern does not have become empty.
        templates.findOrAdd(fields[0].toUtf8()).name = "<$&|$1|$02|$3>";
        quor::parsers::ThrowingReporter reporter;
        const edx::FunctionList all = instantiateTemplates(declared, templates, reporter);
        // The list holds `root` and, if the template applied, its one instance.
        ASSERT_EQ(fields[5], all.size() == 2 ? all[1]->name : "none") << line;
    }
}

TEST(NamePatterns, ManyWildcardsAndLongNamesTakeNoTime) {
    const NamePattern pattern(L"$*a$*a$*a$*a$*a$*a$*a$*a$*a$*a$*a$*a$*b");
    NamePatternSet set;
    set.add(pattern);
    const std::wstring name(30'000, L'a');
    // No name of this kind ends in b, so a matcher that backtracks would try every way to spread
    // the twelve letters over 30,000 places.
    EXPECT_FALSE(set.match(name) || pattern.capture(name));
    EXPECT_TRUE(set.match(name + L"B"));
    // The first wildcard takes as much as it can and leaves one letter for each of the twelve
    // plain ones: 30,000 - 12 = 29,988.
    EXPECT_EQ(pattern.capture(name + L"b")->front().size(), name.size() - 12);
}

TEST(NamePatterns, TemplatesMakeTheFunctionsThatAreNamed) {
    EcuDefExtension extension(nullptr);
    EXPECT_TRUE(extension.readBuffer(R"({
        functions: [{id: Root, functions: [Cyl2_trim, Cyl1_trim, Fuel3, fuel4, Unknown, Cyl2_trim]}, {id: Cyl1_trim}],
        function_templates: [
            {id: 'Cyl$N_trim', channels: 'cyl$1_pw', locals: '$1', functions: 'Inner$1', help: "$$1 $0 $00 $10 $x [$`$'] $",
             enable_if: {option: 'Trim $1', exclude: {channels: 'cyl$1_pw'}}},
            {id: '$+_trim', name: worse}, {id: 'Fuel$N'}, {id: 'fuel$N'}, {id: 'Inner$?'}]})",
                                     "a"));
    // Cyl1_trim is declared, so no instance replaces it, and Cyl2_trim is made once although it is
    // named twice. Inner2 comes from a name inside an instance. Of the two ids that differ only in
    // case the later one counts, so fuel4 is made and Fuel3 is not.
    EXPECT_EQ(idsOf(extension), "Root Cyl1_trim Cyl2_trim fuel4 Inner2 ");
    const edx::Function& made = *extension.allFunctions[2];
    // The captures are filled in everywhere except in the `exclude` part, which keeps its `$1`.
    EXPECT_EQ(
        made.channels[0] + made.locals[0] + made.enableIf.option.text + made.enableIf.exclude.channels[0],
        "cyl2_pw2Trim 2cyl$1_pw");
    EXPECT_EQ(made.help, "$1 $0 $00  $x [] $");
    extension.readBuffer("{functions: {id: fuel4}}", "b");
    // The instances are made anew after each text. Now that fuel4 is declared, it stands with the
    // declared functions, ahead of the instances.
    EXPECT_EQ(idsOf(extension), "Root Cyl1_trim fuel4 Cyl2_trim Inner2 ");
}

TEST(NamePatterns, TemplatesThatNeverEndAreStopped) {
    // The first template names two longer functions each time, and stops at 4096 instances plus
    // the root. The second doubles its capture, so its 19th instance already has 2^18 = 262,144
    // letters after the f; the limit therefore takes length into account.
    for (const auto& [next, count] : {std::pair("['f$1a', 'f$1b']", 4097U), {"'f$1$1'", 20U}}) {
        EcuDefExtension extension(nullptr);
        extension.readBuffer(
            std::string("{functions: {id: r, functions: fa}, function_templates: {id: 'f$+', functions: ") +
                next + "}}",
            "a");
        EXPECT_THAT(textsOf(extension.messages), ElementsAre("EDX function template limit reached (4096)"));
        EXPECT_EQ(extension.allFunctions.size(), count);
    }
}

TEST(NamePatterns, AnOptionAlsoPassesByOldNamesAndByItsNeighbours) {
    Qin qin;
    OptionFilter filter;
    // The options stay in the definition, so each call also adds a possible neighbour for the
    // later ones. The order of the calls matters.
    const auto passes = [&](const String& name, uint32_t address, const quor::StringList& oldNames = {}) {
        Option& option = qin.add<Option>(name, DataRef{address, 1});
        option.setOldNames(oldNames);
        return filter.matches(option);
    };
    // A filter without patterns lets nothing pass.
    EXPECT_FALSE(passes("Fan switch", 1));
    filter.include.add("$+ switch");
    filter.exclude.add("Spare$*");
    EXPECT_TRUE(passes("Pump SWITCH", 2));
    EXPECT_TRUE(passes("Pump input", 3, {"Pump switch"}));
    EXPECT_FALSE(passes("Spare switch", 4));
    // Passes by way of "Fan switch", which has the same address and matches now that the filter
    // has patterns. An option's own excluded name outweighs such a neighbour, and a neighbour that
    // is itself excluded does not help.
    EXPECT_TRUE(passes("Beside the fan's", 1));
    EXPECT_FALSE(passes("Spare beside it", 1));
    EXPECT_FALSE(passes("Beside the spare", 4));
}
