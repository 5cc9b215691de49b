#pragma once

#include <chrono>
#include <future>
#include <optional>
#include <utility>

#include "platform/loose_thread.h"
#include "widgets/dialogs/run_with_progress.h"

/// Runs work that a disk may hold up for ever, on a thread of its own, and answers its result: nothing once
/// the user has aborted it, who needn't wait for its end then. The work owns all that it uses.
///
/// For the rest this is `runWithProgress`.
template <class Work>
auto runUnlessAborted(wxWindow* window, const quor::String& caption, Work work,
                      std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50))
    -> std::optional<decltype(work())> {
    std::packaged_task<decltype(work())()> task(std::move(work));
    auto result = task.get_future();
    platform::LooseThread::start(std::move(task));
    const auto wait = [&](quor::WorkProgress& progress) {
        while (result.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            progress.throwIfCancelled();
    };
    const bool isDone = runWithProgress(window, caption, wait, unnoticed);
    return isDone ? std::optional(result.get()) : std::nullopt;
}
