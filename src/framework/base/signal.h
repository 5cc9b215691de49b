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

/// One callable that a signal calls, for as long as the object that it serves lives.
class BasicSlot : public RCObject {
  public:
    /// Without a receiver the slot lives until it is disconnected.
    BasicSlot();
    explicit BasicSlot(const GuardedObject* receiver);

    bool isLive() const noexcept { return !hasReceiver || receiverGuard.isAlive(); }
    bool serves(const GuardedObject* object) const noexcept {
        return receiver == object && receiverGuard.isAlive();
    }

    /// Belongs to no other slot of the process, now or later.
    const std::uint64_t id;

  private:
    Guard receiverGuard;
    const GuardedObject* receiver = nullptr;
    bool hasReceiver = false;
};

/// What a signal shares with those who must notice its end.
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

    /// In the order of connection; null where a slot was disconnected while the signal was emitted.
    std::vector<RCPtr<BasicSlot>> slots;
    int emissions = 0;
    int blockers = 0;
    bool hasDeadSlots = false;
    std::atomic<bool> isOwnerGone = false;
};

/// One running emission: hands out the live slots one by one, whatever they do to the signal.
class SignalEmission {
  public:
    explicit SignalEmission(const std::shared_ptr<SignalImpl>& signal);
    SignalEmission(const SignalEmission&) = delete;
    SignalEmission& operator=(const SignalEmission&) = delete;
    ~SignalEmission();

    /// Null when no slot is left, or when the signal is gone. A slot lives until the next call.
    BasicSlot* next();

  private:
    std::shared_ptr<SignalImpl> signal; // null when there is nobody to call
    RCPtr<BasicSlot> current;
    std::size_t position = 0;
    bool wasLast = false;
};

/// Names one connection, so that it can end before its signal or its receiver does. Dropping this disconnects
/// nothing.
class SignalConnection {
  public:
    SignalConnection() noexcept = default;

    /// Does nothing when the signal is gone or the connection has ended.
    void disconnect() const;
    /// True until the signal has let go of the slot, which may be after its receiver's death.
    bool isConnected() const;

  private:
    friend class BasicSignal;
    SignalConnection(std::weak_ptr<SignalImpl> signal, std::uint64_t slotId)
        : signal(std::move(signal)), slotId(slotId) {}

    std::weak_ptr<SignalImpl> signal;
    std::uint64_t slotId = 0;
};

/// What signals of every kind have in common.
class BasicSignal {
  public:
    /// Ends all connections that serve the receiver.
    void disconnect(const GuardedObject* receiver) const { impl->disconnect(receiver); }
    /// For those who do something else when nobody listens.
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

/// How a slot takes an argument of a signal: what is declared by value and large isn't copied for each slot.
template <class Arg>
using SlotArgument = std::conditional_t<std::is_reference_v<Arg> || std::is_scalar_v<Arg>, Arg, const Arg&>;

template <class... Args>
class Slot : public BasicSlot {
  public:
    using BasicSlot::BasicSlot;
    virtual void call(SlotArgument<Args>... arguments) = 0;
};

constexpr std::size_t everyArgument = static_cast<std::size_t>(-1);

/// The number of parameters of a callable, or `everyArgument` when it takes what it gets.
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

/// Tells others that something happened: a member of the object to which it happens.
///
/// Emitting calls the connected slots at once, in the order of connection, on the calling thread; all calls
/// on one signal belong on one thread. A slot may connect, disconnect, emit the signal again, or destroy the
/// signal and its owner, which ends the emission. What a slot connects is called by the running emission too,
/// unless the slot was the last. What it throws reaches the emitter, and the remaining slots aren't called.
///
/// A copied signal calls the same slots, and each can be disconnected from one without the other. Whoever can
/// read the owner may connect and emit: neither changes the owner.
template <class... Args>
class Signal : public BasicSignal {
  public:
    /// Connects a member function, or another callable, until the receiver dies. It gets as many of the first
    /// arguments as it has parameters.
    template <class Receiver, class Callable>
    SignalConnection connect(Receiver* receiver, Callable callable) const {
        if constexpr (std::is_member_function_pointer_v<Callable>) {
            using Member = detail::BoundMember<Receiver, Callable>;
            return connectSlot(new detail::SlotImpl<Member, Args...>(receiver, Member{receiver, callable}));
        } else {
            return connectSlot(new detail::SlotImpl<Callable, Args...>(receiver, std::move(callable)));
        }
    }
    /// Connects a callable that serves no object: it stays until it is disconnected or the signal dies.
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

/// Keeps a signal silent while it lives. What would have been emitted meanwhile is lost. Several may block
/// one signal; the signal may die first.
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
