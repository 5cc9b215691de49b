#pragma once

#include "setup/channels/logic_terms.h"

/// Returns a channel that can't meet all of its terms, such as "below 1000 and above 5000", or null. Only
/// checks terms that are all joined by AND.
quor::RCPtr<SetupItem> findContradiction(const LogicTerms& terms);
