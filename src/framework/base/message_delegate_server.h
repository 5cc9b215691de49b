#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

class wxIdleEvent;

namespace quor {

/// A piece of work that is waiting for the UI thread.
class MessageDelegate {
  public:
    virtual ~MessageDelegate() = default;
    virtual void run() = 0;
};

/// Runs work on the UI thread. Any thread may post work. The toolkit's event loop runs it, one piece at a
/// time, in the order of posting. Work must use a GuardedPtr or another weak pointer for objects that may be
/// destroyed meanwhile. Work that posts itself again, and all work that is posted after it, waits until input
/// has been handled and windows have been painted.
class MessageDelegateServer {
  public:
    /// Identifies posted work. No two posts get the same ticket.
    using Ticket = std::uint64_t;

    static MessageDelegateServer& instance();

    /// Runs the callable once, later, and then destroys it. The event loop gets its exceptions. Work that is
    /// posted before there is an application runs as soon as there is one.
    template <class Callable>
    Ticket post(Callable callable) {
        return add(std::make_unique<Delegate<Callable>>(std::move(callable)));
    }

    /// Destroys posted work without running it. Returns false if the work is running, has run, or was
    /// withdrawn.
    bool withdraw(Ticket ticket);

    /// Called when the toolkit starts and ends. After `stop`, no thread uses the application any more, and
    /// all posted work is gone.
    void start();
    void stop();

  private:
    template <class Callable>
    class Delegate final : public MessageDelegate {
      public:
        explicit Delegate(Callable callable) : callable(std::move(callable)) {}
        void run() override { callable(); }

      private:
        Callable callable;
    };

    MessageDelegateServer() = default;

    Ticket add(std::unique_ptr<MessageDelegate> delegate);
    std::unique_ptr<MessageDelegate> take(Ticket ticket);
    void schedule(Ticket ticket);
    void waitForTurn(Ticket ticket);
    void onIdle(wxIdleEvent& event);

    std::mutex lock;
    std::map<Ticket, std::unique_ptr<MessageDelegate>> pending;
    Ticket lastTicket = 0;
    bool isStarted = false;
    Ticket firstOfNextTurn = 0; // 0 if no work waits for an idle event
};

} // namespace quor
