#pragma once

namespace quorcom {

class Qin;

/// Completes a definition whose items have all been loaded: sets the unit system, the identity, the unsecure
/// pages, and fields of objects that depend on other objects. A second call changes nothing. Throws an
/// Exception if the units are invalid XML, or if one is relative to a missing unit.
void finishLoad(Qin& definition);

} // namespace quorcom
