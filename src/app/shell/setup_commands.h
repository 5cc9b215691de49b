#pragma once

#include <cstdint>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/services/timer_service.h"

struct Shell;
class wxWindow;

/// The user's commands for the open setup as a whole. They show errors themselves, and return true on
/// success. They ask about unsaved changes before another setup replaces the open one.
class SetupCommands : public quor::GuardedObject {
  public:
    /// `window` is the parent of all dialogs.
    explicit SetupCommands(wxWindow& window);

    /// Asks for the type of display, unless there is only one.
    bool createNew();
    bool createNew(uint16_t displayType);
    bool open();
    bool open(const quor::String& path);
    bool save();
    bool saveAs();
    /// Saves without asking, even if the file exists.
    bool saveAs(const quor::String& path);
    bool saveNewVersion();
    /// Replaces the open setup by an empty one for the same type of display.
    bool close();

    /// True if the setup has unsaved changes. Text that the user is still typing doesn't count.
    bool hasChanges() const;
    /// What the user may choose apart from saving and cancelling.
    enum class Unsaved { Discard, Skip };
    /// Asks whether to save the changes. Returns false if the caller must not go on.
    bool askToSave(Unsaved choice);
    /// Asks whether to save the changes, if there are any. Returns false if the setup must stay open.
    bool mayCloseSetup();

    /// Stores unsaved changes when the program ends without a question. The next start offers them again.
    /// Returns false if that fails.
    bool keepChanges();
    /// Stores unsaved changes in case the system kills the program before it can end.
    void keepChangesForNow();

    /// Shows a text in the status bar for some seconds.
    void tellForAMoment(const quor::String& text);

    /// Returns the open setup's type of display, or else the first one that is offered.
    uint16_t usualDisplayType() const;

  private:
    void keepChangesNowAndThen();
    void tellUnkeptChanges(const quor::String& reason);
    bool openExisting(const quor::String& path);
    /// Returns false if the user has aborted the loading.
    bool load(const quor::String& path);

    wxWindow& window;
    quor::RCPtr<quor::TimerSingleShot> lastTold;
    quor::SignalConnection nextStep;
    bool hasToldUnkeptChanges = false;
};

/// Adds the commands that open and save setups, undo and redo, and the opener of setup files.
void addSetupCommands(Shell& shell);
