/*
 * Asks for the real user, not the effective one; this can't fail.
 */
#include "platform/user.h"

#include <unistd.h>

namespace platform {

std::uint32_t userId() {
    return getuid();
}

} // namespace platform
