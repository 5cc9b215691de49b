#pragma once

#include "can/ports/capture_export.h"

class wxWindow;

inline constexpr const char* captureFileFilter = "QCap capture (*.qcap)|*.qcap";

/// Exports while the user waits, who is told what has gone wrong, and what isn't in the file. False when
/// there is no file then.
bool exportWithProgress(wxWindow* window, const canmonitor::ExportTask& task);
