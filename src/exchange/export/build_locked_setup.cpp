/*
 * Builds a locked setup from a setup's file. buildLockedSetup exports the setup, then fills the
 * setup item with the thumbnails, the binary and the features, and the source item with either the
 * protected source or its digests. Messages and progress go to the report throughout, and the
 * caller has to save the returned object.
 */
#include "exchange/export/build_locked_setup.h"

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "graphics/bitmaps/image_files.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/store/ids.h"

using quor::translate;

namespace {

/// Adds a picture of each page.
void addThumbnails(SetupItemAdaptor item, Setup& setup, const ExportReport& report) {
    const Screen& screen = setup.part<Screen>();
    ScreenImage painter(setup.part<ScreenGraphics>());
    double done = 0;
    for (const uint16_t id : screen.pageIds()) {
        // Reports the share of pages that are finished before this one: 0, 0.25, 0.5 and 0.75 for
        // four pages. The final 1 comes from buildLockedSetup.
        report.proceed(done++ / double(screen.pageIds().size()));
        const ScreenPage& page = *screen.page(id);
        SetupItemAdaptor thumbnail = item.appendItem(TID_SCREEN_PAGES);
        thumbnail.insertValueT<uint16_t>(VID_IDNUM, id);
        for (const uint16_t vid : {VID_NAME, VID_ENABLED, VID_PREDEFINED})
            VM5_copyValue(vid, page.item()->storeItem(), thumbnail.storeItem());
        thumbnail.insertData(encodePng(painter.renderPreview(page)));
    }
}

} // namespace

LockedSetup buildLockedSetup(const quor::String& setupPath, const LockedSetupOptions& options,
                             const ExportReport& report) {
    const std::shared_ptr<Setup> setup = Setup::openPreview(setupPath);
    if (setup->getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("The setup is locked already."));
    const ExportedSetup exported = exportSetup(*setup, {.serialNumbers = options.serialNumbers}, report);

    LockedSetup locked;
    report.info(translate("Generating thumbnails..."));
    addThumbnails(locked.setupItem(), *setup, report);

    report.info(translate("Building Setup..."));
    SetupItemAdaptor item = locked.setupItem(), source = locked.sourceItem();
    item.insertValueT<uint16_t>(VID_DISPLAY_TYPE, exported.displayType);
    locked.embedSetupBinary(exported.image);
    locked.storeFeatures(exported.features);
    item.setString(VID_SETUP_NAME, getSetupName(*setup));
    // Serial numbers from the options replace those of the setup. An empty list means that the
    // setup's own are kept, not that there is no restriction.
    storeSerialRestriction(item,
                           options.serialNumbers.empty() ? serialNumbers(*setup) : options.serialNumbers);

    // The source or its digests are made from the bytes of the file and not from the opened setup,
    // so the file must still be the one that was exported above.
    const std::string file = quor::readFileBytes(setupPath);
    if (options.password) {
        report.info(translate("Embedding password protected source setup..."));
        embedSourceSetup(source, file, *options.password);
    } else {
        report.info(translate("Embedding source hashes..."));
        storeSourceDigests(source, file);
    }
    if (options.fileName) source.setString(VID_FILE_NAME, *options.fileName);
    report.proceed(1);
    return locked;
}
