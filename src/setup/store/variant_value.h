#pragma once

#include <cstdint>

#include "framework/models/variant.h"

class ValueInterface;

/// An item's value as what its VID holds; empty when the item lacks it.
quor::Variant getVariant(const ValueInterface& item, uint16_t vid);

/// Writes a value in the form that its VID holds, with the low bytes of a number that is too large. An empty
/// Variant or a null one deletes the value. Answers whether something was written: VID_DATA takes bytes only,
/// and unknown values take nothing. Throws quor::BadStringConversion for a text that should be a number.
bool setVariant(ValueInterface& item, uint16_t vid, const quor::Variant& value);
