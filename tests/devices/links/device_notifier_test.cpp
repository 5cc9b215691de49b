/*
 * Plays a fixed list of device changes to a DeviceNotifier and compares the text its signals leave
 * behind with the expected one. ScriptedWatch takes the place of the system's watch, and
 * PluggedDevices connects handlers that all append to `told`. A test starts the notifier,
 * registers the interface classes it wants, then lets the UI thread run until the signals have
 * come through.
 */
#include "devices/links/device_notifier.h"

#include <gtest/gtest.h>

#include "support/ui_thread.h"

using platform::DeviceChange;
using platform::Volume;
using platform::VolumeKind;
using platform::WatchedDevice;
using quor::String;

namespace {

struct ScriptedWatch final : platform::DeviceWatch {
    explicit ScriptedWatch(std::vector<DeviceChange> changes, std::string failure = {})
        : changes(std::move(changes)), failure(std::move(failure)) {}
    std::string deviceFailure() const override { return failure; }
    // The first call hands out the whole script and leaves an empty list behind, so later calls
    // report no changes and nothing is played twice.
    std::vector<DeviceChange> wait() override { return std::exchange(changes, {}); }
    void stop() override {}

    std::vector<DeviceChange> changes;
    const std::string failure;
};

class PluggedDevices : public UiThread {
  protected:
    PluggedDevices() {
        // Makes a handler that puts its sign before the ids and the path: vendor 7, product 8 and
        // path "/1-4" become "+7:8/1-4 ".
        const auto device = [this](const char* sign) {
            return [this, sign](uint16_t vendor, uint16_t product, const String& path, const std::string&) {
                told += String("%0%1:%2%3 ").arg(sign).arg(int(vendor)).arg(int(product)).arg(path).text();
            };
        };
        notifier.interfaceArrived.connect(&notifier, device("+"));
        notifier.interfaceRemoved.connect(&notifier, device("-"));
        notifier.volumeArrived.connect(&notifier,
                                       [this](const String& folder) { told += "+" + folder + " "; });
        notifier.volumeRemoved.connect(&notifier,
                                       [this](const String& folder) { told += "-" + folder + " "; });
        notifier.arrived.connect(&notifier, [this] { told += "in; "; });
        notifier.removed.connect(&notifier, [this] { told += "out; "; });
    }

    const WatchedDevice display{"usb", "/1-4", platform::UsbIds{7, 8}};
    DeviceNotifier notifier;
    String told;
};

} // namespace

TEST_F(PluggedDevices, AreToldAsFarAsTheyAreRegistered) {
    const Volume card{"/media/card", "", VolumeKind::Removable},
        stick{"/media/stick", "", VolumeKind::Removable};
    // The tty class isn't registered below, the block device has no USB ids, and the third is a
    // network volume. None of them is named in the expected text; together they leave two bare
    // "in; ".
    std::vector<DeviceChange> changes = {{true, display},
                                         {true, WatchedDevice{"tty", "/1-4/ttyUSB0", display.usb}},
                                         {true, WatchedDevice{"block", "/sda", std::nullopt}},
                                         {true, Volume{"/media/team", "", VolumeKind::Network}},
                                         {false, display}};
    std::ranges::copy(platform::volumeChanges({card}, {stick}), std::back_inserter(changes));
    // Registering fails without a working watch, so start() comes first. The changes must still be
    // told after both registrations, or the display's own entry would be missing.
    notifier.start(std::make_unique<ScriptedWatch>(changes));
    EXPECT_TRUE(notifier.registerNotifyInterfaceClass("usb"));
    EXPECT_TRUE(notifier.registerNotifyInterfaceClass("block"));
    EXPECT_TRUE(runUntil([&] { return told.Contains(L"stick"); }));
    EXPECT_EQ(told, "+7:8/1-4 in; in; in; -7:8/1-4 out; -/media/card out; +/media/stick in; ");
}

TEST_F(PluggedDevices, AreRegisteredOnceAndOnlyWhileTheyCanBeWatched) {
    EXPECT_FALSE(notifier.registerNotifyAllInterfaces());
    notifier.start(std::make_unique<ScriptedWatch>(std::vector<DeviceChange>(), "refused"));
    EXPECT_FALSE(notifier.registerNotifyAllInterfaces());

    // This watch has no failure, so registering works, but just once. Its display must not be told
    // after the next start() has replaced it, hence the empty text at the end.
    notifier.start(std::make_unique<ScriptedWatch>(std::vector<DeviceChange>{{true, display}}));
    EXPECT_TRUE(notifier.registerNotifyAllInterfaces());
    EXPECT_FALSE(notifier.registerNotifyAllInterfaces());
    notifier.start(); // with the system's own watch, which has to end when it is stopped
    notifier.stop();
    runPosted();
    EXPECT_EQ(told, "");
}
