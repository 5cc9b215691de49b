#include "framework/base/signal.h"

#include <algorithm>

namespace quor {

namespace {

std::uint64_t nextSlotId() {
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}

} // namespace

BasicSlot::BasicSlot() : id(nextSlotId()) {}

BasicSlot::BasicSlot(const GuardedObject* receiver)
    : id(nextSlotId()), receiverGuard(receiver), receiver(receiver), hasReceiver(true) {}

SignalImpl::SignalImpl(const SignalImpl& other) : slots(other.slots), hasDeadSlots(other.hasDeadSlots) {}

template <class Matches>
void SignalImpl::drop(Matches matches) {
    const bool isIdle = emissions == 0;
    // The slots are destroyed last, since the objects that they hold may use this signal in their
    // destructors.
    std::vector<RCPtr<BasicSlot>> dropped;
    for (auto& slot : slots) {
        const bool isDropped = slot && (matches(*slot) || (isIdle && !slot->isLive()));
        if (isDropped) dropped.push_back(std::exchange(slot, nullptr));
    }
    if (isIdle) std::erase(slots, nullptr);
    hasDeadSlots = !isIdle;
}

void SignalImpl::dropDeadSlots() {
    drop([](const BasicSlot&) { return false; });
}

void SignalImpl::disconnect(const GuardedObject* receiver) {
    drop([&](const BasicSlot& slot) { return slot.serves(receiver); });
}

void SignalImpl::disconnect(std::uint64_t slotId) {
    drop([&](const BasicSlot& slot) { return slot.id == slotId; });
}

bool SignalImpl::isConnected(std::uint64_t slotId) const {
    return std::ranges::any_of(slots, [&](const auto& slot) { return slot && slot->id == slotId; });
}

bool SignalImpl::hasLiveSlots() const {
    return std::ranges::any_of(slots, [](const auto& slot) { return slot && slot->isLive(); });
}

SignalEmission::SignalEmission(const std::shared_ptr<SignalImpl>& emitted) {
    if (emitted->blockers > 0 || emitted->slots.empty() || emitted->isOwnerGone) return;
    signal = emitted;
    ++signal->emissions;
}

SignalEmission::~SignalEmission() {
    if (!signal) return;
    current.reset();
    if (--signal->emissions == 0 && signal->hasDeadSlots) signal->dropDeadSlots();
}

BasicSlot* SignalEmission::next() {
    current.reset();
    if (!signal) return nullptr;
    const auto& slots = signal->slots;
    while (!wasLast && position < slots.size() && !signal->isOwnerGone) {
        const auto& slot = slots[position++];
        if (slot && slot->isLive()) {
            wasLast = position == slots.size();
            current = slot;
            return current.get();
        }
        signal->hasDeadSlots = true;
    }
    return nullptr;
}

void SignalConnection::disconnect() const {
    if (const auto living = signal.lock()) living->disconnect(slotId);
}

bool SignalConnection::isConnected() const {
    const auto living = signal.lock();
    return living && living->isConnected(slotId);
}

BasicSignal::BasicSignal() : impl(std::make_shared<SignalImpl>()) {}

BasicSignal::BasicSignal(const BasicSignal& other) : impl(std::make_shared<SignalImpl>(*other.impl)) {}

BasicSignal::~BasicSignal() {
    impl->isOwnerGone = true;
}

SignalConnection BasicSignal::connectSlot(RCPtr<BasicSlot> slot) const {
    const auto id = slot->id;
    impl->connect(std::move(slot));
    return SignalConnection(impl, id);
}

SignalBlocker::SignalBlocker(const BasicSignal& blocked) : signal(blocked.impl) {
    ++blocked.impl->blockers;
}

SignalBlocker::~SignalBlocker() {
    if (const auto living = signal.lock()) --living->blockers;
}

} // namespace quor
