#pragma once

#include "setup/channels/logic_terms.h"

/// The older format, which all displays know, keeps up to two terms without tolerances in the condition's own
/// values. The newer one has a child for each term.
bool hasLegacyTerms(const SetupItem& condition);
/// The terms of an LED rule's condition as they are listed. The older format has a first one at any time.
LogicTerms readLogicTerms(const SetupItem& condition);
/// Writes what differs, in the older format whenever the terms fit it, and in the caller's step.
void writeLogicTerms(SetupItem& condition, const LogicTerms& terms);
/// That by which a term finds its channel; null without one.
quor::RCPtr<SetupItem> termReference(const SetupItem& condition, uint32_t position);
