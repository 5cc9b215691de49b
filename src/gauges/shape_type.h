#pragma once

#include <cstdint>

/// Setups hold the numbers.
enum class ShapeType : uint8_t { Rectangle = 1, Ellipse, RoundedRectangle, Marker };
