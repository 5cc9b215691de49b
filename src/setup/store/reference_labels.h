#pragma once

#include <optional>

#include "framework/base/can_id.h"
#include "framework/base/string.h"
#include "setup/store/setup_item_adaptor.h"

/// What a reference stores about its channel, and about the numbers that an item has for it. The numbers stay
/// when the reference is built anew, and so do the labels.
struct ReferenceLabels {
    quor::String limitUnits;        ///< the units of the item's limits; empty for plain numbers
    quor::String inputUnits;        ///< the units in which the channel was shown to a reader that calculates
    std::optional<bool> areWaiting; ///< see VID_LIMITS_WAIT
    quor::String lostSignal;        ///< what the channel received before it was removed: see `signalOnPort`

    /// Returns the text for a signal of a CAN database, such as "0:#100:Engine.Oil" on the first port. Only
    /// the CAN ID tells devices of the same kind apart.
    static quor::String signalOnPort(uint32_t port, quor::CanId id, const quor::String& identity);
    static ReferenceLabels of(const SetupItemAdaptor& reference);
    static bool isLabel(uint16_t vid);
    void writeTo(SetupItemAdaptor reference) const;
    /// Keeps only what holds for any channel: the units of the limits.
    void forgetChannel();

    bool operator==(const ReferenceLabels&) const = default;
};
