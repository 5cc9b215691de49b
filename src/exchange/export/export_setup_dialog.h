#pragma once

#include <cstdint>
#include <memory>

#include "exchange/locked/locked_setup.h"
#include "widgets/frames/dialog.h"

class TaskProgressPage;

/// Shows the progress of exporting a copy of the open setup, and then lets the user save the file. The dialog
/// isn't modal, and deletes itself. Closing it cancels the export.
class ExportSetupDialog final : public qwx::Dialog {
  public:
    enum class Kind : uint8_t { SetupBinary, RawSetup, LoggerSetup, LockedSetup };

    /// Starts an export. For a locked setup, asks for its options first, and returns null if the user cancels
    /// that. Throws a quor::Exception if the setup can't be copied.
    static ExportSetupDialog* start(wxWindow* parent, const Setup& setup, Kind kind);
    ~ExportSetupDialog() override;

    /// Asks where to save the file. Does nothing until the export has succeeded.
    void accept() override;
    /// Writes the exported file to a path. Throws a quor::Exception if that fails.
    void saveTo(const quor::String& path);

    TaskProgressPage* const page;
    qwx::Button* const saveButton;

  private:
    class Task;

    ExportSetupDialog(wxWindow* parent, const Setup& setup, Kind kind, std::shared_ptr<Task> task);

    void onFinished();
    /// Returns an empty path if the user cancels.
    quor::String askForPath();

    const Kind kind;
    const std::shared_ptr<Task> task;
    const quor::String setupPath;
    const uint16_t displayType;
    quor::String notes; // the notes of a locked setup, which the user may change when saving
    qwx::Button* const closeButton;
};
