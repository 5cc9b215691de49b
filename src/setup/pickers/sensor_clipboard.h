#pragma once

#include <cstdint>
#include <span>

#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

class SetupItem;

/// A copied sensor in a store of its own.
struct CopiedSensor {
    Velmora5::Session session;
    SetupItemAdaptor item;
    /// The sensor's channel, with references to its inputs. May be empty.
    SetupItemAdaptor channel{};
};

/// Copies the sensor of a channel to the clipboard, as XML. False if the channel has no sensor.
bool copySensorToClipboard(const SetupItem& channel);
/// Returns the first sensor on the clipboard that has one of these TIDs. If there is none, throws a
/// quor::Exception with a message for the user.
CopiedSensor readSensorFromClipboard(std::span<const uint16_t> acceptedTids);
