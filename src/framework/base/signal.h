#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"

namespace quor {

template <class... Args>
class SignalProxy;

/// A callable that a signal calls as long as its receiver lives.
class BasicSlot : public RCObject {
  public:
    /// Without a receiver, the slot lives until it is disconnected.
    BasicSlot();
    explicit BasicSlot(const GuardedObject* receiver);

    bool isLive() const noexcept { return !hasReceiver || receiverGuard.isAlive(); }
    bool serves(const GuardedObject* object) const noexcept {
        return receiver == object && receiverGuard.isAlive();
    }

    /// Unique in the process.
    const std::uint64_t id;

  private:
    Guard receiverGuard;
    const GuardedObject* receiver = nullptr;
    bool hasReceiver = false;
};

/// The state of a signal. Running emissions and connections use it, as they may outlive the signal.
class SignalImpl {
  public:
    SignalImpl() = default;
    SignalImpl(const SignalImpl& other);

    void connect(RCPtr<BasicSlot> slot) { slots.push_back(std::move(slot)); }
    void disconnect(const GuardedObject* receiver);
    void disconnect(std::uint64_t slotId);
    bool isConnected(std::uint64_t slotId) const;
    bool hasLiveSlots() const;

  private:
    friend class BasicSignal;
    friend class SignalBlocker;
    friend class SignalEmission;

    template <class Matches>
    void drop(Matches matches);
    void dropDeadSlots();

    /// In the order of connection; null where a slot was disconnected during an emission.
    std::vector<RCPtr<BasicSlot>> slots;
    int emissions = 0;
    int blockers = 0;
    bool hasDeadSlots = false;
    std::atomic<bool> isOwnerGone = false;
};

/// One running emission. It returns the live slots one by one, even if they change the signal.
class SignalEmission {
  public:
    explicit SignalEmission(const std::shared_ptr<SignalImpl>& signal);
    SignalEmission(const SignalEmission&) = delete;
    SignalEmission& operator=(const SignalEmission&) = delete;
    ~SignalEmission();

    /// Returns null if no slot is left, or if the signal is gone. The slot lives at least until the next
    /// call.
    BasicSlot* next();

  private:
    std::shared_ptr<SignalImpl> signal; // null if there is no slot to call
    RCPtr<BasicSlot> current;
    std::size_t position = 0;
    bool wasLast = false;
};

/// Identifies a connection, so that it can be ended. Destroying this object doesn't end the connection.
class SignalConnection {
  public:
    SignalConnection() noexcept = default;

    /// Does nothing if the signal is gone or the connection has ended.
    void disconnect() const;
    /// True until the connection ends. May stay true for a while after the receiver was destroyed.
    bool isConnected() const;

  private:
    friend class BasicSignal;
    SignalConnection(std::weak_ptr<SignalImpl> signal, std::uint64_t slotId)
        : signal(std::move(signal)), slotId(slotId) {}

    std::weak_ptr<SignalImpl> signal;
    std::uint64_t slotId = 0;
};

/// The common part of all signals.
class BasicSignal {
  public:
    /// Ends all connections of the receiver.
    void disconnect(const GuardedObject* receiver) const { impl->disconnect(receiver); }
    /// True if a live slot is connected.
    bool hasSlots() const { return impl->hasLiveSlots(); }

  protected:
    BasicSignal();
    BasicSignal(const BasicSignal& other);
    BasicSignal& operator=(const BasicSignal&) = delete;
    ~BasicSignal();

    SignalConnection connectSlot(RCPtr<BasicSlot> slot) const;

    const std::shared_ptr<SignalImpl> impl;

