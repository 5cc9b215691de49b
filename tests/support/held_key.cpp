/*
 * Sends a fake key press through XTest on construction and the release on destruction, and flushes
 * each so that it leaves at once.
 */
#include "support/held_key.h"

#include <X11/extensions/XTest.h>
#include <gdk/gdkx.h>

namespace {

void send(unsigned symbol, bool down) {
    Display* const display = GDK_DISPLAY_XDISPLAY(gdk_display_get_default());
    XTestFakeKeyEvent(display, XKeysymToKeycode(display, symbol), down, 0);
    XFlush(display);
}

} // namespace

HeldKey::HeldKey(unsigned symbol) : symbol(symbol) {
    send(symbol, true);
}

HeldKey::~HeldKey() {
    send(symbol, false);
}
