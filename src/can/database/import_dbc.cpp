#include "can/database/import_dbc.h"

#include <algorithm>

#include "can/database/import_dbc_model.h"
#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "framework/base/exception.h"
#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;

namespace {

/// The display would read it in the wrong frames.
String refusalOfMultiplexing(const sdb::Signal& signal) {
    constexpr int lastFoundBit = 255;
    const sdb::SignalProperties& told = signal.properties;
    const sdb::Signal* const known = signal.message.multiplexor;
    if (!told.isMultiplexed) return {};
    if (!told.multiplexor.empty() && (!known || known->properties.name != told.multiplexor))
        return translate(
            "This signal depends on a further multiplexor. The display knows one in each message.");
    if (told.hasMoreMultiplexValues)
        return translate("This signal comes with several values of its multiplexor. The display knows one.");
    if (known && known->layout().startBit > lastFoundBit)
        return translate("The display doesn't find a multiplexor behind bit %0.").arg(lastFoundBit);
    return {};
}

String channelNameOf(const sdb::Signal& signal) {
    return withPlainEnding(String(signal.properties.name));
}

void removeSourceWithChannels(const ImportCan::Item& source) {
    if (!source->isValid()) return;
    std::ranges::for_each(channelsReading(source), removeWithCompanions);
    removeChannelItem(*source);
}

} // namespace

ImportDbc::ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
                     DuplicateResolver resolver)
    : ImportCan(
          port, task,
          mode == ImportDbcMode::Import
              ? std::move(resolver)
              : [this](const auto& conflict) { return replaceDuplicates(conflict); }),
      model(model),
      mode(mode) {}

ResolveDuplicateResult ImportDbc::replaceDuplicates(const ResolveDuplicateOptions& conflict) {
    if (keptNames.contains(conflict.name)) besideKept.push_back(conflict.suggestedName);
    const bool mayGo = conflict.canReplace && conflict.isReceived && !conflict.isOfOtherBus &&
                       !keptNames.contains(conflict.name);
    const auto channel = outputsByName.find(conflict.name);
    if (mayGo && channel != outputsByName.end() && channel->second->isValid())
        if (const int home = getCanPort(channel->second); home != int(port))
            takenFromPorts[home].push_back(conflict.name);
    return {mayGo ? ItemConflictChoice::Replace : ItemConflictChoice::Rename};
}

FormerSignals ImportDbc::signalsKnownTo(const ImportDbcModel& model, const Setup& setup, uint32_t port) {
    std::vector<FormerSignals::NamedSignal> signals;
    for (const sdb::Network& network : model.database().networks)
        for (const sdb::Message& message : network.messages)
            for (const sdb::Signal& signal : message.signals)
                signals.emplace_back(&signal, channelNameOf(signal));
    return {setup, port, signals, model.isProtected()};
}

std::unordered_set<ImportDbc::Item> ImportDbc::ofOtherMessages(const ImportDbcModel& model,
                                                               const Setup& setup, uint32_t port) {
    const FormerSignals former = signalsKnownTo(model, setup, port);
    const std::unordered_set<Item> others(former.ofOtherMessages().begin(), former.ofOtherMessages().end());
    std::unordered_set<Item> replaceable;
    for (const Item& source : replaceableSources(setup, port))
        if (others.contains(source)) replaceable.insert(source);
    return replaceable;
}

String ImportDbc::refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display) {
    if (signal.message.isCanFd() && !display.hasCANFD)
        return translate("This signal comes by CAN FD, which this display doesn't have.");
    if (signal.properties.length == 0 || signal.properties.length > 64)
        return translate("This signal doesn't have 1 to 64 bits.");
    const String reason = refusalOfPlace(signal);
    return reason.empty() ? refusalOfMultiplexing(signal) : reason;
}

String ImportDbc::refusalOfPlace(const sdb::Signal& signal) {
    using quor::CanBitField;
    const int frameBytes = signal.message.isCanFd() ? CanBitField::fdBytes : CanBitField::classicBytes;
    if (signal.properties.bitField().fitsIn(frameBytes)) return {};
    return translate("This signal lies beyond the %0 bytes of a frame.").arg(frameBytes);
}

bool ImportDbc::isProtected() const {
    return model.isProtected();
}

bool ImportDbc::isWanted(const sdb::Signal& signal) const {
    const bool isAsked = signal.selected || isNeededMultiplexor(signal);
    return isAsked && refusalOf(signal, setup.getDisplayType()).empty();
}

/// Without its multiplexor, a signal would be read in all frames.
bool ImportDbc::isNeededMultiplexor(const sdb::Signal& signal) const {
    const sdb::Message& message = signal.message;
    if (&signal != message.multiplexor) return false;
    const auto dependsOnIt = [&](const sdb::Signal& each) {
        return each.properties.isMultiplexed && each.selected && isWanted(each);
    };
    const auto isThere = [](const Item& source) {
        return CanSetupSignal(source).multiplexing().isMultiplexor();
    };
    const uint32_t key = CanSourceIndex::messageKey(message.canId(), isProtected());
    return std::ranges::any_of(message.signals, dependsOnIt) &&
           (mode != ImportDbcMode::Import || std::ranges::none_of(portIndex->find(key), isThere));
}

