#pragma once

#include "setup/channels/logic_terms.h"

/// Returns a channel that can't meet all terms if these are joined by AND, such as "below 1000 and above
/// 5000". Null if there is none. Terms that are joined in another way aren't checked, as they may exclude
/// each other.
quor::RCPtr<SetupItem> findContradiction(const LogicTerms& terms);
