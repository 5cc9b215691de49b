#pragma once

#include <optional>

#include "logdata/channels/log_rate.h"
#include "setup/store/setup_item_adaptor.h"

namespace qtr::stf {

// Items hold a period in the base units of their log, in microseconds, and as one of the 17 codes that older
// programs know.

/// The first of these that the item has; off without any. Throws a quor::Exception for a number that means no
/// rate.
LogRate readRate(const SetupItemAdaptor& item, const quor::Rational& baseUnit);
/// Throws a quor::Exception, and changes nothing, for bursts and the like, which items can't hold.
void writeRate(SetupItemAdaptor item, const LogRate& rate, const quor::Rational& baseUnit);

/// Off for what is no code.
LogRate rateFromLegacyCode(uint8_t code);
std::optional<uint8_t> legacyCode(const LogRate& rate);

} // namespace qtr::stf
