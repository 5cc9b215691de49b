#pragma once

#include "widgets/actions/help_id.h"

namespace quor {

/// `AssignHelpId` for a window that is just being made. The key is also its name.
template <class Window>
Window* withHelpId(std::string_view key, Window* window) {
    AssignHelpId(key, window);
    window->SetName(String(key));
    return window;
}

} // namespace quor
