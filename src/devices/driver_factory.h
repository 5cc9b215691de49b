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

/// A display that was found: its model, and the link that leads to it. It never changes, so any thread may
/// use it.
class DriverFactory {
  public:
    DriverFactory(const DriverFactory&) = delete;
    DriverFactory& operator=(const DriverFactory&) = delete;
    virtual ~DriverFactory() = default;

    /// `noDriverInfo` for a model that the program doesn't know.
    const DriverInfo& driverInfo() const { return model; }
    bool isAvailable() const { return model.isAvailable(); }
    virtual quor::String name() const { return model.name; }
    /// Empty when the link doesn't tell it.
    const quor::String& serialNumber() const { return serial; }
    /// As "Display Logger, serial: 1234".
    virtual quor::String description() const;
    /// Where it is, as "USB".
    virtual quor::String linkText() const = 0;
    /// Not on a link of this computer's own.
    virtual bool isOnNetwork() const { return false; }
    /// A simulated one.
    virtual bool isFake() const { return false; }
    /// Equal for all that stand for one display on one kind of link, be it at another address by now.
    std::string identity() const;
    bool isSameDevice(const DriverFactory& other) const { return identity() == other.identity(); }
    /// Equal for all links that lead to one display.
    std::string displayIdentity() const;
    bool isSameDisplay(const DriverFactory& other) const {
        return displayIdentity() == other.displayIdentity();
    }

    /// Throws an Error when the display can't be reached.
    virtual std::unique_ptr<Driver> openDriver(quor::WorkProgress& progress) const = 0;

  protected:
    /// The place tells displays apart that have no serial number of their own. The model may be null.
    DriverFactory(const DriverInfo* model, quor::String serial, quor::String place, bool hasOwnSerial = true);

    const bool hasOwnSerial;

  private:
    const DriverInfo& model;
    const quor::String serial;
    const quor::String place;
};

using DriverFactoryPtr = std::shared_ptr<DriverFactory>;

} // namespace Display
