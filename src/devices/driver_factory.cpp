#include "devices/driver_factory.h"

#include <typeinfo>

#include "framework/base/translate.h"

namespace Display {

DriverFactory::DriverFactory(const DriverInfo* model, quor::String serial, quor::String place,
                             bool hasOwnSerial)
    : hasOwnSerial(hasOwnSerial && !serial.empty() && serial != quor::String("0")),
      model(model ? *model : noDriverInfo()),
      serial(std::move(serial)),
      place(std::move(place)) {}

quor::String DriverFactory::description() const {
    if (serial.empty()) return model.typeText();
    return quor::translate("%0, serial: %1").arg(model.typeText()).arg(serial);
}

std::string DriverFactory::identity() const {
    return std::string(typeid(*this).name()) + '\n' + name().toUtf8() + '\n' + displayIdentity();
}

std::string DriverFactory::displayIdentity() const {
    return std::to_string(model.displayType) + (isFake() ? " simulated " : " ") +
           (hasOwnSerial ? serial : place).toUtf8();
}

} // namespace Display
