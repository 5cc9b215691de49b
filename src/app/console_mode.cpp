/*
 * Runs a setup command with the toolkit in console form, and turns the outcome into an exit code.
 */
#include "app/console_mode.h"

#include <cstdlib>
#include <iostream>

#include <wx/app.h>
#include <wx/init.h>

#include "app/plug_ins.h"
#include "exchange/command_line/setup_command.h"

int runConsoleMode(const quor::StringList& arguments) {
    // Without this instance, the toolkit would need a desktop to start.
    wxAppConsole::SetInstance(new wxAppConsole);
    // Shuts the toolkit down when it goes out of scope, so it has to live until the command has
    // ended.
    const wxInitializer toolkit;
    if (!toolkit.IsOk()) return EXIT_FAILURE;
    plugIntoSetups();
    const int code = runSetupCommand(arguments, [](quor::logging::Level level, const quor::String& text) {
        (level == quor::logging::Level::Error ? std::cerr : std::cout) << text.toUtf8() << std::endl;
    });
    // The stream remembers a failed write, so lost output doesn't pass for success.
    return std::cout ? code : EXIT_FAILURE;
}
