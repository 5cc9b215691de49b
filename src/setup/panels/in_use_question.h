#pragma once

#include "framework/base/string_list.h"

class wxWindow;

/// The texts of the question whether to remove something that is still in use.
struct InUseQuestion {
    quor::String title;
    quor::String instruction; ///< shown above `users`
    quor::StringList users;
    quor::String removal; ///< the label of the button to continue
    quor::String removalNote;
};

/// Asks the question, and returns true if the user wants to continue. Returns true at once if `users` is
/// empty.
bool mayRemoveUsed(wxWindow* parent, const InUseQuestion& question);
