#include "app/shell/file_openers.h"

#include <algorithm>
#include <string>
#include <string_view>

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

struct OtherFiles {
    std::vector<std::string_view> endings;
    const char* note;
};

/// Where files are opened that serve one page or window.
const OtherFiles otherFiles[] = {
    {{"dashlogsetup"}, "\"%0\" is a log setup. It is loaded on the page Logger."},
    {{"qcap"}, "\"%0\" is a CAN capture. It is opened in Tools > CAN Ports & Activity."},
    {{"asc"}, "\"%0\" is a CAN trace. It is sent in Tools > CAN Ports & Activity."},
    {{"obdiilog"}, "\"%0\" is an OBDII PID scan. It is imported on the page CAN."},
    {{"kml", "kmz"}, "\"%0\" holds tracks. It is opened in Tools > Track Database."},
    {{"xml"}, "\"%0\" is an XML file. A setup in such a file comes in by File > Import Setup from XML."},
    {{"rawsetup"}, "\"%0\" is a raw setup. It is read by File > Convert Setup."},
    {{"png", "jpg", "jpeg", "gif", "bmp"}, "\"%0\" is a picture. It is imported on the page Images."},
    {{"ttf", "otf"}, "\"%0\" is a font. It is added where the font of a text is chosen."},
};

bool tellOtherFile(const String& path) {
    const std::string ending = quor::lowerExtensionNoDot(path).toUtf8();
    const auto kind = std::ranges::find_if(
        otherFiles, [&](const OtherFiles& each) { return std::ranges::count(each.endings, ending) > 0; });
    if (kind == std::end(otherFiles)) return false;
    AppMessageBox(translate(kind->note).arg(quor::fileName(path)));
    return true;
}

void requireDestination(const String& file) {
    if (!CurrentSetup::instance().get())
        throw quor::Exception(
            translate("\"%0\" goes into a setup. Open that first.").arg(quor::fileName(file)));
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
    } else if (tellOtherFile(file)) {
        return;
    } else if (const String extension = quor::fileExtension(file); !extension.empty()) {
        AppMessageBox(translate("You can't drop files of type '%1' onto %2")
                          .arg(extension)
                          .arg(String(quor::product::title)));
    }
}

void FileOpeners::openDropped(const quor::StringList& paths) const {
    quor::StringList files;
    std::ranges::transform(paths, std::back_inserter(files), quor::resolveShortcut);
    const Opener* const opener = find(files.front());
    if (!opener || !opener->openAll) return open(files.front());
    std::erase_if(files, [opener](const String& file) { return !opener->opens(file); });
    runGuarded(nullptr, [&] {
        if (opener->needsSetup) requireDestination(files.front());
        opener->openAll(files);
    });
}

void FileOpeners::openAtStart(const String& path) const {
    const Opener* const opener = find(quor::resolveShortcut(path));
    if (opener && opener->prepareAtStart) opener->prepareAtStart();
    open(path);
}

bool FileOpeners::offerOther(const String& path) const {
    const String file = quor::resolveShortcut(path);
    if (isSetupFile(file)) return false;
    const Opener* const opener = find(file);
    if (!opener || !opener->question) return tellOtherFile(file);
    runGuarded(nullptr, [&] {
        requireDestination(file);
        if (AppMessageBox(opener->question(file), wxYES_NO | wxICON_QUESTION) == wxID_YES) opener->open(file);
    });
    return true;
}

bool isSetupFile(const String& path) {
    const String extension = quor::lowerExtensionNoDot(path);
    return extension == "qvn" || extension == "hvx" || extension == "qvnp" ||
           findDisplayTypeByExtension(extension);
}
