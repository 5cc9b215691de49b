#pragma once

#include <cstdint>

#include "framework/models/variant.h"

class ValueInterface;

/// Returns an item's value in the type that its VID has. Empty if the item lacks it.
quor::Variant getVariant(const ValueInterface& item, uint16_t vid);

/// Converts a value to the type of its VID and writes it. If a number is too large, only its low bytes are
/// written. An empty or null Variant deletes the value. VID_DATA accepts only bytes, and unknown VIDs
/// accept nothing. Returns false if nothing was written or deleted. Throws quor::BadStringConversion if a
/// text should be a number and isn't.
bool setVariant(ValueInterface& item, uint16_t vid, const quor::Variant& value);
