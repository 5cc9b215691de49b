/*
 * Feeds extension texts to `EcuDefExtension` and checks the records and messages that come out.
 * One large sample is read whole, through nested includes and as separate texts, and must give the
 * same records each way. The other tests use `outcomeOf`, which sums up a text as the families it
 * declared and its messages, to show where reading stopped and which conditional blocks applied.
 * The last tests use input that would recurse, multiply or backtrack almost without end, and
 * expect a limit to stop it.
 */
#include <sys/stat.h>

#include <fstream>
#include <sstream>

#include "ecu/calibration/test_calibration.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace quorcom;
using namespace quorcom::edx;
using testing::ElementsAre;

namespace {

/// Texts that contain every key of every record. The later ones change records of the earlier ones.
const std::string sampleParts[] = {
    R"(ecu_family: [B, A], default_acquisition: Background, default_pin: {size: [2, 3, 'more'], other: {}},
       connectors: {part: P1, pos: {x: 1, y: '2.5'}, size: {w: 3, height: 4}, text_align: RIGHT, text_valign: right, font: Sans, comment: c,
           sections: {id: S, pin_offset: [5, 6], text_valign: bottom, diagram: {id: d, radius: 2, stroke_width: true, fill: 1, text: 7},
               pins: [{id: 1, func: Fan, out_pin: 0, mux: m, shape: round_rect, pullup: 'option("R")', used_if: {func: f, expr: 1},
                       wire: {colour: ['#FF0000', '#80000001'], widths: [1, 2], pattern: d, text: t}},
                      {id: 2, a2d: 0, swt: 1, swt2: 2, timer: 3, ign: 4, fuel: 5, out_pin2: 6}, {id: 3, pwm: 1.9, a2d: 3, dir: io}]}, id: X})",
    R"(a2ds: [{id: 0, channel: a, name: n, comment: c, pullup: 4700}, {id: 3, pullup: 1}], pwms: {id: 1, out_pin: 4, comment: c},
       timers: {id: 7, tc_alias: 2, valid: 'true', name: n, channels: a}, switches: {id: 1, valid: 0, channel: s},
       system_constants: [{id: A, value: 1}, {id: a, value: null}], switch_inputs: 'a$N', timer_options_exclude: [b, c],
       functions: {id: F, name: n, options: o, enable_if: {expr: '1', exclude: {maps: m}}, functions: T1, inputs: i, outputs: o})",
    R"(ecu_family: A, timers: {id: '7', channels: [b]}, pwms: {id: 1, out_pin: null}, switch_inputs: d,
       connectors: {id: X, sections: {id: S, diagram: {id: d, shape: circle},
           pins: [{id: 1, pwm: 2, shape: star, pullup: 9, used_if: {option: o}, wire: {colour: red}}, {id: 3, pullup: 2200}]}},
       functions: {id: F, options: [p], tables: t, enable_if: {exclude: {maps: n}}}, function_templates: {id: 'T$N', help: 'h$1'},
       extend: [{option: a, map: b, description: 'plain'}, {name: c, description: {append: true}, description: {text: more}}])",
};

