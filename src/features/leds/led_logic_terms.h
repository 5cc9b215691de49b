#pragma once

#include "setup/channels/logic_terms.h"

/// True if the terms are in the older format: up to two terms without tolerances.
bool hasLegacyTerms(const SetupItem& condition);
/// Returns the terms of an LED rule's condition in their order.
LogicTerms readLogicTerms(const SetupItem& condition);
/// Replaces the terms, as a part of the caller's undo step. Uses the older format if possible.
void writeLogicTerms(SetupItem& condition, const LogicTerms& terms);
/// Returns the reference to a term's channel; null if there is none.
quor::RCPtr<SetupItem> termReference(const SetupItem& condition, uint32_t position);
