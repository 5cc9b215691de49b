#include "checks/conversion/setup_conversion_task.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"

SetupConversionTask::SetupConversionTask(const Setup& source, uint16_t targetType, bool resizes)
    : BackgroundTask(quor::translate("Converting Setup")),
      converter(source, targetType, resizes,
                [this](quor::logging::Level level, const quor::String& text) { postMessage(level, text); }) {}

void SetupConversionTask::complete() {
    workProgress().throwIfCancelled();
    const std::shared_ptr<Setup> converted = converter.openResult();
    if (const quor::String path = converter.proposedPath(); !path.empty()) converted->saveAs(path);
    result = converted;
}

quor::String SetupConversionTask::describeFailure(const quor::String& reason) const {
    return quor::translate("Setup conversion failed: %0").arg(reason);
}
