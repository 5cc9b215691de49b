#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace qtr {

/// Turns a channel's value into a text. A formatter never changes, so threads may share it.
class Formatter : public quor::RCObject {
  public:
    virtual quor::String format(const quor::TaggedNumber& value) const = 0;
};

/// Formats the numbers of laps: "Out Lap", "Lap 1" and so on.
class LapFormatter final : public Formatter {
  public:
    quor::String format(const quor::TaggedNumber& lap) const override;
};

/// Formats 3725.5 seconds as "1:02:05.500".
class TimeFormatter final : public Formatter {
  public:
    quor::String format(const quor::TaggedNumber& seconds) const override;
};

} // namespace qtr
