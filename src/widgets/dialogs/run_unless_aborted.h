#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "platform/loose_thread.h"
#include "widgets/dialogs/run_with_progress.h"

/// Runs work on a thread of its own, and returns its result. Returns nothing as soon as the user aborts, even
/// if the work still goes on.
///
/// The work must own all that it uses, and may take a `quor::WorkProgress&`. Types such as wxImage must be
/// returned in a pointer, as their reference counts aren't safe for threads. For the rest see
/// `runWithProgress`.
template <class Work>
auto runUnlessAborted(wxWindow* window, const quor::String& caption, Work work,
                      std::chrono::milliseconds unnoticed = std::chrono::milliseconds(50)) {
    const auto told = std::make_shared<quor::WorkProgress>();
    auto run = [work = std::move(work), told]() mutable {
        if constexpr (std::is_invocable_v<Work&, quor::WorkProgress&>)
            return work(*told);
        else
            return work();
    };
    std::packaged_task<decltype(run())()> task(std::move(run));
    auto result = task.get_future();
    platform::LooseThread::start(std::move(task));
    const auto wait = [&](quor::WorkProgress& progress) {
        while (result.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready) {
            progress.setFraction(told->fraction());
            progress.setMessage(told->message());
            if (progress.isCancelled()) told->cancel();
            progress.throwIfCancelled();
        }
    };
    const bool isDone = runWithProgress(window, caption, wait, unnoticed);
    return isDone ? std::optional(result.get()) : std::nullopt;
}
