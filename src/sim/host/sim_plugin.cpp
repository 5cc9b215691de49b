/*
 * Finds the simulator's host program and firmware libraries, and picks the firmware for a display.
 * locate starts with the installed folder, lets override files change the host and add folders,
 * and then scans the folders. A SimPlugin gets its name, version and variant from the file name
 * alone, without loading the library. pluginsFor then filters the list, and choosePlugin selects
 * an entry from it.
 */
#include "sim/host/sim_plugin.h"

#include <algorithm>

#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/serial/xml/dom.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/installation.h"
#include "framework/services/known_folders.h"
#include "setup/displaytypes/display_type_info.h"

using quor::String;

namespace {

// Joins the pieces, as text may be split by comments or CDATA sections. Text in nested elements is
// left out.
String textOfElement(const quor::DomElement& element) {
    std::string text;
    for (const auto& child : element.children()) {
        if (child->asText()) text += child->asText()->text;
        if (child->asCDATA()) text += child->asCDATA()->text;
    }
    return String::fromTrimmed(text);
}

} // namespace

SimPlugin::SimPlugin(const String& path) : path(path) {
    String stem = quor::fileStem(path);
    const std::string tail = quor::fileExtensionNoDot(stem).toUtf8();
    if (tail.starts_with("JW") && tail.ends_with('X')) {
        // Takes the two characters before the X: "JW06X" gives 6. If they aren't a number, the
        // variant is 0, which ranks below the 3 of a file without a variant.
        variant = quor::parseNumber<unsigned>(tail.substr(tail.size() - 3, 2)).value_or(0);
        stem = quor::fileStem(stem);
    }
    name = quor::fileStem(stem);
    // With the variant removed, "QUOR_DISPLAY.01x23" is left, whose extension is the version. If
    // it can't be parsed, the plugin is invalid and addPlugin leaves it out.
    version = FirmwareVersion::parse(quor::fileExtensionNoDot(stem).toUtf8());
}

String SimPlugin::title() const {
    return String("%0 %1").arg(name).arg(String(version ? version->text : std::string()));
}

std::optional<FirmwareVersion> SimPlugin::knownVersion() const {
    return version && (version->major > 0 || version->minor > 0) ? version : std::nullopt;
}

SimPlugin SimPlugin::replacedBy(const String& otherPath) const {
    SimPlugin other(otherPath);
    // The version stays empty here, so the result is still invalid although it has a name.
    if (!other.isValid()) {
        other.name = name;
        other.variant = variant;
    }
    return other;
}

SimPluginCatalog SimPluginCatalog::locate() {
    const String program = quor::applicationFolder();
    const String folder = quor::findInstalledFile("sim").value_or(quor::appendPath(program, "sim"));
    SimPluginCatalog catalog{quor::appendPath(folder, "DurIvov"), {folder}, {}};
    // The user's file is read last, so its host wins over the one beside the program. Both must be
    // read before scan, which needs the complete list of folders.
    for (const String& place : {program, quor::getAppDataFolder(quor::ProgramFolder::UserData, false)})
        catalog.readOverride(quor::appendPath(place, "simulator.override.xml"));
    catalog.scan();
    return catalog;
}

void SimPluginCatalog::readOverride(const String& path) {
    if (!quor::isRegularFile(path)) return;
    quor::Dom document;
    try {
        document.readFile(path);
    } catch (const quor::Exception&) {
        // The error is in the log. The part of the file before the error is used.
    }
    const quor::DomElement* const root = document.root().findElement("simulator");
    if (!root) return;
    // A host replaces the earlier one, while firmware folders are added to those already known.
    if (const quor::DomElement* host = root->findElement("host")) hostExe = textOfElement(*host);
    for (const auto& child : root->children()) {
        const quor::DomElement* const element = child->asElement();
        if (element && element->name() == "firmware") firmwareFolders.push_back(textOfElement(*element));
    }
}

void SimPluginCatalog::scan() {
    for (const String& folder : firmwareFolders)
        for (const String& path : quor::findFiles(folder, {"*.so"}).value_or(quor::StringList()))
            addPlugin(path);
}

void SimPluginCatalog::addPlugin(const String& path) {
    const auto isSame = [&](const SimPlugin& known) { return known.path == path; };
    SimPlugin plugin(path);
    // The same library turns up twice if a folder is listed twice.
    if (plugin.isValid() && std::ranges::none_of(plugins, isSame)) plugins.push_back(std::move(plugin));
}

std::vector<SimPlugin> SimPluginCatalog::pluginsFor(const DisplayTypeInfo& display) const {
    const auto& names = display.simulatorFirmwareNames;
    std::vector<SimPlugin> fitting = plugins;
    std::erase_if(fitting, [&](const SimPlugin& plugin) {
        // A display that names no firmware accepts every plugin.
        return !names.empty() && std::ranges::find(names, plugin.name.toUtf8()) == names.end();
    });
    return fitting;
}

int choosePlugin(const std::vector<SimPlugin>& plugins, const String& wantedPath) {
    auto chosen =
        std::ranges::find_if(plugins, [&](const SimPlugin& each) { return each.path == wantedPath; });
    if (chosen == plugins.end()) {
        // The variant counts before the version: variant 6 with version 1.0 beats variant 3 with
        // version 2.0. Among equals the first one wins. An empty list gives end, and so -1.
        chosen = std::ranges::max_element(plugins, [](const SimPlugin& left, const SimPlugin& right) {
            return left.variant != right.variant ? left.variant < right.variant
                                                 : left.version < right.version;
        });
    }
    return chosen == plugins.end() ? -1 : int(chosen - plugins.begin());
}
