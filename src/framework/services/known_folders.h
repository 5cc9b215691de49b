#pragma once

#include "framework/base/string.h"

namespace quor {

/// Where the program keeps files of its own.
enum class ProgramFolder {
    UserData,  ///< settings and whatever else the program remembers for this user
    Documents, ///< what the user makes with it
};

/// With `create`, the folder is made when it is missing; throws a `std::filesystem::filesystem_error` when it
/// can't be.
String getAppDataFolder(ProgramFolder kind, bool create = true);
/// A folder in the program's documents.
String getDocumentsPath(const String& subPath, bool create = true);

} // namespace quor
