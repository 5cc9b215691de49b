#pragma once

#include <cstdint>
#include <vector>

#include "can/receive/can_source_index.h"
#include "framework/base/can_id.h"

class UnifiedChannel;

/// The items of one received signal, which its `CanSetupSignal` and all other views of it share: the channel,
/// and the source below the port. Without them, or when they are removed, a view answers defaults and takes
/// no edits.
class CanSignalItems {
  public:
    using Item = quor::RCPtr<SetupItem>;

    CanSignalItems() = default;
    /// Of a channel's item, or of a source alone.
    explicit CanSignalItems(const Item& channelItem);

    explicit operator bool() const { return source && source->isValid(); }
    bool operator==(const CanSignalItems& other) const { return channel == other.channel; }

    const Item& channelItem() const { return channel; }
    const Item& sourceItem() const { return source; }
    /// Null when there is none.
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
    /// With the signal's name in it.
    quor::String stepName(const char* text) const;
    uint32_t messageKey() const { return CanSourceIndex::messageKey(*source); }
    /// The sources of a message on the signal's port.
    std::vector<Item> sourcesOf(uint32_t key) const;

    Item channel;
    Item source;
    quor::GuardedPtr<CanSourceIndex> index;
};

/// Makes a member of one of a signal's views a function of the signal.
template <class View, class Result, class... Taken>
auto ofSignal(Result (View::*member)(Taken...) const) {
    return [member](const CanSignalItems& signal, const std::decay_t<Taken>&... taken) {
        return (View(signal).*member)(taken...);
    };
}

/// The values of the source's `VID_PROTOCOL_TYPE`.
inline constexpr uint16_t classicCanProtocol = 1, canFdProtocol = 2;
