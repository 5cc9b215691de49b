#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

class wxIdleEvent;

namespace quor {

/// A piece of work that waits for the UI thread.
class MessageDelegate {
  public:
    virtual ~MessageDelegate() = default;
    virtual void run() = 0;
};

/// The way to the UI thread: any thread posts work, the toolkit's event loop runs it, one piece at a time, in
/// the order of posting. Work must hold what may die meanwhile by a GuardedPtr or another weak pointer.
/// Work that posts itself again waits, with all behind it, until input has been handled and windows painted.
class MessageDelegateServer {
  public:
    /// Names posted work; no two posts get the same.
    using Ticket = std::uint64_t;

    static MessageDelegateServer& instance();

    /// Runs the callable once, later, and then destroys it. What it throws reaches the event loop. What is
    /// posted before there is an application runs once there is one.
    template <class Callable>
    Ticket post(Callable callable) {
        return add(std::make_unique<Delegate<Callable>>(std::move(callable)));
    }

    /// Destroys posted work without running it; false when it has run, runs, or was withdrawn.
    bool withdraw(Ticket ticket);

    /// The toolkit's start and end call these. After `stop` no thread touches the application any more, and
    /// what was posted is gone; an application whose workers outlive its event loop calls it as it leaves the
    /// loop.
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
    Ticket firstOfNextTurn = 0; // 0 while nothing waits
};

} // namespace quor
