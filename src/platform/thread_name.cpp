#include "platform/thread_name.h"

#include <pthread.h>

namespace platform {

void setCurrentThreadName(const std::string& name) {
    constexpr size_t longest = 15; // the system refuses longer names
    pthread_setname_np(pthread_self(), name.substr(0, longest).c_str());
}

} // namespace platform
