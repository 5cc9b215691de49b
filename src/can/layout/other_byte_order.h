#pragma once

#include "framework/base/can_bit_field.h"
#include "framework/base/string.h"

/// The same bytes, read in that order: their lowest bit of the value stays at its place in the byte.
/// Unchanged where the field reaches out of the frame's beginning.
quor::CanBitField withByteOrder(quor::CanBitField field, quor::CanEndian order);

/// Tells the user that the start bit has followed the byte order.
void noteMovedStartBit(int former, int present);
/// Tells the user when the byte order has moved a signal into other bytes.
void noteOtherBytes(const quor::String& signal, const quor::CanBitField& former,
                    const quor::CanBitField& present);
