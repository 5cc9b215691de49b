#pragma once

#include <chrono>
#include <functional>

#include "framework/services/work_progress.h"

class wxWindow;

/// Runs work on a worker while the user waits. If it takes longer than `unnoticed`, its progress is shown
/// over the window, and the user can abort it.
///
/// The work may use the caller's variables, but no windows, and nothing of the open setup. Returns false if
/// the work has ended with a quor::OperationAbortedException. All other exceptions are passed on. The window
/// may no longer exist afterwards.
///
/// If `unnoticed` is a second or more, Escape doesn't abort the work, as the user may still be typing.
bool runWithProgress(wxWindow* window, const quor::String& caption,
                     const std::function<void(quor::WorkProgress& progress)>& work,
                     std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50));
