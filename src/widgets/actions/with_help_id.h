#pragma once

#include "widgets/actions/help_id.h"

namespace quor {

/// Calls `AssignHelpId` for a new window, names the window after the key, and returns it.
template <class Window>
Window* withHelpId(std::string_view key, Window* window) {
    AssignHelpId(key, window);
    window->SetName(String(key));
    return window;
}

} // namespace quor
