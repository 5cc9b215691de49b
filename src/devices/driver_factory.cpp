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

std::string DriverFactory::identity() const {
    const bool hasSerial = !serial.empty() && serial != quor::String("0");
    std::string text = typeid(*this).name();
    for (const quor::String& part :
         {name(), quor::String(isFake() ? "simulated" : ""), serial, hasSerial ? quor::String() : place})
        text += '\n' + part.toUtf8();
    return text;
}

} // namespace Display
