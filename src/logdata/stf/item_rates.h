#pragma once

#include <optional>

#include "logdata/channels/log_rate.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr::stf {

// Items store a period in up to three ways: in the base unit of their log, in microseconds, and as one of the
// 17 codes that older programs know.

/// Returns the first of these periods that the item has, or `Off` if it has none. Throws a quor::Exception
/// for a number that stands for no rate.
LogRate readRate(const SetupItemAdaptor& item, const quor::Rational& baseUnit);
/// Throws a quor::Exception, and changes nothing, for rates that items can't store, such as bursts.
void writeRate(SetupItemAdaptor item, const LogRate& rate, const quor::Rational& baseUnit);

/// Returns `Off` for an unknown code.
LogRate rateFromLegacyCode(uint8_t code);
std::optional<uint8_t> legacyCode(const LogRate& rate);

} // namespace qtr::stf
