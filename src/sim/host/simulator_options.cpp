/*
 * Restricts, checks and passes on the options for the host's start, and reads the startup delay
 * from text. The display type decides about the model: `fittedTo` drops the model paths for a
 * display without a model processor, `validate` turns that same difference into an error, and
 * `applyEnvironment` gives the host empty values.
 */
#include "sim/host/simulator_options.h"

#include <charconv>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/process.h"
#include "setup/displaytypes/display_type_info.h"

using quor::Exception;
using quor::String;
using quor::translate;

bool simulatesModels(const DisplayTypeInfo* display) {
    return display && display->hasModelProcessor;
}

SimulatorOptions SimulatorOptions::fittedTo(const DisplayTypeInfo* display) const {
    if (simulatesModels(display)) return *this;
    return {.firmwareDll = firmwareDll, .startupDelay = startupDelay};
}

// Options that would lose something by fitting are refused: a model path for a display without
// models makes the two sides differ.
void SimulatorOptions::validate(const DisplayTypeInfo* display) const {
    if (*this != fittedTo(display))
        throw Exception(translate("This display does not support JWX Model simulation."));
    for (const String& path : {modelDll, modelImage, firmwareDll}) {
        if (path.empty()) continue;
        // The zero is looked for first, so a path that contains one reaches neither `toSystemPath`
        // nor the file system.
        const bool hasZero = path.view().find(L'\0') != std::wstring_view::npos;
        if (hasZero || !quor::toSystemPath(path).is_absolute() || !quor::isRegularFile(path))
            throw Exception(translate("Specify an existing file using its absolute path: %0").arg(path));
    }
}

void SimulatorOptions::applyEnvironment(quor::Process& host, const DisplayTypeInfo* display) const {
    for (const auto& [name, path] : {std::pair{"JWX_MODEL_DLL", modelDll}, {"JWX_MODEL_IMAGE", modelImage}}) {
        if (!simulatesModels(display))
            host.setEnvironmentVariable(name, {});
        else if (!path.empty())
            host.setEnvironmentVariable(name, path);
    }
}

uint32_t parseStartupDelay(const String& text) {
    const std::string digits = text.toUtf8();
    const char* const end = digits.data() + digits.size();
    uint32_t delay = 0;
    // `from_chars` takes no leading space or sign and fails on an empty text or on 4294967296. For
    // "12 ms" it succeeds but stops at the space, which the comparison with `end` catches.
    const auto [stop, error] = std::from_chars(digits.data(), end, delay);
    if (error != std::errc() || stop != end)
        throw Exception(translate("Startup delay must be an integer from 0 to 4294967295 milliseconds."));
    return delay;
}
