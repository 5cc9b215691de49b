#pragma once

#include "can/ports/capture_export.h"

class wxWindow;
namespace qwx {
struct FileDialogOptions;
}

inline constexpr const char* captureFileFilter = "QCap capture (*.qcap)|*.qcap";

/// Asks the user for the file of a capture or a trace. Returns false if the user cancels.
bool askForCaptureFile(wxWindow* window, qwx::FileDialogOptions& dialog);

/// Exports a capture, and shows the progress and any failure. Returns false if there is no new file.
bool exportWithProgress(wxWindow* window, const canmonitor::ExportTask& task);
