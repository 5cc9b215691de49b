#pragma once

#include <cstdint>

#include "framework/base/string.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

// Most displays have an input "A05 Raw", but some measure something of their own with it, such as their
// supply voltage. What reads such an input must not take that for its sensor on another display.

/// True if both displays measure the same with an analogue input, or leave it free for a sensor.
bool isSameInput(const DisplayTypeInfo& one, const DisplayTypeInfo& other, uint16_t input);
/// Returns the name by which readers wait for an input of another display, such as "A05 Raw (MVK4)".
quor::String nameElsewhere(const DisplayTypeInfo& origin, const quor::String& input);
/// Makes copies for another display go on waiting for inputs with which it measures something else.
/// References that find their input within the copies stay.
void leaveOtherInputs(const SetupItemAdaptor& copies, const DisplayTypeInfo& from, const DisplayTypeInfo& to);
