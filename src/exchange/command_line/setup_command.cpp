/*
 * Recognizes the setup commands among the program's arguments, runs one of them and turns the
 * result into an exit code. The commands write their results through the output function that is
 * handed down to them, and report failure by throwing. The exceptions are caught in one place,
 * where they become an error message and exit code 1.
 */
#include "exchange/command_line/setup_command.h"

#include <algorithm>

#include "exchange/command_line/convert_setup.h"
#include "exchange/command_line/test_setup.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "setup/displaytypes/display_type_table.h"

using quor::String;
using quor::logging::Level;

namespace {

constexpr const char* setupCommandHelp =
    "--generate-test-setup DISPLAY OUTPUT_STEM\n"
    "--convert-setup <xml|setup|raw|locked> INPUT OUTPUT\n"
    "--list-display-types\n"
    "Outputs must not already exist. Target setup imports XML; other targets read native setups.";

// The first argument selects the command. The two commands that write files get the whole list and
// check its length themselves, while the other two accept no further argument. An empty list ends
// in the exception, too.
void dispatchSetupCommand(const quor::StringList& arguments, const CommandOutput& output) {
    const String command = arguments.empty() ? String() : arguments.front();
    if (command == "--convert-setup") return convertSetupCommand(arguments, output);
    if (command == "--generate-test-setup") return generateTestSetupCommand(arguments, output);
    if (arguments.size() == 1 && command == "--setup-cli-help") return output(Level::Info, setupCommandHelp);
    if (arguments.size() != 1 || command != "--list-display-types")
        throw quor::Exception("Invalid setup command. Use --setup-cli-help.");
    for (const DisplayTypeTableEntry& type : displayTypeTable())
        output(Level::Info, String(std::string(type.name)) + " (" + setupExtension(type.id) + ")");
}

} // namespace

// Looks at each position, although `dispatchSetupCommand` accepts a command just in the first. A
// command that follows another argument is therefore recognized here and then answered with the
// error for invalid commands.
bool isSetupCommand(const quor::StringList& arguments) {
    return std::ranges::any_of(arguments, [](const String& argument) {
        return argument == "--generate-test-setup" || argument == "--convert-setup" ||
               argument == "--list-display-types" || argument == "--setup-cli-help";
    });
}

int runSetupCommand(const quor::StringList& arguments, const CommandOutput& output) {
    try {
        dispatchSetupCommand(arguments, output);
        return 0;
    } catch (const std::exception& error) {
        output(Level::Error, String(error.what()));
    } catch (...) {
        output(Level::Error, "Setup command failed with an unexpected error.");
    }
    return 1;
}

void requireNewFile(const String& path) {
    if (quor::pathExists(path)) throw quor::Exception(quor::translate("Output already exists: %0").arg(path));
}
