/*
 * Brings the fonts and pictures of the exported copy into the form that the display reads. The
 * font tables are built first, as their code page is needed to scan the texts. convertPictures
 * replaces the stored bytes, often by bare pixels that no longer form an image file, so it must
 * run only once and after each step that adds or reads pictures.
 */
#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "framework/services/work_progress.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "graphics/bitmaps/rgb565.h"
#include "graphics/fonts/display_font_table_builder.h"
#include "graphics/fonts/font_charset_scan.h"
#include "graphics/fonts/font_usage_check.h"
#include "graphics/fonts/replaced_fonts.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

// The setup's graphics come first, so a picture made during the export must have a name that the
// setup doesn't use.
wxImage exportedPicture(const SetupExport& work, const SetupItemAdaptor& picture) {
    if (const auto graphic = work.setup.part<GraphicModel>().findGraphic(picture.getString(VID_FILE_NAME)))
        return graphic->displayImage();
    // The picture was made by an earlier step.
    const Velmora5::StoredBytes bytes = picture.getBytes(VID_DATA);
    return decodeImage({bytes.data(), bytes.size()});
}

} // namespace

void checkFontUsage(SetupExport& work) {
    FontUsageCheck(work.contents.storeItem()).run();
}

void buildFontTables(SetupExport& work) {
    DisplayFontTableBuilder builder(work.store);
    builder.setAntiAliased(work.display.may_support_vector_fonts);
    if (const auto status = builder.buildDisplayFontTables(); status.code != 0)
        throw quor::Exception(status.message);
    work.report.info(translate("Uncompressed font table size: %0").arg(builder.totalSize()));

    // The scan uses the code page of the finished tables, so they must have been built before.
    FontCharsetScan scan(work.contents.storeItem(), builder.codePage(),
                         [&](const String& text) { work.report.warning(text); });
    for (const ReplacedFont& font : findReplacedFonts(work.contents.storeItem()))
        work.report.warning(font.warning());
    scan.scanGauges();
    scan.reportConflictsAndConvert();
}

void convertPictures(SetupExport& work) {
    for (SetupItemAdaptor picture : SetupItemAdaptor(work.store.root()).childRange(TID_BITMAP)) {
        if (work.report.progress) work.report.progress->throwIfCancelled();
        const String name = picture.getString(VID_FILE_NAME);
        const wxImage image = exportedPicture(work, picture);
        if (!image.IsOk()) throw quor::Exception(translate("Error loading graphic '%0'").arg(name));

        // False for pictures whose transparent parts have a mask colour, as dithering would change
        // that colour. Without a stored value, the picture is dithered.
        const bool isDithered = picture.getBool(VID_SMOOTH, true);
        // 16-bit pixels have no room for alpha values, so translucent pictures stay PNG even on
        // displays with 16-bit colour.
        const std::string bytes =
            !work.display.has16BitColour || hasTranslucentPixels(image)
                ? encodePng(image)
                : rgb565Bytes(isDithered ? ditherToRgb565(image) : truncateToRgb565(image));
        for (const uint16_t tid : {TID_GRAPHIC_STREAM, TID_TEMPLATE_FILE}) picture.setItemCount(tid, 0);
        // Bare 16-bit pixels don't tell their width and height, so these are stored beside them.
        picture.setInteger(VID_SIZEX, image.GetWidth());
        picture.setInteger(VID_SIZEY, image.GetHeight());
        if (!picture.insertData(bytes)) throw quor::Exception(work.store.lastErrorString());
    }
}
