/*
 * Maps port numbers to setup items and back, and decides which items a model package protects.
 * Equipment items are numbered across all logger types in the order of getLoggerTypeList, while
 * connection items are indexed by port directly.
 */
#include "setup/model/can_port_items.h"

#include "setup/model/installed_model.h"
#include "setup/model/setup.h"

using quor::RCPtr;

// Skips whole types until the port falls within one. If the first type has 2 items, port 2 becomes
// index 0 of the next type.
RCPtr<SetupItem> getCanPortItem(const Setup& setup, uint32_t port) {
    const RCPtr<SetupItem>& root = setup.getRoot();
    for (const uint16_t tid : setup.getLoggerTypeList()) {
        const uint32_t count = root->itemCount(tid);
        if (port < count) return root->itemAt(tid, port);
        port -= count;
    }
    return nullptr;
}

// The inverse of getCanPortItem: it adds up the items of the types before this one, so both must
// walk the same list.
int getCanPortOfItem(const SetupItem& equipment) {
    const Setup& setup = equipment.getSetup();
    // Only direct children of the root are counted as ports.
    if (equipment.getParent() != setup.getRoot()) return -1;
    uint32_t port = 0;
    for (const uint16_t tid : setup.getLoggerTypeList()) {
        if (tid == equipment.getTid()) return static_cast<int>(port) + equipment.indexInGroup();
        port += setup.getRoot()->itemCount(tid);
    }
    return -1;
}

RCPtr<SetupItem> getConnectionItem(const Setup& setup, uint32_t port) {
    return setup.getInfoItem()->itemAt(TID_CONNECTION, port);
}

CanPortMode getPortMode(const Setup& setup, uint32_t port) {
    const RCPtr<SetupItem> connection = getConnectionItem(setup, port);
    if (!connection) return CanPortMode::None;
    // The mere presence of the value selects the mode, whatever it holds.
    return connection->hasValue(VID_OBDII_PID) ? CanPortMode::Obdii : CanPortMode::Receive;
}

namespace {

bool isProtected(const RCPtr<SetupItem>& item) {
    return item && item->getBool(VID_PROTECTED, false);
}

/// True if an item of the model's port is protected, by itself or with the whole port.
bool isProtectedOnModelPort(const SetupItem& item) {
    // The item's port isn't checked here, so both callers compare it with modelCanPort themselves.
    const Setup& setup = item.getSetup();
    return setup.getDisplayType().hasModelProcessor &&
           (item.getBool(VID_PROTECTED, false) || isCanPortProtected(setup, modelCanPort));
}

} // namespace

bool isCanTransmitMessage(const SetupItemAdaptor& channel) {
    const uint16_t sensor = channel.getReference(RID_SENSOR).getTid();
    return sensor == TID_CAN_OUTPUT_SSR || sensor == TID_CAN_TRANSMIT;
}

// Protection of either the connection item or the installed model is enough.
bool isCanPortProtected(const Setup& setup, int port) {
    return port == modelCanPort && setup.getDisplayType().hasModelProcessor &&
           (isProtected(getConnectionItem(setup, modelCanPort)) || isProtected(installedModelItem(setup)));
}

bool isProtectedModelSource(const SetupItem& source) {
    const RCPtr<SetupItem> equipment = source.getParent();
    return equipment && isProtectedOnModelPort(source) && getCanPortOfItem(*equipment) == modelCanPort;
}

// A sent message stores its port itself, whereas a received one gets it from its parent equipment.
bool isProtectedModelTransmit(const SetupItem& channel) {
    return isCanTransmitMessage(channel.storeItem()) && channel.getInteger(VID_CAN_PORT) == modelCanPort &&
           isProtectedOnModelPort(channel);
}
