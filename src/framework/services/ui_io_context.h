#pragma once

#include <functional>
#include <memory>
#include <utility> // the next one needs it

#include <boost/asio/io_context.hpp>

#include "framework/base/guarded_object.h"

namespace quor {

/// An Asio context for one socket at a time, whose handlers run on the UI thread when the socket is ready: in
/// modal dialogs too, and without keeping the windows from being painted. No handler may destroy it.
class UiIoContext final : public GuardedObject {
  public:
    /// What the handlers wait for.
    struct Watch {
        int descriptor = -1; ///< negative for nothing
        bool isWriting = false;
    };
    using FailureHandler = std::function<void(const std::exception&)>;

    /// `watched` is asked whenever handlers have run. `onFailure` gets what one of them throws, once that has
    /// returned.
    UiIoContext(std::function<Watch()> watched, FailureHandler onFailure);
    ~UiIoContext() override;

    boost::asio::io_context& get() { return context; }

    /// Runs the handlers that are ready, for 10 ms at most. Does nothing within one of them.
    void poll();
    /// The same a little later. Call it after starting to read, write or accept, and before closing the
    /// socket.
    void wake();

  private:
    class SocketWatcher;

    /// Whether some may still be ready.
    bool runHandlers();

    boost::asio::io_context context{1};
    const std::function<Watch()> watched;
    const FailureHandler onFailure;
    const std::unique_ptr<SocketWatcher> watcher;
    bool isPolling = false;
    bool isPollPosted = false;
};

} // namespace quor
