#include "app/shell/installed_files.h"

#include <wx/window.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "framework/services/quick_look.h"
#include "widgets/dialogs/run_unless_aborted.h"

void showOnDesktop(const quor::String& path) {
    // This can take long, as the desktop searches many files for the right program.
    const auto isOpen = runUnlessAborted(wxGetActiveWindow(), quor::translate("Opening"),
                                         [path] { return quor::openOnDesktop(path); });
    if (isOpen.value_or(true)) return;
    const char* const reason = quor::lookQuickly(path).finds
                                   ? "No program on this computer is set up to open %0"
                                   : "Could not open %0";
    throw quor::Exception(quor::translate(reason).arg(path));
}
