#include "platform/system_name.h"

#include <sys/utsname.h>

namespace platform {

std::string systemName() {
    utsname names{};
    uname(&names);
    return std::string(names.sysname) + ' ' + names.release + ' ' + names.machine;
}

} // namespace platform
