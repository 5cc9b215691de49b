/*
 * Starts the program and decides which of its ways to run is meant. `main` answers help and
 * version at once, then hands setup commands to the console mode, and then registers or
 * unregisters the automation server. Only what is left needs a display, and goes on to the toolkit
 * with the arguments as wide strings. Each way returns its result as the exit status of the
 * process.
 */
#include <csignal>
#include <cstdlib>
#include <iostream>
#include <string>
#include <string_view>
#include <vector>

#include <wx/app.h>

#include "app/app.h"
#include "app/automation/automation_server.h"
#include "app/console_mode.h"
#include "app/settings/theme_setting.h"
#include "app/shell/launch_options.h"
#include "exchange/command_line/setup_command.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "platform/display.h"
#include "platform/heap.h"
#include "widgets/desktop/gtk_calls.h"

namespace {

constexpr const char* help = R"(Designs, checks, simulates and sends the setups of dash displays.

Usage: varneth [OPTION] [FILE]

  --help                shows this help
  --version             shows the program's version
  --list-display-types  shows the types of displays, with what their setup files end in
  --convert-setup <xml|setup|raw|locked> INPUT OUTPUT
                        makes a setup of XML, or another kind of file of a setup. What Setup Check
                        finds is told, and prevents nothing
  --generate-test-setup DISPLAY OUTPUT_STEM
                        writes a setup with all gauges and kinds of channels, and its XML
  --setup-cli-help      shows the last three in short; none of them needs a display
  -regserver            lets scripts start the program through the session's D-Bus
  -unregister           takes that back

Without an option, it opens its window with the file, or with the last setup.
)";

constexpr const char* displayMissing = R"(Varneth opens a window, and finds no display for it.
Start it from a terminal on the desktop, or connect to this machine with "ssh -X".
To try it without any screen, put "xvfb-run" before the command.
)";

int answer(std::string_view text) {
    // Flushes, so that a failed write, such as to a full disk, shows in the exit status.
    return std::cout << text << std::flush ? EXIT_SUCCESS : EXIT_FAILURE;
}

} // namespace

wxIMPLEMENT_APP_NO_MAIN(App);

int main(int count, char** arguments) {
    platform::useLargePages();
    quor::StringList words;
    for (int index = 1; index < count; ++index) {
        const std::string_view argument = arguments[index];
        // The first of these two options wins wherever it stands, so `--convert-setup --help`
        // shows the help and converts nothing.
        if (argument == "--help") return answer(help);
        if (argument == "--version") return answer(std::string(quor::product::fullTitle) + '\n');
        words.push_back(quor::fromSystemPath(argument));
    }
    // Writing to a file at its size limit, or to a program that no longer reads, must only fail, and not end
    // this program.
    std::signal(SIGXFSZ, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);
    if (isSetupCommand(words)) return runConsoleMode(words);
    // The toolkit itself would decode the arguments by the locale, and drop those that it can't decode.
    std::vector<std::wstring> texts{quor::fromSystemPath(arguments[0]).ToStdWstring()};
    for (const quor::String& word : words) texts.push_back(word.ToStdWstring());
    // Taken only when `texts` is complete, since growing it could move the strings and leave
    // pointers to their old places.
    std::vector<wchar_t*> pointers;
    for (std::wstring& text : texts) pointers.push_back(text.data());
    // Ends the list as in `argv`; `texts.size()` doesn't count it.
    pointers.push_back(nullptr);
    const LaunchOptions options(wxArrayString(texts.size(), const_cast<const wchar_t**>(pointers.data())));
    if (options.unregistersServer) return unregisterAutomationServer();
    if (options.registersServer) return registerAutomationServer();
    if (!platform::hasDisplay()) {
        std::cerr << displayMissing;
        return EXIT_FAILURE;
    }
    // Comes before `wxEntry`, as GTK picks its backend when it is initialised.
    qwx::gtk::useX11();
    if (readDarkThemeSetting()) qwx::gtk::startDark();
    return wxEntry(count, pointers.data());
}
