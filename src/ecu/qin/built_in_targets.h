#pragma once

namespace quorcom {

class Qin;

/// Sets attributes and default values that the old files of two known ECUs lack.
void completeBuiltInTarget(Qin& definition);

} // namespace quorcom
