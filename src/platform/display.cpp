#include "platform/display.h"

#include <cstdlib>
#include <utility>

#include <X11/Xlib.h>
#include <unistd.h>

namespace platform {

bool hasDisplay() {
    auto* display = XOpenDisplay(nullptr);
    if (!display) return false;
    XCloseDisplay(display);
    return true;
}

namespace {

std::function<void()> lastWork;

int endWithoutDisplay(Display*) {
    if (const auto work = std::exchange(lastWork, nullptr)) work();
    _exit(EXIT_FAILURE);
}

} // namespace

void setDisplayLostHandler(std::function<void()> work) {
    lastWork = std::move(work);
    XSetIOErrorHandler(endWithoutDisplay);
}

} // namespace platform
