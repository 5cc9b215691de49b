/*
 * Checks how CAN ports are found in a setup and when the port of an installed model is protected.
 * Ports are numbered by the order of the equipment items under the root, and the connection items
 * under the info item pair up with them by the same order. Protection needs both a display with a
 * model processor and a protected model item, and it covers the sources and transmit messages of
 * that one port.
 */
#include "setup/model/can_port_items.h"

#include <gtest/gtest.h>

#include "setup/model/installed_model.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

namespace {

// Appends equipment and connections in step, so that port n has the nth of each.
void addPorts(Setup& setup) {
    for (int port = 0; port < 4; ++port) {
        setup.getRoot()->appendItem(EQUIP_EXTERNAL);
        setup.getInfoItem()->appendItem(TID_CONNECTION);
    }
}

} // namespace

TEST(CanPortItemsTest, APortHasEquipmentAndAConnection) {
    const OpenSetup open;
    const SetupUndoScope scope(*open.setup, "Edit");
    addPorts(*open.setup);
    // This fifth equipment gets no connection, which is why port 4 has the mode None below.
    open.setup->getRoot()->appendItem(EQUIP_XQ1);
    for (int port = 0; port < 5; ++port)
        EXPECT_EQ(getCanPortOfItem(*getCanPortItem(*open.setup, port)), port);
    EXPECT_FALSE(getCanPortItem(*open.setup, 5));
    EXPECT_EQ(getCanPortOfItem(*open.info), -1);

    getConnectionItem(*open.setup, 1)->insertValueT<uint8_t>(VID_OBDII_PID, 1);
    EXPECT_EQ(getPortMode(*open.setup, 0), CanPortMode::Receive);
    EXPECT_EQ(getPortMode(*open.setup, 1), CanPortMode::Obdii);
    EXPECT_EQ(getPortMode(*open.setup, 4), CanPortMode::None);
}

TEST(CanPortItemsTest, OnlyTheModelsPortIsProtected) {
    for (const bool runsModels : {true, false}) {
        const OpenSetup open(runsModels ? DISPLAY_JW6 : DISPLAY_JW24);
        const SetupUndoScope scope(*open.setup, "Edit");
        addPorts(*open.setup);
        ASSERT_EQ(open.setup->getDisplayType().hasModelProcessor, runsModels);
        const RCPtr<SetupItem> source = getCanPortItem(*open.setup, modelCanPort)->appendItem(TID_SOURCE);
        const RCPtr<SetupItem> elsewhere = getCanPortItem(*open.setup, 1)->appendItem(TID_SOURCE);
        const RCPtr<SetupItem> message = open.info->appendItem(TID_OUTPUT);
        // A message lies under the info item, not under a port, so its port comes from this value,
        // whereas a source belongs to the port it stands under.
        message->setInteger(VID_CAN_PORT, modelCanPort);
        const RCPtr<SetupItem> sensor = open.info->appendItem(TID_CAN_TRANSMIT);
        sensor->setUtf8(VID_NAME, "Torque");
        message->setReference(RID_SENSOR, sensor);
        // Until a model is installed, nothing is protected, even on the model's port.
        EXPECT_FALSE(isProtectedModelSource(*source));
        EXPECT_FALSE(isProtectedModelTransmit(*message));

        const RCPtr<SetupItem> model = open.info->appendItem(TID_FIRMWARE);
        model->insertValueT<uint8_t>(VID_PROTECTED, 1);
        // Without a model processor the same firmware item does not count as an installed model.
        EXPECT_EQ(installedModelItem(*open.setup), runsModels ? model : nullptr);
        EXPECT_EQ(isCanPortProtected(*open.setup, modelCanPort), runsModels);
        EXPECT_FALSE(isCanPortProtected(*open.setup, 1));
        EXPECT_EQ(isProtectedModelSource(*source), runsModels);
        EXPECT_EQ(isProtectedModelTransmit(*message), runsModels);
        EXPECT_FALSE(isProtectedModelSource(*elsewhere));
    }
}
