#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;

/// Called by long work of the UI thread, many times a second, with the share that is done: the windows answer
/// then. Throws a quor::OperationAbortedException once the user has had enough.
using WorkPause = std::function<void(double fraction)>;

/// Runs work that can't leave the UI thread while the user waits, sees its progress and can abort it. Work
/// that any thread may do belongs into `runWithProgress`.
///
/// The answer is false when it has ended with a quor::OperationAbortedException; whatever else it throws is
/// thrown here. The window may be gone afterwards, and what others own may change in each pause.
bool runWithPauses(wxWindow* window, const quor::String& caption,
                   const std::function<void(const WorkPause& pause)>& work);
