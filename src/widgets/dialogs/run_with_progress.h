#pragma once

#include <chrono>
#include <functional>

#include "framework/services/work_progress.h"

class wxWindow;

/// Runs work on a worker while the user waits. What lasts long enough to be noticed shows its progress over
/// the window, where the user can abort it.
///
/// The work has ended when this returns, so it may use the caller's variables, but no window and nothing of
/// the open setup. The answer is false when it has ended with a quor::OperationAbortedException; whatever
/// else it throws is thrown here. The window may be gone afterwards.
///
/// Keys that are pressed meanwhile reach the window when the work has ended, unless the progress shows: that
/// takes all that nobody has handled yet. When it shows after a second or later, the user has gone on typing:
/// Escape aborts nothing then, only the button does.
bool runWithProgress(wxWindow* window, const quor::String& caption,
                     const std::function<void(quor::WorkProgress& progress)>& work,
                     std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50));
