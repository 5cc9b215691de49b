#pragma once

#include <chrono>
#include <initializer_list>
#include <utility>
#include <vector>

namespace platform {

/// Owns an open socket, line or event.
class Descriptor {
  public:
    /// Takes what a call of the system has answered. Throws a `std::system_error` when that is a failure.
    explicit Descriptor(int answer);
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept;
    ~Descriptor();

    int get() const { return number; }

  private:
    int number;
};

/// Ends another thread's wait in a `PollSet`, or its next one.
class WakeEvent : public Descriptor {
  public:
    WakeEvent();

    void signal() const;
    /// Whether it had been signalled.
    bool reset() const;
};

/// Waits for input on several sockets, lines or events. They outlive the set.
class PollSet {
  public:
    PollSet(std::initializer_list<const Descriptor*> sources = {}) : sources(sources) {}

    void add(const Descriptor& source) { sources.push_back(&source); }
    /// Whether one of them has input, or a failure that reading it will tell. A signal may end the wait
    /// early.
    bool poll(std::chrono::milliseconds timeout) const;

  private:
    std::vector<const Descriptor*> sources;
};

} // namespace platform
