#pragma once

namespace quorcom {

class Qin;

/// The definitions of two known units were made before files could hold attributes. This gives them those
/// that they lack, and leaves all other definitions alone.
void completeBuiltInTarget(Qin& definition);

} // namespace quorcom
