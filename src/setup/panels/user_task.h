#pragma once

#include <memory>

#include "framework/base/string.h"

class Setup;
class wxWindow;

/// What the user has started, as whoever does it must know it to ask and to tell. Making one writes to the
/// log.
struct UserTask {
    UserTask(wxWindow* parent, const quor::String& title, std::shared_ptr<Setup> setup = {});

    wxWindow* parent; ///< over which dialogs stand
    quor::String title;
    std::shared_ptr<Setup> setup; ///< may be null
};

/// How a question to the user about a task ended.
enum class UserTaskResult {
    Cancel = 1,
    Proceed,
    Skip ///< go on without what was offered
};
