#pragma once

#include "setup/channels/logic_terms.h"

/// Returns a channel that can't meet all of its terms, such as "below 1000 and above 5000". Null if there is
/// none. Terms are only checked if AND joins them all: otherwise, they are allowed to exclude each other.
quor::RCPtr<SetupItem> findContradiction(const LogicTerms& terms);
