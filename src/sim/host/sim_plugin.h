#pragma once

#include <optional>
#include <vector>

#include "framework/base/string.h"
#include "framework/base/string_list.h"
#include "setup/displaytypes/firmware_version.h"

struct DisplayTypeInfo;

/// A display's firmware, built as a library for the PC. The library's file name has the name of the firmware
/// and its version, as in "QUOR_DISPLAY.01x23.so", and may have a variant, as in
/// "QUOR_DISPLAY.01x23.JW06X.so".
struct SimPlugin {
    explicit SimPlugin(const quor::String& path);

    quor::String path;
    quor::String name;
    std::optional<FirmwareVersion> version;
    uint32_t variant = 3; ///< the generation of displays

    bool isValid() const { return version.has_value(); }
    /// Returns the name and the version.
    quor::String title() const;
    /// Returns the version; empty if it is 0.0, which tells nothing.
    std::optional<FirmwareVersion> knownVersion() const;
    /// Returns the plugin for another library. If the library's file name has no version, the name and the
    /// variant stay the same.
    SimPlugin replacedBy(const quor::String& otherPath) const;
};

/// The installed host and firmware of the simulator, which come from the display's maker. They are in the
/// folder "sim". A file "simulator.override.xml", beside the program or among the user's settings, can name
/// another host and more folders:
///
///     <simulator><host>PROGRAM</host><firmware>FOLDER</firmware>...</simulator>
struct SimPluginCatalog {
    quor::String hostExe;
    quor::StringList firmwareFolders;
    std::vector<SimPlugin> plugins; ///< the valid ones, each only once

    static SimPluginCatalog locate();

    /// Reads a file "simulator.override.xml" if it exists.
    void readOverride(const quor::String& path);
    void scan();
    void addPlugin(const quor::String& path);

    std::vector<SimPlugin> pluginsFor(const DisplayTypeInfo& display) const;
};

/// Returns the index of the plugin with this path. If there is none, returns the newest plugin of the highest
/// variant. Returns -1 if there are no plugins.
int choosePlugin(const std::vector<SimPlugin>& plugins, const quor::String& wantedPath);