// Prints a selection of fields from the records, one line for each call of `say`, so that two
// extensions can be compared as text. It fits the sample only: it dereferences the default
// acquisition and the descriptions, and indexes the first PWM, the first switch and the second
// system constant without a check.
std::string describe(const EcuDefExtension& all) {
    std::ostringstream text;
    // `PrintToString` puts quotes around strings and braces around lists, which keeps an empty
    // text visible. A space follows each part, so the expected lines end in one too.
    const auto say = [&](const auto&... parts) {
        ((text << testing::PrintToString(parts) << ' '), ...) << '\n';
    };
    // A number that is not given counts as -1. The sum of three such numbers is -3 for pins 1 and
    // 3, while pin 2 gives 6 + 4 + 5 = 15.
    const auto number = [](std::optional<int> value) { return value.value_or(-1); };
    say(all.ecuFamily, int(*all.defaultAcquisition), all.defaultPin.size.height, int(all.defaultPin.shape));
    for (const auto& connector : all.connectors) {
        say(connector->id, connector->part, connector->pos.y, connector->size.width,
            int(connector->textAlign), int(connector->textValign), connector->font);
        for (const auto& section : connector->sections) {
            // Reads the id through the weak pointer to the parent, so the comparison also covers
            // the link from a section back to its connector. The pins below do the same with their
            // section.
            say(section->connector.lock()->id, section->pinOffset.x, int(section->textValign));
            for (const DiagramItem& item : section->diagram)
                say(item.id, int(item.shape), item.radius, item.strokeWidth, item.fill, item.text);
            for (const auto& pin : section->pins)
                say(pin->section.lock()->id + pin->id + pin->func + pin->mux, int(pin->dir), int(pin->shape),
                    pin->shortLabel().toUtf8(), number(pin->outPin2) + number(pin->ign) + number(pin->fuel),
                    pin->pullup.value, pin->pullup.text.size(), pin->usedIf.size(), pin->wire.colour.size(),
                    pin->wire.widths, int(pin->wire.pattern));
        }
    }
    for (const auto& input : all.a2ds)
        say(input->id, input->channel + input->name + input->comment, input->pullup.value);
    for (const auto& timer : all.timers) say(timer->id, timer->tcAlias, timer->valid, timer->channels);
    say(number(all.pwms[0].outPin), all.switches[0].valid, all.switches[0].channel,
        all.systemConstants[1].value);
    say(quor::join(all.switchInputs.include.texts(), ",").toUtf8(), all.timerOptions.exclude.texts().size());
    for (const auto& function : all.allFunctions)
        say(function->id + function->name + function->help, function->options, function->tables,
            function->enableIf.exclude.maps);
    for (const Extend& extend : all.extends)
        say(int(extend.kind), (extend.name + extend.description->text).toUtf8(), extend.description->append);
    return text.str();
}

// Gives each test a folder for files on disk and a definition that a conditional block can be
// tested against.
class ExtensionTexts : public testing::Test, protected TestCalibration {
  protected:
    String write(const std::string& name, const std::string& text) const {
        // A name such as "sub/first.edx" needs its folder first, since opening a file stream does
        // not create one.
        std::filesystem::create_directories((folder.path / name).parent_path());
        // The stream is a temporary, so the file is flushed and closed at the end of this
        // statement, before a reader opens it.
        std::ofstream(folder.path / name) << text;
        return (folder.path / name).string();
    }
    /// Returns the families that a text declares, and its messages.
    std::string outcomeOf(const std::string& text, const String& name = "memory") {
        // A new extension for each call keeps the records and messages of one case out of the
        // next.
        EcuDefExtension extension(qin.get());
        const bool isOk = extension.readBuffer(text, name);
        // The result of reading and the message list must agree: success means that there are no
        // messages, and failure that there is at least one.
        EXPECT_EQ(isOk, extension.messages.messages().empty());
        std::string outcome;
        // The families come out sorted, as the sample shows by printing [B, A] as "A", "B". The
        // outcome therefore tells which parts were read, but not in which order.
        for (const std::string& family : extension.ecuFamily) outcome += family;
        for (const auto& message : extension.messages.messages())
            outcome += " | " + std::to_string(int(message.code)) + " " + message.text;
        return outcome;
    }

    // Joins the parts into one object, in which keys such as `connectors` and `timers` occur more
    // than once. Each occurrence must add to the earlier ones.
    const std::string wholeSample = "{" + sampleParts[0] + "," + sampleParts[1] + "," + sampleParts[2] + "}";
    const TemporaryFolder folder;
};

} // namespace

