#pragma once

namespace quor {

/// The position of a text in its cell.
enum class Alignment { Left, Centre, Right };
enum class VerticalAlignment { Top, Centre, Bottom };

} // namespace quor
