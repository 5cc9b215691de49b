#pragma once

#include "framework/base/can_bit_field.h"

class SetupItem;

/// The same bytes, read in that order: their lowest bit of the value stays at its place in the byte.
/// Unchanged where the field reaches out of the frame's beginning.
quor::CanBitField withByteOrder(quor::CanBitField field, quor::CanEndian order);

// Lists tell a signal's start bit before its byte order. So what the user has typed for the one stays when he
// chooses the other, until he goes to another signal. Later the signal stays in its bytes instead.

/// The user has typed the start bit of this signal, or is about to.
void noteTypedStartBit(const SetupItem* signal);
bool isStartBitTyped(const SetupItem* signal);
/// The user is at this signal now. Null changes nothing.
void leaveTypedStartBit(const SetupItem* present);
/// Tells the user that the start bit has followed the byte order.
void noteMovedStartBit(int former, int present);
