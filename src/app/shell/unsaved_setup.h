#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "setup/model/setup.h"

/// Changes that the program couldn't save before it ended, for example at the end of the session. A copy of
/// the setup is kept in a folder that only this user can read, until it is restored and saved, or discarded.
class UnsavedSetup {
  public:
    /// Keeps the changes for the next start of the program. Works even if the desktop is gone. Throws a
    /// quor::Exception if the copy can't be written.
    static void keep(Setup& setup);
    /// Keeps the changes in case the program is killed. If it isn't, the copy is deleted when the setup is
    /// saved or closed.
    static void keepForNow(Setup& setup);
    /// Keeps the changes in case the program crashes, and writes them in the background. If that fails, the
    /// next call throws the error. If the setup is unchanged, deletes its copy.
    static void keepInBackground(Setup& setup);
    /// Returns all unsaved setups, except those that are open in a running program. The newest comes first.
    static std::vector<UnsavedSetup> findAll();

    /// The path of the setup's file; empty if it had none.
    const quor::String& path() const { return original; }
    /// The time at which the changes were kept, in the units of `quor::getFileModifiedTime`.
    uint64_t time() const;
    /// The time at which the setup's file was last written, if that was after these changes began; 0
    /// otherwise.
    uint64_t timeOfNewerFile() const;
    /// Returns the setup with its changes, which are still unsaved. The setup keeps its path if it can be
    /// saved there. The copy is deleted only when the setup is saved or closed, as the program may be killed
    /// before. Throws a quor::Exception if the copy can't be read, or if another program has restored it.
    std::shared_ptr<Setup> restore() const;
    /// Deletes the copy, unless another program has restored it.
    void discard() const;

  private:
    quor::String copy;
    quor::String original;
    std::optional<SetupFileStamp> changedFile; ///< empty if the setup can't be saved to its former path
};
