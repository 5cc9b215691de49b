#include "devices/driver_factory.h"

#include <typeinfo>

#include "framework/base/translate.h"

namespace Display {

DriverFactory::DriverFactory(const DriverInfo* model, quor::String serial, quor::String place)
    : model(model ? *model : noDriverInfo()), serial(std::move(serial)), place(std::move(place)) {}

quor::String DriverFactory::description() const {
    if (serial.empty()) return model.typeText();
    return quor::translate("%0, serial: %1").arg(model.typeText()).arg(serial);
}

bool DriverFactory::isSameDevice(const DriverFactory& other) const {
    const bool hasSerial = !serial.empty() && serial != quor::String("0");
    return typeid(*this) == typeid(other) && name() == other.name() && isFake() == other.isFake() &&
           serial == other.serial && (hasSerial || place == other.place);
}

} // namespace Display
