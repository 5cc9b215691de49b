/*
 * Turns a live page into a plain record and passes that record to an archive. One `serialize`
 * serves both storing and loading, so the two directions use the same names and the same order.
 */
#include "screens/library/screen_library_page_info.h"

#include "framework/base/paths.h"
#include "framework/serial/archive/archive.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"

ScreenLibraryPageInfo ScreenLibraryPageInfo::of(const ScreenPage& page) {
    const quor::String& path = page.getSetup().getFilePath();
    // In a file with two pages, an unnamed page keeps its display name, as the file's name
    // couldn't tell the two apart. A setup without a path has no file name to lend.
    const bool takesFileName = page.name().empty() && page.screen().pageIds().size() == 1 && !path.empty();
    // `imageHash` isn't set here and stays empty. ScreenLibrarySortProxy tells pages of files from
    // others by this.
    return {.page = page.number(),
            .name = takesFileName ? quor::fileStemAll(path) : page.displayName(),
            .comment = page.comment(),
            .tags = page.tags(),
            .isFavourite = page.isFavourite(),
            .isUsed = page.isUsed(),
            .isDefault = page.isUnused(),
            .hasEvents = page.hasKeypadEvents(),
            .isEnabled = page.isEnabled()};
}

void ScreenLibraryPageInfo::serialize(quor::Archive& archive) {
    archive.serializeAttribute("page", page);
    archive.serializeAttribute("image_hash", imageHash);
    archive.serializeAttribute("name", name);
    archive.serializeAttribute("favourite", isFavourite);
    archive.serializeAttribute("enabled", isEnabled);
    archive.serializeAttribute("used", isUsed);
    archive.serializeAttribute("is_default", isDefault);
    archive.serializeAttribute("has_events", hasEvents);
    archive.serializeElement("comment", comment);
    archive.serializeElement("tags", tags);
}
