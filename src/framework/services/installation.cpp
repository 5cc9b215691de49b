#include "framework/services/installation.h"

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"

namespace quor {

std::optional<String> findInstalledFile(const String& relativePath) {
    const String program = applicationFolder();
    for (const String& folder : {program, appendPath(parentPath(program), "share/varneth"),
                                 getAppDataFolder(ProgramFolder::SharedData, false)}) {
        const String path = appendPath(folder, relativePath);
        if (pathExists(path)) return path;
    }
    return std::nullopt;
}

} // namespace quor
