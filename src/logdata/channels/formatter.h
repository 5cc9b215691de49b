#pragma once

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace qtr {

/// Makes a text of a channel's value. It never changes, so threads may share it.
class Formatter : public quor::RCObject {
  public:
    virtual quor::String format(const quor::TaggedNumber& value) const = 0;
};

/// "Out Lap", "Lap 1" and so on.
class LapFormatter final : public Formatter {
  public:
    quor::String format(const quor::TaggedNumber& lap) const override;
};

/// Seconds as "1:02:05.500".
class TimeFormatter final : public Formatter {
  public:
    quor::String format(const quor::TaggedNumber& seconds) const override;
};

} // namespace qtr
