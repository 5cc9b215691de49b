#include "devices/device_model.h"

#include "devices/attached_display.h"
#include "devices/links/default_driver_enumerator.h"
#include "setup/store/ids.h"
#include "support/ui_thread.h"

using namespace Display;

namespace {

DriverFactoryPtr onUsb(uint16_t product, const char* serial, const char* socket = "1-1") {
    return std::make_shared<DriverFactoryLibUsb>(
        quor::LibUsbDevice{{1, 1, {0x3F8A, product}, socket}, "", "", serial});
}

class DeviceModels : public UiThread {
  protected:
    DeviceModels() {
        model.currentDeviceChanged.connect(&model, [this](const DriverFactoryPtr& device) {
            changes += (device ? device->serialNumber().toUtf8() : "-") + ' ';
        });
    }
    /// The serial numbers in the order of the rows.
    std::string attach(std::vector<DriverFactoryPtr> devices) {
        listed.attach(std::move(devices));
        EXPECT_TRUE(runUntil([this] { return !model.isBusy(); }));
        std::string rows;
        for (const auto& row : model.rows()) rows += row->serialNumber().toUtf8() + ' ';
        return rows;
    }

    ListedDevices listed;
    DeviceService service;
    DeviceModel model{service, listed};
    std::string changes;
};

} // namespace

TEST_F(DeviceModels, KeepTheSelectionWhileItIsAttached) {
    EXPECT_EQ(attach({onUsb(1, "A"), onUsb(1, "B")}), "A B ");
    model.selectDevice(model.rows()[1]);
    EXPECT_EQ(attach({onUsb(2, "C"), onUsb(1, "B", "1-9"), onUsb(1, "A")}), "A B C ");
    EXPECT_EQ(model.currentDevice(), model.rows()[1]);
    EXPECT_EQ(attach({onUsb(2, "C"), onUsb(1, "A")}), "A C ");
    EXPECT_EQ(attach({}), " ");
    EXPECT_EQ(changes, "B C - ");
    EXPECT_EQ(model.getText(model.index(0, 0)), "No displays found");
    EXPECT_EQ(model.getFlags(model.index(0, 0)), 0);
    model.selectDevice(model.rows()[0]);
    EXPECT_FALSE(model.currentDevice());
}

TEST_F(DeviceModels, StandBySerialNumber) {
    EXPECT_EQ(attach({onUsb(1, "770"), onUsb(1, "1000"), onUsb(1, "762")}), "762 770 1000 ");
    EXPECT_EQ(attach({onUsb(1, "771"), onUsb(1, "770"), onUsb(1, "1000")}), "770 771 1000 ");
}

TEST_F(DeviceModels, NeverPreferSimulatedDisplays) {
    const SimulatedDisplay first(SimulatedDisplay::recordOf("JW6", 1)),
        last(SimulatedDisplay::recordOf("JW6", 2));
    const DriverFactoryPtr unknown = onUsb(0x999, "?");
    attach({unknown, factoryOf(first), factoryOf(last)});
    attach({unknown, factoryOf(first), factoryOf(last), onUsb(1, "A")});
    model.selectDevice(factoryOf(first));
    attach({factoryOf(first), onUsb(1, "A"), onUsb(1, "B")});
    EXPECT_EQ(changes, "A 1 ");
}

TEST_F(DeviceModels, PreferDisplaysForTheOpenSetup) {
    const uint16_t jw24 = 1, jw25 = 2;
    model.setWanted(DISPLAY_JW25);
    attach({onUsb(jw24, "A")});
    attach({onUsb(jw24, "A"), onUsb(jw25, "B"), onUsb(jw25, "C")});
    model.selectDevice(model.rows()[0]);
    attach({onUsb(jw24, "A"), onUsb(jw25, "B")});
    model.setWanted(DISPLAY_JW24);
    model.setWanted(DISPLAY_JW25);
    EXPECT_EQ(changes, "A - A B ");
    model.setWanted(DISPLAY_JW6);
    EXPECT_FALSE(model.currentDevice()) << "one of two others";
}

TEST_F(DeviceModels, NeverPassOverToAnotherCarsDisplay) {
    const uint16_t jw24 = 1, jw25 = 2;
    const std::vector cars{onUsb(jw24, "1"), onUsb(jw24, "2"), onUsb(jw25, "C")};
    model.setWanted(DISPLAY_JW24);
    attach(cars);
    EXPECT_FALSE(model.currentDevice());
    model.selectDevice(cars[1]);
    model.setWanted(DISPLAY_JW25);
    model.setWanted(DISPLAY_JW24);
    attach({cars[0], cars[2]}); // the car's ignition is off
    EXPECT_FALSE(model.currentDevice());
    attach(cars);
    EXPECT_EQ(changes, "2 C 2 - 2 ");
}

TEST_F(DeviceModels, RememberTheDisplayOfEachSetup) {
    const std::vector cars{onUsb(1, "1"), onUsb(1, "2")};
    attach(cars);
    for (const char* const setup : {"first", "second", "first", "second"}) {
        model.setWanted(DISPLAY_JW24, setup);
        if (!model.currentDevice()) model.selectDevice(cars[*setup == 's']);
    }
    EXPECT_EQ(changes, "1 - 2 1 2 ");
}

