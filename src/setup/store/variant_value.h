#pragma once

#include <cstdint>

#include "framework/models/variant.h"

class ValueInterface;

/// Returns an item's value in the type that its VID has. Empty if the item lacks it.
quor::Variant getVariant(const ValueInterface& item, uint16_t vid);

/// Converts a value to the type of its VID and writes it. An empty or null Variant deletes the value. Returns
/// false if nothing was written or deleted. Throws quor::BadStringConversion if a text should be a number and
/// isn't.
bool setVariant(ValueInterface& item, uint16_t vid, const quor::Variant& value);
