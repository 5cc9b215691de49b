#pragma once

#include <optional>

#include "framework/base/colour.h"

// How the tables of the CAN pages mark cells, in the present theme.

/// The text of what can't be edited or doesn't count; else nothing.
std::optional<quor::ColourRgba> greyTextIf(bool isGrey);
/// Behind what is missing or doesn't fit.
quor::ColourRgba faultBackground();
/// Behind signals that share bits.
quor::ColourRgba overlapBackground();
