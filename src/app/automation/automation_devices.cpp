/*
 * Lets clients find displays, choose one and start work on it. A device list is filled by a search
 * and hands out AutomationDevice objects, each holding the driver factory of one display. Uploads
 * and erasing go through `run`, which makes a task for that display, wraps it in a job and starts
 * it, so the client gets the job while the task goes on. The selected display belongs to the
 * client's call and is separate from the user's current display, which serves only as a fallback.
 * Setup uploads change that selection too.
 */
#include "app/automation/automation_devices.h"

#include "app/automation/automation_job.h"
#include "app/shell/shell.h"
#include "devices/links/link_factories.h"
#include "devices/tasks/driver_controller.h"
#include "exchange/export/export_setup.h"
#include "exchange/open_setup.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/frames/frame.h"

using Display::DriverController;
using Display::DriverFactory;
using Display::DriverFactoryPtr;
using quor::FileHandlingScope;
using quor::String;

namespace {

using Kind = AutomationError::Kind;

// The device code holds two numbers: the vendor in the low 16 bits and the product above them. A
// code of 0x12345678 gives the vendor 0x5678 and the product 0x1234.
int32_t vendorOf(const DriverFactory& device) {
    return int32_t(device.driverInfo().deviceCode() & 0xFFFF);
}

int32_t productOf(const DriverFactory& device) {
    return int32_t(device.driverInfo().deviceCode() >> 16);
}

// Decides by the class of the factory, not by the vendor and product numbers.
bool isUsb(const DriverFactory& device) {
    return dynamic_cast<const Display::DriverFactoryLibUsb*>(&device) != nullptr;
}

void createList(Shell& shell, AutomationCall& call, const AutomationAnswer& answer) {
    const auto list = std::make_shared<AutomationDeviceList>();
    // The client gets the path of the list only when the search has ended, so its first read
    // already sees the displays that were found.
    list->refresh(shell, [answer, path = call.give(list)] { answer.succeed({path}); });
}

/// Returns the display that the client has chosen; null if it isn't attached. Without a choice,
/// returns the user's current display.
DriverFactoryPtr presentDevice(const Display::DeviceModel& attached, const DriverFactoryPtr& chosen) {
    if (!chosen) return attached.currentDevice();
    // Returns the model's own entry for the display instead of the pointer that the client chose
    // earlier.
    if (DriverFactoryPtr present = attached.findAttached(chosen)) return present;
    return attached.isBusy() ? chosen : nullptr; // the search may still find it
}

// Makes a new object for each read, so two reads give different objects for the same display. A
// null result means that there is no display to offer.
std::shared_ptr<AutomationObject> selectedDevice(Shell& shell, AutomationCall& call) {
    const DriverFactoryPtr device = presentDevice(shell.devices.deviceModel(), call.selectedDisplay());
    return device ? std::make_shared<AutomationDevice>(device) : nullptr;
}

/// Selects a display for this client alone.
void selectDevice(AutomationCall& call, const std::shared_ptr<AutomationObject>& object) {
    // No object, or an object of another class, gives a null pointer here and leaves the selection
    // as it was.
    if (const auto* const device = dynamic_cast<const AutomationDevice*>(object.get()))
        call.selectedDisplay() = device->driver();
}

/// Opens the setup to check it. Returns null if the file can't be opened, as the upload will report that.
std::shared_ptr<Setup> openToCheck(Shell& shell, const String& path) {
    std::shared_ptr<Setup> setup;
    try {
        // There are three outcomes: an exception means that the file can't be opened and is left
        // for the upload to report, a null result counts as cancelled by the user and stops the
        // upload, and otherwise the setup is returned for checking.
        setup = openSetupWithProgress(&shell.window, path);
    } catch (const quor::Exception&) {
        return nullptr;
    }
    if (!setup) throw AutomationError(Kind::Failed, quor::translate("The user has cancelled the upload."));
    return setup;
}

} // namespace

AutomationDevice::Job AutomationDevice::run(Shell& shell, const MakeTask& make) const {
    std::shared_ptr<Display::Task> task;
    {
        // Exists only while `make` runs. The task is started after this scope has ended.
        const DriverController::Asker script(shell.devices, nullptr, device);
        task = make(shell.devices);
    }
    // `make` may return no task. The error has no text of its own, so a client that is answered
    // through `fail` reads the usual text for Failed.
    if (!task) throw AutomationError(Kind::Failed);
    // The job is made before the task starts, so it exists before the task can make any progress.
    const auto job = std::make_shared<AutomationJob>(task);
    task->start();
    return job;
}

AutomationDevice::Job AutomationDevice::downloadSetup(const String&, const AutomationOptions&) {
    throw AutomationError(Kind::Failed, quor::translate("This is not implemented."));
}

AutomationDevice::Job AutomationDevice::uploadSetup(Shell& shell, AutomationCall& call, const String& path,
                                                    const AutomationOptions& options) {
    // Sets only the file name. The other settings keep the defaults of UploadSetupOptions unless
    // the client's options change them.
    return upload(shell, call, {.fileName = path}, options);
}

