#include "app/shell/installed_files.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/paths.h"

std::optional<quor::String> findInstalledFile(const quor::String& relativePath) {
    const quor::String program = quor::applicationFolder();
    for (const quor::String& folder : {program, quor::appendPath(quor::parentPath(program), "share/varneth"),
                                       quor::getAppDataFolder(quor::ProgramFolder::SharedData, false)}) {
        const quor::String path = quor::appendPath(folder, relativePath);
        if (quor::pathExists(path)) return path;
    }
    return std::nullopt;
}

void showOnDesktop(const quor::String& path) {
    if (!quor::openOnDesktop(path)) throw quor::Exception(quor::translate("Could not open %0").arg(path));
}
