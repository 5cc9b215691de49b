#pragma once

#include <cstdint>

/// Setups store these numbers.
enum class ShapeType : uint8_t { Rectangle = 1, Ellipse, RoundedRectangle, Marker };
