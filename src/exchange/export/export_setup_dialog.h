#pragma once

#include <cstdint>
#include <memory>

#include "exchange/locked/locked_setup.h"
#include "widgets/frames/dialog.h"

class TaskProgressPage;

/// Shows how the export of a copy of the open setup goes on, and then asks where its file belongs. It isn't
/// modal, and destroys itself. Closing it cancels the export.
class ExportSetupDialog final : public qwx::Dialog {
  public:
    enum class Kind : uint8_t { SetupBinary, RawSetup, LoggerSetup, LockedSetup };

    /// For a locked setup, asks for its options first: null when the user cancels that. Throws a
    /// quor::Exception when the setup can't be copied.
    static ExportSetupDialog* start(wxWindow* parent, const Setup& setup, Kind kind);
    ~ExportSetupDialog() override;

    /// Asks for the file, once the export has succeeded.
    void accept() override;
    /// Writes the exported file there. Throws a quor::Exception when that fails.
    void saveTo(const quor::String& path);

    TaskProgressPage* const page;
    qwx::Button* const saveButton;

  private:
    class Task;

    ExportSetupDialog(wxWindow* parent, const Setup& setup, Kind kind, std::shared_ptr<Task> task);

    void onFinished();
    /// Empty when the user chooses none.
    quor::String askForPath();

    const Kind kind;
    const std::shared_ptr<Task> task;
    const quor::String setupPath;
    const uint16_t displayType;
    quor::String notes; // of a locked setup; the user may change them when saving
    qwx::Button* const closeButton;
};
