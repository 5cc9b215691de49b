#pragma once

#include "framework/models/variant.h"

class SetupItemAdaptor;

/// Returns the states of an item, with all items below them, as bytes for `mergeStatesFromBlob`.
quor::Variant saveStatesToBlob(const SetupItemAdaptor& item);

/// Replaces an item's states by those of a blob. An empty Variant stands for none. States with the same
/// VID_IDNUM, and their references with the same number, aren't replaced but changed. Throws VelmoraError if
/// the bytes are damaged, and changes nothing then.
void mergeStatesFromBlob(SetupItemAdaptor target, const quor::Variant& blob);
