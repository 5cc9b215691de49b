#include "app/shell/installed_files.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"

void showOnDesktop(const quor::String& path) {
    if (!quor::openOnDesktop(path)) throw quor::Exception(quor::translate("Could not open %0").arg(path));
}
