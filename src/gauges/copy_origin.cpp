/*
 * Attaches a UUID to a setup when data is first copied from it, and reuses it for later copies; a
 * setup without one matches no copies.
 */
#include "gauges/copy_origin.h"

#include "setup/model/setup.h"
#include "setup/store/item_uuid.h"

namespace {

struct CopyOrigin {
    std::string uuid = newUuidText();
};

} // namespace

void labelOrigin(Setup& setup, SetupItemAdaptor copies) {
    const auto known = setup.findPart<CopyOrigin>();
    copies.setUtf8(VID_UUID_STR, known ? known->uuid : setup.attach(std::make_shared<CopyOrigin>()).uuid);
}

bool isFromSetup(const SetupItemAdaptor& copies, const Setup& setup) {
    const auto known = setup.findPart<CopyOrigin>();
    return known && copies.getUtf8String(VID_UUID_STR) == known->uuid;
}
