#pragma once

#include <memory>
#include <string>

#include "devices/driver_info.h"
#include "framework/base/string.h"

namespace quor {
class WorkProgress;
}

namespace Display {

class Driver;

/// A display that was found: its model, and the link to it. It never changes, so that any thread may use it.
class DriverFactory {
  public:
    DriverFactory(const DriverFactory&) = delete;
    DriverFactory& operator=(const DriverFactory&) = delete;
    virtual ~DriverFactory() = default;

    /// The model; `noDriverInfo` if the program doesn't know it.
    const DriverInfo& driverInfo() const { return model; }
    bool isAvailable() const { return model.isAvailable(); }
    virtual quor::String name() const { return model.name; }
    /// Empty if the display doesn't report it over this link.
    const quor::String& serialNumber() const { return serial; }
    /// For example "Display Logger, serial: 1234".
    virtual quor::String description() const;
    /// The name of the link, for example "USB".
    virtual quor::String linkText() const = 0;
    virtual bool isOnNetwork() const { return false; }
    /// True for a simulated display.
    virtual bool isFake() const { return false; }
    /// Returns a text that identifies the display on this kind of link.
    std::string identity() const;
    bool isSameDevice(const DriverFactory& other) const { return identity() == other.identity(); }
    /// Returns a text that identifies the display, whatever the link.
    std::string displayIdentity() const;
    bool isSameDisplay(const DriverFactory& other) const {
        return displayIdentity() == other.displayIdentity();
    }

    /// Opens the link to the display. Throws an Error if the display can't be reached.
    virtual std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const = 0;

  protected:
    /// `place` distinguishes displays that have no serial number of their own. The model may be null.
    DriverFactory(const DriverInfo* model, quor::String serial, quor::String place, bool hasOwnSerial = true);

    const bool hasOwnSerial;

  private:
    const DriverInfo& model;
    const quor::String serial;
    const quor::String place;
};

using DriverFactoryPtr = std::shared_ptr<DriverFactory>;

} // namespace Display
