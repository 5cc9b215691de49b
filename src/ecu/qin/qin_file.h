#pragma once

#include "ecu/archive/qin_version.h"
#include "ecu/model/ecu_identity.h"
#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quorcom {

class Qin;
class QinArchive;

/// Reads a definition of any version and makes it ready for use. If the archive was opened with
/// `LoadIdentity`, reads only the name, the version and the identity. Throws a quor::Exception if the file is
/// damaged or not supported.
quor::RefCountedGuardedPtr<Qin> readQin(QinArchive& archive);
quor::RefCountedGuardedPtr<Qin> readQin(const quor::String& path);

/// Returns the identity of a definition file; empty if the file can't be read. May be called in any thread.
EcuIdentity readQinIdentity(const quor::String& path);

/// True for V3.06, and for all versions from V3.09 on.
bool canWriteQin(QinVersion version);
/// Writes a definition in the archive's version, and closes the archive. The archive's `warnings` report data
/// that this version can't hold. Throws a quor::Exception and leaves the file unchanged if writing fails.
void writeQin(QinArchive& archive, Qin& definition);

} // namespace quorcom
