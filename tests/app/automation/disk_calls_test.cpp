/*
 * Runs the real program with a preloaded library that notes calls on a watched folder, saves a new
 * version of a setup and opens the save dialog. The test passes if nothing at all is printed.
 */
#include <filesystem>
#include <string>

#include <gtest/gtest.h>

#include "support/printed_by.h"

/// The setups are on a disk that may be slow, or gone. So only workers may access it.
TEST(DiskCalls, AreLeftToWorkers) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
    // Empty output means two things: each window appeared in time, and no calls were noted. The
    // setup is generated without the library, so that writing it doesn't count. The home lies
    // above the watched folder, which keeps the program's own settings out of it.
    EXPECT_EQ(
        printedBy("exec 2>&1; varneth='" + program.string() + "'; export PYTHONPATH='" CLIENT_FOLDER "'" +
                  R"#(
        home=$(mktemp -d); mkdir "$home/disk"; cd "$home/disk"
        export HOME="$home" XDG_CONFIG_HOME="$home" XDG_STATE_HOME="$home" XDG_DATA_HOME="$home" XDG_CACHE_HOME="$home"
        set -- $(dbus-daemon --session --fork --print-address=1 --print-pid=1 2> /dev/null)
        export DBUS_SESSION_BUS_ADDRESS=$1 PYTHONDONTWRITEBYTECODE=1; bus=$2
        trap 'kill $bus; rm -r "$home"' EXIT
        "$varneth" --generate-test-setup JW6 car > /dev/null
        WATCHED_DISK="$home/disk/" DISK_CALLS="$home/calls" LD_PRELOAD=)#" DISK_CALLS
                  R"#( "$varneth" car.jw6.qvn 2> /dev/null &
        until_shown() {
            for attempt in $(seq 400); do wmctrl -l 2> /dev/null | grep -q "$1" && return; sleep 0.05; done
            echo "No window $1"
        }
        until_shown 'car.jw6.qvn - QUOR Varneth'
        client() { /usr/bin/python3 -c "from client import *
$1"; }
        client 'varneth.InvokeAction("actions/fileSaveNewVersion", {"deferred": True})'
        until_shown 'car000.jw6.qvn - QUOR Varneth'
        xdotool key ctrl+shift+s
        until_shown 'Save Setup'; wmctrl -c 'Save Setup'
        cat "$home/calls" 2> /dev/null
        kill $!; wait $!)#"),
        "");
}
