#pragma once

namespace quorcom {

class Qin;

/// Sets attributes and default values that the files of two known ECUs are too old to contain. Does nothing
/// for all other definitions.
void completeBuiltInTarget(Qin& definition);

} // namespace quorcom
