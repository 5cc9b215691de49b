#pragma once

#include "checks/conversion/setup_converter.h"
#include "framework/services/background_task.h"

/// Converts a setup on a worker thread, and saves the result in the folder of the source's file. The result
/// has no file if this folder is missing or read-only.
class SetupConversionTask final : public quor::BackgroundTask {
  public:
    /// Throws like the constructor of SetupConverter.
    SetupConversionTask(const Setup& source, uint16_t targetType, bool resizes);

    /// Returns null until the task has been completed.
    const std::shared_ptr<Setup>& convertedSetup() const { return result; }

  private:
    void run() override { converter.convert(workProgress()); }
    void complete() override;
    quor::String describeFailure(const quor::String& reason) const override;

    SetupConverter converter;
    std::shared_ptr<Setup> result;
};
