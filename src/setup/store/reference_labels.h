#pragma once

#include <optional>

#include "framework/base/string.h"
#include "setup/store/setup_item_adaptor.h"

/// What a reference stores about the numbers that an item has for it. The numbers stay when the reference is
/// built anew, and so do the labels.
struct ReferenceLabels {
    quor::String limitUnits;        ///< the units of the item's limits; empty for plain numbers
    quor::String inputUnits;        ///< the units in which the channel was shown to a reader that calculates
    std::optional<bool> areWaiting; ///< see VID_LIMITS_WAIT

    static ReferenceLabels of(const SetupItemAdaptor& reference);
    static bool isLabel(uint16_t vid);
    void writeTo(SetupItemAdaptor reference) const;
    /// Keeps only what holds for any channel: the units of the limits.
    void forgetChannel();

    bool operator==(const ReferenceLabels&) const = default;
};