TEST_F(ExtensionTexts, DeclareAndAmendRecords) {
    EcuDefExtension extension(nullptr);
    EXPECT_TRUE(extension.readBuffer(wholeSample, "a")) << textsOf(extension.messages)[0];
    // Records with a known id are amended. Pin 1 keeps its widths, gains a second `used_if` and
    // gets pull-up 9 beside the old script of 11 characters, while the single colour replaces the
    // list of two. Pull-ups pass between a pin and its analogue input: pin 2 takes 4700 from input
    // 0, and the 2200 of pin 3 replaces the 1 of input 3. Ids of system constants differ by case,
    // so `A` and `a` are two records.
    EXPECT_EQ(describe(extension), R"({ "A", "B" } 1 3 3 
"X" "P1" 2.5 3 3 0 "Sans" 
"X" 5 3 
"d" 1 2 1 true "7" 
"d" 3 0 1 false "" 
"S1Fanm" 1 2 "P2, O0" -3 9 11 2 1 { 1, 2 } 1 
"S2" 0 0 "A00, S1, S2, T3" 15 4700 0 0 0 {} 0 
"S3" 2 0 "A03, P1" -3 2200 0 0 0 {} 0 
0 "anc" 4700 
3 "" 2200 
7 2 false { "a", "b" } 
-1 false "s" "null" 
"a$N,d" 2 
"Fn" { "o", "p" } { "t" } { "m", "n" } 
"T1h1" {} {} {} 
10 "bplain" false 
23 "cmore" true 
)");
    // Reads a second text into the same extension. The null removes the acquisition that the first
    // text set, and connector Y becomes the second one. Its pin has both an output and a switch
    // input, numbered 0, and its direction stays open.
    extension.readBuffer(
        "{default_acquisition: null, connectors: {id: Y, sections: {id: S, pins: {id: 1, out_pin: 0, swt: "
        "0}}}}",
        "b");
    EXPECT_FALSE(extension.defaultAcquisition);
    EXPECT_EQ(extension.connectors[1].sections[0].pins[0].dir, PinDirection::NotGiven);
}

TEST_F(ExtensionTexts, AreTheSameWhenSplitIntoFilesOrTexts) {
    EcuDefExtension whole(nullptr), included(nullptr), several(nullptr);
    whole.readBuffer(wholeSample, "a");
    // The three bytes in front are a UTF-8 byte order mark, which must not disturb the parser.
    write("sub/first.edx", "\xEF\xBB\xBF{" + sampleParts[0] + "}");
    // The include has no folder in its name, so it is found only if names are resolved against the
    // folder of the including file, here `sub`.
    write("sub/second.edx", "{includes: 'first.edx', " + sampleParts[1] + "}");
    // The raw string holds two backslashes, an escape for one, so this also covers a backslash as
    // folder separator.
    EXPECT_TRUE(
        included.readFile(write("root.edx", R"({includes: ['sub\\second.edx'], )" + sampleParts[2] + "}")));
    // The root file itself does not count as included.
    EXPECT_EQ(included.includedFiles.size(), 2U);
    for (const std::string& part : sampleParts) several.readBuffer("{" + part + "}", "a");
    EXPECT_EQ(describe(included), describe(whole));
    EXPECT_EQ(describe(several), describe(whole));
}

