#pragma once

#include "ecu/archive/qin_version.h"
#include "ecu/model/ecu_identity.h"
#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quorcom {

class Qin;
class QinArchive;

/// Reads a definition of any version, ready for use; of an archive that is opened for the identity, only its
/// name, its version and its identity. Throws what `qin_archive_errors.h` has, and another quor::Exception
/// for a file that is damaged.
quor::RefCountedGuardedPtr<Qin> readQin(QinArchive& archive);
quor::RefCountedGuardedPtr<Qin> readQin(const quor::String& path);

/// Whose file this is, even where its signature is wrong. Empty when it can't be read. Any thread may ask.
EcuIdentity readQinIdentity(const quor::String& path);

/// V3.06, and all from V3.09 on.
bool canWriteQin(QinVersion version);
/// Writes a definition in the archive's version, and closes the archive, whose `warnings` tell what that
/// version can't hold. Throws a quor::Exception, and the file stays as it was, for a version that can't be
/// written, for too many items, and where a reference is too wide for an old version.
void writeQin(QinArchive& archive, Qin& definition);

} // namespace quorcom
