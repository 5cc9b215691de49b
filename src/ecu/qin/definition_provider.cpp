/*
 * Keeps one provider for the whole process behind a lock and asks it for definitions.
 */
#include "ecu/qin/definition_provider.h"

#include <mutex>

#include "ecu/model/qin.h"

namespace quorcom {

namespace {

std::mutex providerLock;
DefinitionProvider installedProvider;

} // namespace

void setDefinitionProvider(DefinitionProvider provider) {
    const std::scoped_lock guard(providerLock);
    installedProvider.swap(provider);
}

quor::RefCountedGuardedPtr<Qin> definitionForIdentity(const EcuIdentity& identity) {
    std::unique_lock guard(providerLock);
    // The copy lets the provider run without the lock, so it may take long or call
    // setDefinitionProvider itself.
    const DefinitionProvider provider = installedProvider;
    guard.unlock();
    return provider ? provider(identity) : nullptr;
}

} // namespace quorcom
