#include <csignal>
#include <cstdlib>
#include <iostream>
#include <string>
#include <string_view>

#include <wx/app.h>

#include "app/shell/app.h"
#include "framework/base/product.h"
#include "platform/display.h"
#include "setup/displaytypes/display_type_table.h"
#include "widgets/core/gtk_calls.h"

namespace {

constexpr const char* help = R"(Designs, checks, simulates and sends the setups of dash displays.

Usage: varneth [OPTION] [FILE]

  --help                shows this help
  --version             shows the program's version
  --list-display-types  shows the types of displays, with what their setup files end in

Without an option, it opens its window with the file, or with the last setup.
)";

constexpr const char* displayMissing = R"(Varneth opens a window, and finds no display for it.
Start it from a terminal on the desktop, or connect to this machine with "ssh -X".
To try it without any screen, put "xvfb-run" before the command.
)";

int answer(std::string_view text) {
    return std::cout << text << std::flush ? EXIT_SUCCESS : EXIT_FAILURE;
}

int listDisplayTypes() {
    std::string list;
    for (const DisplayTypeTableEntry& type : displayTypeTable())
        list += std::string(type.name) + " (" + setupExtension(type.id).toUtf8() + ")\n";
    return answer(list);
}

} // namespace

wxIMPLEMENT_APP_NO_MAIN(App);

int main(int count, char** arguments) {
    for (int index = 1; index < count; ++index) {
        const std::string_view argument = arguments[index];
        if (argument == "--help") return answer(help);
        if (argument == "--version") return answer(std::string(quor::product::fullTitle) + '\n');
        if (argument == "--list-display-types") return listDisplayTypes();
    }
    if (!platform::hasDisplay()) {
        std::cerr << displayMissing;
        return EXIT_FAILURE;
    }
    // A file that reaches the limit for its size can't be written further, which is told as any other
    // failure. The same goes for who no longer reads what the program sends.
    std::signal(SIGXFSZ, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);
    qwx::gtk::useX11();
    return wxEntry(count, arguments);
}
