#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "framework/base/message_delegate_server.h"
#include "framework/base/signal.h"

namespace quor {

/// Emits a signal, or does nothing if the signal has been destroyed. It can be called, connected to another
/// signal, or used by a worker thread to notify the UI thread.
template <class... Args>
class SignalProxy {
  public:
    SignalProxy(const Signal<Args...>& signal) : signal(signal.impl) {}

    /// Emits the signal at once, on this thread.
    void operator()(Args... arguments) const {
        if (const auto living = signal.lock()) Signal<Args...>::emitTo(living, arguments...);
    }

    /// Emits the signal later on the UI thread, with copies of the arguments. Thread-safe.
    MessageDelegateServer::Ticket post(std::remove_cvref_t<Args>... arguments) const {
        return MessageDelegateServer::instance().post(
            [proxy = *this, ... stored = std::move(arguments)]() mutable { proxy(stored...); });
    }

  private:
    std::weak_ptr<SignalImpl> signal;
};

} // namespace quor
