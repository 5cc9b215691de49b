/*
 * Drives an Asio context from the event loop of the UI. `poll` runs the ready handlers for a short
 * time. If more may be ready, it posts another poll through `wake`; otherwise it watches the
 * socket that `watched` names. Once that socket is ready, the watcher calls `wake`, which drops
 * the watch and posts the next poll.
 */
#include "framework/services/ui_io_context.h"

#include <wx/evtloop.h>
#include <wx/evtloopsrc.h>

#include <chrono>

#include "framework/base/message_delegate_server.h"
#include "framework/base/value_scope.h"

namespace quor {

/// Watches the socket until it is ready, and then calls `wake`. A watch that went on would keep the event
/// loop from painting.
class UiIoContext::SocketWatcher final : private wxEventLoopSourceHandler {
  public:
    explicit SocketWatcher(UiIoContext& owner) : owner(owner) {}

    void watch(Watch wanted) {
        drop();
        if (wanted.descriptor < 0) return;
        const int events = wxEVENT_SOURCE_INPUT | (wanted.isWriting ? wxEVENT_SOURCE_OUTPUT : 0);
        source.reset(wxEventLoopBase::AddSourceForFD(wanted.descriptor, this, events));
    }

    void drop() { source.reset(); }

  private:
    void OnReadWaiting() override { owner.wake(); }
    void OnWriteWaiting() override { owner.wake(); }
    void OnExceptionWaiting() override { owner.wake(); }

    UiIoContext& owner;
    std::unique_ptr<wxEventLoopSource> source;
};

UiIoContext::UiIoContext(std::function<Watch()> watched, FailureHandler onFailure)
    : watched(std::move(watched)),
      onFailure(std::move(onFailure)),
      watcher(std::make_unique<SocketWatcher>(*this)) {}

UiIoContext::~UiIoContext() = default;

void UiIoContext::poll() {
    // A handler may run an event loop of its own, such as a modal dialog's, which can deliver a
    // posted poll while `runHandlers` is still active.
    if (isPolling) return;
    watcher->drop();
    try {
        if (runHandlers()) return wake();
        watcher->watch(watched());
    } catch (const std::exception& error) {
        // Posted before `onFailure` is called, so that polling goes on even if that function
        // throws.
        wake();
        onFailure(error);
    }
}

bool UiIoContext::runHandlers() {
    using Clock = std::chrono::steady_clock;
    const ValueScope polling(isPolling, true);
    const auto end = Clock::now() + std::chrono::milliseconds(10);
    context.restart(); // the context stops whenever it runs out of work
    // The time is checked only between handlers, so a single slow handler can exceed the limit.
    while (context.poll_one() > 0)
        if (Clock::now() >= end) return true;
    return false;
}

void UiIoContext::wake() {
    watcher->drop();
    // Several calls before the next poll share one message.
    if (std::exchange(isPollPosted, true)) return;
    MessageDelegateServer::instance().post([self = GuardedPtr(this)] {
        if (!self) return;
        // Cleared before polling, so that a handler's `wake` can post a new message.
        self->isPollPosted = false;
        self->poll();
    });
}

} // namespace quor
