#include "app/shell/installed_files.h"

#include <wx/window.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "widgets/dialogs/run_unless_aborted.h"

void showOnDesktop(const quor::String& path) {
    // The desktop looks through many files for the right program.
    const auto isOpen = runUnlessAborted(wxGetActiveWindow(), quor::translate("Opening"),
                                         [path] { return quor::openOnDesktop(path); });
    if (!isOpen.value_or(true)) throw quor::Exception(quor::translate("Could not open %0").arg(path));
}
