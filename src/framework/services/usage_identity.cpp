/*
 * Reads the identifiers from two registry keys, one for the maker and one for this program, and
 * counts the start in the latter. `usageIdentity` loads them at its first call and keeps the
 * result, while each direct call of `load` counts another start.
 */
#include "framework/services/usage_identity.h"

#include "framework/base/product.h"
#include "framework/services/registry_key.h"
#include "framework/services/z85.h"

namespace quor {

namespace {

UsageId readId(const RegistryKey& key) {
    const Uuid uuid = key.getOrCreateGuid("uuid");
    return {uuid, z85Encode(uuid.bytes())};
}

String readText(const RegistryKey& key, const String& name) {
    const auto value = key.findValue(name);
    return value ? value->toString() : String();
}

uint32_t countRun(const RegistryKey& key) {
    const auto earlier = key.findValue("run");
    // Without an earlier value, this is the first start and gives 1; a stored 4 gives 5.
    const uint32_t count = earlier ? earlier->toNumber() + 1 : 1;
    key.setValue("run", count);
    return count;
}

// The order matters if a step throws: fields set before it keep their values, and later ones keep
// their defaults. The count comes last, so after any earlier failure `runCount` stays 0.
void fill(UsageIdentity& identity) {
    const String makerPath = String("Software\\%0").arg(product::maker);
    identity.maker = readId(RegistryKey::create(makerPath));
    const auto key = RegistryKey::create(
        RegistryKey::installIdentifierPath(RegistryKey::joinPath(makerPath, product::name)));
    identity.product = readId(key);
    identity.tag = readText(key, "tag");
    identity.metricsUrl = readText(key, "MetricsURL").toUtf8();
    identity.runCount = countRun(key);
}

} // namespace

UsageIdentity UsageIdentity::load() {
    UsageIdentity identity;
    try {
        fill(identity);
    } catch (const Exception&) {
        // The values that have been read stay.
    }
    return identity;
}

const UsageIdentity& usageIdentity() {
    // The language initializes this static only once, even if several threads get here together.
    static const UsageIdentity identity = UsageIdentity::load();
    return identity;
}

} // namespace quor
