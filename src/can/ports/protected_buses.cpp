/*
 * Finds out which CAN buses of a setup are protected, and has the ports manager block them anew
 * whenever that may have changed. The watcher listens to two sources: the signal that another
 * setup has become current, and the updates of the setup it follows. Both lead to
 * `applyProtectedBuses`.
 */
#include "can/ports/protected_buses.h"

#include <algorithm>

#include "can/ports/can_ports_manager.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"

namespace {

constexpr uint16_t secretSourceVids[] = {VID_PROTECTED_CANCODE,
                                         VID_PROTECTED_EXT_CAN_CODE,
                                         VID_PROTECTED_CAN_DBC_START_BIT,
                                         VID_PROTECTED_CAN_DBC_START_BIT_16,
                                         VID_PROTECTED_CAN_DBC_LENGTH,
                                         VID_PROTECTED_CAN_DLC_16,
                                         VID_PROTECTED_CAN_DBC_DATA_TYPE,
                                         VID_PROTECTED_LITTLE_ENDIAN,
                                         VID_PROTECTED_CAN_DBC_MULTIPLEXOR,
                                         VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX};

} // namespace

// One protected source is enough to protect the whole bus. A port without an item in the setup has
// no sources, and so depends on the first check alone.
bool hasProtectedCan(const Setup& setup, uint32_t port) {
    if (isCanPortProtected(setup, int(port))) return true;
    const quor::RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    const uint32_t count = equipment ? equipment->itemCount(TID_SOURCE) : 0;
    for (uint32_t index = 0; index < count; ++index) {
        const quor::RCPtr<SetupItem> source = equipment->itemAt(TID_SOURCE, index);
        if (port == modelCanPort && isProtectedModelSource(*source)) return true;
        if (std::ranges::any_of(secretSourceVids, [&](uint16_t vid) { return source->hasValue(vid); }))
            return true;
    }
    return false;
}

ProtectedBusWatcher::ProtectedBusWatcher(CanPortsManager& ports) : ports(ports) {
    CurrentSetup::instance().changed.connect(this, &ProtectedBusWatcher::follow);
    // Takes up the setup that is current already, without waiting for the next change.
    follow(CurrentSetup::instance().get());
}

ProtectedBusWatcher::~ProtectedBusWatcher() {
    if (const auto setup = followed.lock()) setup->removeUpdateListener(this);
}

void ProtectedBusWatcher::follow(const std::shared_ptr<Setup>& next) {
    // Must come before `followed` is replaced, or the old setup would keep this listener with no
    // way left to remove it.
    if (const auto setup = followed.lock()) setup->removeUpdateListener(this);
    followed = next;
    if (next) next->addUpdateListener(this);
    ports.applyProtectedBuses(next.get());
}

void ProtectedBusWatcher::onEndUpdate(bool hadEvents) {
    // The locked pointer lives until the call returns, so the setup can't vanish meanwhile. It is
    // null if the setup is gone.
    if (hadEvents) ports.applyProtectedBuses(followed.lock().get());
}
