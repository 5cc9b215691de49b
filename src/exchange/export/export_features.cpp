/*
 * Lists the features that the exported setup uses, so that they can later be compared with a
 * display's firmware. Translucent pictures are added here one by one, because finding them takes
 * the pixels of the setup's own graphics.
 */
#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

void listFeatures(SetupExport& work) {
    work.result.features = listUsedFeatures(work.contents, work.display);

    const FirmwareGate& alpha = work.display.alphaTransparency;
    // With no required versions, the pixels needn't be searched.
    if (alpha.requiredVersions().empty()) return;
    for (const SetupItemAdaptor& picture : SetupItemAdaptor(work.store.root()).childRange(TID_BITMAP)) {
        const auto graphic = work.setup.part<GraphicModel>().findGraphic(picture.getString(VID_FILE_NAME));
        if (graphic && hasTranslucentPixels(graphic->image()))
            work.result.features.push_back(
                {quor::translate("Image \"%0\": Alpha transparency").arg(graphic->name()), alpha});
    }
}
