#pragma once

namespace platform {

/// Makes the program use large pages for the memory that it allocates later, if the system has them. In a
/// virtual machine, opening a large setup takes three times as long without them.
void useLargePages();

} // namespace platform
