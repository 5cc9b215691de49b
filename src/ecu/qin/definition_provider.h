#pragma once

#include <functional>

#include "framework/base/guarded_object.h"

namespace quorcom {

class EcuIdentity;
class Qin;

using DefinitionProvider = std::function<quor::RefCountedGuardedPtr<Qin>(const EcuIdentity&)>;

/// Sets the provider for the whole process. It may be set and used in any thread.
void setDefinitionProvider(DefinitionProvider provider);
/// Returns the definition that the provider finds for an identity. Null if there is no provider.
quor::RefCountedGuardedPtr<Qin> definitionForIdentity(const EcuIdentity& identity);

} // namespace quorcom
