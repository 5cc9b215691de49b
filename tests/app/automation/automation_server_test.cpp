/*
 * Checks the automation server from the side of its clients, which are Python scripts that talk to
 * it over D-Bus. Some tests start the real program through a shell script with a home and a bus of
 * its own, to see it register, start, serve and quit. The others run the server inside the test
 * with a main window, so they can also look at the window and the current setup. In both cases the
 * printed output is compared with the expected text, errors included.
 */
#include "app/automation/automation_server.h"

#include <filesystem>

#include "app/automation/automated_window.h"
#include "can/database/import_dbc_dialog.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"

namespace {

/// Returns the output of a shell command, with its errors. The command has its own home and bus. In it,
/// "$varneth" is the program, and "client" runs a Python script that starts with the contents of client.py.
std::string run(const std::string& command) {
    // The link leads to the running test program, and the program under test is expected in the
    // same folder.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
    // The command comes last, so the functions and the trap are ready for it, and the trap cleans
    // up however the script ends. The function until_logged waits until grep lists no log without
    // the text. While there is no log at all, the error message of grep keeps it waiting, which is
    // why errors are redirected there. After 400 attempts with pauses of 0.05 s, about 20 seconds,
    // it gives up silently, so a missing text shows only in what is printed later.
    return printedBy("exec 2>&1; varneth='" + program.string() + "'; export PYTHONPATH='" CLIENT_FOLDER "'" +
                     R"#(
        home=$(mktemp -d); cd "$home"
        export HOME="$home" XDG_CONFIG_HOME="$home" XDG_STATE_HOME="$home" XDG_DATA_HOME="$home" XDG_CACHE_HOME="$home"
        set -- $(dbus-daemon --session --fork --print-address=1 --print-pid=1 2> /dev/null)
        export DBUS_SESSION_BUS_ADDRESS=$1 PYTHONDONTWRITEBYTECODE=1; bus=$2
        trap 'kill $bus; rm -r "$home"' EXIT
        client() { /usr/bin/python3 -c "from client import *
$1"; }
        log() { cat "$home"/*/*/log/*.log; }
        until_logged() { # by each start of the program
            for attempt in $(seq 400); do
                [ -z "$(grep -L "$1" "$home"/*/*/log/*.log 2>&1)" ] && return; sleep 0.05
            done
        }
    )#" + command);
}

} // namespace

TEST(Automation, StartsForAClientAndEndsAfterIt) {
    // The log is read only after App::OnExit, as the last lines are written while the program
    // quits. The cut removes the first three fields between colons, which precede the message. The
    // search at the end prints nothing, so unregistering has left no file in a dbus-1 folder. The
    // 0 after the version tells that a program started by a client is hidden.
    EXPECT_EQ(run(R"#("$varneth" -regserver
        client '
print(varneth.get("Version").split()[0], varneth.get("Visible"))
varneth.NewSetup({})
varneth.SaveSetupAs(os.getcwd() + "/first.jw34.qvn", {})
varneth.NewSetup({})
varneth.OpenSetup(os.getcwd() + "/first.jw34.qvn", {})
varneth.put("CurrentTabID", "channels")
print(varneth.get("CurrentTabID"))
'
        until_logged App::OnExit; log | grep "OpenSetup OK\|COM class\|Quitting" | cut -d: -f4- | tr -d '\r'
        "$varneth" /UNREGISTER > /dev/null; find . -path "*dbus-1*" -type f)#"),
              R"(Unregistering COM server...
ComUnregisterServer succeeded
ComUnRegisterTypeLib succeeded
Registering COM server...
ComRegisterServer succeeded
ComRegisterTypeLib succeeded
QUOR 0
channels
ComApplication::OpenSetup OK
Revoked COM class object
Quitting application
)");
}

/// Each command of a shell script is a new client, which continues with what the one before it has left.
TEST(Automation, ServesAClientThatFollowsTheLastOne) {
    // Every round opens a new connection, closes the last one and only then makes its first call.
    // In between, the program has no client that has called it. The first three numbers are the
    // full-screen state, which a restarted program would have lost; the fourth counts the log
    // files, so there was one start.
    EXPECT_EQ(run(R"#("$varneth" -regserver > /dev/null; client '
def read(connection, name):
    program = connection.get_object("QuorVarneth.Application", "/QuorVarneth/Application")
    return program.Get("QuorVarneth.IVarnApplication", name, dbus_interface=dbus.PROPERTIES_IFACE)
varneth.put("FullScreen", 1)
for each in range(3):
    last, bus = bus, dbus.SessionBus(private=True)
    last.close()
    print(read(bus, "FullScreen"))
'; until_logged App::OnExit; ls "$home"/*/*/log/*.log | wc -l)#"),
              "1\n1\n1\n1\n");
}

TEST(Automation, TellsWhyAFileCommandFailed) {
    // The path is replaced by PATH because the home differs in each run. Saving over a file fails
    // without permission, and also if silentFileOverwrite is false, as nobody is there to answer
    // the question. After a success LastErrorString is empty; after a failure it holds the message
    // without the name of the error. The appended bytes stand for another program's change, which
    // a plain save must not overwrite.
    EXPECT_EQ(run(R"#("$varneth" -regserver > /dev/null; client '
path = os.getcwd() + "/first.jw34.qvn"
print(failure(varneth.SaveSetup, {}))
varneth.NewSetup({})
print(failure(varneth.SaveSetup, {}))
varneth.SaveSetupAs(path, {})
for options in {}, {"allowFileOverwrite": True, "silentFileOverwrite": False}, {"allowFileOverwrite": True}:
    print(failure(varneth.SaveSetupAs, path, options).replace(path, "PATH"))
print(varneth.get("LastErrorString") == "")
open(path, "ab").write(b"changes")
for options in {}, {"allowFileOverwrite": True}: print(failure(varneth.SaveSetup, options))
print(failure(varneth.OpenSetup, "missing", {}))
print(varneth.get("LastErrorString"))
print(failure(varneth.get, "Setup"))
'; until_logged App::OnExit)#"),
              R"(QuorVarneth.Error.Failed: Failed to save setup.
QuorVarneth.Error.Failed: The setup has no file yet.
QuorVarneth.Error.Failed: File already exists and overwrites are not allowed by the file options (OverwriteAllow == false).
PATH
QuorVarneth.Error.Failed: Save Project: Overwrite file?
PATH
no failure
True
QuorVarneth.Error.Failed: "first.jw34.qvn" has been changed by another program since it was opened.
no failure
QuorVarneth.Error.Failed: Selected file does not exist
Selected file does not exist
QuorVarneth.Error.NotImplemented: This is not implemented.
)");
}

/// While the first client's call waits for the dialog, the program must still serve the second client.
TEST(Automation, HasADialogOfOneClientClosedByAnother) {
    // The first client runs in the background and hangs in its call until the second has closed
    // the dialog with 5101, the code for cancelling. The second waits for the dialog to be listed,
    // or it could come too early. In the last part the waiting client is killed: pkill -P hits the
    // Python process below the shell function. The program must then quit although its dialog is
    // still open.
    EXPECT_EQ(run(R"#("$varneth" -regserver > /dev/null
        open='varneth.NewSetup({}); varneth.InvokeAction("actions/fileOpen", {}); print("closed")'
        client "$open" > opener & opener=$!
        client '
while "Open Setup" not in varneth.EnumerateWindows({}): time.sleep(0.05)
print(failure(varneth.NewSetup, {}))
print(varneth.CloseWindow({"label": "Open Setup", "code": "5101"}))
'
        wait $opener; cat opener
        client "$open" & opener=$!
        client 'while "Open Setup" not in varneth.EnumerateWindows({}): time.sleep(0.05)'
        pkill -9 -P $opener; until_logged App::OnExit)#"),
              "QuorVarneth.Error.Failed: A dialog is open. It must be closed first.\n1\nclosed\nKilled\n");
}

TEST(Automation, TellsWhyItCannotBeRegistered) {
    // The home is also the data folder, so a plain file called dbus-1 blocks the folder that
    // registration needs. Standard output is thrown away, so the messages must arrive as errors.
    const std::string output = run(R"#(touch dbus-1; "$varneth" -regserver > /dev/null; echo "status $?")#");
    EXPECT_NE(output.find("ComRegisterServer failed!"), std::string::npos) << output;
    EXPECT_NE(output.find("Not a directory"), std::string::npos) << output;
    EXPECT_NE(output.find("status 1"), std::string::npos) << output;
}

TEST_F(AutomatedWindow, StaysWithUnsavedChangesAfterItsLastClient) {
    // Started as if by the bus, which is the case in which the program would quit after its last
    // client.
    server.emplace(*shell, AutomationServer::Start::Bus);
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW6));
    {
        // The scope ends with its block, so the change is complete before the first client comes.
        // It is this change that has to keep the program alive.
        const SetupUndoScope scope(*CurrentSetup::instance().get(), "Rename");
        CurrentSetup::instance().get()->getInfoItem()->setString(VID_NAME, "Night race");
    }
    // Before the bus passes on the second client's call, it reports that the first has left.
    for (int round = 0; round < 2; ++round) EXPECT_EQ(client("print(varneth.get(\"Visible\"))"), "1\n");
    // The current setup is shared by the whole process and would otherwise still be open in the
    // next test.
    CurrentSetup::instance().set(nullptr);
}

TEST_F(AutomatedWindow, ShowsWhatItsClientWants) {
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW6));
    // Choosing "can" also shows its page can_rx. Choosing the same page twice is no error, and a
    // wrong name leaves the page as it was. Full screen is polled because the new state isn't
    // there at once.
    EXPECT_EQ(client(R"(
varneth.put("CurrentTabID", "can")
print(varneth.get("CurrentTabID"), varneth.get("CurrentSubTabID"))
varneth.put("CurrentSubTabID", "can_tx")
varneth.put("CurrentSubTabID", "can_tx")
for level in "CurrentTabID", "CurrentSubTabID":
    print(failure(varneth.put, level, "nowhere"), varneth.get(level))
for value in 1, 0:
    varneth.put("FullScreen", value)
    while varneth.get("FullScreen") != value: time.sleep(0.05) # the window manager takes a moment
varneth.put("Visible", 0)
print(varneth.get("Visible"))
)"),
              R"(can can_rx
QuorVarneth.Error.InvalidArgument: There is no page "nowhere" here. can
QuorVarneth.Error.InvalidArgument: There is no page "nowhere" here. can_tx
0
)");
    EXPECT_FALSE(window->IsShown());
    CurrentSetup::instance().set(nullptr);
}

TEST_F(AutomatedWindow, LetsTheUserChooseWhatADatabaseBringsWhileTheClientGoesOn) {
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW6));
    // One message of 8 bytes whose signal "Oil" takes the first 8 bits, which gives the dialog
    // something to offer.
    quor::writeFileBytes(quor::fromSystemPath(folder.path / "car.dbc"),
                         "BO_ 1 Engine: 8 ECU\n SG_ Oil : 0|8@1+ (1,0) [0|0] \"\" ECU\n");
    EXPECT_EQ(client(R"(
varneth.ImportCanDbc(os.path.abspath("car.dbc"), {})
print(failure(varneth.ImportCanDbc, "missing.dbc", {}) == "QuorVarneth.Error.Failed: " + varneth.get("LastErrorString"))
)"),
              "True\n");
    // The client has long finished, but the dialog is still there: the import call returned
    // without waiting for the user.
    EXPECT_TRUE(findIn<ImportDbcDialog>(*window));
    CurrentSetup::instance().set(nullptr);
}
