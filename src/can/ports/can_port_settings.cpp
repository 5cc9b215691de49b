/*
 * Describes each stored setting of a CAN port by a name and a pair of functions, so that code
 * which loads or saves settings can loop over one table. It also holds the check that decides
 * which timings are allowed.
 */
#include "can/ports/can_port_settings.h"

#include "framework/models/variant.h"

using quor::CanBitTiming;
using quor::Variant;

namespace {

// The member is a template argument, so the lambdas capture nothing. Only such lambdas convert to
// the plain function pointers of `CanPortSettingField`.
template <uint64_t CanBitTiming::* rate>
constexpr CanPortSettingField rateField(const char* name) {
    return {
        name, [](const CanPortSettings& settings) { return Variant(settings.timing.*rate); },
        [](CanPortSettings& settings, const Variant& value) { settings.timing.*rate = value.toUInt64(); }};
}

template <double CanBitTiming::* point>
constexpr CanPortSettingField samplePointField(const char* name) {
    return {
        name, [](const CanPortSettings& settings) { return Variant(settings.timing.*point); },
        [](CanPortSettings& settings, const Variant& value) { settings.timing.*point = value.toDouble(); }};
}

template <bool CanPortSettings::* flag>
constexpr CanPortSettingField flagField(const char* name) {
    return {name, [](const CanPortSettings& settings) { return Variant(settings.*flag); },
            [](CanPortSettings& settings, const Variant& value) { settings.*flag = value.toBool(); }};
}

// A new member of `CanPortSettings` needs an entry here to be reachable through
// `canPortSettingFields`.
constexpr CanPortSettingField settingFields[] = {
    {"interface", [](const CanPortSettings& settings) { return Variant(settings.interface.identifier()); },
     [](CanPortSettings& settings, const Variant& value) {
         // Text that can't be read as an ID sets the port to none and doesn't throw.
         settings.interface = quor::parseCanPortID(value.toString().toUtf8());
     }},
    rateField<&CanBitTiming::nominalBitRate>("nominal"),
    rateField<&CanBitTiming::dataBitRate>("data"),
    samplePointField<&CanBitTiming::nominalSamplePoint>("sample"),
    samplePointField<&CanBitTiming::dataSamplePoint>("dataSample"),
    flagField<&CanPortSettings::rx>("rx"),
    flagField<&CanPortSettings::tx>("tx"),
    flagField<&CanPortSettings::matchSetup>("matchSetup"),
    flagField<&CanPortSettings::followSimulator>("followSimulator"),
    flagField<&CanPortSettings::captureEnabled>("captureEnabled"),
};

} // namespace

// For example, 500000 and 2000000 bit/s with sample points of 80 % pass. A data rate of 250000
// fails with the same nominal rate, while 0 passes. A sample point of 50 % passes, 100 % doesn't.
bool isSupportedTiming(const CanBitTiming& timing) {
    const auto isSamplePoint = [](double percent) { return percent >= 50 && percent < 100; };
    // Binds by the order of declaration in `CanBitTiming`, so reordering its members would apply
    // the limits to the wrong values.
    const auto& [nominal, data, nominalPoint, dataPoint] = timing;
    return nominal >= 1 && nominal <= highestNominalBitRate && data <= highestDataBitRate &&
           (data == 0 || data >= nominal) && isSamplePoint(nominalPoint) && isSamplePoint(dataPoint);
}

// The span refers to a constant table that lives as long as the program, so callers may keep it.
std::span<const CanPortSettingField> canPortSettingFields() {
    return settingFields;
}
