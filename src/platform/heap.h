#pragma once

namespace platform {

/// Lets what the program allocates from now on come in large pages of memory, where the system has them. In a
/// virtual machine a large setup takes three times as long to open without them.
void useLargePages();

} // namespace platform
