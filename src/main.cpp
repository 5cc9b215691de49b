#include <csignal>
#include <cstdlib>
#include <iostream>
#include <string>
#include <string_view>

#include <wx/app.h>

#include "app/shell/app.h"
#include "framework/base/product.h"
#include "platform/display.h"
#include "widgets/core/gtk_calls.h"

namespace {

constexpr const char* help = R"(Designs, checks, simulates and sends the setups of dash displays.

Usage: varneth [OPTION]

  --help     shows this help
  --version  shows the program's version
)";

constexpr const char* displayMissing = R"(Varneth opens a window, and finds no display for it.
Start it from a terminal on the desktop, or connect to this machine with "ssh -X".
To try it without any screen, put "xvfb-run" before the command.
)";

int answer(std::string_view text) {
    return std::cout << text << std::flush ? EXIT_SUCCESS : EXIT_FAILURE;
}

} // namespace

wxIMPLEMENT_APP_NO_MAIN(App);

int main(int count, char** arguments) {
    for (int index = 1; index < count; ++index) {
        const std::string_view argument = arguments[index];
        if (argument == "--help") return answer(help);
        if (argument == "--version") return answer(std::string(quor::product::fullTitle) + '\n');
    }
    if (!platform::hasDisplay()) {
        std::cerr << displayMissing;
        return EXIT_FAILURE;
    }
    // A file that reaches the limit for its size can't be written further, which is told as any other
    // failure.
    std::signal(SIGXFSZ, SIG_IGN);
    qwx::gtk::useX11();
    return wxEntry(count, arguments);
}
