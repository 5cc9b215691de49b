#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "setup/model/setup.h"

/// Changes that the program couldn't save before it ended, for example at the end of the session. A copy of
/// the setup is kept in a folder that only this user can read, until it is restored and saved, or discarded.
class UnsavedSetup {
  public:
    /// Keeps the changes for the next start of the program. Also works after the desktop has ended. Throws a
    /// quor::Exception if the copy can't be written.
    static void keep(Setup& setup);
    /// Keeps the changes in case the program is killed. The copy is deleted when the setup is saved or
    /// closed.
    static void keepForNow(Setup& setup);
    /// Keeps the changes in case the program crashes, and writes them in the background. If that fails, the
    /// next call throws the error.
    static void keepInBackground(Setup& setup);
    /// Returns all unsaved setups, except those that are open in a running program. The newest comes first.
    static std::vector<UnsavedSetup> findAll();

    /// The path of the setup's file; empty if it had none.
    const quor::String& path() const { return original; }
    /// The time at which the changes were kept, in the units of `quor::getFileModifiedTime`.
    uint64_t time() const;
    /// The time of the setup's file if another version was saved meanwhile; otherwise 0.
    uint64_t timeOfNewerFile() const;
    /// Returns the setup with its changes, which are still unsaved. The copy is deleted when the setup is
    /// saved or closed. Throws a quor::Exception if the copy can't be read, or if another program has
    /// restored it.
    std::shared_ptr<Setup> restore() const;
    /// Deletes the copy, unless another program has restored it.
    void discard() const;

  private:
    quor::String copy;
    quor::String original;
    std::optional<SetupFileStamp> changedFile; ///< empty if the setup can't be saved to its former path
};
