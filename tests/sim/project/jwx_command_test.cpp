/*
 * Tests the settings of a JWX project, the commands made from them, the choice of pipeline steps
 * and the sorting of tool output. The fixture gives each test its own project folder with a valid
 * jwx-project.json, and put() adds or spoils files in it. Two tests go through a real shell: one
 * lets echo print back the arguments of a command line, the other feeds the output of gcc, cmake
 * and ninja to ToolOutput.
 */
#include "sim/project/jwx_command.h"

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "sim/packages/test_package.h"
#include "sim/project/tool_output.h"
#include "support/thrown_message.h"

using quor::String;
using testing::HasSubstr;
using enum JwxWorkflow;

namespace {

class JwxProjects : public testing::Test {
  protected:
    // The members below are initialized before this body runs, so put() can already use `root`.
    // The runtime has backslashes and a '..' step and must still come out as plain "rt".
    JwxProjects() { put("jwx-project.json", R"({"runtime": "tools\\..\\rt", "preset": "debug"})"); }

    void put(const char* name, std::string_view text) {
        quor::createDirectories(quor::parentPath(root + "/" + name));
        quor::writeFileBytes(root + "/" + name, text);
    }
    const TemporaryFolder folder;
    const String root = folder.path.string();
};

TEST_F(JwxProjects, AreOverriddenByThePreferencesOfThisMachine) {
    // There is no folder x, so the path has to be tidied as text for this to work.
    JwxProjectSettings settings = loadJwxProjectSettings(root + "/x/../");
    EXPECT_EQ(settings.projectFolder, root);
    EXPECT_EQ(settings.cli, "rt/bin/jwx");
    EXPECT_EQ(settings.preset, "debug");
    // Empty values are choices too: once saved, they must override the runtime and preset of the
    // project file and not fall back to them.
    settings.cli = settings.preset = "";
    // A tool inside the project is stored relative to it, one outside with its absolute path; the
    // checks after reloading show both.
    settings.cmake = root + "/tools/cmake";
    settings.ninja = "../ninja";
    put("private", "kept");
    std::filesystem::create_directory(folder.path / ".jwx");
    // The target is relative to .jwx, so the link leads to root/private. Saving has to replace the
    // link and not write through it.
    std::filesystem::create_symlink("../private", folder.path / ".jwx/varneth.json");
    saveJwxPreferences(settings);
    EXPECT_EQ(quor::readFileBytes(root + "/private"), "kept")
        << "the project's maker may have put a link there";
    settings = loadJwxProjectSettings(root);
    EXPECT_EQ(settings.cli + settings.preset, "");
    EXPECT_EQ(settings.cmake, "tools/cmake");
    EXPECT_EQ(settings.ninja, (folder.path.parent_path() / "ninja").string());
    // The folders of the chosen tools come before PATH, in the order cmake, ninja. The empty cli
    // adds nothing.
    EXPECT_EQ(toolSearchPath(settings), root + "/tools:" + quor::parentPath(root) + ":" + getenv("PATH"));

    // The spoilt files stay in place from one case to the next. The cases for jwx-project.json
    // therefore also show that its faults are reported ahead of the preferences, which still have
    // the wrong format.
    const std::array<const char*, 3> spoilt[] = {
        {".jwx/varneth.json", R"({"format": 2})", "unsupported format"},
        {"jwx-project.json", R"({"runtime": 1})", "field 'runtime', must be a string"},
        {"jwx-project.json", "{}", "has no runtime directory"},
        {"jwx-project.json", "", "Cannot read JWX settings file"}};
    for (const auto& [name, text, message] : spoilt) {
        put(name, text);
        EXPECT_THAT(messageThrownBy([&] { loadJwxProjectSettings(root); }), HasSubstr(message));
    }
}

TEST_F(JwxProjects, GiveCommandsThatAShellTakes) {
    // With echo as the tool, the shell prints the arguments as it understood them. The space, the
    // apostrophe and the dollar sign come through unchanged only if they are quoted properly.
    const JwxProjectSettings settings{.projectFolder = "/p q", .cli = "/bin/echo", .preset = "it's $HOME"};
    // All cases get a serial and the permission for a mismatch, but only the one with Deploy may
    // pass them on. Doctor and Stage leave out the preset.
    const std::pair<JwxWorkflow, std::string> cases[] = {
        {Doctor, "doctor --project /p q --operation build"},
        {ConfigureFresh, "configure --project /p q --fresh --preset it's $HOME"},
        {Stage, "stage --project /p q"},
        {Embed | Deploy,
         "embed+deploy --project /p q --preset it's $HOME --serial 47 --allow-display-mismatch"}};
    for (const auto& [workflow, words] : cases)
        EXPECT_EQ(printedBy(JwxCommand{settings, workflow, "47", true}.commandLine().toUtf8()), words + "\n");
    // Build and Deploy without the Embed between them leave a gap, so this is no valid workflow.
    EXPECT_THAT(messageThrownBy([&] { JwxCommand{settings, Build | Deploy}.arguments(); }),
                HasSubstr("at least one valid"));
}

TEST_F(JwxProjects, ReportAllThatKeepsACommandFromRunning) {
    put("CMAKE", "");
    quor::parsers::ListReporter reporter;
    // An empty file named in capitals is enough for cmake, and the serial "x" does not matter
    // because nothing is deployed.
    EXPECT_TRUE((JwxCommand{{.projectFolder = root, .cli = "CMAKE", .cmake = "CMAKE"}, Compile, "x"}.validate(
        reporter)));
    // Three faults at once: a missing executable, a ninja that is named like cmake, and a serial
    // with a leading space. All are reported in one pass.
    EXPECT_FALSE((JwxCommand{{.projectFolder = root, .cli = "none", .ninja = "CMAKE"}, Deploy, " 1"}.validate(
        reporter)));
    EXPECT_THAT(reportOf(reporter),
                testing::MatchesRegex(
                    "JWX executable.*\nSelected tool 'CMAKE'.*'ninja'.*\nThe display serial ' 1'.*"));
}

TEST_F(JwxProjects, FindThePackageOfTheLastBuild) {
    // Without a preset, the record of the build is looked up as debug.json.
    const JwxProjectSettings settings{.projectFolder = root};
    const auto find = [&] { builtPackage(settings); };
    EXPECT_THAT(messageThrownBy(find), HasSubstr(".jwx/debug.json' was not found"));
    // The backslash in the path and the capitals in the extension must both be accepted.
    put(".jwx/debug.json", R"({"package": "out\\a.JWXMODEL"})");
    EXPECT_THAT(messageThrownBy(find), HasSubstr("does not identify an existing"));
    put("out/a.JWXMODEL", "");
    EXPECT_EQ(builtPackage(settings), root + "/out/a.JWXMODEL");
    // This preset would lead out of the .jwx folder, so it is refused before any record is read.
    EXPECT_THAT(messageThrownBy([&] { builtPackage({.projectFolder = root, .preset = "../a"}); }),
                HasSubstr("cannot identify"));
}

TEST_F(JwxProjects, HaveStepsThatForceOthers) {
    JwxPipeline pipeline;
    // Build is 32, Embed 4 and Deploy 8. Matlab is 1 and Compile 2.
    EXPECT_EQ(uint32_t(pipeline.workflow()), 44u);
    // Build stands for Matlab and Compile together, so turning it off first gives 1 + 2 + 4 + 8 =
    // 15. Steps between the first one and Deploy are forced: Matlab with Deploy brings in Compile
    // and Embed, again 15. Deploy alone, 8, forces nothing.
    const std::tuple<JwxWorkflow, bool, uint32_t> clicks[] = {
        {Build, false, 15}, {Matlab, false, 14}, {Compile, false, 12}, {Embed, false, 8}, {Build, true, 44},
        {Build, false, 12}, {Embed, false, 8},   {Deploy, false, 0},   {Matlab, true, 1}, {Deploy, true, 15}};
    for (const auto& [step, isOn, workflow] : clicks) {
        pipeline.set(step, isOn);
        EXPECT_EQ(uint32_t(pipeline.workflow()), workflow);
    }
    EXPECT_TRUE(pipeline.isForced(Compile) && pipeline.isForced(Embed));
}

TEST_F(JwxProjects, KnowTheErrorsAndWarningsOfRealTools) {
    using enum ToolOutput::Kind;
    // Without -Wall gcc says nothing about the unused variable, so the same file serves as a plain
    // case and as a warning.
    put("warns.c", "int f(void) { int unused; return 0; }\n");
    put("broken.c", "#include <none.h>\n");
    put("warns.cmake", "message(WARNING careful)\n");
    put("broken.cmake", "nonsense()\n");
    put("build.ninja", "rule fail\n  command = false\nbuild out: fail\n");
    // The word "error" alone must not decide. The last case is a line of 100005 characters that
    // starts with it and is still plain.
    const std::pair<const char*, ToolOutput::Kind> cases[] = {{"gcc -c warns.c", Plain},
                                                              {"gcc -Wall -c warns.c", Warning},
                                                              {"gcc -c broken.c", Error},
                                                              {"cmake -P warns.cmake", Warning},
                                                              {"cmake -P broken.cmake", Error},
                                                              {"ninja", Error},
                                                              {"echo 0 errors, -Werror: off", Plain},
                                                              {"printf 'a.c FATAL error C1083: no'", Error},
                                                              {"printf 'error%100000s\\n' .", Plain}};
    ToolOutput output;
    for (const auto& [command, kind] : cases) {
        // Clears the worst kind, which would otherwise carry over from the command before.
        output.reset();
        // The tools write their complaints to the error stream, hence the redirection. LC_ALL=C
        // keeps the messages untranslated.
        output.add(printedBy("cd " + root.toUtf8() + " && LC_ALL=C " + command + " 2>&1"));
        // The printf case without a line end is an unfinished line until this call.
        output.finish();
        EXPECT_EQ(output.worst(), kind) << command;
    }
    // C2 is the first of the two bytes of the degree sign. Nothing is given out until the line is
    // complete, so the sign is not torn apart.
    EXPECT_TRUE(output.add("90 \xC2").empty());
    EXPECT_EQ(output.add("\xB0\nrest").at(0).text, "90 °\n");
    // The held "rest" and these bytes make one line of more than 1 MiB.
    EXPECT_EQ(output.add(std::string(1 << 20, 'x')).at(1).text,
              "[JWX output line exceeded 1 MiB and was omitted.]\n");
    // The omitted line must not come back as a remainder.
    EXPECT_TRUE(output.finish().empty());

    output.reset();
    std::string flood = "lost\n";
    while (flood.size() < 8 << 20) flood += "nothing to tell\n";
    // Each filler line has 16 bytes, so this is the number of lines that fit, plus one for a
    // notice.
    EXPECT_LE(output.add(flood).size(), ToolOutput::mostBytesAtOnce / 16 + 1)
        << "the window would stand still";
    EXPECT_EQ(output.worst(), Warning) << "the omitted lines may have had errors";
}

} // namespace
