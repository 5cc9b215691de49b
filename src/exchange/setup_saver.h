#pragma once

#include <chrono>
#include <exception>
#include <memory>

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
///
/// What is saved in the background lets the user go on. The setup counts as modified until the file is there.
class SetupSaver final : public quor::GuardedObject {
  public:
    static SetupSaver& instance();

    /// A setup has been saved under its present path.
    const quor::Signal<Setup&> saved;
    /// Before that, when a setup with a file has got another name, and not that of its next version: it is
    /// another setup now.
    const quor::Signal<Setup&> savedAs;
    /// The file of the open setup was deleted.
    const quor::Signal<> fileDeleted;

    /// Has a modified setup saved before the task goes on. `Skip` when it isn't, and the task may go on. Of
    /// another one it asks what `confirmOpenedVersion` does.
    /// Throws std::domain_error for a task without setup or parent window.
    UserTaskResult promptSave(const UserTask& task);
    /// False when somebody else has written the setup's file since it was opened, and the user doesn't want
    /// to go on with what is open.
    bool confirmOpenedVersion(const UserTask& task);
    /// To the setup's own file, or to one that the user chooses when it has none that fits. Asks before it
    /// replaces what somebody else has written since the setup was opened or saved.
    UserTaskResult save(const UserTask& task);
    void saveInBackground(const UserTask& task);
    UserTaskResult saveAs(const UserTask& task);
    void saveAsInBackground(const UserTask& task);
    /// Beside the setup's file, under its name with the next free number.
    void saveNewVersionInBackground(const UserTask& task);
    UserTaskResult saveTo(const UserTask& task, const quor::String& path);
    /// The user has deleted the file of the open setup, which counts as modified from now on.
    void noteDeletedFile();
    /// The task's setup is a package of screens.
    UserTaskResult saveScreenPackage(const UserTask& task);

    /// Waits for what is saved in the background, as whoever needs the file does, or asks whether the setup
    /// is modified. It stays modified when the user cancels the save, or the patience ends.
    void finish(std::chrono::seconds patience = std::chrono::hours(24));

  private:
    struct Target;
    struct Work;

    SetupSaver();
    ~SetupSaver() override;
    void followFile(const quor::String& from, const quor::String& to);
    static Target ownFile(const Setup& setup);
    bool start(const UserTask& task, const Target& target);
    bool write(const UserTask& task, const Target& target);
    void lookSoon();
    void look();
    bool complete(std::chrono::seconds patience = std::chrono::hours(24));
    bool tellEnd(const Work& work, const std::exception_ptr& failure);
    bool replaceIfWanted(const UserTask& task);

    std::unique_ptr<Work> running;
};
