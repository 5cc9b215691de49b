#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "setup/model/setup.h"

/// The changes of a setup that the program had to leave unsaved, as at the end of the session. A copy of the
/// setup waits among the user's data, where nobody else can read it, until it has been restored and saved, or
/// given up.
class UnsavedSetup {
  public:
    /// For the end of the program. Needs no display. Throws a quor::Exception when the copy can't be written.
    static void keep(Setup& setup);
    /// The same for a program that may go on: the copy stays only if that is killed.
    static void keepForNow(Setup& setup);
    /// The same while the user goes on, for a program that crashes or loses its power. Nobody waits for the
    /// disk, so the next call throws what has gone wrong. Changes that the user has taken back are forgotten.
    static void keepInBackground(Setup& setup);
    /// Those that no running program has restored, the newest first.
    static std::vector<UnsavedSetup> findAll();

    /// Where the setup had its file; empty for a new one.
    const quor::String& path() const { return original; }
    /// When the changes were kept, as a file's time.
    uint64_t time() const;
    /// When somebody has written the setup's file after it was opened with these changes; 0 if nobody has.
    uint64_t timeOfNewerFile() const;
    /// The setup with its changes, which are still to be saved: to its file, where that still is one that it
    /// can replace. Until then the copy stays: the program may be killed. Throws a quor::Exception when the
    /// copy can't be read, or another program has restored it since it was found.
    std::shared_ptr<Setup> restore() const;
    /// Leaves what another program has restored.
    void discard() const;

  private:
    quor::String copy;
    quor::String original;
    std::optional<SetupFileStamp> changedFile; ///< nothing where the path is only proposed
};
