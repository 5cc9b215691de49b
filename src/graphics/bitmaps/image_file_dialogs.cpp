/*
 * Asks the user for picture files to open or save, and loads a chosen picture while a wait is
 * shown. The public dialog functions differ just in their options; they share one path that sets
 * the start folder, shows the dialog and, if it is confirmed, stores the folder in the settings
 * for the next time.
 */
#include "graphics/bitmaps/image_file_dialogs.h"

#include <utility>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/run_unless_aborted.h"

using quor::String;
using quor::translate;

namespace {

constexpr const char* imageFolderKey = "GraphicPickerBase/folder";

// Takes the options by value, as `show` writes the user's choice back into them: the folder and
// the paths are read from the same object afterwards. A cancelled dialog leaves the remembered
// folder as it was.
quor::StringList askImageFiles(const String& suggestedPath, qwx::FileDialogOptions options) {
    options.directory = imageStartFolder(suggestedPath);
    options.path = quor::fileName(suggestedPath);
    if (!options.show(nullptr)) return {};
    quor::appSettings().setValue(imageFolderKey, options.directory);
    return options.paths;
}

std::optional<String> askImageFile(const String& suggestedPath, const qwx::FileDialogOptions& options) {
    const quor::StringList chosen = askImageFiles(suggestedPath, options);
    return chosen.empty() ? std::nullopt : std::optional(chosen.front());
}

qwx::FileDialogOptions openOptions() {
    return {.message = translate("Select Image File"),
            .wildcard =
                translate("All Image Files|*.bmp;*.gif;*.jpg;*.jpeg;*.png|BMP Files (*.bmp)|*.bmp|"
                          "GIF Files (*.gif)|*.gif|JPEG Files (*.jpg)|*.jpg;*.jpeg|PNG Files (*.png)|*.png"),
            .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
}

} // namespace

// The suggested file's folder comes before the remembered one. Either is skipped if it is empty or
// no longer exists, for example on a drive that was removed.
String imageStartFolder(const String& suggestedPath) {
    const String remembered = quor::appSettings().getValue(imageFolderKey, String()).toString();
    for (const String& folder : {quor::parentPath(suggestedPath), remembered})
        if (!folder.empty() && quor::isDirectory(folder)) return folder;
    return quor::getDocumentsPath("Graphics");
}

std::optional<String> askOpenImageFile(const String& suggestedPath) {
    return askImageFile(suggestedPath, openOptions());
}

quor::StringList askOpenImageFiles() {
    qwx::FileDialogOptions options = openOptions();
    options.style |= wxFD_MULTIPLE;
    return askImageFiles({}, std::move(options));
}

std::optional<EncodedPicture> loadPicture(wxWindow* window, const PictureSource& source) {
    // The worker gets its own source with copied pixels, because the reference count of a wxImage
    // isn't atomic. The lambda shares the ownership, so the source lives as long as the lambda
    // does.
    const auto owned = std::make_shared<PictureSource>(source);
    owned->known = copyPixels(source.known);
    const auto load = [owned](quor::WorkProgress& progress) {
        return std::make_unique<EncodedPicture>(owned->load(&progress));
    };
    const auto picture = runUnlessAborted(window, translate("Loading graphic"), load);
    // The outer value is empty after a cancel; the inner pointer holds the picture.
    return picture ? std::optional(**picture) : std::nullopt;
}

std::optional<String> askSaveImageFile(const String& suggestedPath) {
    return askImageFile(suggestedPath,
                        {.message = translate("Save Image File"),
                         .defaultExtension = "*.png",
                         .wildcard = translate("PNG (*.png)|*.png|BMP (*.bmp)|*.bmp|GIF (*.gif)|*.gif|"
                                               "JPEG (*.jpg)|*.jpg;*.jpeg"),
                         .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT});
}
