#pragma once

#include "app/automation/automation_interfaces.h"
#include "devices/driver_factory.h"
#include "devices/upload_setup_options.h"
#include "framework/base/guarded_object.h"

struct Shell;

namespace Display {
class DriverController;
class Task;
} // namespace Display

/// A display that a client works with.
class AutomationDevice final : public AutomationObject {
  public:
    explicit AutomationDevice(Display::DriverFactoryPtr device) : device(std::move(device)) {}

    static const AutomationInterface& description();
    const AutomationInterface& interface() const override { return description(); }
    const Display::DriverFactoryPtr& driver() const { return device; }

  private:
    using Job = std::shared_ptr<AutomationObject>;

    Job downloadSetup(const quor::String& path, const AutomationOptions& options);
    Job uploadSetup(Shell& shell, AutomationCall& call, const quor::String& path,
                    const AutomationOptions& options);
    Job uploadSetupUnattended(Shell& shell, AutomationCall& call, const quor::String& path,
                              const AutomationOptions& options);
    Job upload(Shell& shell, AutomationCall& call, Display::UploadSetupOptions upload,
               const AutomationOptions& options);
    Job uploadFirmware(Shell& shell, const quor::String& path, const AutomationOptions& options);
    Job eraseLog(Shell& shell, const AutomationOptions& options);
    using MakeTask = std::function<std::shared_ptr<Display::Task>(Display::DriverController&)>;
    /// Starts a task for this display.
    Job run(Shell& shell, const MakeTask& make) const;

    const Display::DriverFactoryPtr device;
};

/// The displays that were attached when the list was last refreshed.
class AutomationDeviceList final : public AutomationObject, public quor::GuardedObject {
  public:
    static const AutomationInterface& description();
    const AutomationInterface& interface() const override { return description(); }

    void refresh(Shell& shell, std::function<void()> done);

  private:
    int32_t count() const { return int32_t(devices.size()); }
    /// Throws InvalidArgument for a position outside of the list.
    const Display::DriverFactoryPtr& at(int32_t index) const;
    std::shared_ptr<AutomationObject> get(int32_t index) const;

    std::vector<Display::DriverFactoryPtr> devices;
};

/// Returns the members with which clients find and select displays.
std::vector<AutomationMember> deviceMembers();
