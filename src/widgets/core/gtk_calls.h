#pragma once

/// All that the program asks of GTK itself, past the toolkit.
namespace qwx::gtk {

/// Keeps GTK on X11, on Wayland desktops too: docking, hints and notices need screen coordinates, which it
/// has only there. Call it before the toolkit starts.
void useX11();

} // namespace qwx::gtk
