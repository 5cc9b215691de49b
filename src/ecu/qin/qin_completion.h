#pragma once

namespace quorcom {

class Qin;

/// Completes a definition whose items have all been loaded: sets the unit system, the identity, the unsecure
/// pages, and fields of objects that depend on other objects. Throws a quor::Exception if the units are
/// invalid.
void finishLoad(Qin& definition);

} // namespace quorcom
