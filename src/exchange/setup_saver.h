#pragma once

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

/// Saves the setup of a task, asking its user where needed. `quor::activeFileHandlingFlags` tell how far that
/// may go. A failure is shown, and counts as cancelled: the setup stays modified.
class SetupSaver final : public quor::GuardedObject {
  public:
    static SetupSaver& instance();

    /// A setup has been saved under its present path.
    const quor::Signal<Setup&> saved;

    /// Has a modified setup saved before the task goes on. `Skip` when it isn't, and the task may go on.
    /// Throws std::domain_error for a task without setup or parent window.
    UserTaskResult promptSave(const UserTask& task);
    /// To the setup's own file, or to one that the user chooses when it has none that fits. Asks before it
    /// replaces what somebody else has written since the setup was opened or saved.
    UserTaskResult save(const UserTask& task);
    /// The same while the user goes on. The setup counts as modified until the file is there.
    void saveInBackground(const UserTask& task);
    /// Waits for that, as whoever needs the file does, or asks whether the setup is modified.
    void finish();
    UserTaskResult saveAs(const UserTask& task);
    /// Beside the setup's file, under its name with the next free number.
    UserTaskResult saveAsNewVersion(const UserTask& task);
    UserTaskResult saveTo(const UserTask& task, const quor::String& path);
    /// The task's setup is a package of screens.
    UserTaskResult saveScreenPackage(const UserTask& task);

  private:
    struct Background;

    SetupSaver();
    ~SetupSaver() override;
    void showProgress();
    void end();
    void tellEnd(const Background& save);

    std::unique_ptr<Background> running;
};
