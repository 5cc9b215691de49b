#pragma once

#include <optional>

#include "framework/base/colour.h"

// The colours in which tables of the CAN pages mark cells, in the present theme.

/// Returns the text colour of cells that can't be edited or have no effect; empty for all other cells.
std::optional<quor::ColourRgba> greyTextIf(bool isGrey);
/// Returns the background of cells whose value is missing or doesn't fit.
quor::ColourRgba faultBackground();
/// Returns the background of signals that share bits.
quor::ColourRgba overlapBackground();
