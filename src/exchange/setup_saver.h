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

/// Saves the setup of a UserTask. Asks the user only if `quor::activeFileHandlingFlags` allow it. Failures
/// are shown, and count as cancelled.
class SetupSaver final : public quor::GuardedObject {
  public:
    static SetupSaver& instance();

    /// Emitted when a setup has been saved, to any path.
    const quor::Signal<Setup&> saved;
    /// Emitted after `saved` when a setup was saved to another file than before. `saveNewVersion` doesn't
    /// emit it.
    const quor::Signal<Setup&> savedAs;
    /// Emitted by `noteDeletedFile`.
    const quor::Signal<> fileDeleted;

    /// Asks the user to save a modified setup before the task continues. If the user may not be asked, saves
    /// the setup silently or returns `Skip`.
    UserTaskResult promptSave(const UserTask& task);
    /// Saves to the setup's own file, or asks for a file if the setup needs a new name. Asks before replacing
    /// a file that another program has changed.
    UserTaskResult save(const UserTask& task);
    UserTaskResult saveAs(const UserTask& task);
    /// Saves beside the setup's file, with the next free number in the name.
    UserTaskResult saveNewVersion(const UserTask& task);
    UserTaskResult saveTo(const UserTask& task, const quor::String& path);
    /// Marks the open setup as modified, as the user has deleted its file.
    void noteDeletedFile();
    /// Saves the task's setup, which is a package of screens.
    UserTaskResult saveScreenPackage(const UserTask& task);

  private:
    SetupSaver() = default;
    bool write(const UserTask& task, const quor::String& path, const std::optional<quor::String>& notes = {});
    bool writeAs(const UserTask& task, const quor::String& path,
                 const std::optional<quor::String>& notes = {});
    UserTaskResult replaceIfWanted(const UserTask& task);
};
