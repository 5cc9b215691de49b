#pragma once

namespace quor {

/// Where a text stands in its cell.
enum class Alignment { Left, Centre, Right };
enum class VerticalAlignment { Top, Centre, Bottom };

} // namespace quor
