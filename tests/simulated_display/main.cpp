// A display that Varneth finds on this machine, until its input ends:
//
//     simulated_display [MODEL [SERIAL [FOLDER [DISCOVERY_PORT]]]]
//
// It prints its TCP port, and a line for all that it gets. In the folder it keeps that, as a card would.

#include <filesystem>
#include <fstream>
#include <iostream>

#include "devices/links/card_driver.h"
#include "devices/links/simulated_display.h"

int main(int count, char** arguments) try {
    const auto argument = [&](int index, const std::string& usual) {
        return index < count ? arguments[index] : usual;
    };
    const std::filesystem::path folder = argument(3, "");
    Display::SimulatedDisplay display(
        Display::SimulatedDisplay::recordOf(argument(1, "JW6"), uint32_t(std::stoul(argument(2, "1")))),
        uint16_t(std::stoul(argument(4, std::to_string(quor::discoveryPort)))));
    display.change([&folder](auto& state) {
        state.stored = [&folder](Display::Opcode opcode, const std::string& file) {
            const char* const name = Display::cardFileName(opcode);
            if (!folder.empty()) std::ofstream(folder / name, std::ios::binary) << file;
            std::cout << name << ' ' << file.size() << std::endl;
        };
    });
    std::cout << display.tcpPort() << std::endl;
    for (std::string line; std::getline(std::cin, line);) continue;
    return 0;
} catch (const std::exception& error) {
    std::cerr << "simulated_display: " << error.what() << '\n';
    return 1;
}
