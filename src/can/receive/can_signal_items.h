#pragma once

#include <cstdint>
#include <vector>

#include "can/receive/can_source_index.h"
#include "framework/base/can_id.h"

class UnifiedChannel;

/// The items of a received signal: the channel, and the port's source, which has the layout. `CanSetupSignal`
/// and the classes for single groups of properties derive from this class. Without valid items, getters
/// return defaults, and setters do nothing.
class CanSignalItems {
  public:
    using Item = quor::RCPtr<SetupItem>;

    CanSignalItems() = default;
    /// Takes the item of a channel, or a source alone.
    explicit CanSignalItems(const Item& channelItem);

    explicit operator bool() const { return source && source->isValid(); }
    bool operator==(const CanSignalItems& other) const { return channel == other.channel; }

    const Item& channelItem() const { return channel; }
    const Item& sourceItem() const { return source; }
    /// Returns the channel's sensor; null if there is none.
    Item scalingItem() const;
    UnifiedChannel* unifiedChannel() const;

    quor::String name() const;
    quor::CanId canId() const;
    bool isCanFd() const;

  protected:
    template <Velmora5::StoredNumber T>
    T sourceValue(uint16_t vid, std::type_identity_t<T> fallback) const {
        return source ? source->getValueOr<T>(vid, fallback) : fallback;
    }
    /// Returns the name of an undo step. The text's placeholder stands for the signal's name.
    quor::String stepName(const char* text) const;
    uint32_t messageKey() const { return CanSourceIndex::messageKey(*source); }
    /// Returns the sources of a message on the signal's port.
    std::vector<Item> sourcesOf(uint32_t key) const;

    Item channel;
    Item source;
    quor::GuardedPtr<CanSourceIndex> index;
};

/// Turns a member function of a class such as `CanSignalPlace` into a function of the signal.
template <class View, class Result, class... Taken>
auto ofSignal(Result (View::*member)(Taken...) const) {
    return [member](const CanSignalItems& signal, const std::decay_t<Taken>&... taken) {
        return (View(signal).*member)(taken...);
    };
}

/// The values of the source's `VID_PROTOCOL_TYPE`.
inline constexpr uint16_t classicCanProtocol = 1, canFdProtocol = 2;
