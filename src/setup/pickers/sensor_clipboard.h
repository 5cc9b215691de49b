#pragma once

#include <cstdint>
#include <span>

#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

class SetupItem;

/// A sensor in a store of its own, as it was copied.
struct CopiedSensor {
    Velmora5::Session session;
    SetupItemAdaptor item;
    /// That had it, with references to what it reads; empty for a sensor that another program has copied.
    SetupItemAdaptor channel{};
};

/// Puts the sensor of a channel on the clipboard, as XML. False when the channel has none.
bool copySensorToClipboard(const SetupItem& channel);
/// The first sensor on the clipboard whose TID the caller takes. Throws a quor::Exception for the user when
/// there is none.
CopiedSensor readSensorFromClipboard(std::span<const uint16_t> acceptedTids);
