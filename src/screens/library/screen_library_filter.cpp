/*
 * Tests a row against the active criteria in turn; a row without an item counts as hidden, and
 * duplicates are looked up only if they are to be hidden.
 */
#include "screens/library/screen_library_filter.h"

#include "screens/library/screen_library_model.h"
#include "setup/displaytypes/setup_file_patterns.h"

bool ScreenLibraryFilter::hides(const ScreenLibraryModel& model, int row) const {
    const ScreenLibraryItem::Pointer item = model.itemAt(row);
    return !item || (hidesDuplicates && model.isDuplicate(row)) ||
           (hidesFullSetups && !isScreenPackageFile(item->sourcePath())) ||
           (hidesDefaultPages && item->isDefaultPage()) ||
           (tags.enabled && !tags.matches(item->info().tags, item->info().isFavourite));
}
