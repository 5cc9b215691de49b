#include "app/shell/file_openers.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/shell_path.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

void requireDestination(const String& file) {
    if (!CurrentSetup::instance().get())
        throw quor::Exception(
            translate("\"%0\" can only be imported into an open setup.").arg(quor::fileName(file)));
    if (!CurrentSetup::instance().isEditable())
        throw quor::Exception(translate("Can't import into a locked setup."));
}

} // namespace

const FileOpeners::Opener* FileOpeners::find(const String& file) const {
    const auto opener = std::ranges::find_if(openers, [&](const Opener& each) { return each.opens(file); });
    return opener == openers.end() ? nullptr : &*opener;
}

bool FileOpeners::needsSetup(const String& path) const {
    const Opener* const opener = find(quor::resolveShortcut(path));
    return opener && opener->needsSetup;
}

void FileOpeners::open(const String& path) const {
    const String file = quor::resolveShortcut(path);
    if (const Opener* const opener = find(file)) {
        runGuarded(nullptr, [&] {
            if (opener->needsSetup) requireDestination(file);
            opener->open(file);
        });
    } else if (const String extension = quor::fileExtension(file); !extension.empty()) {
        AppMessageBox(translate("You can't drop files of type '%1' onto %2")
                          .arg(extension)
                          .arg(String(quor::product::title)));
    }
}

void FileOpeners::openAtStart(const String& path) const {
    const Opener* const opener = find(quor::resolveShortcut(path));
    if (opener && opener->prepareAtStart) opener->prepareAtStart();
    open(path);
}

bool isSetupFile(const String& path) {
    const String extension = quor::lowerExtensionNoDot(path);
    return extension == "qvn" || extension == "hvx" || extension == "qvnp" ||
           findDisplayTypeByExtension(extension);
}
