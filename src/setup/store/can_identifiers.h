#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/can_id.h"
#include "setup/store/ids.h"
#include "setup/store/value_interface.h"

/// Tells where and how an item stores a standard or an extended CAN identifier.
struct CanIdPlace {
    uint16_t standardVid;
    uint16_t extendedVid;
    bool isShifted; ///< aligned to the highest bit, as in the registers of CAN controllers
    bool isSwapped; ///< the two bytes of each 16 bits are exchanged
};

/// The identifier of a source, a message or a request.
inline constexpr CanIdPlace canOutputId{VID_CAN_OUTPUT, VID_EXT_CAN_OUTPUT, true, false};
/// The identifier of a source that was imported from a model package.
inline constexpr CanIdPlace protectedCanId{VID_PROTECTED_CANCODE, VID_PROTECTED_EXT_CAN_CODE, true, true};
/// The identifier of the message that triggers a request.
inline constexpr CanIdPlace respondToCanId{VID_RESPOND_TO_CAN_CODE, VID_RESPOND_TO_EXT_CAN_CODE, true, true};
inline constexpr CanIdPlace pageSelectCanId{VID_CANCODE, VID_EXT_CAN_CODE, false, true};
inline constexpr CanIdPlace externalButtonsCanId{VID_EXTERNAL_BUTTONS, VID_EXT_EXTERNAL_BUTTONS, false, true};

/// Returns the item's CAN identifier, or nothing if it has none.
std::optional<quor::CanId> readCanId(const ValueInterface& item, const CanIdPlace& place);
/// Writes the identifier, and deletes a former identifier of the other kind.
void writeCanId(ValueInterface& item, const CanIdPlace& place, quor::CanId id);
