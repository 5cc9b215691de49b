#pragma once

namespace quorcom {

class Qin;

/// Adds missing attributes to the definitions of two known units, whose files are too old to contain
/// attributes. Does nothing for all other definitions.
void completeBuiltInTarget(Qin& definition);

} // namespace quorcom
