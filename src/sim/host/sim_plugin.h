#pragma once

#include <optional>
#include <vector>

#include "framework/base/string.h"
#include "framework/base/string_list.h"
#include "setup/displaytypes/firmware_version.h"

struct DisplayTypeInfo;

/// A display's firmware, built as a library for the PC. Its file tells what it is: "QUOR_DISPLAY.01x23.so",
/// or with a variant "QUOR_DISPLAY.01x23.JW06X.so".
struct SimPlugin {
    explicit SimPlugin(const quor::String& path);

    quor::String path;
    quor::String name;
    std::optional<FirmwareVersion> version;
    uint32_t variant = 3; ///< the generation of displays

    bool isValid() const { return version.has_value(); }
    /// Name and version.
    quor::String title() const;
    /// The version against which a setup can be checked, which 0.0 isn't.
    std::optional<FirmwareVersion> knownVersion() const;
    /// Another library in its place. One whose name tells nothing keeps name and variant, but has no version.
    SimPlugin replacedBy(const quor::String& otherPath) const;
};

/// The simulator's host and its firmware, as far as they are installed. They lie in the folder "sim" that
/// comes with the program. A file "simulator.override.xml", beside the program or among the user's settings,
/// names others:
///
///     <simulator><host>PROGRAM</host><firmware>FOLDER</firmware>...</simulator>
struct SimPluginCatalog {
    quor::String hostExe;
    quor::StringList firmwareFolders;
    std::vector<SimPlugin> plugins; ///< the valid ones, each once

    static SimPluginCatalog locate();

    /// Takes what can be read of a file that may be missing.
    void readOverride(const quor::String& path);
    void scan();
    void addPlugin(const quor::String& path);

    std::vector<SimPlugin> pluginsFor(const DisplayTypeInfo& display) const;
};

/// The index of the one with that path, else of the newest of the highest variant. -1 when there are none.
int choosePlugin(const std::vector<SimPlugin>& plugins, const quor::String& wantedPath);
