#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/base/string.h"

class ImportDbcModel;

// Definitions of OBD-II are DBC texts with a message for each parameter (PID), whose identifier is the
// parameter's number. Signals lie in the whole frame of the answer: length, service and number come first.

struct ObdiiPidInfo {
    bool hidden = false; ///< it isn't offered
    uint8_t mode = 1;    ///< the service
    uint8_t length = 0;  ///< of the answer's data, in other services than the first
    uint32_t id = 0xFFFFFFFF;
    std::string name{};

    bool operator==(const ObdiiPidInfo&) const = default;
};

/// "Speed_OBDXX_M22_L2_H" tells a service in hexadecimal digits, a length, and that it is hidden. Without
/// such an ending it is one of the first service, and is hidden by the bit 0x400 of the identifier.
ObdiiPidInfo parseObdiiMessageName(const std::string& name, uint32_t messageId);

/// Upper-case hexadecimal digits: 2, 4 or 8, and 16 when the highest bit is set.
quor::String formatPid(uint32_t id);

/// The parameters of the first service that the program brings along. Throws a quor::Exception without them.
std::unique_ptr<ImportDbcModel> loadBuiltInObdiiDefinitions();
