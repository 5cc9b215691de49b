#pragma once

namespace quorcom {

class EcuIdentity;

/// True if two identities stand for the same definition. QIN definitions are compared by name, version and
/// build. All others are compared by their digest, by their project, or by data that an ECU has sent over
/// XCP.
bool identitiesMatch(const EcuIdentity& left, const EcuIdentity& right);

} // namespace quorcom
