/*
 * Checks which display a DeviceModel makes the current one as displays come and go. Lists reach it
 * through ListedDevices, and the fixture records each change of the current display as a word in a
 * string. The last two tests run a whole controller with network discovery instead. Together they
 * fix the rules: a choice holds for one setup, a lone match is taken, and in doubt no display is
 * current.
 */
#include "devices/device_model.h"

#include <set>

#include "devices/attached_display.h"
#include "devices/links/default_driver_enumerator.h"
#include "platform/udp_socket.h"
#include "setup/store/ids.h"
#include "support/ui_thread.h"

using namespace Display;
using quor::String;

namespace {

// The product number decides the model: 1 is a JW24 and 2 a JW25, as a test below names them.
DriverFactoryPtr onUsb(uint16_t product, const char* serial, const char* socket = "1-1") {
    return std::make_shared<DriverFactoryLibUsb>(
        quor::LibUsbDevice{{1, 1, {0x3F8A, product}, socket}, "", "", serial});
}

class DeviceModels : public UiThread {
  protected:
    DeviceModels() {
        // Writes one word for each change, with - for no display, so the string shows the order
        // and the number of changes.
        model.currentDeviceChanged.connect(&model, [this](const DriverFactoryPtr& device) {
            changes += (device ? device->serialNumber().toUtf8() : "-") + ' ';
        });
    }
    /// Attaches displays, and returns the serial numbers in the order of the rows.
    std::string attach(std::vector<DriverFactoryPtr> devices) {
        listed.attach(std::move(devices));
        EXPECT_TRUE(runUntil([this] { return !model.isBusy(); }));
        std::string rows;
        for (const auto& row : model.rows()) rows += row->serialNumber().toUtf8() + ' ';
        return rows;
    }

    ListedDevices listed;
    DeviceService service;
    // The model refers to service and listed, so it has to be declared after them.
    DeviceModel model{service, listed};
    std::string changes;
};

} // namespace

TEST_F(DeviceModels, KeepTheDisplayToWhichTheSetupWentWhileItIsAttached) {
    EXPECT_EQ(attach({onUsb(1, "A"), onUsb(1, "B")}), "A B ");
    model.selectDevice(model.rows()[1]);
    // B is recognised by its serial number although its socket has changed, and both known
    // displays keep their rows although C is listed first.
    EXPECT_EQ(attach({onUsb(2, "C"), onUsb(1, "B", "1-9"), onUsb(1, "A")}), "A B C ") << "new ones come last";
    EXPECT_EQ(model.currentDevice(), model.rows()[1]);
    EXPECT_EQ(attach({onUsb(1, "A")}), "A ") << "the car's ignition is off";
    EXPECT_FALSE(model.currentDevice());
    EXPECT_EQ(attach({onUsb(1, "A"), onUsb(1, "B")}), "A B ");
    // One row without a serial number stands in for an empty list, hence the single blank.
    EXPECT_EQ(attach({}), " ");
    EXPECT_EQ(model.getText(model.index(0, 0)), "No displays found");
    EXPECT_EQ(model.getFlags(model.index(0, 0)), 0);
    attach({onUsb(1, "A"), onUsb(1, "B")});
    model.setWanted(DISPLAY_JW24);
    // B was selected, then went and came back twice. The last - comes from setWanted: A and B are
    // both of the wanted type, so neither is taken in place of the dropped choice.
    EXPECT_EQ(changes, "B - B - B - ") << "B was another setup's";
    model.selectDevice(model.rows()[0]);
    model.selectDevice(nullptr);
    EXPECT_FALSE(model.currentDevice());
}

TEST_F(DeviceModels, NeverPreferSimulatedDisplays) {
    const SimulatedDisplay first(SimulatedDisplay::recordOf("JW6", 1)),
        last(SimulatedDisplay::recordOf("JW6", 2));
    const DriverFactoryPtr unknown = onUsb(0x999, "?");
    attach({unknown, factoryOf(first), factoryOf(last)});
    attach({unknown, factoryOf(first), factoryOf(last), onUsb(1, "A")});
    model.selectDevice(factoryOf(first));
    attach({factoryOf(first), onUsb(1, "A")});
    EXPECT_EQ(changes, "A 1 ") << "but keep the one that the user has chosen";
    attach({});
    EXPECT_EQ(attach({factoryOf(first), onUsb(1, "A")}), "A 1 ") << "in this order";
}

TEST_F(DeviceModels, TakeTheOnlyDisplayOfTheSetupsTypeOrTheOnlyOneAtAll) {
    const uint16_t jw24 = 1, jw25 = 2;
    model.setWanted(DISPLAY_JW25);
    attach({onUsb(jw24, "A")});
    attach({onUsb(jw24, "A"), onUsb(jw25, "B"), onUsb(jw25, "C")});
    attach({onUsb(jw24, "A"), onUsb(jw25, "B")});
    model.setWanted(DISPLAY_JW24);
    model.setWanted(DISPLAY_JW6);
    // A is alone, so it is taken though it is no JW25. With B and C, two displays match, so none
    // is taken. Without C, only B matches. Then A is the one JW24, and at last neither of the two
    // is a JW6.
    EXPECT_EQ(changes, "A - B A - ");
}

