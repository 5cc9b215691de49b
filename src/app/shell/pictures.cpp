/*
 * Registers an opener that passes picture files to the bitmap panel, and accepts them only while
 * that panel is the current page.
 */
#include "app/shell/pictures.h"

#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "framework/base/paths.h"
#include "graphics/bitmaps/graphic_bitmap_panel.h"

void addPictures(Shell& shell) {
    // Evaluated anew at each call, since the user can change pages at any time. The result is null
    // on a page of another type.
    const auto openImages = [&shell] { return dynamic_cast<GraphicBitmapPanel*>(shell.pages.currentPage()); };
    const auto isWanted = [openImages](const quor::String& path) {
        const quor::String ending = quor::lowerExtensionNoDot(path);
        const bool isPicture =
            ending == "png" || ending == "jpg" || ending == "jpeg" || ending == "gif" || ending == "bmp";
        return isPicture && openImages();
    };
    shell.openers.add(
        {.opens = isWanted,
         .open = [openImages](const quor::String& path) { openImages()->importFile(path); },
         .needsSetup = true,
         .openAll = [openImages](const quor::StringList& paths) { openImages()->importFiles(paths); }});
}
