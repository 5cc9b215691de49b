#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_item.h"

// Less common functions for references between items of an open setup. An item stores each reference as a
// child with the TID TID_REFERENCE. This child holds the reference's number, the TID of the target, and the
// value by which the target is found.

/// True if the reference exists, but its target doesn't.
bool isReferenceBroken(const SetupItem& item, uint16_t number);
/// Returns the numbers of an item's ordinary references, which are 1 to 64.
std::vector<uint16_t> getReferenceNumbers(const SetupItem& item);
/// Returns the TID of a reference's target, or 0 without a reference.
uint16_t getReferenceTid(const SetupItem& item, uint16_t number);
/// Returns the name of a reference's target. Empty if there is no target.
quor::String getReferenceName(const SetupItem& item, uint16_t number);
/// Returns the first reference of the item that leads to the target, or null.
quor::RCPtr<SetupItem> findReferenceItemTo(const SetupItem& item, const SetupItem& target);

/// Creates a reference to the item with this name. That item need not exist yet.
void setReferenceByName(SetupItem& item, uint16_t number, uint16_t tid, const quor::String& name);
/// Gives an item the same ordinary references as another item. True if any reference changed.
bool copyReferencesFrom(SetupItem& item, const SetupItem& source);
/// Removes the references without a target. True if there were any.
bool removeBrokenReferences(SetupItem& item);
/// Updates a reference after the value by which it finds its target has changed.
void updateReference(SetupItem& reference, const SetupItem& target);

/// True if the item's RID_CHANNEL refers to the target, by name or by identifier.
bool refersTo(const SetupItem& item, const SetupItem& target);
/// True if references lead from the item to the target, directly or through other items. Also true if both
/// are the same item.
bool isReachable(SetupItem& item, const SetupItem& target);

// Cross references are stored apart from an item's other references, in a child with the TID TID_XREF.

quor::RCPtr<SetupItem> getXref(const SetupItem& item, uint16_t number);
void setXref(SetupItem& item, uint16_t number, uint16_t keyVid, const SetupItem& target);
void removeXref(SetupItem& item, uint16_t number);
