/*
 * Encodes pictures in the format that a file's ending gives, and writes them to one file or to a
 * folder. Each graphic is handed to `runUnlessAborted` in turn, and questions about existing files
 * are asked between these runs. One result object passes through all steps: it collects the paths
 * that failed, and its cancelled flag ends the loop over the remaining graphics.
 */
#include "graphics/bitmaps/graphic_export.h"

#include <algorithm>
#include <memory>

#include <wx/log.h>
#include <wx/mstream.h>
#include <wx/palette.h>
#include <wx/quantize.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/image_files.h"
#include "widgets/dialogs/file_conflict_prompt.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"

using quor::String;
using quor::translate;

namespace {

// Expects the ending in lower case and without a dot. Null means an unknown format, which
// `withImageEnding` uses as its test.
std::unique_ptr<wxImageHandler> imageWriterFor(const String& ending) {
    if (ending == "png") return std::make_unique<wxPNGHandler>();
    if (ending == "bmp") return std::make_unique<wxBMPHandler>();
    if (ending == "gif") return std::make_unique<wxGIFHandler>();
    if (ending == "jpg" || ending == "jpeg") return std::make_unique<wxJPEGHandler>();
    if (ending == "tif" || ending == "tiff") return std::make_unique<wxTIFFHandler>();
    return nullptr;
}

/// Reduces the image to 255 colours. The last of a GIF's 256 colours is needed for transparent pixels.
wxImage withGifPalette(const wxImage& image) {
    wxImage reduced;
    if (!wxQuantize::Quantize(image, reduced, 255, nullptr, wxQUANTIZE_FILL_DESTINATION_IMAGE)) return {};
    // GIF pixels are either transparent or opaque, so the alpha values are copied to the reduced
    // image and then turned into a mask. The mask's colour may be the 256th, which is why
    // `Quantize` gets a limit of 255.
    if (image.HasAlpha()) {
        reduced.SetAlpha();
        std::copy_n(image.GetAlpha(), size_t(image.GetWidth()) * image.GetHeight(), reduced.GetAlpha());
        reduced.ConvertAlphaToMask();
    }
    // The palette from `Quantize` has 256 entries, and so no room for the colour of the mask.
    wxImageHistogram used;
    // Counted after the mask was made, so that the mask's colour is among the entries. A key holds
    // red, green and blue in one byte each: 0xFF8000 becomes 255, 128 and 0.
    reduced.ComputeHistogram(used);
    std::vector<unsigned char> red, green, blue;
    for (const auto& colour : used) {
        red.push_back(uint8_t(colour.first >> 16));
        green.push_back(uint8_t(colour.first >> 8));
        blue.push_back(uint8_t(colour.first));
    }
    reduced.SetPalette(wxPalette(int(red.size()), red.data(), green.data(), blue.data()));
    return reduced;
}

// "logo.gif" stays as it is, but "logo.v2" becomes "logo.v2.png", as "v2" is no known format.
String withImageEnding(const String& path) {
    return imageWriterFor(quor::lowerExtensionNoDot(path)) ? path : String(path + ".png");
}

void writeExportedGraphic(const ExportedGraphic& graphic, const String& path, wxWindow* window,
                          GraphicExportResult& result) {
    // The lambda holds its own reference to the pixels and a copy of the path, and so doesn't
    // depend on the caller's objects.
    const auto save = [image = graphic.image, path](const quor::WorkProgress& progress) {
        return saveImageFile(*image, path, &progress);
    };
    const auto isSaved = runUnlessAborted(window, translate("Exporting"), save);
    // The optional is empty if the run was aborted, and otherwise holds what `saveImageFile`
    // returned. A path counts as failed only in the second case.
    result.isCancelled = !isSaved;
    if (isSaved && !*isSaved) result.failedPaths.push_back(path);
}

} // namespace

bool saveImageFile(const wxImage& image, const String& path, const quor::WorkProgress* progress) {
    // Keeps wxWidgets from logging errors while this function runs; the caller learns of them by
    // the return value.
    const wxLogNull quiet;
    const String ending = quor::lowerExtensionNoDot(path);
    const std::unique_ptr<wxImageHandler> writer = imageWriterFor(ending);
    if (!writer || !image.IsOk()) return false;
    wxImage pixels = ending == "gif" ? withGifPalette(image) : copyPixels(image);
    // The picture is encoded in memory first. If that fails or the user cancels meanwhile, an
    // existing file at the path is left untouched.
    wxMemoryOutputStream stream;
    if (!pixels.IsOk() || !writer->SaveFile(&pixels, stream, false)) return false;
    std::string bytes(stream.GetSize(), '\0');
    stream.CopyTo(bytes.data(), bytes.size());
    if (progress && progress->isCancelled()) return false;
    try {
        quor::writeFileBytes(path, bytes);
    } catch (const quor::Exception&) {
        return false;
    }
    return true;
}

ExportedGraphic::ExportedGraphic(const Graphic& graphic)
    : name(graphic.name()), image(std::make_shared<const wxImage>(copyPixels(graphic.image()))) {}

GraphicExportResult exportGraphicToFile(const ExportedGraphic& graphic, const String& path,
                                        wxWindow* window) {
    GraphicExportResult result;
    writeExportedGraphic(graphic, withImageEnding(path), window, result);
    return result;
}

GraphicExportResult exportGraphicsToFolder(const std::vector<ExportedGraphic>& graphics, const String& folder,
                                           wxWindow* window) {
    using namespace qwx::msgbox;
    // The window may be destroyed while a prompt or an export is running. The weak reference then
    // becomes null instead of dangling.
    const wxWeakRef<wxWindow> parent(window);
    GraphicExportResult result;
    // `appliesToAll` starts as false, so the first conflict always leads to a question.
    FileConflictAnswer answer{wxID_CANCEL, false};
    for (const ExportedGraphic& graphic : graphics) {
        String path =
            quor::pathInFolder(folder, withImageEnding(graphic.name.empty() ? "image" : graphic.name));
        // Tested after the earlier graphics were written, so two graphics of the same name in one
        // export conflict too.
        if (quor::pathExists(path)) {
            // Made for each conflict, even if no question follows: an answer that applies to all
            // still needs the `copyPath` of this file.
            const FileConflictPrompt prompt(path);
            if (!answer.appliesToAll)
                answer = showFileConflictPrompt(prompt, parent, ConflictScope::SeveralFiles);
            // Ignoring goes on with the next graphic, and cancelling ends the loop below. Any
            // answer other than these and a copy keeps the path, so the existing file is replaced.
            if (answer.choice == wxID_IGNORE) continue;
            if (answer.choice == wxID_COPY) path = prompt.copyPath;
            result.isCancelled = answer.choice == wxID_CANCEL;
        }
        if (!result.isCancelled) writeExportedGraphic(graphic, path, parent, result);
        if (result.isCancelled) break;
    }
    return result;
}

void showExportResult(const GraphicExportResult& result, bool wereSeveral) {
    // A cancelled export without failures shows no message. Failures are listed even if the user
    // cancelled later.
    if (result.failedPaths.empty()) {
        if (!result.isCancelled) AppMessageBox(translate("Export successful"), wxOK | wxICON_INFORMATION);
        return;
    }
    if (wereSeveral) showErrorMessageBox(translate("File export failed"));
    String details;
    for (const String& path : result.failedPaths) details += path + "\n";
    AppDetailedMessageBox(translate("Graphic export failed:"), details,
                          {{wxID_OK, translate("OK"), qwx::DialogButton::Default}});
}
