#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/image_files.h"
#include "maths/setup_script.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

void listFeatures(SetupExport& work) {
    work.result.features = listUsedFeatures(work.contents, work.display);

    const FirmwareGate& alpha = work.display.alphaTransparency;
    if (alpha.requiredVersions().empty()) return;
    for (const SetupItemAdaptor& picture : SetupItemAdaptor(work.store.root()).childRange(TID_BITMAP)) {
        const auto graphic = work.setup.part<GraphicModel>().findGraphic(picture.getString(VID_FILE_NAME));
        if (graphic && hasTranslucentPixels(graphic->image()))
            work.result.features.push_back(
                {quor::translate("Image \"%0\": Alpha transparency").arg(graphic->name()), alpha});
    }
}

void warnOfFormulas(SetupExport& work) {
    for (const SetupItemAdaptor& channel : work.contents.childRange(TID_OUTPUT)) {
        const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
        if (sensor.getTid() != TID_MATHS) continue;
        const quor::String script = sensor.getString(VID_MATH_FUNCTION_SRC);
        if (script.empty()) continue;
        const qtr::MathParseResult result = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed).result;
        if (!result.ok)
            work.report.warning(quor::translate("Math channel \"%0\" has an error in its formula: %1")
                                    .arg(channel.getString(VID_NAME))
                                    .arg(result.message));
    }
}
