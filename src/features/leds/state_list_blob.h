#pragma once

#include "framework/models/variant.h"

class SetupItemAdaptor;

/// The states of an item with all below them, as bytes that can be put into this or another item.
quor::Variant saveStatesToBlob(const SetupItemAdaptor& item);

/// Makes an item's states those of a blob; an empty Variant stands for none. States with the same VID_IDNUM,
/// and their references of the same number, stay the items that they are. Throws VelmoraError for damaged
/// bytes, and leaves the item alone then.
void mergeStatesFromBlob(SetupItemAdaptor target, const quor::Variant& blob);