TEST_F(DeviceModels, AreCountedOnceOnAllTheirLinks) {
    const auto card =
        std::make_shared<DriverFactoryCard>("/card", *findDriverInfoByDisplayType(DISPLAY_JW24), 5);
    attach({onUsb(1, "5"), card});
    EXPECT_EQ(model.currentDevice(), model.rows()[0]);
    attach({onUsb(1, "5"), card, onUsb(2, "5")});
    EXPECT_FALSE(model.currentDevice()) << "another model has numbers of its own";
    model.selectDevice(model.rows()[0]);
    // The cable has gone, but the card shows the same model and number, so the choice passes to
    // it.
    attach({card, onUsb(2, "5")});
    EXPECT_EQ(model.currentDevice(), card);
}

TEST_F(DeviceModels, TakeTheCableBeforeWhatAnswersOnTheNetwork) {
    const SimulatedDisplay display(SimulatedDisplay::recordOf("JW24", 5));
    // This answer is made to pass for a real display, so that the cable doesn't win just because
    // the other one is simulated.
    quor::EthernetPresenceInfo reply = display.presence();
    // The code of a real display.
    std::ranges::copy(std::string_view("01V00"), reply.reply.begin() + presence::codeAt);
    const auto answer = std::make_shared<DriverFactoryEthernet>(reply);
    attach({answer});
    EXPECT_EQ(model.currentDevice(), answer);
    attach({answer, onUsb(1, "5")});
    ASSERT_TRUE(model.currentDevice());
    EXPECT_EQ(model.currentDevice()->linkText(), "USB");
}

TEST_F(DeviceModels, TakeOneDisplayAfterTheOther) {
    for (const char* const serial : {"1", "2", "3"}) {
        attach({onUsb(1, serial)});
        model.selectDevice(model.rows()[0]);
    }
    // No - stands between the numbers, so each display directly follows the last. In the first
    // test, A was not taken like this when B had gone, but there it had been attached beside B.
    EXPECT_EQ(changes, "1 2 3 ");
}

TEST_F(DeviceModels, TellDisplaysWithoutSerialNumbersApart) {
    attach({onUsb(1, "", "1-1"), onUsb(1, "", "1-2")});
    EXPECT_EQ(model.rowCount(), 2);
    EXPECT_EQ(model.getText(model.index(1, 0), quor::ValueRole::Description), "Display");
}

TEST_F(DeviceModels, ScanOnceMoreAfterABurst) {
    // No events are handled between these calls, so the arrivals pile up and one further scan
    // serves them together.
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
    ASSERT_TRUE(runUntil([&] { return found.rowOf(*expected) >= 0 && controller.hasDriver(); }));
    quor::WorkProgress progress;
    EXPECT_EQ(found.rows()[found.rowOf(*expected)]->openDriver(progress)->readDeviceInfo().serialNumber,
              31337u);
    display.reset();
    found.refresh();
    EXPECT_TRUE(runUntil([&] { return found.rowOf(*expected) < 0 && !controller.hasDriver(); }));
}

/// If something else could answer in place of a display, it would get the next setup.
TEST_F(DeviceModels, TellApartWhatAnswersWithOneSerialNumber) {
    const SimulatedDisplay display(SimulatedDisplay::recordOf("JW6", 7));
    platform::UdpSocket requests, second;
    requests.bind({});
    second.bind({platform::loopbackAddress + 1, 0});
    std::atomic<bool> answersTwice = false;
    // The thread is declared after the sockets and the flag that it uses, so its destructor, which
    // requests a stop and joins, runs before theirs.
    const std::jthread answering([&](const std::stop_token& end) {
        std::array<uint8_t, 24> request;
        while (!end.stop_requested()) {
            // The time limit lets the loop notice a stop request even if nothing arrives.
            platform::PollSet({&requests}).poll(std::chrono::milliseconds(10));
            const auto datagram = requests.receiveFrom(request);
            if (!datagram || datagram->sender.address != platform::loopbackAddress) continue;
            requests.sendTo(display.presence().reply, datagram->sender);
            if (answersTwice) second.sendTo(display.presence().reply, datagram->sender);
        }
    });
    EthernetDiscoveryService discovery(requests.localPort(), std::chrono::milliseconds(100));
    ScriptedUser user;
    DriverController controller(nullptr, user, std::make_unique<DefaultDriverEnumerator>(discovery));
    DeviceModel& found = controller.deviceModel();
    ASSERT_TRUE(runUntil([&] { return found.currentDevice() != nullptr; }));
    answersTwice = true;
    found.refresh();
    ASSERT_TRUE(runUntil([&] { return found.rowCount() == 2 && !found.isBusy(); }));
    EXPECT_FALSE(found.currentDevice());
    std::set<String> links;
    for (const DriverFactoryPtr& row : found.rows()) links.insert(row->linkText());
    EXPECT_EQ(links, (std::set<String>{"127.0.0.1", "127.0.0.2"}));
}
