#pragma once

namespace platform {

/// From now on the calling thread gives way to those of normal priority.
void lowerCurrentThreadPriority();

} // namespace platform
