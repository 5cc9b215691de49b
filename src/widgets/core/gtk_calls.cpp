#include "widgets/core/gtk_calls.h"

#include <gdk/gdk.h>

namespace qwx::gtk {

void useX11() {
    gdk_set_allowed_backends("x11");
}

} // namespace qwx::gtk
