/*
 * Runs setup commands inside the test process and checks their exit code, their output and the
 * files they write. Each call goes through run, which hands the arguments to runSetupCommand and
 * sorts the logged lines into errors and other text. The commands work on paths from the
 * WholeSetup fixture, and some read what an earlier command has written.
 */
#include "exchange/command_line/setup_command.h"

#include "exchange/export/export_setup.h"
#include "exchange/whole_setup.h"
#include "framework/services/files.h"

namespace {

using quor::String;

class SetupCommandLines : public testing::Test, protected WholeSetup {
  protected:
    // Clears both texts first, so they hold the output of the latest call only. Returns the exit
    // code: 0 for success, 1 for a refused or failed command.
    int run(const quor::StringList& arguments) {
        printed.clear();
        errors.clear();
        return runSetupCommand(arguments, [&](quor::logging::Level level, const String& text) {
            (level == quor::logging::Level::Error ? errors : printed) += text.toUtf8() + '\n';
        });
    }

    std::string printed;
    std::string errors;
};

} // namespace

TEST_F(SetupCommandLines, RefuseWhatIsNoCommand) {
    // An option must match in its case to make a setup command. Its place doesn't matter:
    // "--setup-cli-help" in second place counts below, and is then refused as invalid.
    EXPECT_FALSE(isSetupCommand({"race.qvn", "--Convert-Setup"}));
    const std::pair<quor::StringList, const char*> cases[] = {
        {{"--list-display-types", "more"}, "Invalid setup command. Use --setup-cli-help.\n"},
        {{"first", "--setup-cli-help"}, "Invalid setup command. Use --setup-cli-help.\n"},
        {{"--convert-setup", "xml"}, "Usage: "},
        {{"--convert-setup", "pdf", "a", "b"}, "Usage: "},
        {{"--convert-setup", "setup", pathOf("missing.xml"), pathOf("b.jw24.qvn")}, "Corrupted XML"},
        {{"--generate-test-setup", "ZX81", pathOf("a")}, "Unknown display type"},
        {{"--generate-test-setup", "FZ10", pathOf("a")}, "FZ10 setups are not supported"},
    };
    for (const auto& [arguments, error] : cases) {
        EXPECT_TRUE(isSetupCommand(arguments));
        EXPECT_EQ(run(arguments), 1);
        // Compares the beginning only, because the usage text and parser errors go on with
        // details.
        EXPECT_TRUE(errors.starts_with(error)) << errors;
        EXPECT_EQ(printed, "");
    }
    EXPECT_EQ(run({"--setup-cli-help"}), 0);
    EXPECT_TRUE(printed.starts_with("--generate-test-setup DISPLAY OUTPUT_STEM\n"));
}

TEST_F(SetupCommandLines, GenerateAndConvertButReplaceNothing) {
    // The order matters: the first command writes "a.xml", the second makes "b.jw24.qvn" from it,
    // and later ones read both.
    const quor::StringList commands[] = {
        {"--generate-test-setup", "jw24", pathOf("a")},
        {"--convert-setup", "setup", pathOf("a.xml"), pathOf("b.jw24.qvn")},
        {"--convert-setup", "xml", pathOf("b.jw24.qvn"), pathOf("b.xml")},
        {"--convert-setup", "raw", pathOf("b.jw24.qvn"), pathOf("b.rawsetup")},
        {"--convert-setup", "locked", pathOf("b.jw24.qvn"), pathOf("b.jw24.qvnp")},
        {"--convert-setup", "setup", pathOf("a.xml"), pathOf("c.jw35.qvn")},
        {"--convert-setup", "locked", pathOf("b.jw24.qvn"), pathOf("c.jw35.qvnp")},
    };
    for (const quor::StringList& command : commands) {
        EXPECT_EQ(run(command), 0) << errors;
        // The same command again finds its own output and must fail rather than overwrite it.
        EXPECT_EQ(run(command), 1);
        EXPECT_TRUE(errors.starts_with("Output already exists")) << errors;
    }
    EXPECT_EQ(run({"--convert-setup", "setup", pathOf("b.jw24.qvnp"), pathOf("d.jw24.qvn")}), 1);
    EXPECT_FALSE(quor::pathExists(pathOf("d.jw24.qvn"))) << "a locked setup can't be edited";
    // The ending of the output chooses the display: both files come from jw24 setups, yet the
    // exported image names the JW35.
    for (const char* const name : {"c.jw35.qvn", "c.jw35.qvnp"})
        EXPECT_EQ(exportSetup(pathOf(name)).image[8], DISPLAY_JW35) << name;
    EXPECT_TRUE(::Setup::openPreview(pathOf("c.jw35.qvn"))->findChannelItem("Test Input"));
    EXPECT_TRUE(looks(*::Setup::openPreview(pathOf("b.jw24.qvnp")), 1) ==
                looks(*::Setup::openPreview(pathOf("a.jw24.qvn")), 1));
}

// Errors in a setup don't stop its export. The exit code stays 0 and the findings go to the normal
// output.
TEST_F(SetupCommandLines, TellTheErrorsOfWhatTheyExport) {
    add(ChannelKind::Logic, "Wet");
    setup->saveAs(pathOf("faulty.jw6.qvn"));
    for (const char* const target : {"raw", "locked"}) {
        EXPECT_EQ(run({"--convert-setup", target, setup->getFilePath(), pathOf(target)}), 0) << errors;
        EXPECT_NE(printed.find("Setup Check: "), std::string::npos) << printed;
    }
}
