#pragma once

#include "setup/channels/logic_terms.h"

/// True if the terms are in the older format, which all displays support: the condition's own values hold up
/// to two terms without tolerances. In the newer format, the condition has a child for each term.
bool hasLegacyTerms(const SetupItem& condition);
/// Returns the terms of an LED rule's condition in their order. In the older format, there is always at least
/// one.
LogicTerms readLogicTerms(const SetupItem& condition);
/// Replaces the terms, as a part of the caller's undo step. Uses the older format if they fit in it.
void writeLogicTerms(SetupItem& condition, const LogicTerms& terms);
/// Returns the reference to a term's channel; null if there is none.
quor::RCPtr<SetupItem> termReference(const SetupItem& condition, uint32_t position);
