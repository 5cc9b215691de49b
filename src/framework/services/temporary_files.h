#pragma once

#include <memory>
#include <vector>

#include "framework/base/string_list.h"

namespace platform {
class FolderClaim;
}

namespace quor {

// Each run of the program keeps its scratch files in a folder of its own, which is locked while it runs. Any
// thread may call these functions.

/// Where the user wants scratch files; empty for the system's place.
void setConfiguredTemporaryFolder(const String& folder);
/// What was asked for, whether there is such a folder or not.
String wantedTemporaryFolder();
/// That folder, made when it is missing; empty when there is none.
String configuredTemporaryFolder();
/// Where the program's scratch folders lie: the user's choice, else the system's place for scratch files.
String baseTemporaryFolder();
/// The system's place for scratch files.
String systemTemporaryFolder();

/// This run's own folder, made when it is missing; empty when that fails.
String temporaryFolder();
/// A new name in it, for a file that doesn't exist yet. Throws when there is no such folder.
String temporaryFileName(const String& prefix);
/// Makes an empty file of a new name, in this run's own folder when none is given. Throws when that fails.
String generateTemporaryFileName(const String& prefix, const String& folder = {});

/// Deletes the scratch files of runs that have ended, but for those whose names match the pattern.
void deleteTemporaryFiles(const String& kept = {});

/// Those whose names match a pattern. While this lives, no other run gets or deletes them.
class LeftTemporaryFiles {
  public:
    explicit LeftTemporaryFiles(const String& pattern);
    LeftTemporaryFiles(const LeftTemporaryFiles&) = delete;
    LeftTemporaryFiles& operator=(const LeftTemporaryFiles&) = delete;
    ~LeftTemporaryFiles();

    /// They are valid while this lives.
    const StringList& paths() const { return found; }

  private:
    StringList found;
    std::vector<std::unique_ptr<platform::FolderClaim>> claims;
};

} // namespace quor
