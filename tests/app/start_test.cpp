/*
 * Starts the real program from shell scripts and compares what it prints, how it exits and which
 * files it leaves. Each test passes a script to run(), most of them after the shared preparation,
 * which gives the program an empty home and removes it when the shell ends. The scripts start the
 * program in the background, wait for a window title and then act on its process ID in $!. The
 * waiting also ends when that process is gone, so a failed start shows up as a wrong answer and
 * not as a hang.
 */
#include <array>
#include <cstdio>
#include <filesystem>
#include <string>

#include <gtest/gtest.h>

#include "framework/base/product.h"

namespace {

struct Answer {
    std::string text;
    // The value of pclose, a wait status and not the plain exit code: 0 stays 0, but exit code 1
    // arrives as 256. Tests that need the exact code print $? in the script.
    int status;
};

/// Returns the output of a shell command, with its errors, and its exit status. "$varneth" is the program.
Answer run(const std::string& command) {
    // The link leads to the running test program, so the program under test must lie in the same
    // folder.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
    // The shell's own errors go into the pipe too. Scripts that compare the whole output therefore
    // send the program's errors to /dev/null.
    auto* pipe = popen(("exec 2>&1; varneth='" + program.string() + "'; " + command).c_str(), "r");
    std::string text;
    // Reads until fread returns 0. Appending by size keeps zero bytes in the output.
    for (std::array<char, 4096> part{}; const auto size = std::fread(part.data(), 1, part.size(), pipe);) {
        text.append(part.data(), size);
    }
    return {text, pclose(pipe)};
}

} // namespace

/// Shell commands that create an empty home, and a function that waits for a window.
constexpr const char* prepare = R"(
    home=$(mktemp -d); trap 'rm -rf "$home"' EXIT
    export HOME="$home" XDG_CONFIG_HOME="$home" XDG_STATE_HOME="$home" XDG_DATA_HOME="$home" XDG_CACHE_HOME="$home"
    until_shown() { while kill -0 $! && ! wmctrl -l 2> /dev/null | grep -q "$1"; do sleep 0.05; done; }
)";

