#pragma once

#include "framework/base/can_bit_field.h"
#include "framework/base/string.h"

/// The same bytes, read in that order: their lowest bit of the value stays at its place in the byte.
/// Unchanged where the field reaches out of the frame's beginning.
quor::CanBitField withByteOrder(quor::CanBitField field, quor::CanEndian order);

// Of several signals in a row with the same step, one remark tells: `step` is where the history stands.

/// Tells the user that the start bit has followed the byte order.
void noteMovedStartBit(int step, const quor::String& signal, int former, int present);
/// Tells the user when the byte order has moved a signal into other bytes, or out of a frame of that length.
void noteOtherBytes(int step, const quor::String& signal, const quor::CanBitField& former,
                    const quor::CanBitField& present, int frameBytes);
