#pragma once

#include <cstdint>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/services/timer_service.h"

struct Shell;
class wxWindow;

/// What the user does with the open setup as a whole. Each command answers whether it reached its goal; what
/// goes wrong is shown. Another setup takes the place of the open one only after the user was asked for its
/// changes, and once it has been loaded.
class SetupCommands : public quor::GuardedObject {
  public:
    /// Dialogs stand over the window.
    explicit SetupCommands(wxWindow& window);

    /// Asks for the type of display, unless there is only one.
    bool createNew();
    bool createNew(uint16_t displayType);
    bool open();
    bool open(const quor::String& path);
    bool save();
    bool saveAs();
    /// Replaces a file that is there.
    bool saveAs(const quor::String& path);
    bool saveNewVersion();
    /// An empty setup of the same type takes its place.
    bool close();

    /// Counts what the user is still typing, which is in the setup afterwards.
    bool hasChanges();
    /// What the user may do in place of saving.
    enum class Unsaved { Cancel = 0, Discard = 1, Skip = 2 };
    /// Asks what becomes of the changes. False when the command that needs it ends there.
    bool askToSave(Unsaved choice);
    /// The same, if there are changes that would be lost.
    bool mayCloseSetup();

    /// For the end of the program that nobody can be asked about: the next start offers the changes again.
    /// False when they can't be kept.
    bool keepChanges();
    /// The same before it is sure that the program can end: the system may kill it while it waits for that.
    void keepChangesForNow();

    /// In the status bar, and until the next step.
    void tellForAMoment(const quor::String& text);

    /// That of the open setup, or the first one that is offered.
    uint16_t usualDisplayType() const;

  private:
    void keepChangesNowAndThen();
    void tellUnkeptChanges(const quor::String& reason);
    bool openExisting(const quor::String& path);
    /// False when the user has aborted it.
    bool load(const quor::String& path);

    wxWindow& window;
    quor::RCPtr<quor::TimerSingleShot> lastTold;
    quor::SignalConnection nextStep;
    bool hasToldUnkeptChanges = false;
};

/// The commands that open and save setups, undo and redo, and the opener of their files.
void addSetupCommands(Shell& shell);
