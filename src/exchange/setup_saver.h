#pragma once

#include <memory>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "setup/panels/user_task.h"

class Setup;

/// The path that is proposed when a setup without a file is saved. It is attached to the setup.
struct ProposedSetupPath {
    quor::String path;
};
/// Returns the setup's own path, or else the proposed one; empty if it has neither.
quor::String proposedSetupPath(const Setup& setup);

/// True while the user is typing, dragging, or using a menu or a modal dialog. Messages that the user hasn't
/// asked for have to wait.
bool isUserBusy();

/// Saves the setup of a task, and asks the user where needed, as far as `quor::activeFileHandlingFlags`
/// allow. Failures are shown, and count as cancelled: the setup stays modified.
class SetupSaver final : public quor::GuardedObject {
  public:
    static SetupSaver& instance();

    /// Emitted when a setup has been saved to its present path.
    const quor::Signal<Setup&> saved;
    /// Emitted after `saved` when a setup was saved to another file than before. Not emitted for a new
    /// version.
    const quor::Signal<Setup&> savedAs;
    /// Emitted when the file of the open setup was deleted.
    const quor::Signal<> fileDeleted;

    /// Asks the user to save a modified setup before the task continues. If the user may not be asked, saves
    /// the setup silently. If that isn't allowed either, returns `Skip`, and the task may continue. Throws
    /// std::domain_error if the task has no setup or no parent window.
    UserTaskResult promptSave(const UserTask& task);
    /// Saves to the setup's own file, or to one that the user chooses if it has none. Asks before replacing a
    /// file that another program has changed since the setup was opened or saved.
    UserTaskResult save(const UserTask& task);
    UserTaskResult saveAs(const UserTask& task);
    /// Saves beside the setup's file, with the next free number in the name.
    UserTaskResult saveNewVersion(const UserTask& task);
    UserTaskResult saveTo(const UserTask& task, const quor::String& path);
    /// To be called when the user has deleted the file of the open setup. The setup counts as modified from
    /// then on.
    void noteDeletedFile();
    /// Saves a package of screens, which is the task's setup.
    UserTaskResult saveScreenPackage(const UserTask& task);

  private:
    SetupSaver() = default;
    bool write(const UserTask& task, const quor::String& path, const std::optional<quor::String>& notes = {});
    bool writeAs(const UserTask& task, const quor::String& path,
                 const std::optional<quor::String>& notes = {});
    UserTaskResult replaceIfWanted(const UserTask& task);
};
