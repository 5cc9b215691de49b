#pragma once

#include <memory>
#include <vector>

#include "framework/base/string_list.h"

namespace platform {
class FolderClaim;
}

namespace quor {

// Each run of the program keeps its scratch files in a folder of its own, which is locked while the program
// runs. These functions are thread-safe.

/// Sets the folder in which the user wants scratch files; empty for the system's one.
void setConfiguredTemporaryFolder(const String& folder);
/// Returns the folder that was set, whether it exists or not.
String wantedTemporaryFolder();
/// Returns the folder that was set, and creates it if it is missing. Empty if there is none.
String configuredTemporaryFolder();
/// Returns the folder that the user has set, or else the system's folder.
String baseTemporaryFolder();
String systemTemporaryFolder();

/// Returns the scratch folder of this run, and creates it if it is missing. Empty if that fails.
String temporaryFolder();
/// Returns a new path in the scratch folder of this run, without creating the file. Throws if that fails.
String temporaryFileName(const String& prefix);
/// Creates an empty file with a new name, and returns its path. Without a folder, it is created in the
/// scratch folder of this run. Throws if that fails.
String generateTemporaryFileName(const String& prefix, const String& folder = {});

/// Deletes the scratch files of runs that have ended. Keeps files whose names match the pattern.
void deleteTemporaryFiles(const String& kept = {});

/// Finds the scratch files that ended runs have left. As long as this object exists, no other run can use or
/// delete them.
class LeftTemporaryFiles {
  public:
    explicit LeftTemporaryFiles(const String& pattern);
    LeftTemporaryFiles(const LeftTemporaryFiles&) = delete;
    LeftTemporaryFiles& operator=(const LeftTemporaryFiles&) = delete;
    ~LeftTemporaryFiles();

    const StringList& paths() const { return found; }

  private:
    StringList found;
    std::vector<std::unique_ptr<platform::FolderClaim>> claims;
};

} // namespace quor
