#pragma once

#include <cstdint>

#include "framework/base/string.h"

struct DisplayTypeInfo;

namespace quor {
class Process;
}

/// How the simulator's host is started. Nothing of it is a part of the setup. An empty path names no file.
struct SimulatorOptions {
    quor::String modelDll = {};    ///< a model, compiled for the PC
    quor::String modelImage = {};  ///< its image, unless the setup has one
    quor::String firmwareDll = {}; ///< runs in place of the firmware that is selected
    uint32_t startupDelay = 0;     ///< in milliseconds, in which a debugger can be attached

    /// Without the model's paths, unless the display runs models. Null stands for no setup, here and below.
    SimulatorOptions fittedTo(const DisplayTypeInfo* display) const;
    /// Throws a quor::Exception for a model that the display can't run, and for a path that names no file.
    void validate(const DisplayTypeInfo* display) const;
    /// Tells a host of the model. Without paths it inherits the variables, if the display runs models.
    void applyEnvironment(quor::Process& host, const DisplayTypeInfo* display) const;

    bool operator==(const SimulatorOptions&) const = default;
};

bool simulatesModels(const DisplayTypeInfo* display);

/// Reads nothing but decimal digits. Throws a quor::Exception for any other text.
uint32_t parseStartupDelay(const quor::String& text);
