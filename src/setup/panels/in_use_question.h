#pragma once

#include "framework/base/string_list.h"

class wxWindow;

/// What the user is told before something goes that others use.
struct InUseQuestion {
    quor::String title;
    quor::String instruction; ///< stands above the users
    quor::StringList users;
    quor::String removal; ///< names the way on, and what it means
    quor::String removalNote;
};

/// Whether the user goes on. Without users nobody is asked.
bool mayRemoveUsed(wxWindow* parent, const InUseQuestion& question);
