#pragma once

#include <cstdint>
#include <functional>

#include "setup/model/setup_item.h"

/// Visits an item and all items below it, each before its children. The function that is called may change
/// values, but must not add or remove items.
///
///     SetupItemWalker{.vid = VID_TAGS}.walk(setup.getRoot(), [](const auto& item) { ... });
struct SetupItemWalker {
    uint16_t tid = 0; ///< only items of this TID are visited; 0 for all
    uint16_t vid = 0; ///< only items with this value are visited; 0 for all
    uint16_t maxDepth = 0xFFFF;

    void walk(const quor::RCPtr<SetupItem>& item,
              const std::function<void(const quor::RCPtr<SetupItem>&)>& visit) const;
};
