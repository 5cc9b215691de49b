#pragma once

#include <functional>

#include "framework/base/guarded_object.h"

namespace quorcom {

class EcuIdentity;
class Qin;

using DefinitionProvider = std::function<quor::RefCountedGuardedPtr<Qin>(const EcuIdentity&)>;

/// There is one for the process, or none. Any thread may set it and ask it.
void setDefinitionProvider(DefinitionProvider provider);
/// What the provider finds; null without one.
quor::RefCountedGuardedPtr<Qin> definitionForIdentity(const EcuIdentity& identity);

} // namespace quorcom
