#pragma once

#include <string>
#include <string_view>

#include "logdata/channels/formatter.h"

namespace qtr {

/// Returns a text that contains the value. The format has directives, such as "%05.1v bar". Between "%" and
/// its letter, a directive may have "<" (align left), "+" (show the sign of positive values), "0" (fill with
/// zeros), the number of digits before the point, "." with the number of decimals, and ":" with the width of
/// the field.
///
///     v        the value
///     H h M S  hours (of 24, of 12), minutes and seconds of a time of day in milliseconds
///     Y y m d  year (with and without its century), month and day of a packed date
///     % { }    these characters; braces without a "%" are left out
///
/// Any other letter gives "ERR". The result has at most 256 bytes, and ends before an invalid directive.
std::string formatV2(std::string_view format, double value);

class V2Formatter final : public Formatter {
  public:
    explicit V2Formatter(std::string utf8Format) : text(std::move(utf8Format)) {}

    quor::String format(const quor::TaggedNumber& value) const override {
        return formatV2(text, value.toDouble());
    }

  private:
    const std::string text;
};

} // namespace qtr
