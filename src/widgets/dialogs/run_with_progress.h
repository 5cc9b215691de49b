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
/// other exceptions are passed on. The window may be destroyed afterwards.
///
/// Keys that are pressed meanwhile reach the window after the work. Once the progress is shown, its dialog
/// gets the keys that nobody has handled yet. If `unnoticed` is a second or more, the user may still be
/// typing when the progress appears: then only the button aborts the work, and not Escape.
bool runWithProgress(wxWindow* window, const quor::String& caption,
                     const std::function<void(quor::WorkProgress& progress)>& work,
                     std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50));
