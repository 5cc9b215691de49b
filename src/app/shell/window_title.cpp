#include "app/shell/window_title.h"

#include "app/settings/user_settings.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"

using quor::String;

namespace {

String nameOf(const Setup& setup) {
    String name = setup.getFileName();
    if (const auto proposed = setup.findPart<ProposedSetupPath>(); proposed && name.empty())
        name = quor::fileName(proposed->path);
    if (name.empty()) name = quor::translate("Untitled");
    return setup.isModified() ? "*" + name + quor::translate(" [Modified]") : name;
}

/// As much of the end of a folder's path as tells it from another one.
String endOf(String folder, String other) {
    String end = quor::fileName(folder);
    while (!folder.empty() && !quor::isRootPath(folder) && quor::fileName(folder) == quor::fileName(other)) {
        folder = quor::parentPath(folder);
        other = quor::parentPath(other);
        end = quor::appendPath(quor::fileName(folder), end);
    }
    return end;
}

/// The folder, where the user has another setup of this name.
String folderOf(const Setup& setup) {
    const String& path = setup.getFilePath();
    const RecentFiles& others = UserSettings::instance().recentFiles;
    String longest;
    for (int file = 0; file < others.count(); ++file) {
        if (others.at(file) == path || quor::fileName(others.at(file)) != quor::fileName(path)) continue;
        const String end = endOf(quor::parentPath(path), quor::parentPath(others.at(file)));
        if (end.length() > longest.length()) longest = end;
    }
    return longest.empty() ? longest : " (" + longest + ")";
}

String serialsOf(const Setup& setup) {
    const std::vector<uint32_t> serials = serialNumbers(setup);
    if (serials.empty()) return {};
    return String(serials.size() == 1 ? " (SN: %0)" : " (SN: {%0, ...})").arg(serials.front());
}

} // namespace

String windowTitle(const Setup* setup) {
    const String program = quor::product::title;
    return setup ? nameOf(*setup) + folderOf(*setup) + serialsOf(*setup) + " - " + program : program;
}

String usualStatusText(const Setup* setup) {
    return setup ? quor::translate("Setup for %0").arg(setup->getDisplayType().name)
                 : quor::translate("Ready");
}
