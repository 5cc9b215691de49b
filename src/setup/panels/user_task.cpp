/*
 * Bundles what a user's task needs for its dialogs, sharing ownership of the setup.
 */
#include "setup/panels/user_task.h"

#include "framework/base/log.h"

UserTask::UserTask(wxWindow* parent, const quor::String& title, std::shared_ptr<Setup> setup)
    : parent(parent), title(title), setup(std::move(setup)) {
    quor::logging::Log::writeInfo("UserTask: ", title);
}
