#pragma once

#include "checks/conversion/setup_converter.h"
#include "framework/services/background_task.h"

/// Converts a setup, as it is when the task is made, on a worker. The result is saved beside the source's
/// file; that of a source without one has none either. A task that is cancelled leaves no file.
class SetupConversionTask final : public quor::BackgroundTask {
  public:
    /// Throws as SetupConverter does.
    SetupConversionTask(const Setup& source, uint16_t targetType, bool resizes);

    /// Null unless the task is completed.
    const std::shared_ptr<Setup>& convertedSetup() const { return result; }

  private:
    void run() override { converter.convert(workProgress()); }
    void complete() override;
    quor::String describeFailure(const quor::String& reason) const override;

    SetupConverter converter;
    std::shared_ptr<Setup> result;
};
