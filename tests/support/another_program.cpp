#include "support/another_program.h"

#include <X11/Xlib.h>

// The window manager gives the keyboard to a new window, and back to the old one when the new one closes.
AnotherProgram::AnotherProgram() : connection(XOpenDisplay(nullptr)) {
    auto* const display = static_cast<Display*>(connection);
    XMapRaised(display, XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 100, 100, 0, 0, 0));
    XFlush(display);
    ++openCount;
}

AnotherProgram::~AnotherProgram() {
    --openCount;
    XCloseDisplay(static_cast<Display*>(connection));
}
