// A display that Varneth finds on this machine, until its input ends:
//
//     simulated_display [MODEL [SERIAL [FOLDER [DISCOVERY_PORT]]]]
//
// It prints its TCP port, and the name and size of each file that it gets. It keeps the files in the folder.
//
// Each line of its input sets a fault, which replaces the last one. An empty line removes it:
//
//     late MILLISECONDS | wrong | half | long   [SOUND_ANSWERS]   how it answers, after so many sound ones
//     stall BYTE | break BYTE                                     once a connection has brought so many bytes
//     refuse OPCODE | damage | busy ANSWERS

#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "devices/driver_info.h"
#include "devices/links/card_driver.h"
#include "devices/links/simulated_display.h"
#include "setup/displaytypes/display_type_table.h"

namespace {

constexpr const char* usage = R"(Plays a display that Varneth finds on this machine, until Ctrl+C.

Usage: simulated_display [MODEL [SERIAL [FOLDER [DISCOVERY_PORT]]]]

It is a JW6 with the number 1 unless told otherwise, and keeps what it is sent in the folder.
)";

Display::SimulatedDisplay::Faults readFaults(const std::string& line) {
    using Answers = Display::SimulatedDisplay::Answers;
    Display::SimulatedDisplay::Faults faults;
    std::istringstream words(line);
    std::string fault;
    words >> fault;
    const auto number = [&words] {
        uint64_t value = 0;
        words >> value;
        return value;
    };
    const auto answer = [&](Answers answers) {
        faults.answers = answers;
        faults.soundAnswers = int(number());
    };
    if (fault == "late") {
        faults.lateness = std::chrono::milliseconds(number());
        answer(Answers::Late);
    }
    if (fault == "wrong") answer(Answers::Wrong);
    if (fault == "half") answer(Answers::Half);
    if (fault == "long") answer(Answers::TooLong);
    if (fault == "stall") faults.stallsAfter = number();
    if (fault == "break") faults.breaksOffAfter = number();
    if (fault == "refuse") faults.refuses = Display::Opcode(number());
    if (fault == "damage") faults.damagesPayloads = true;
    if (fault == "busy") faults.busyAnswers = int(number());
    return faults;
}

} // namespace

int main(int count, char** arguments) try {
    const auto argument = [&](int index, const std::string& usual) {
        return index < count ? arguments[index] : usual;
    };
    if (argument(1, "") == "--help") {
        std::cout << usage << "\nModels:";
        for (const DisplayTypeTableEntry& type : displayTypeTable())
            if (const Display::DriverInfo* const known = Display::findDriverInfoByDisplayType(type.id))
                std::cout << "\n  " << known->name;
        std::cout << std::endl;
        return 0;
    }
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
    for (std::string line; std::getline(std::cin, line);)
        display.change([&line](auto& state) { state.faults = readFaults(line); });
    return 0;
} catch (const std::exception& error) {
    std::cerr << "simulated_display: " << error.what() << "\nSee simulated_display --help.\n";
    return 1;
}