TEST(Start, OpensAWindowThatClosesCleanly) {
    // Because wait comes last, the shell ends with the program's exit status, and the cleanup on
    // exit doesn't change it.
    const auto answer = run(std::string(prepare) + R"("$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'; wmctrl -c 'QUOR Varneth' 2> /dev/null; wait $!)");
    EXPECT_EQ(answer.status, 0) << answer.text;
    EXPECT_EQ(answer.text, "");
}

TEST(Start, StoresTheVersionThatRanLast) {
    // The entry may be written after the window appears, so the script looks up to 200 times, 0.05
    // seconds apart, for about 10 seconds. The line that grep finds is the whole answer, and
    // without one the text is empty and the test fails.
    const auto answer = run(std::string(prepare) + R"#("$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'
        for attempt in $(seq 200); do grep -hs '^current=' "$home"/*/registry && break; sleep 0.05; done
        kill $!; wait $!)#");
    EXPECT_EQ(answer.text, std::string("current='") + quor::product::version + "'\n");
}

TEST(Start, OpensAFileWhoseNameTheLocaleCannotRead) {
    // Only the ASCII end of the title is awaited, because the C locale can't match the "ü". The
    // unknown option and the missing file in front must not keep the last file from opening.
    // Status 0 after kill means that the program ended by itself, since dying of the signal would
    // give 143.
    const auto answer = run(std::string(prepare) + R"(cd "$home"; export LC_ALL=C
        "$varneth" --generate-test-setup JW24 Zürich > /dev/null; "$varneth" --new-option missing.jw24.qvn Zürich.jw24.qvn 2> /dev/null &
        until_shown 'rich.jw24.qvn - QUOR Varneth'; kill $!; wait $!)");
    EXPECT_EQ(answer.status, 0) << answer.text;
    EXPECT_EQ(answer.text, "");
}

/// The setup has an old format. So it is converted when it is opened, and counts as modified.
TEST(Start, KeepsUnsavedChangesWhenTheDisplayGoes) {
    // With LC_ALL=C, sed works on single bytes and can edit the binary file. Then windowkill cuts
    // the program's connection to the display, and the text file beside the rescued setup must end
    // with the name of the original.
    const auto answer = run(std::string(prepare) + R"(cd "$home"
        "$varneth" --generate-test-setup JW24 a > /dev/null
        LC_ALL=C sed -i 's/\x49\x27[\x01-\x04]\x00\x00\x00/\x49\x27\x00\x00\x00\x00/' a.jw24.qvn
        "$varneth" a.jw24.qvn 2> /dev/null &
        until_shown 'a.jw24.qvn .Modified'; xdotool search --name 'a.jw24.qvn .Modified' windowkill
        wait $!; cat "$home"/*/*/Unsaved/*.jw24.qvn.txt)");
    EXPECT_TRUE(answer.text.ends_with("a.jw24.qvn")) << answer.text;
}

TEST(Start, OpensSetupsForOtherPrograms) {
    // The daemon prints its address and then its process ID, which become $1 and $2. A bus of its
    // own keeps the call away from the desktop's session. The text file doesn't exist and has a
    // type that can't be opened, so the refusal in the log proves that the request arrived. The
    // "()" is the empty reply that gdbus prints.
    const auto answer = run(std::string(prepare) + R"#(
        set -- $(dbus-daemon --session --fork --print-address=1 --print-pid=1 2> /dev/null)
        export DBUS_SESSION_BUS_ADDRESS=$1; bus=$2
        "$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'
        gdbus wait --session --timeout 15 com.quor.Varneth
        gdbus call --session --dest com.quor.Varneth --object-path /com/quor/Varneth \
            --method org.freedesktop.Application.Open "['file://$home/notes.txt']" {}
        for attempt in $(seq 200); do
            grep -q "can't drop files of type '.txt'" "$home"/*/*/log/*.log && echo opened && break; sleep 0.05
        done
        kill -9 $! $bus)#");
    EXPECT_EQ(answer.text, "()\nopened\n");
}

/// Opening a pipe never returns, and reading a device never ends.
TEST(Start, ComesUpWhateverStandsInThePlaceOfItsFiles) {
    // The first start creates the files that the later rounds replace. $obstacle stands without
    // quotes so that "ln -s /dev/zero" splits into a command and its arguments. Each start must
    // show a window and still exit with 0 on SIGTERM.
    const auto answer = run(std::string(prepare) + R"#(
        start() { "$varneth" 2> /dev/null & until_shown 'QUOR Varneth'; kill -TERM $!; wait $!; echo "$1 $?"; }
        start nothing
        files=$(find "$home" -type f ! -name '*.log')
        for obstacle in 'mkfifo' 'mkdir' 'ln -s /dev/zero' 'ln -s .'; do
            for file in $files; do rm -rf "$file"; mkdir -p "${file%/*}"; $obstacle "$file"; done
            start "$obstacle"
        done)#");
    EXPECT_EQ(answer.text, "nothing 0\nmkfifo 0\nmkdir 0\nln -s /dev/zero 0\nln -s . 0\n");
}

TEST(Start, LetsADialogEndBeforeAnotherSetupOpens) {
    // The requests arrive while the "New Setup" dialog is open, so the first listing must still
    // show "Untitled" alone. After Escape the script waits up to 400 times 0.05 seconds, about 20
    // seconds, for the requested setup. In ask(), shift removes the method name, so "$@" holds
    // just the arguments of the call.
    const auto answer = run(std::string(prepare) + R"#(cd "$home"
        "$varneth" --generate-test-setup JW24 a > /dev/null
        set -- $(dbus-daemon --session --fork --print-address=1 --print-pid=1 2> /dev/null)
        export DBUS_SESSION_BUS_ADDRESS=$1; bus=$2
        "$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'
        ask() {
            method=org.freedesktop.Application.$1; shift
            gdbus call --session --dest com.quor.Varneth --object-path /com/quor/Varneth --method $method "$@" > /dev/null
        }
        xdotool search --name 'Untitled - QUOR' windowactivate --sync
        xdotool key --delay 1000 alt+f Return # "New Setup..."
        timeout 60 xdotool search --sync --name 'New Setup' > /dev/null
        ask Open "['file://$home/a.jw24.qvn']" {}; ask Activate {}; ask Activate {}
        wmctrl -l | grep -o 'Untitled\|a.jw24.qvn'
        xdotool key Escape
        for attempt in $(seq 400); do wmctrl -l | grep -o 'a.jw24.qvn' && break; sleep 0.05; done
        kill -9 $! $bus)#");
    EXPECT_EQ(answer.text, "Untitled\na.jw24.qvn\n");
}

/// Crashes the main thread. `kill` could reach any thread, such as one that has just started.
TEST(Start, LeavesAReportWhenItCrashes) {
    // The main thread's ID equals the process ID, so $! is given twice. Signal 11 is the
    // segmentation fault, which the shell reports as 128 + 11 = 139.
    const auto answer = run(std::string(prepare) + R"#("$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'
        /usr/bin/python3 -c "import ctypes; ctypes.CDLL(None).tgkill($!, $!, 11)"; wait $! 2> /dev/null
        echo "status $?"; cat "$home"/*/*/crash-*.txt; tail -n 1 "$home"/*/*/log/*.log)#");
    for (const char* expected :
         {"status 139", quor::product::fullTitle, "Segmentation fault", ".log", "main"})
        EXPECT_NE(answer.text.find(expected), std::string::npos) << expected << " in " << answer.text;
}

/// The second run shows the dialog that follows a crash.
TEST(Start, EndsOnRequestWhileADialogIsOpen) {
    // SIGKILL leaves the first run no chance to end in order. Its window must be gone before the
    // second start, because the script then counts two windows, the main one and the dialog.
    const auto answer = run(std::string(prepare) + R"#("$varneth" 2> /dev/null &
        until_shown 'Untitled - QUOR Varneth'; kill -9 $!; wait $! 2> /dev/null
        while wmctrl -l 2> /dev/null | grep -q Varneth; do sleep 0.05; done
        "$varneth" 2> /dev/null &
        while kill -0 $! && [ $(wmctrl -l 2> /dev/null | grep -c Varneth) -lt 2 ]; do sleep 0.05; done
        kill -TERM $!; wait $!; echo "status $?"; find "$home" -name 'crash-*')#");
    EXPECT_EQ(answer.text, "status 0\n");
}

TEST(Start, AnswersWithoutADisplay) {
    EXPECT_EQ(run(R"(DISPLAY= "$varneth" --version)").text, std::string(quor::product::fullTitle) + "\n");
    const auto types = run(R"(DISPLAY= "$varneth" --list-display-types)");
    EXPECT_NE(types.text.find("JW24 (jw24.qvn)\n"), std::string::npos) << types.text;
    // Normal output is dropped, so the text is the error message followed by the status that echo
    // prints.
    const auto refusal =
        run(R"(DISPLAY= "$varneth" --list-display-types more > /dev/null; echo "status $?")");
    EXPECT_EQ(refusal.text, "Invalid setup command. Use --setup-cli-help.\nstatus 1\n");
    // The listing would also show leftovers that begin with QVNTMP, so the exact match proves that
    // none remain.
    const auto test = run(std::string(prepare) + R"(cd "$home"; export DISPLAY=
        "$varneth" --generate-test-setup JW24 a > /dev/null && "$varneth" --convert-setup locked a.jw24.qvn a.qvnp > /dev/null; ls -d a.* QVNTMP* 2> /dev/null)");
    EXPECT_EQ(test.text, "a.jw24.qvn\na.qvnp\na.xml\n");
    const auto help = run(R"(DISPLAY= "$varneth" --help)");
    EXPECT_EQ(help.status, 0);
    EXPECT_NE(help.text.find("--version"), std::string::npos) << help.text;
    const auto window = run(R"(DISPLAY= "$varneth")");
    EXPECT_NE(window.status, 0);
    EXPECT_NE(window.text.find("no display"), std::string::npos) << window.text;
}