TEST_F(ExtensionTexts, SomeErrorsEndATextAndOthersDoNot) {
    // Each member stands between `ecu_family: A` and `ecu_family: Z`. An outcome of "AZ" means
    // that the reader reported the error and went on, and "A" that it gave up at that point.
    // Errors of code 1 and files that cannot be opened (3000) let it go on; codes 1000, 1001 and
    // 3005 end the text. In the messages about '$', 120 is the character code of 'x' and 0 marks
    // the end of the pattern.
    const std::pair<const char*, const char*> cases[] = {
        {"unknown: [{a: 1}]", "AZ"},
        {"includes: a", "AZ | 1 EDX include: parent file is not on disk"},
        {"includes: '/dev/zero'", "AZ | 3000 Failed to open file /dev/zero"},
        {"connectors: {id: a, sections: {id: b, pins: {id: c, dir: up, wire: {pattern: x}}}}",
         "AZ | 1 Unknown pin direction up | 1 Unknown wire pattern x"},
        {"pwm_options: ['a$x', 'b$'], function_templates: {id: 'a${1}'}",
         "AZ | 1 Unexpected character after '$' (120) | 1 Unexpected character after '$' (0) | 1 Unexpected "
         "character after '$' ({)"},
        {"timers: {name: a}", "A | 3005 \"id\" key not found in object"},
        {"default_acquisition: soon",
         "A | 1000 Expected default_acquisition to be immediate, background or disabled"},
        {"default_pin: {size: [1, 2, }", "A | 1000 Expected value"},
        {"default_pin: {size: [1, '2']}",
         "A | 1001 Unexpected symbol: StringLiteral \"'2'\". Expected NumericLiteral"},
        {"default_pin: {size: 1}",
         "A | 1001 Unexpected symbol: IntegerLiteral \"1\". Expected ObjectOrArray"},
        {"a2ds: {id: 1, pullup: true}",
         "A | 1001 Unexpected symbol: True \"true\". Expected StringLiteralOrNumber"},
        {"extend: {description: 1}",
         "A | 1001 Unexpected symbol: IntegerLiteral \"1\". Expected StringLiteralOrObject"},
        {"timers: 5", "A | 1001 Unexpected symbol: IntegerLiteral \"5\". Expected Key"},
        {"timers: [5]", "A | 1001 Unexpected symbol: IntegerLiteral \"5\". Expected BeginObject"},
        {"conditional: {}", "A | 1001 Unexpected symbol: BeginObject \"{\". Expected BeginArray"},
        {"conditional: [[], {}]", "A | 1001 Unexpected symbol: BeginObject \"{\". Expected BeginArray"},
        {"conditional: [{}]", "A | 1001 Unexpected symbol: EndArray \"]\". Expected BeginObject"},
        {"conditional: [{condition: 'X1', value: 1}]", "AZ | 1 Input variable index out of range"},
    };
    for (const auto& [member, outcome] : cases)
        EXPECT_EQ(outcomeOf(std::string("{ecu_family: A, ") + member + ", ecu_family: Z}"), outcome);
    EXPECT_EQ(outcomeOf("[]"), " | 1 Expected object at root of file");
    write("broken.edx", "{ecu_family: B");
    // The syntax error ends the included file only: its B was already read, and the parent goes on
    // to Z. The text comes from memory, and the path of `a.edx` serves just to place the include
    // in the folder.
    EXPECT_EQ(outcomeOf("{includes: 'broken.edx', ecu_family: Z}", write("a.edx", "")),
              "BZ | 1001 Expected Key");
    // A plain open of a pipe for reading waits until something writes to it, so this test would
    // hang if the reader did not turn the pipe away.
    ASSERT_EQ(mkfifo((folder.path / "pipe").c_str(), 0600), 0);
    EXPECT_THAT(outcomeOf("{includes: pipe}", write("a.edx", "")),
                testing::StartsWith(" | 3000 Failed to open file"));
}

TEST_F(ExtensionTexts, TheFirstConditionalBlockOfAChainThatHoldsApplies) {
    // The region and the option have to exist before `start`. The option's byte is at address 0,
    // inside the region, so that `set` can write it.
    addRegion("Flash", {0, 4});
    addOption("On");
    qin->identity.setString("EPK", "e7");
    start();
    set("On", 1);
    // The test goes into the first block, so "A" means that it held and "B" that the block without
    // a test applied instead. The definition has version 1.20. Where a condition is given beside a
    // version, the condition decides: version '2' does not match, and the block still applies. A
    // result of 0/0 counts as true, and a test that cannot be parsed is reported and counts as
    // false.
    const std::pair<const char*, const char*> cases[] = {
        {"version: '>=1.20'", "A"},
        {"version: '>1.20'", "B"},
        {"version_raw: '1.*', version_extension: '.1.20', epk: e7, version: ''", "A"},
        {"version: '1.20', epk: e8", "B"},
        {"version: '2', condition: 'exists option(\"On\")'", "A"},
        {"version: '1.20', condition: 'option(\"On\")'", "B"},
        {"condition: '0/0'", "A"},
        {"condition: '1 +'", "B | 1001 Expected Expression"},
        {"version: '>'", "B | 1001 Expected VersionMatcher"},
    };
    // The 7 in front and the empty object at the end are there to show that elements without a
    // usable block do no harm.
    for (const auto& [test, outcome] : cases)
        EXPECT_EQ(outcomeOf(std::string("{conditional: [7, {value: {ecu_family: A}, ") + test +
                            "}, {value: {ecu_family: B}}, {}]}"),
                  outcome)
            << test;
    // Each inner list is a chain of its own, so one block of each applies, the first through a
    // further conditional inside its value. C shows that the text goes on afterwards.
    EXPECT_EQ(outcomeOf("{conditional: [[{value: {conditional: [{value: {ecu_family: A}}]}}], [{value: "
                        "{ecu_family: B}}]], ecu_family: C}"),
              "ABC");
}

