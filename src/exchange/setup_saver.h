#pragma once

#include <memory>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "setup/panels/user_task.h"

class Setup;

/// Attached to a setup without a file: where it is offered to be saved.
struct ProposedSetupPath {
    quor::String path;
};
/// The setup's own path, or that one; empty without either.
quor::String proposedSetupPath(const Setup& setup);

/// Whether the user is in the middle of something. A message that nobody has asked for waits until that is
/// done.
bool isUserBusy();

/// Saves the setup of a task, asking its user where needed. `quor::activeFileHandlingFlags` tell how far that
/// may go. A failure is shown, and counts as cancelled: the setup stays modified.
class SetupSaver final : public quor::GuardedObject {
  public:
    static SetupSaver& instance();

    /// A setup has been saved under its present path.
    const quor::Signal<Setup&> saved;
    /// After that, when a setup with a file has got another name, and not that of its next version: it is
    /// another setup now.
    const quor::Signal<Setup&> savedAs;
    /// The file of the open setup was deleted.
    const quor::Signal<> fileDeleted;

    /// Has a modified setup saved before the task goes on. `Skip` when it isn't, and the task may go on.
    /// Throws std::domain_error for a task without setup or parent window.
    UserTaskResult promptSave(const UserTask& task);
    /// To the setup's own file, or to one that the user chooses when it has none that fits. Asks before it
    /// replaces what somebody else has written since the setup was opened or saved.
    UserTaskResult save(const UserTask& task);
    UserTaskResult saveAs(const UserTask& task);
    /// Beside the setup's file, under its name with the next free number.
    UserTaskResult saveNewVersion(const UserTask& task);
    UserTaskResult saveTo(const UserTask& task, const quor::String& path);
    /// The user has deleted the file of the open setup, which counts as modified from now on.
    void noteDeletedFile();
    /// The task's setup is a package of screens.
    UserTaskResult saveScreenPackage(const UserTask& task);

  private:
    SetupSaver() = default;
    bool write(const UserTask& task, const quor::String& path, const std::optional<quor::String>& notes = {});
    bool writeAs(const UserTask& task, const quor::String& path,
                 const std::optional<quor::String>& notes = {});
    UserTaskResult replaceIfWanted(const UserTask& task);
};
