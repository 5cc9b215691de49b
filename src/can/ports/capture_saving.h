#pragma once

#include "can/ports/capture_export.h"

class wxWindow;
namespace qwx {
struct FileDialogOptions;
}

inline constexpr const char* captureFileFilter = "QCap capture (*.qcap)|*.qcap";

/// Asks for the file of a capture or a trace, in the folder of the last one. False when the user cancels.
bool askForCaptureFile(wxWindow* window, qwx::FileDialogOptions& dialog);

/// Exports while the user waits, who is told what has gone wrong, and what isn't in the file. False when
/// there is no file then.
bool exportWithProgress(wxWindow* window, const canmonitor::ExportTask& task);