AutomationDevice::Job AutomationDevice::uploadSetupUnattended(Shell& shell, AutomationCall& call,
                                                              const String& path,
                                                              const AutomationOptions& options) {
    // Refused here because `upload` accepts an empty name and merely skips opening the file.
    if (path.empty())
        throw AutomationError(Kind::InvalidArgument,
                              quor::translate("Unattended upload requires a saved native setup filename."));
    // These are starting values: `unattended` isn't read from the options and stays true, but a
    // client can still turn `checkFirmwareUpdate` on by its name.
    return upload(shell, call, {.unattended = true, .fileName = path, .checkFirmwareUpdate = false}, options);
}

AutomationDevice::Job AutomationDevice::upload(Shell& shell, AutomationCall& call,
                                               Display::UploadSetupOptions upload,
                                               const AutomationOptions& options) {
    // Lasts until this function returns, so it covers opening the file and making and starting the
    // task, but not the time in which the task goes on afterwards.
    const FileHandlingScope files(readFileHandlingFlags(options));
    // The current value is also the default, so a missing option keeps what the caller has set. In
    // an unattended upload `checkFirmwareUpdate` begins as false and stays false unless the client
    // asks for it.
    const auto read = [&](const char* name, bool& value) { value = readBoolOption(options, name, value); };
    read("enableSetupDownload", upload.enableSetupDownload);
    read("allowDisplayMismatch", upload.allowDisplayMismatch);
    read("checkFirmwareUpdate", upload.checkFirmwareUpdate);
    read("acceptFirmwareUpdate", upload.acceptFirmwareUpdate);
    read("acceptEraseLog", upload.acceptEraseLog);
    read("rawSetup", upload.rawSetup);
    // Unlike the switches above, this is replaced even if the option is missing, so a caller can't
    // preset it.
    upload.rawLoggerSetup = readStringOption(options, "rawLoggerSetup");
    // Has to follow the reads above: with both `rawSetup` and `enableSetupDownload` true, the raw
    // setup wins and the download is turned off.
    if (upload.rawSetup) upload.enableSetupDownload = false;
    // Stays null for a raw setup, for an empty name and for a file that can't be opened. The
    // upload goes on in these cases, just without a check for setup errors.
    const std::shared_ptr<Setup> file =
        upload.rawSetup || upload.fileName.empty() ? nullptr : openToCheck(shell, upload.fileName);
    // Comes after the check, so an upload that the user cancels there leaves the client's
    // selection alone. If making the task fails later, the selection has already changed.
    call.selectedDisplay() = device;
    // Capturing by reference is possible because `run` calls the function before it returns and
    // doesn't keep it.
    return run(shell, [&](DriverController& displays) {
        const std::shared_ptr<Display::Task> task = displays.uploadSetup(upload);
        // Errors in the setup go into the task's own report, so they need both a task and an
        // opened setup.
        if (task && file) tellSetupErrors(*file, ExportReport::of(*task));
        return task;
    });
}

AutomationDevice::Job AutomationDevice::uploadFirmware(Shell& shell, const String& path,
                                                       const AutomationOptions& options) {
    const FileHandlingScope files(readFileHandlingFlags(options));
    const String name = quor::fileName(path);
    const Display::DriverInfo& model = device->driverInfo();
    const Display::DriverInfo* const named = Display::findDriverInfoByFirmware(name.toUtf8());
    // Only a file name that belongs to a known model can be refused. A name that matches no model
    // passes, as does one of a model that shares its firmware with this display;
    // `allowDisplayMismatch` lifts the refusal for the rest.
    if (named && !named->sharesFirmwareWith(model) && !readBoolOption(options, "allowDisplayMismatch", false))
        throw AutomationError(
            Kind::Failed, quor::translate("\"%0\" is named as firmware of the %1, and the display is a %2.")
                              .arg(name)
                              .arg(String(named->name))
                              .arg(String(model.name)));
    return run(shell, [&](DriverController& displays) {
        return displays.uploadFirmware(path, Display::FirmwareType::Display);
    });
}

AutomationDevice::Job AutomationDevice::eraseLog(Shell& shell, const AutomationOptions& options) {
    // The options supply only the file handling flags here; no other option is read.
    const FileHandlingScope files(readFileHandlingFlags(options));
    return run(shell, [](DriverController& displays) { return displays.eraseLog(); });
}

