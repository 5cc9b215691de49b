#pragma once

#include "framework/base/string.h"

namespace quor {

/// Folders of the user. The program has a folder of its own in each.
enum class ProgramFolder {
    UserData,   ///< settings and whatever else the program remembers for this user
    State,      ///< logs and other traces of past runs
    SharedData, ///< data that come with the program or are downloaded for it
    Documents,  ///< files that the user creates with the program
    Downloads,  ///< files that the user gets from elsewhere
    Cache,      ///< files that the program can create again
};

/// Returns the user's folder itself, which all programs share.
String knownFolder(ProgramFolder kind);

/// Returns the program's own folder inside the user's folder. Throws a SystemException if the folder can't be
/// created.
String getAppDataFolder(ProgramFolder kind, bool create = true);
/// Returns a folder in the program's user data, documents or shared data.
String getAppDataPath(const String& subPath, bool create = true);
String getDocumentsPath(const String& subPath, bool create = true);
String getCommonDataPath(const String& subPath, bool create = true);

/// Uses another folder in place of the user's own one, for example in a run that must not touch the user's
/// files. An empty path restores the user's own folder.
void overrideKnownFolder(ProgramFolder kind, const String& folder);

/// Returns the folder of the running program.
String applicationFolder();
/// Returns the path of the running program; empty if the system doesn't tell it.
String executablePath();

} // namespace quor
