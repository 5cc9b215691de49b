#pragma once

namespace quorcom {

class EcuIdentity;

/// True if two identities stand for the same definition.
bool identitiesMatch(const EcuIdentity& left, const EcuIdentity& right);

} // namespace quorcom
