#pragma once

#include <chrono>
#include <functional>

#include "framework/services/work_progress.h"

class wxWindow;

/// Runs work on a worker while the user waits. If it takes longer than `unnoticed`, its progress is shown
/// over the window, and the user can abort it.
///
/// The work has ended when this function returns. So it may use the caller's variables, but no windows, and
/// nothing of the open setup. Returns false if the work has ended with a quor::OperationAbortedException. All
/// other exceptions are passed on. The window may no longer exist afterwards.
///
/// Keys that are pressed meanwhile reach the window after the work, or the progress dialog once it is shown.
/// If `unnoticed` is a second or more, the user may still be typing when the dialog appears: then Escape
/// doesn't abort the work.
bool runWithProgress(wxWindow* window, const quor::String& caption,
                     const std::function<void(quor::WorkProgress& progress)>& work,
                     std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50));
