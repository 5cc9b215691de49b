#pragma once

#include "setup/channels/logic_terms.h"

/// The channel that can't meet all terms that are joined by AND, such as "below 1000 and above 5000"; null
/// without one. Terms that are joined in other ways may well exclude each other.
quor::RCPtr<SetupItem> findContradiction(const LogicTerms& terms);
