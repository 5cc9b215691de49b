#include "setup/model/can_port_items.h"

#include "setup/model/setup.h"

quor::RCPtr<SetupItem> getCanPortItem(const Setup& setup, uint32_t port) {
    const quor::RCPtr<SetupItem>& root = setup.getRoot();
    for (const uint16_t tid : setup.getLoggerTypeList()) {
        const uint32_t count = root->itemCount(tid);
        if (port < count) return root->itemAt(tid, port);
        port -= count;
    }
    return nullptr;
}

int getCanPortOfItem(const SetupItem& equipment) {
    const Setup& setup = equipment.getSetup();
    if (equipment.getParent() != setup.getRoot()) return -1;
    uint32_t port = 0;
    for (const uint16_t tid : setup.getLoggerTypeList()) {
        if (tid == equipment.getTid()) return static_cast<int>(port) + equipment.indexInGroup();
        port += setup.getRoot()->itemCount(tid);
    }
    return -1;
}

namespace {

constexpr int modelPort = 2;

bool isProtected(const quor::RCPtr<SetupItem>& item) {
    return item && item->getBool(VID_PROTECTED, false);
}

} // namespace

bool isCanPortProtected(const Setup& setup, int port) {
    const quor::RCPtr<SetupItem>& info = setup.getInfoItem();
    return port == modelPort && setup.getDisplayType().hasModelProcessor &&
           (isProtected(info->itemAt(TID_CONNECTION, modelPort)) ||
            isProtected(info->itemAt(TID_FIRMWARE, 0)));
}

bool isProtectedModelSource(const SetupItem& source) {
    const quor::RCPtr<SetupItem> equipment = source.getParent();
    if (!equipment || getCanPortOfItem(*equipment) != modelPort) return false;
    const Setup& setup = source.getSetup();
    return setup.getDisplayType().hasModelProcessor &&
           (source.getBool(VID_PROTECTED, false) || isCanPortProtected(setup, modelPort));
}

bool isProtectedModelTransmit(const SetupItem& channel) {
    const quor::RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const bool isMessage =
        sensor && (sensor->getTid() == TID_CAN_OUTPUT_SSR || sensor->getTid() == TID_CAN_TRANSMIT);
    if (!isMessage || channel.getValueOr<uint8_t>(VID_CAN_PORT, 0) != modelPort) return false;
    const Setup& setup = channel.getSetup();
    return setup.getDisplayType().hasModelProcessor &&
           (channel.getBool(VID_PROTECTED, false) || isCanPortProtected(setup, modelPort));
}
