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

/// Writes a picture in the format that the path's ending names: PNG, BMP, GIF, JPEG or TIFF. False when that
/// fails; a file that was there stays whole then. Nothing is written any more once the progress is cancelled.
/// Serves any thread.
bool saveImageFile(const wxImage& image, const quor::String& path,
                   const quor::WorkProgress* progress = nullptr);

/// A graphic on its way to a file. It needs no setup any more.
struct ExportedGraphic {
    explicit ExportedGraphic(const Graphic& graphic);

    quor::String name;
    std::shared_ptr<const wxImage> image; ///< of its own, so any thread may have it
};

struct GraphicExportResult {
    quor::StringList failedPaths;
    bool isCancelled = false;
};

// Both write on a worker, and give a name without an ending that of PNG. The window may be gone afterwards.

GraphicExportResult exportGraphicToFile(const ExportedGraphic& graphic, const quor::String& path,
                                        wxWindow* window);
/// Asks the user about files that exist.
GraphicExportResult exportGraphicsToFolder(const std::vector<ExportedGraphic>& graphics,
                                           const quor::String& folder, wxWindow* window);

/// Tells the user how it went. Of an export that was cancelled, only what has failed.
void showExportResult(const GraphicExportResult& result, bool wereSeveral);
