#pragma once

#include <chrono>
#include <initializer_list>
#include <utility>
#include <vector>

namespace platform {

/// Owns an open socket, line or event.
class Descriptor {
  public:
    /// Takes the result of a system call that opens something. If the call has failed, throws a
    /// `std::system_error`.
    explicit Descriptor(int answer);
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept;
    ~Descriptor();

    int get() const { return number; }

  private:
    int number;
};

/// Ends another thread's wait in a `PollSet`. If that thread isn't waiting, ends its next wait.
class WakeEvent : public Descriptor {
  public:
    WakeEvent();

    void signal() const;
    /// Returns true if the event was signalled, and clears it.
    bool reset() const;
};

/// Waits for input on several sockets, lines or events. They must outlive the set.
class PollSet {
  public:
    PollSet(std::initializer_list<const Descriptor*> sources = {}) : sources(sources) {}

    void add(const Descriptor& source) { sources.push_back(&source); }
    /// Waits for input. Returns true if a source has input, or an error for the next read. Unix signals may
    /// end the wait early.
    bool poll(std::chrono::milliseconds timeout) const;

  private:
    std::vector<const Descriptor*> sources;
};

} // namespace platform
