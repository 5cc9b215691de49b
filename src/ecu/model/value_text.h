#pragma once

#include <optional>

#include "ecu/model/meta_object.h"

namespace quorcom {

class ComType;

/// The names of an ECU's pins of one kind in a calibration.
class PinTable {
  public:
    /// Returns the name of the pin with this number, with a "!" before it if the pin is inverted. Returns the
    /// number itself if there is no such pin.
    virtual String valueText(int value) const = 0;
    /// Returns the number of a pin by its name. The text may also be a number. Returns 0 for any other text.
    virtual int valueFromText(const String& text) const = 0;

  protected:
    ~PinTable() = default;
};

// Texts for values. A number that can't be converted is shown as "Error".

String textOfRaw(const ComType& object, const TaggedNumber& raw, const Dimensions&, int decimals,
                 const ICalibration*);
String textOfPhysical(const ComType& object, const TaggedNumber& value, const Dimensions&, int decimals,
                      const ICalibration*);
String widestTextOf(const ComType& object, int decimals, const ICalibration*);
std::optional<TaggedNumber> rawOfText(const ComType& object, const String& text, const Dimensions&,
                                      const ICalibration*);

/// Returns the number rounded to a whole one, in decimal digits.
String wholeNumberText(const TaggedNumber& number);
/// Returns how many decimals are needed for the first two digits of a step: 3 for 0.0125, 1 for 0.5 and 1.25,
/// and 0 for 12.5.
int decimalsForResolution(double resolution);

} // namespace quorcom
