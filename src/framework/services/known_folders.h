#pragma once

#include "framework/base/string.h"

namespace quor {

/// Folders of the user. The program has a folder of its own in each.
enum class ProgramFolder {
    UserData,   ///< settings and whatever else the program remembers for this user
    State,      ///< logs and what else tells of past runs
    SharedData, ///< what comes with the program or is fetched for it
    Documents,  ///< what the user makes with it
    Downloads,  ///< what the user fetches from elsewhere
    Cache,      ///< what can be made again
};

/// The user's folder itself, which holds those of all programs.
String knownFolder(ProgramFolder kind);

/// The program's folder in it. With `create`, it is made when it is missing; throws a
/// SystemException when it can't be.
String getAppDataFolder(ProgramFolder kind, bool create = true);
/// Folders in the program's user data, documents and shared data, made in the same way.
String getAppDataPath(const String& subPath, bool create = true);
String getDocumentsPath(const String& subPath, bool create = true);
String getCommonDataPath(const String& subPath, bool create = true);

/// From now on this folder stands for the user's own one, as for a run that must not meet the user's files.
/// An empty path ends that.
void overrideKnownFolder(ProgramFolder kind, const String& folder);

/// The folder that the running program lies in.
String applicationFolder();
/// The running program itself; empty when the system doesn't tell.
String executablePath();

} // namespace quor
