/*
 * Implements the parts of a calibration that don't depend on how its data is stored: its identity,
 * its copying, the signal at its end, and defaults for settings and system constants. A derived
 * class replaces the defaults that it supports.
 */
#include "ecu/model/i_calibration.h"

#include <atomic>

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

// The counter is atomic, so calibrations made in different threads still get different numbers. It
// is raised before it is returned: the first number is 1, the next 2.
uint64_t nextCalibrationNumber() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

} // namespace

ICalibration::ICalibration() : ownNumber(nextCalibrationNumber()) {}

// A copy gets its own number but goes on from the same change counter.
ICalibration::ICalibration(const ICalibration& other)
    : RefCountedGuardedObject(other),
      ISettings(other),
      userData(other.userData),
      ownNumber(nextCalibrationNumber()),
      changes(other.changes),
      writeValidator(other.writeValidator) {}

ICalibration::~ICalibration() {
    try {
        // The derived parts no longer exist here, so slots must not call the calibration's
        // functions.
        destroyed.emit(this);
    } catch (...) {
        // Exceptions of slots must not leave the destructor.
    }
}

bool ICalibration::setValue(const quor::String&, const quor::Variant&) {
    throw quor::Exception(quor::translate("ICalibration::setValueForKey Not implemented"));
}

quor::Variant ICalibration::getValue(const quor::String&, const quor::Variant&) const {
    throw quor::Exception(quor::translate("ICalibration::valueForKey Not implemented"));
}

void ICalibration::removeValue(const quor::String&) {
    throw quor::Exception(quor::translate("ICalibration::clearValueForKey Not implemented"));
}

const ICalibration::SystemConstants& ICalibration::systemConstants() const {
    static const SystemConstants none;
    return none;
}

// Uses the virtual `systemConstants`, so a derived class only has to override that. A constant
// with an empty text is still found, unlike a missing one.
std::optional<std::string> ICalibration::systemConstant(const std::string& name) const {
    const SystemConstants& constants = systemConstants();
    const auto found = constants.find(name);
    return found == constants.end() ? std::nullopt : std::optional(found->second);
}

} // namespace quorcom
