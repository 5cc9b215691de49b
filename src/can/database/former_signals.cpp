#include "can/database/former_signals.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "can/database/can_export.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/received_channels.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

/// Returns an identity without the message's name.
String signalOf(const String& identity) {
    const size_t end = identity.view().find(L'.');
    return end == std::wstring_view::npos ? identity : identity.substr(end + 1);
}

String dbcNameOf(const String& name) {
    return String(toDbcIdentifier(name));
}

} // namespace

String identityOf(const sdb::Signal& signal, bool isSecret) {
    const sdb::Message& message = signal.message;
    if (isSecret) return String(signal.properties.name);
    if (message.name == frameName(message.canId())) return {};
    return String(message.name + "." + signal.properties.name);
}

void writeIdentity(SetupItem& source, const String& identity) {
    // An identity without the message's name doesn't replace the signal's full identity.
    if (!identity.empty() && signalOf(source.getString(VID_IDENTIFIER)) != identity)
        source.changeString(VID_IDENTIFIER, identity);
}

void findSources(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port) {
    std::vector<RCPtr<SetupItem>> sources = replaceableSources(setup, port);
    std::erase_if(sources, [](const RCPtr<SetupItem>& source) { return !signalChannelOf(source); });
    std::ranges::reverse(sources);
    std::unordered_set<RCPtr<SetupItem>> taken;
    const auto match = [&](const auto& keyOfSource, const auto& keyOfSignal, bool isOnlyOne) {
        std::unordered_map<String, std::vector<RCPtr<SetupItem>>> known;
        std::unordered_map<String, size_t> counts;
        for (const RCPtr<SetupItem>& source : sources) known[keyOfSource(source)].push_back(source);
        for (const ImportedSignal& each : signals) ++counts[keyOfSignal(each)];
        for (ImportedSignal& each : signals) {
            const String key = keyOfSignal(each);
            const auto found = known.find(key);
            if (each.source || key.empty() || found == known.end()) continue;
            if (isOnlyOne && (found->second.size() != 1 || counts[key] != 1)) continue;
            const auto isFree = [&](const RCPtr<SetupItem>& source) { return !taken.contains(source); };
            const auto source = std::ranges::find_if(found->second, isFree);
            if (source != found->second.end()) each.source = *taken.insert(*source).first;
        }
    };
    const auto identity = [](const RCPtr<SetupItem>& source) { return source->getString(VID_IDENTIFIER); };
    match(identity, [](const ImportedSignal& each) { return each.identity; }, false);
    match([&](const RCPtr<SetupItem>& source) { return signalOf(identity(source)); },
          [](const ImportedSignal& each) { return signalOf(each.identity); }, true);
    match(signalNameOf, [](const ImportedSignal& each) { return each.name; }, false);
    match([](const RCPtr<SetupItem>& source) { return dbcNameOf(signalNameOf(source)); },
          [](const ImportedSignal& each) { return dbcNameOf(each.name); }, false);
}
