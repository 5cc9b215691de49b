#pragma once

namespace platform {

/// Lowers the priority of the calling thread, so that threads of normal priority are preferred.
void lowerCurrentThreadPriority();

} // namespace platform