const AutomationInterface& AutomationDevice::description() {
    using Member = AutomationMember;
    using Device = AutomationDevice;
    // Built once and shared by all devices. The plus before a lambda turns it into a plain
    // function pointer, which is possible only as long as the lambda captures nothing.
    static const AutomationInterface interface{
        "QuorVarneth.IVarnDevice",
        {
            Member::property(
                "name", +[](Device& self) { return self.device->name(); }, "Gets the name of the device.")
                .keepingLastMessage(),
            Member::property(
                "SerialNumber", +[](Device& self) { return self.device->serialNumber(); },
                "Gets the device serial number.")
                .keepingLastMessage(),
            Member::property(
                "Description", +[](Device& self) { return self.device->description(); },
                "Gets the device description.")
                .keepingLastMessage(),
            Member::property(
                "UsbVid", +[](Device& self) { return vendorOf(*self.device); }, "Gets the device VID.")
                .keepingLastMessage(),
            Member::property(
                "UsbPid", +[](Device& self) { return productOf(*self.device); }, "Gets the device PID.")
                .keepingLastMessage(),
            Member::method("DownloadSetup", {"filename", "options"}, &Device::downloadSetup,
                           "Downloads the log setup from the device."),
            Member::method("UploadSetup", {"filename", "options"}, &Device::uploadSetup,
                           "Uploads a new setup to the device."),
            Member::method("UploadFirmware", {"filename", "options"}, &Device::uploadFirmware,
                           "Uploads firmware to the device."),
            Member::method("EraseLog", {"options"}, &Device::eraseLog, "Erases the log from the device."),
            Member::method("UploadSetupUnattended", {"filename", "options"}, &Device::uploadSetupUnattended,
                           "Upload a native setup without interactive prompts."),
            releaseMember(),
        }};
    return interface;
}

const DriverFactoryPtr& AutomationDeviceList::at(int32_t index) const {
    // The index is signed, so negative values have to be refused before the conversion to size_t,
    // which would turn them into huge positions. With two displays, 0 and 1 are valid, while -1
    // and 2 throw.
    if (index < 0 || index >= count()) throw AutomationError(Kind::InvalidArgument);
    return devices[size_t(index)];
}

std::shared_ptr<AutomationObject> AutomationDeviceList::get(int32_t index) const {
    // The new object has its own pointer to the driver factory, so a later refresh of the list
    // doesn't change which display it stands for.
    return std::make_shared<AutomationDevice>(at(index));
}

void AutomationDeviceList::refresh(Shell& shell, std::function<void()> done) {
    shell.devices.findDisplays(this,
                               [this, done = std::move(done)](const std::vector<DriverFactoryPtr>& found) {
                                   // The list is replaced before `done` runs, because `done`
                                   // answers the client, which may read the list at once.
                                   // Positions from before a refresh may then mean other displays.
                                   devices = found;
                                   done();
                               });
}

const AutomationInterface& AutomationDeviceList::description() {
    using List = AutomationDeviceList;
    // Adds `keepingLastMessage` to the list's methods, so that a new one made with this helper
    // can't miss it.
    const auto method = [](const char* name, std::initializer_list<const char*> arguments, auto function,
                           const char* help) {
        return AutomationMember::method(name, arguments, function, help).keepingLastMessage();
    };
    static const AutomationInterface interface{
        "QuorVarneth.IVarnDeviceList",
        {
            AutomationMember::property("Count", &List::count, "Gets the length of the list")
                .keepingLastMessage(),
            method(
                "NameAt", {"index"}, +[](List& self, int32_t index) { return self.at(index)->name(); },
                "Gets the name of the device at position 'index'"),
            method(
                "SerialNumberAt", {"index"},
                +[](List& self, int32_t index) { return self.at(index)->serialNumber(); },
                "Gets the serial number of the device at position 'index'"),
            method(
                "DescriptionAt", {"index"},
                +[](List& self, int32_t index) { return self.at(index)->description(); },
                "Gets the description of the device at position 'index'"),
            method(
                "UsbVidAt", {"index"}, +[](List& self, int32_t index) { return vendorOf(*self.at(index)); },
                "Gets the USB VID of the device at position 'index'"),
            method(
                "UsbPidAt", {"index"}, +[](List& self, int32_t index) { return productOf(*self.at(index)); },
                "Gets the USB PID of the device at position 'index'"),
            method("Get", {"index"}, &List::get, "Gets the device at position 'index'"),
            method(
                "Refresh", {},
                +[](List& self, Shell& shell, const AutomationAnswer& answer) {
                    // Captures a copy of the answer, as the search may end after this function has
                    // returned.
                    self.refresh(shell, [answer] { answer.succeed(); });
                },
                "Refreshes the list."),
            method(
                "IsUsbAt", {"index"}, +[](List& self, int32_t index) { return isUsb(*self.at(index)); },
                "Tests whether the device at position 'index' is connected through USB."),
            releaseMember(),
        }};
    return interface;
}

std::vector<AutomationMember> deviceMembers() {
    using Member = AutomationMember;
    // `createList` returns nothing and answers later, so `answeringObject` has to state what its
    // signature doesn't show. `SelectedDevice` is read through `presentDevice`, so it can give
    // another display than the one last written, or none.
    return {
        Member::method("CreateDeviceList", {}, createList,
                       "Gets a list of devices that are attached to the system.")
            .answeringObject(),
        Member::property("SelectedDevice", selectedDevice, selectDevice,
                         "Gets the currently selected device.")
            .keepingLastMessage(),
    };
}
