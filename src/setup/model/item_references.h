#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_item.h"

// What is rarely done with the references of an open setup's items. An item keeps each as a child of
// TID_REFERENCE: the reference's number, the TID of its target, and the value by which the target is found.

/// Whether there is a reference that leads nowhere.
bool isReferenceBroken(const SetupItem& item, uint16_t number);
/// The ordinary references of an item, 1 to 64, in their order.
std::vector<uint16_t> getReferenceNumbers(const SetupItem& item);
/// 0 without a reference.
uint16_t getReferenceTid(const SetupItem& item, uint16_t number);
/// The name of what a reference leads to; empty when it leads nowhere.
quor::String getReferenceName(const SetupItem& item, uint16_t number);
/// The first reference that leads to an item; null when there is none.
quor::RCPtr<SetupItem> findReferenceItemTo(const SetupItem& item, const SetupItem& target);

/// Refers to an item that may not exist yet.
void setReferenceByName(SetupItem& item, uint16_t number, uint16_t tid, const quor::String& name);
/// Makes an item's ordinary references lead where those of another item lead, or await the same names.
/// Whether any changed.
bool copyReferencesFrom(SetupItem& item, const SetupItem& source);
/// Whether there were any.
bool removeBrokenReferences(SetupItem& item);
/// Gives a reference the value by which its target is found now. Throws quor::InternalException for an item
/// that is no reference.
void updateReference(SetupItem& reference, const SetupItem& target);

/// Whether an item's RID_CHANNEL names another item, by whatever it finds its target.
bool refersTo(const SetupItem& item, const SetupItem& target);
/// Whether ordinary references lead from one item to another, over any number of items. Each item leads to
/// itself.
bool isReachable(SetupItem& item, const SetupItem& target);

// An item may keep further references apart from its own, on a child of TID_XREF.

quor::RCPtr<SetupItem> getXref(const SetupItem& item, uint16_t number);
void setXref(SetupItem& item, uint16_t number, uint16_t keyVid, const SetupItem& target);
void removeXref(SetupItem& item, uint16_t number);
