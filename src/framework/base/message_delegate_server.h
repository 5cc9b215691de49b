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

/// Runs work on the UI thread, in the order of posting. Any thread may post work. Work must use a GuardedPtr
/// or another weak pointer for objects that may be destroyed meanwhile. Work may post itself again without
/// blocking the windows.
class MessageDelegateServer {
  public:
    /// Identifies posted work. No two posts get the same ticket.
    using Ticket = std::uint64_t;

    static MessageDelegateServer& instance();

    /// Runs the callable later. Work that is posted before the toolkit starts waits for the start.
    template <class Callable>
    Ticket post(Callable callable) {
        return add(std::make_unique<Delegate<Callable>>(std::move(callable)));
    }

    /// Destroys posted work without running it. Returns false if the work has already begun.
    bool withdraw(Ticket ticket);

    /// Called when the toolkit starts and ends. `stop` drops all posted work.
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