  private:
    friend class SignalBlocker;
};

namespace detail {

/// The type of a slot's parameter. Objects are passed by reference, so that they aren't copied for each slot.
template <class Arg>
using SlotArgument = std::conditional_t<std::is_reference_v<Arg> || std::is_scalar_v<Arg>, Arg, const Arg&>;

template <class... Args>
class Slot : public BasicSlot {
  public:
    using BasicSlot::BasicSlot;
    virtual void call(SlotArgument<Args>... arguments) = 0;
};

constexpr std::size_t everyArgument = static_cast<std::size_t>(-1);

/// The number of parameters of a callable, or `everyArgument` if it accepts any number.
template <class Callable>
struct ParameterCount {
    static constexpr std::size_t value = [] {
        if constexpr (requires { &Callable::operator(); }) {
            return ParameterCount<decltype(&Callable::operator())>::value;
        } else {
            return everyArgument;
        }
    }();
};
template <std::size_t count>
struct KnownCount {
    static constexpr std::size_t value = count;
};
template <class Result, class... Parameters>
struct ParameterCount<Result (*)(Parameters...)> : KnownCount<sizeof...(Parameters)> {};
template <class Result, class... Parameters>
struct ParameterCount<Result (*)(Parameters...) noexcept> : KnownCount<sizeof...(Parameters)> {};
template <class Result, class Class, class... Parameters>
struct ParameterCount<Result (Class::*)(Parameters...)> : KnownCount<sizeof...(Parameters)> {};
template <class Result, class Class, class... Parameters>
struct ParameterCount<Result (Class::*)(Parameters...) const> : KnownCount<sizeof...(Parameters)> {};
template <class Result, class Class, class... Parameters>
struct ParameterCount<Result (Class::*)(Parameters...) noexcept> : KnownCount<sizeof...(Parameters)> {};
template <class Result, class Class, class... Parameters>
struct ParameterCount<Result (Class::*)(Parameters...) const noexcept> : KnownCount<sizeof...(Parameters)> {};

/// Calls the callable with as many of the first arguments as it has parameters.
template <class Callable, class... Arguments>
void callWithFirst(Callable& callable, Arguments&&... arguments) {
    constexpr std::size_t count = ParameterCount<Callable>::value;
    static_assert(count == everyArgument || count <= sizeof...(Arguments),
                  "A slot has no more parameters than its signal has arguments");
    if constexpr (count >= sizeof...(Arguments)) {
        callable(std::forward<Arguments>(arguments)...);
    } else if constexpr (count == 0) {
        callable();
    } else {
        auto all = std::forward_as_tuple(std::forward<Arguments>(arguments)...);
        [&]<std::size_t... index>(std::index_sequence<index...>) {
            callable(std::get<index>(std::move(all))...);
        }(std::make_index_sequence<count>());
    }
}

template <class Receiver, class Member>
struct BoundMember {
    Receiver* receiver;
    Member member;

    template <class... Arguments>
    void operator()(Arguments&&... arguments) const {
        (receiver->*member)(std::forward<Arguments>(arguments)...);
    }
};
template <class Receiver, class Member>
struct ParameterCount<BoundMember<Receiver, Member>> : ParameterCount<Member> {};

template <class Callable, class... Args>
class SlotImpl final : public Slot<Args...> {
  public:
    explicit SlotImpl(Callable callable) : callable(std::move(callable)) {}
    SlotImpl(const GuardedObject* receiver, Callable callable)
        : Slot<Args...>(receiver), callable(std::move(callable)) {}

    void call(SlotArgument<Args>... arguments) override {
        callWithFirst(callable, std::forward<SlotArgument<Args>>(arguments)...);
    }

  private:
    Callable callable;
};

} // namespace detail

/// Notifies others that something has happened to an object. The signal is a member of that object.
///
/// Emitting calls the connected slots at once, in the order of connection. Use a signal on one thread only. A
/// slot may connect, disconnect, emit the signal again, or destroy the signal and its owner. If a slot
/// throws, the remaining slots aren't called.
///
/// A copied signal calls the same slots.
template <class... Args>
class Signal : public BasicSignal {
  public:
    /// Connects a member function, or another callable, until the receiver is destroyed. The callable may
    /// have fewer parameters than the signal.
    template <class Receiver, class Callable>
    SignalConnection connect(Receiver* receiver, Callable callable) const {
        if constexpr (std::is_member_function_pointer_v<Callable>) {
            using Member = detail::BoundMember<Receiver, Callable>;
            return connectSlot(new detail::SlotImpl<Member, Args...>(receiver, Member{receiver, callable}));
        } else {
            return connectSlot(new detail::SlotImpl<Callable, Args...>(receiver, std::move(callable)));
        }
    }
    /// Connects a callable without a receiver, until it is disconnected.
    template <class Callable>
    SignalConnection connect(Callable callable) const {
        return connectSlot(new detail::SlotImpl<Callable, Args...>(std::move(callable)));
    }

    void emit(Args... arguments) const { emitTo(impl, arguments...); }

  private:
    friend class SignalProxy<Args...>;

    static void emitTo(const std::shared_ptr<SignalImpl>& signal, detail::SlotArgument<Args>... arguments) {
        SignalEmission emission(signal);
        for (auto* slot = emission.next(); slot; slot = emission.next()) {
            static_cast<detail::Slot<Args...>*>(slot)->call(arguments...);
        }
    }
};

/// Blocks a signal as long as this object exists. Whatever is emitted meanwhile is lost.
class SignalBlocker {
  public:
    explicit SignalBlocker(const BasicSignal& signal);
    SignalBlocker(const SignalBlocker&) = delete;
    SignalBlocker& operator=(const SignalBlocker&) = delete;
    ~SignalBlocker();

  private:
    std::weak_ptr<SignalImpl> signal;
};

} // namespace quor
