#pragma once

namespace quorcom {

class EcuIdentity;

/// Whether two identities mean the same definition. Definition files are known by name, version and build;
/// all others by their digest, their project, or by what an ECU has told over XCP.
bool identitiesMatch(const EcuIdentity& left, const EcuIdentity& right);

} // namespace quorcom