void ImportDbc::importDefinitions() {
    if (isCanPortProtected(setup, int(port)))
        throw quor::Exception(
            translate("Protected model IPC signals can only be replaced by importing a JWX Model package."));
    checkRates();
    if (getPortMode(setup, port) == CanPortMode::Obdii)
        for (const Item& source : replaceableSources(setup, port)) noteChoices(*choices, source);
    setPortMode(setup, port, CanPortMode::Receive);
    const std::vector<const sdb::Message*> messages = model.database().selectedMessages();
    std::vector<FormerSignals::NamedSignal> wanted;
    for (const sdb::Message* const message : messages)
        for (const sdb::Signal& signal : message->signals)
            if (isWanted(signal)) wanted.emplace_back(&signal, channelNameOf(signal));
    findFormerSignals(wanted);

    // Those that don't come again go first, so that their names are free.
    std::vector<Item> former;
    if (mode != ImportDbcMode::Import) {
        progress.emit(0); // the windows answer between two searches
        const std::unordered_set<Item> others = ofOtherMessages(model, setup, port);
        former = replaceableSources(setup, port);
        if (mode == ImportDbcMode::ReplaceMessages) {
            std::erase_if(former, [&](const Item& source) { return others.contains(source); });
            keepOtherMessages(others, wanted);
        }
        removeFormerSignals(former, others);
        progress.emit(0);
    }
    size_t done = 0;
    for (const sdb::Message* const message : messages) {
        for (const sdb::Signal& signal : message->signals)
            if (isWanted(signal)) importSignal(signal, message->canId(), channelNameOf(signal));
        reportProgress(++done, messages.size());
    }
    std::ranges::for_each(former, removeSourceWithChannels);
    tellOfRemovedSignals();
    tellOfKeptNames();
    tellOfOtherPorts();
}

/// Whoever reads the signals that the user keeps may have meant those of the database.
void ImportDbc::tellOfKeptNames() {
    if (besideKept.empty()) return;
    std::ranges::sort(besideKept);
    tellAfterwards(
        translate("Port %0 keeps signals of the same names as some of the database, and gauges and "
                  "others still read those. The new ones are called: %1")
            .arg(port + 1)
            .arg(quor::listOfNames(besideKept)));
}

/// Two buses may have units of the same kind.
void ImportDbc::tellOfOtherPorts() {
    for (auto& [home, names] : takenFromPorts) {
        std::ranges::sort(names);
        tellAfterwards(translate("Port %0 doesn't receive these signals any more, as port %1 does now: %2")
                           .arg(home + 1)
                           .arg(port + 1)
                           .arg(quor::listOfNames(names)));
    }
}

/// Nobody has been asked about those of the file's own messages.
void ImportDbc::removeFormerSignals(const std::vector<Item>& former, const std::unordered_set<Item>& others) {
    const FormerSignals all = signalsKnownTo(model, setup, port);
    const std::unordered_set<Item> gone(all.gone().begin(), all.gone().end());
    std::unordered_set<String> refused;
    for (const ImportDbcModel::Node* const row : model.signalRows()) {
        const auto* const signal = row->value.as<sdb::Signal>();
        const String* const name = all.find(signal);
        if (name && !refusalOf(*signal, setup.getDisplayType()).empty()) refused.insert(*name);
    }
    for (const Item& source : former) {
        if (!source->isValid()) continue;
        const String name = FormerSignals::channelNameOf(*source);
        if (formerSignals.isAwaited(name)) continue;
        if (!others.contains(source)) {
            if (gone.contains(source))
                lost.push_back(name);
            else if (all.isAwaited(name))
                (refused.contains(name) ? unreadable : unselected).push_back(name);
        }
        noteChoices(*choices, source);
        removeSourceWithChannels(source);
    }
}

void ImportDbc::tellOfRemovedSignals() {
    const auto moved = std::ranges::partition(lost, [this](const String& name) { return !findSource(name); });
    quor::StringList elsewhere(moved.begin(), moved.end());
    lost.erase(moved.begin(), moved.end());
    const auto tell = [this](const char* text, quor::StringList& names) {
        std::ranges::sort(names);
        if (!names.empty()) tellAfterwards(translate(text).arg(port + 1).arg(quor::listOfNames(names)));
    };
    tell("Signals that the database doesn't have any more are removed from port %0: %1", lost);
    tell("The database has these signals of port %0 in other messages now, and their channels go on: %1",
         elsewhere);
    tell("Signals that the display can't read as the database has them now are removed from port %0: %1",
         unreadable);
    tell("Signals that weren't selected are removed from port %0: %1", unselected);
}

void ImportDbc::keepOtherMessages(const std::unordered_set<Item>& others,
                                  const std::vector<FormerSignals::NamedSignal>& signals) {
    for (const Item& kept : others) keptNames.insert(FormerSignals::channelNameOf(*kept));
    // Without the signals that the user has left out, others may seem to be the same.
    for (const auto& [signal, name] : signals)
        if (const String* const known = formerSignals.find(signal); known && keptNames.contains(*known))
            formerSignals.forget(signal);
}

/// The user hears of all that is wrong at once.
void ImportDbc::checkRates() {
    String reports;
    for (const sdb::Message* const message : model.database().selectedMessages()) {
        try {
            const uint32_t rate = message->cycleTimeMs();
            const CanSourceIndex::Sources sources = portIndex->find(message->canId().bits());
            if (!sources.empty()) CanSetupSignal(sources.front()).with(*portIndex).timing().checkRate(rate);
        } catch (const quor::Exception& refusal) {
            reports += (reports.empty() ? "" : "\n\n") + refusal.message();
        }
    }
    if (!reports.empty()) throw quor::Exception(reports);
}
