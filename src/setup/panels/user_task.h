#pragma once

#include <memory>

#include "framework/base/string.h"

class Setup;
class wxWindow;

/// A task that the user has started, with the data that is needed to show questions and messages about it.
/// The constructor logs the title.
struct UserTask {
    UserTask(wxWindow* parent, const quor::String& title, std::shared_ptr<Setup> setup = {});

    wxWindow* parent; ///< the parent of the task's dialogs
    quor::String title;
    std::shared_ptr<Setup> setup; ///< may be null
};

/// The user's answer to a question about a task.
enum class UserTaskResult {
    Cancel = 1,
    Proceed,
    Skip ///< continue without the part that the question was about
};
