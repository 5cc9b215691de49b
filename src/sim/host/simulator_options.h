#pragma once

#include <cstdint>

#include "framework/base/string.h"

struct DisplayTypeInfo;

namespace quor {
class Process;
}

/// The options for the start of the simulator's host. They aren't a part of the setup. An empty path stands
/// for no file.
struct SimulatorOptions {
    quor::String modelDll = {};    ///< a model that was compiled for the PC
    quor::String modelImage = {};  ///< the model's image; ignored if the setup has one
    quor::String firmwareDll = {}; ///< runs in place of the selected firmware
    uint32_t startupDelay = 0;     ///< in milliseconds, for attaching a debugger

    /// Returns the options without the model if the display can't run models. `display` may be null.
    SimulatorOptions fittedTo(const DisplayTypeInfo* display) const;
    /// Throws a quor::Exception if the display can't run the model, or if a path isn't a file's full path.
    void validate(const DisplayTypeInfo* display) const;
    /// Sets the environment variables that tell the host about the model. If a path is empty, the host
    /// inherits this program's variable.
    void applyEnvironment(quor::Process& host, const DisplayTypeInfo* display) const;

    bool operator==(const SimulatorOptions&) const = default;
};

bool simulatesModels(const DisplayTypeInfo* display);

/// Reads a 32-bit number in decimal digits. Throws a quor::Exception for any other text.
uint32_t parseStartupDelay(const quor::String& text);