TEST_F(DeviceModels, PreferTheDisplayOfTheLastSuchTask) {
    const auto preferred = [this] {
        const DriverFactoryPtr device = model.deviceAfter(model.lastUse("clock"));
        return device ? device->serialNumber().toUtf8() : "none";
    };
    const SimulatedDisplay simulated(SimulatedDisplay::recordOf("JW6", 9));
    const DriverFactoryPtr fake = factoryOf(simulated), a = onUsb(1, "1"), b = onUsb(1, "2"),
                           c = onUsb(2, "3");
    EXPECT_EQ(preferred(), "none");
    for (const auto& each : {a, b}) { // one after the other
        attach({fake, each});
        EXPECT_EQ(preferred(), each->serialNumber().toUtf8());
        model.noteUse("clock", each);
    }
    attach({a, b, c});
    EXPECT_EQ(preferred(), "2");
    EXPECT_FALSE(model.deviceAfter({}));
    model.noteUse("clock", c);
    model.selectDevice(a);
    EXPECT_EQ(preferred(), "3");
    attach({a});
    EXPECT_EQ(preferred(), "none") << "the other one was chosen among several";
}

TEST_F(DeviceModels, NoSetupInheritsTheDisplayOfAnotherOneByItsName) {
    const std::vector cars{onUsb(1, "1"), onUsb(1, "2")};
    attach(cars);
    model.setWanted(DISPLAY_JW24, "/car12");
    model.selectDevice(cars[1]);
    model.followFiles("/car12", "/old/car12");
    EXPECT_EQ(model.currentDevice(), cars[1]);
    model.setWanted(DISPLAY_JW24, "a new one");
    model.renameWanted("/car12");
    EXPECT_FALSE(model.currentDevice());
    model.setWanted(DISPLAY_JW24, "/old/car12");
    EXPECT_EQ(model.currentDevice(), cars[1]);
    model.renameWanted("/car12"); // which replaces the other's file
    model.setWanted(DISPLAY_JW24, "/old/car12");
    model.setWanted(DISPLAY_JW24, "/car12");
    EXPECT_EQ(changes, "2 - 2 ");
}

TEST_F(DeviceModels, AreCountedOnceOnAllTheirLinks) {
    model.setWanted(DISPLAY_JW25);
    const DriverInfo& jw24 = *findDriverInfoByDisplayType(DISPLAY_JW24);
    attach({onUsb(1, "5"), std::make_shared<DriverFactoryCard>("/card", jw24, 5)});
    EXPECT_TRUE(model.currentDevice());
    const SimulatedDisplay first(SimulatedDisplay::recordOf("JW6", 1)),
        second(SimulatedDisplay::recordOf("JW35", 2));
    attach({factoryOf(first), factoryOf(second)});
    EXPECT_FALSE(model.currentDevice()) << "one of two others";
    attach({factoryOf(first)});
    EXPECT_TRUE(model.currentDevice());
}

TEST_F(DeviceModels, TakeOneDisplayAfterTheOther) {
    for (const char* const serial : {"1", "2", "3"}) {
        attach({onUsb(1, serial)});
        model.selectDevice(model.rows()[0]);
    }
    EXPECT_EQ(changes, "1 2 3 ");
}

TEST_F(DeviceModels, MoveNoRowUnderThePointer) {
    attach({onUsb(1, "B"), onUsb(1, "C")});
    model.holdRows(true);
    EXPECT_EQ(attach({onUsb(1, "C"), onUsb(1, "D"), onUsb(1, "A")}), " C A D ");
    EXPECT_EQ(model.getText(model.index(0, 0), quor::ValueRole::Description), "Not connected any more");
    EXPECT_EQ(model.getFlags(model.index(0, 0)), 0);
    EXPECT_EQ(attach({onUsb(1, "C"), onUsb(1, "B")}), "B C   ");
    model.holdRows(false);
    EXPECT_EQ(attach({onUsb(1, "C"), onUsb(1, "A"), onUsb(1, "B")}), "A B C ");
}

TEST_F(DeviceModels, TellDisplaysWithoutSerialNumbersApart) {
    attach({onUsb(1, "", "1-1"), onUsb(1, "", "1-2")});
    EXPECT_EQ(model.rowCount(), 2);
    EXPECT_EQ(model.getText(model.index(1, 0), quor::ValueRole::Description), "Display");
}

TEST_F(DeviceModels, ScanOnceMoreAfterABurst) {
    for (int arrival = 0; arrival < 20; ++arrival) listed.attach({}, {"No USB", "No network"});
    ASSERT_TRUE(runUntil([this] { return !model.isBusy(); }));
    EXPECT_EQ(listed.scans, 2);
    EXPECT_EQ(model.errorText(), "No USB\nNo network");
}

TEST_F(DeviceModels, FollowTheDiscovery) {
    std::optional<SimulatedDisplay> display(SimulatedDisplay::recordOf("JW35", 31337));
    const DriverFactoryPtr expected = factoryOf(*display);
    EthernetDiscoveryService discovery(display->discoveryPort(), std::chrono::milliseconds(100));
    ScriptedUser user;
    DriverController controller(nullptr, user, std::make_unique<DefaultDriverEnumerator>(discovery));
    DeviceModel& found = controller.deviceModel();
    ASSERT_TRUE(runUntil([&] { return found.rowOf(*expected) >= 0 && controller.ensureDriver(); }));
    quor::WorkProgress progress;
    EXPECT_EQ(found.rows()[found.rowOf(*expected)]->openDriver(progress)->readDeviceInfo().serialNumber,
              31337u);
    display.reset();
    EXPECT_TRUE(runUntil([&] { return found.rowOf(*expected) < 0 && !controller.ensureDriver(); }));
}
