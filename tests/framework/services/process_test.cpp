#include "framework/services/process.h"

#include <csignal>
#include <cstdlib>
#include <fstream>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/code_editor_launcher.h"
#include "framework/services/files.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using namespace quor;

namespace {

class Processes : public UiThread {
  protected:
    /// Runs a shell command to its end.
    ProcessStatus run(Process& process, const char* line) {
        process.finished.connect(&process, [this](int, ProcessStatus) { ++ends; });
        process.start({"sh", "-c", line});
        EXPECT_TRUE(runUntil([&] { return ends > 0; }));
        return process.status();
    }

    int ends = 0;
};

} // namespace

TEST_F(Processes, GiveAllOutputBeforeTheyEnd) {
    Process process;
    std::string output;
    process.outputReady.connect(&process, [&] { output += process.readOutput(); });
    process.finished.connect(&process, [&](int, ProcessStatus) { output += process.readOutput() + "."; });
    // `sleep` keeps the pipe open after its parent has ended.
    EXPECT_EQ(run(process, "head -c 3000000 /dev/zero; echo error >&2; sleep 30 & exit 3"),
              ProcessStatus::Ended);
    EXPECT_EQ(process.exitCode(), 3);
    EXPECT_EQ(output.size(), 3'000'001U);
    EXPECT_EQ(output.back(), '.');
    EXPECT_EQ(process.readErrorOutput(), "error\n");
    EXPECT_EQ(ends, 1);
}

TEST_F(Processes, TakeFolderEnvironmentAndMergedErrors) {
    const TemporaryFolder folder;
    Process process;
    process.setMergeErrorOutput();
    process.setWorkingFolder(fromSystemPath(folder.path));
    process.setEnvironmentVariable("LAP", "12");
    process.setEnvironmentVariable("HOME", "");
    EXPECT_THROW(process.setEnvironmentVariable("A=B", "1"), Exception);
    run(process, "pwd -P; echo $LAP$HOME >&2");
    EXPECT_EQ(process.readOutput(), std::filesystem::canonical(folder.path).native() + "\n12\n");
}

TEST_F(Processes, TellHowTheyEnded) {
    const struct {
        const char* line;
        void (Process::*act)();
        ProcessStatus status;
        int exitCode;
    } cases[] = {
        {"exit 0", nullptr, ProcessStatus::Ended, 0},
        {"kill -SEGV $$", nullptr, ProcessStatus::Crashed, 128 + SIGSEGV},
        {"exec sleep 30", &Process::requestClose, ProcessStatus::Closed, 128 + SIGTERM},
        {"exec sleep 30", &Process::terminate, ProcessStatus::Terminated, 128 + SIGKILL},
    };
    for (const auto& each : cases) {
        Process process(Process::Notify::WhenPolled);
        process.start({"sh", "-c", each.line});
        EXPECT_THROW(process.start({"true"}), Exception);
        if (each.act) (process.*each.act)();
        while (!process.pollExit()) {
        }
        EXPECT_EQ(process.status(), each.status) << each.line;
        EXPECT_EQ(process.exitCode(), each.exitCode) << each.line;
    }
    Process missing;
    EXPECT_THROW(missing.start({"/no/such/program"}), SystemException);
    EXPECT_EQ(missing.status(), ProcessStatus::StartFailed);
}

TEST(CommandLines, AreSplitAtBlanksOutsideQuotes) {
    const StringList expected = {"/opt/sim host", "--start", "say \"go\"", ""};
    EXPECT_EQ(splitCommandLine("  \"/opt/sim host\" --start \"say \"\"go\"\"\" \"\" "), expected);
}

TEST_F(Processes, OpenSourcesInTheEditorOnThePath) {
    const TemporaryFolder folder;
    const auto editor = folder.path / "code", told = folder.path / "told";
    std::ofstream(editor) << "#!/bin/sh\necho \"$@\" > " << told.native() << ".new; mv " << told.native()
                          << ".new " << told.native() << "\n";
    std::filesystem::permissions(editor, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.path.native() + ":" + path).c_str(), 1);
    EXPECT_TRUE(openInCodeEditor("/tmp/lap time.qm", 12, -1));
    setenv("PATH", path.c_str(), 1);
    EXPECT_TRUE(runUntil([&] { return std::filesystem::exists(told); }));
    EXPECT_EQ(readTextFile(fromSystemPath(told)), "-g /tmp/lap time.qm:12\n");
}
