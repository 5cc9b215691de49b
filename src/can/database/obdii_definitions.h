#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/base/string.h"

class ImportDbcModel;

// Definitions of OBD-II are DBC texts with a message for each parameter (PID). The message's identifier is
// the parameter's number. The places of its signals count from the start of the answer's frame, which begins
// with the length, the service and the number.

struct ObdiiPidInfo {
    bool hidden = false; ///< true if the user can't choose it
    uint8_t mode = 1;    ///< the OBD-II service
    uint8_t length = 0;  ///< the length of the answer's data; not used for service 1
    uint32_t id = 0xFFFFFFFF;
    std::string name{};

    bool operator==(const ObdiiPidInfo&) const = default;
};

/// Reads a parameter from the name of its message. "Speed_OBDXX_M22_L2_H" stands for the service 0x22, an
/// answer of 2 bytes, and a hidden parameter. Without such an ending, the parameter belongs to service 1.
ObdiiPidInfo parseObdiiMessageName(const std::string& name, uint32_t messageId);

/// Formats a number with upper-case hexadecimal digits, such as "0C".
quor::String formatPid(uint32_t id);

/// Loads the program's own definitions of the parameters of service 1. Throws a quor::Exception if they are
/// missing.
std::unique_ptr<ImportDbcModel> loadBuiltInObdiiDefinitions();
