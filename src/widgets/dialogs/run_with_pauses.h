#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;

/// Lets windows handle their events. Long work on the UI thread calls it many times a second, with the share
/// that is done. Throws a quor::OperationAbortedException when the user has aborted the work.
using WorkPause = std::function<void(double fraction)>;

/// Runs work that needs the UI thread. The user sees its progress, and can abort it. For work that can run on
/// any thread, use `runWithProgress`.
///
/// Returns false if the work has ended with a quor::OperationAbortedException. All other exceptions are
/// passed on. The window may no longer exist afterwards. Everything that the work doesn't own may change
/// during each pause.
bool runWithPauses(wxWindow* window, const quor::String& caption,
                   const std::function<void(const WorkPause& pause)>& work);
