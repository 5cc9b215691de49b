#pragma once

#include "framework/models/variant.h"

class SetupItemAdaptor;

/// Returns the states of an item, with all items below them, as bytes for `mergeStatesFromBlob`.
quor::Variant saveStatesToBlob(const SetupItemAdaptor& item);

/// Replaces an item's states by those of a blob; an empty blob has none. Throws VelmoraError, and changes
/// nothing, if the bytes are damaged.
void mergeStatesFromBlob(SetupItemAdaptor target, const quor::Variant& blob);
