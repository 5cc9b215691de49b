#pragma once

#include <optional>

#include "ecu/model/meta_object.h"

namespace quorcom {

class ComType;

/// The names of an ECU's pins of one kind, as a calibration knows them.
class PinTable {
  public:
    /// The pin's name, marked where the number inverts it; the number itself where it is no pin's.
    virtual String valueText(int value) const = 0;
    /// The way back; 0 for what is neither a name nor a number.
    virtual int valueFromText(const String& text) const = 0;

  protected:
    ~PinTable() = default;
};

// The texts of an object whose values are enumerated, communication codes, pins, truth values or numbers,
// whichever applies first. A number that can't be converted shows "Error".

String textOfRaw(const ComType& object, const TaggedNumber& raw, const Dimensions&, int decimals,
                 const ICalibration*);
String textOfPhysical(const ComType& object, const TaggedNumber& value, const Dimensions&, int decimals,
                      const ICalibration*);
String widestTextOf(const ComType& object, int decimals, const ICalibration*);
std::optional<TaggedNumber> rawOfText(const ComType& object, const String& text, const Dimensions&,
                                      const ICalibration*);
/// The number of the raw type whose bits a hexadecimal or binary text tells. One with more bits stays wider.
std::optional<TaggedNumber> numberOfBits(const ComType& object, const String& text);

/// Rounded, in decimal.
String wholeNumberText(const TaggedNumber& number);
/// Enough for two digits of a step: 2 for 0.125, 3 for 0.0125, but only 1 from 1 on and 0 from 10 on.
int decimalsForResolution(double resolution);

} // namespace quorcom
