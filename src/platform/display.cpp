#include "platform/display.h"

#include <X11/Xlib.h>

namespace platform {

bool hasDisplay() {
    auto* display = XOpenDisplay(nullptr);
    if (!display) return false;
    XCloseDisplay(display);
    return true;
}

} // namespace platform
