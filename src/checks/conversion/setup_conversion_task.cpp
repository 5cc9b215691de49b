/*
 * Runs a SetupConverter as a background task and turns its output into an open, saved setup. run()
 * converts, then complete() opens the result, picks a path beside the source and saves there if
 * the folder can be written. The file is written on a further thread, while the completing thread
 * handles events between short waits.
 */
#include "checks/conversion/setup_conversion_task.h"

#include <chrono>
#include <future>

#include <wx/evtloop.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/work_pauses.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"

using namespace std::chrono_literals;

namespace {

/// Handles pending events from time to time, so that the task's dialog responds.
void letWindowsAnswer() {
    using Clock = std::chrono::steady_clock;
    // Shared by all calls, so events are handled at most about every 40 ms however often pauses
    // occur.
    static Clock::time_point lastTime;
    if (Clock::now() - lastTime < 40ms) return;
    if (wxEventLoopBase* const loop = wxEventLoopBase::GetActive()) loop->Yield(true);
    lastTime = Clock::now();
}

void save(Setup& setup, const quor::String& path, quor::WorkProgress& progress) {
    PreparedSetupFile file(setup, path);
    auto writing = std::async(std::launch::async, [&] { file.write(&progress); });
    while (writing.wait_for(10ms) != std::future_status::ready) quor::WorkPauses::pause();
    // Rethrows an exception from the writing thread, so noteSaved() is reached only after a
    // complete write.
    writing.get();
    setup.noteSaved(file);
}

} // namespace

SetupConversionTask::SetupConversionTask(const Setup& source, uint16_t targetType, bool resizes)
    : BackgroundTask(quor::translate("Converting Setup")),
      converter(source, targetType, resizes,
                [this](quor::logging::Level level, const quor::String& text) { postMessage(level, text); }) {}

void SetupConversionTask::complete() {
    workProgress().throwIfCancelled();
    const quor::WorkPauses pauses(letWindowsAnswer);
    const std::shared_ptr<Setup> converted = converter.openResult();
    workProgress().throwIfCancelled();
    const quor::String path = converter.proposedPath();
    // If the folder is missing or read-only, the user has to save the setup elsewhere.
    const auto folder = path.empty() ? std::nullopt : quor::getFileInfo(quor::parentPath(path));
    if (folder && !folder->isReadOnly) save(*converted, path, workProgress());
    // Set last, so convertedSetup() stays null if opening, cancelling or saving throws.
    result = converted;
}

quor::String SetupConversionTask::describeFailure(const quor::String& reason) const {
    return quor::translate("Setup conversion failed: %0").arg(reason);
}
