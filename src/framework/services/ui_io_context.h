#pragma once

#include <functional>
#include <memory>
#include <utility> // the next header needs it

#include <boost/asio/io_context.hpp>

#include "framework/base/guarded_object.h"

namespace quor {

/// An Asio context for one socket at a time. Its handlers run on the UI thread, even during modal dialogs.
/// They must not destroy this object.
class UiIoContext final : public GuardedObject {
  public:
    /// The socket for which the handlers wait.
    struct Watch {
        int descriptor = -1; ///< negative for none
        bool isWriting = false;
    };
    using FailureHandler = std::function<void(const std::exception&)>;

    /// `watched` returns the socket to wait for. `onFailure` gets the exceptions of the handlers.
    UiIoContext(std::function<Watch()> watched, FailureHandler onFailure);
    ~UiIoContext() override;

    boost::asio::io_context& get() { return context; }

    /// Runs the handlers that are ready, for 10 ms at most.
    void poll();
    /// Calls `poll` a little later. Call this after starting to read, write or accept, and before closing the
    /// socket.
    void wake();

  private:
    class SocketWatcher;

    /// Returns true if further handlers may be ready.
    bool runHandlers();

    boost::asio::io_context context{1};
    const std::function<Watch()> watched;
    const FailureHandler onFailure;
    const std::unique_ptr<SocketWatcher> watcher;
    bool isPolling = false;
    bool isPollPosted = false;
};

} // namespace quor
