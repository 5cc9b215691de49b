#include "ecu/calibration/characteristic_cells.h"

namespace quorcom {

bool CharacteristicCell::write(uint8_t byte, ByteState given) {
    if (state & lockedState) return false;
    const CharacteristicCell before = *this;
    const bool hasReference = (flags & referenceValid) != 0;
    value = byte;
    state = (given == keepState ? state & ~missingState : given) & ~staleState;
    if (state & missingState)
        flags &= ~(modified | written | (hasReference ? 0 : present));
    else
        flags = (flags & ~modified) | written | present | (hasReference && value == reference ? 0 : modified);
    return *this != before;
}

} // namespace quorcom