TEST_F(ExtensionTexts, HostileOnesEndSoon) {
    // The file includes itself twice. If both includes were followed at each level, the work would
    // double 255 times, so reaching the limit has to stop the second ones as well.
    EcuDefExtension twice(nullptr), nested(nullptr);
    EXPECT_FALSE(
        twice.readFile(write("a.edx", "{includes: ['a.edx', 'a.edx'], timers: {id: 1, channels: a}}")));
    EXPECT_THAT(textsOf(twice.messages), ElementsAre("EDX include recursion limit reached (255)"));
    // The channel is added once by the root and once by each of the 255 nested readings: 1 + 255 =
    // 256.
    EXPECT_EQ(twice.timers[0].channels.size(), 256U);

    // Wraps the include in 200 conditionals, so that each level of inclusion also adds 200 levels
    // of nesting, about 51,000 at the limit. The include limit has to be reached before the stack
    // runs out.
    std::string text = "{includes: 'b.edx'}";
    for (int level = 0; level < 200; ++level) text = "{conditional: [{value: " + text + "}]}";
    nested.readFile(write("b.edx", text));
    EXPECT_THAT(textsOf(nested.messages), ElementsAre("EDX include recursion limit reached (255)"));
    // The key is unknown, so the depth must also be limited for values that are merely skipped.
    EXPECT_THAT(outcomeOf("{a: " + std::string(100'000, '[')), testing::HasSubstr("nested too deeply"));
    // The outcomes are not compared here, but `outcomeOf` still checks for each damaged input that
    // the result agrees with the messages.
    EXPECT_TRUE(
        survivesDamage("{conditional: [[{condition: 'version(\"1.*\")', value: " + wholeSample + "}]]}",
                       [&](const std::string& input) { outcomeOf(input); }));
}

TEST_F(ExtensionTexts, FilesThatEachIncludeTheNextTwiceEnd) {
    // File 0 is read once, file 1 twice and file 15 2^15 times, 65,535 readings in all. The depth
    // is only 16, far below the recursion limit, so a separate limit on the total must end this.
    constexpr int fileCount = 15;
    write(std::to_string(fileCount), "{}");
    for (int index = 0; index < fileCount; ++index) {
        const std::string next = std::to_string(index + 1);
        // The names are written as bare numbers, which `includes` takes as file names.
        write(std::to_string(index), "{includes: [" + next + ", " + next + "]}");
    }
    EXPECT_EQ(outcomeOf("{includes: 0, ecu_family: Z}", write("a.edx", "")),
              "Z | 1 EDX include limit reached (4096)");
}

TEST_F(ExtensionTexts, LongIdsOfTemplatesDoNotMatchLongNamesForEver) {
    // The name is 100,000 equal letters and the id holds 50,000 of them, so trying the id at each
    // position would take billions of comparisons. A single name is enough to reach the limit
    // here, which shows that it does not count created functions alone.
    const std::string letters(50'000, 'a');
    for (const std::string& id : {"$*" + letters, letters + "$+"})
        EXPECT_EQ(outcomeOf("{function_templates: {id: '" + id +
                            "'}, functions: {id: F, functions: " + letters + letters + "}}"),
                  " | 1 EDX function template limit reached (4096)");
}
