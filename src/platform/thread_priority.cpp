#include "platform/thread_priority.h"

#include <sys/resource.h>
#include <unistd.h>

namespace platform {

void lowerCurrentThreadPriority() {
    constexpr int step = 5;
    const auto thread = id_t(gettid()); // on this system, each thread has its own niceness
    setpriority(PRIO_PROCESS, thread, getpriority(PRIO_PROCESS, thread) + step);
}

} // namespace platform
