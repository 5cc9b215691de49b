#pragma once

#include <memory>
#include <vector>

#include <wx/image.h>

#include "framework/base/string_list.h"

namespace quor {
class WorkProgress;
}
class Graphic;
class wxWindow;

/// Writes a picture to a file, whose ending gives the format: PNG, BMP, GIF, JPEG or TIFF. Returns false if
/// that fails or is cancelled. Any thread may call it.
bool saveImageFile(const wxImage& image, const quor::String& path,
                   const quor::WorkProgress* progress = nullptr);

/// The name and the pixels of a graphic that is exported. They are copies, so that the setup may be closed.
struct ExportedGraphic {
    explicit ExportedGraphic(const Graphic& graphic);

    quor::String name;
    std::shared_ptr<const wxImage> image; ///< any thread may use it
};

struct GraphicExportResult {
    quor::StringList failedPaths;
    bool isCancelled = false;
};

// Both functions write on a worker thread, and append ".png" to names without a known ending. The window may
// have been closed when they return.

GraphicExportResult exportGraphicToFile(const ExportedGraphic& graphic, const quor::String& path,
                                        wxWindow* window);
/// Asks the user what to do about existing files.
GraphicExportResult exportGraphicsToFolder(const std::vector<ExportedGraphic>& graphics,
                                           const quor::String& folder, wxWindow* window);

/// Tells the user that the export has succeeded, or which files have failed.
void showExportResult(const GraphicExportResult& result, bool wereSeveral);
