#include "can/database/can_tx_import.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/layout/can_id_column.h"
#include "can/layout/dbc_identifier.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "framework/base/characters.h"
#include "framework/base/exception.h"
#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/panels/user_task.h"

using quor::String;
using quor::translate;

namespace {

using ChannelsOfSignals = std::unordered_map<const sdb::Signal*, quor::RCPtr<SetupItem>>;

bool hasTxLayout(const sdb::SignalProperties& signal, CanTransmitFormat format) {
    return format == CanTransmitFormat::Dbc ? isDbcTxLayout(signal) : isByteAlignedTxLayout(signal);
}

std::string lowerIdentifier(std::string identifier) {
    std::ranges::transform(identifier, identifier.begin(), quor::lowerAscii<char>);
    return identifier;
}

/// The channels that can be sent, by the names that they would have in a DBC file. What is received in the
/// same message as a signal comes first: other messages may have signals of that name.
class ChannelsByIdentifier {
  public:
    explicit ChannelsByIdentifier(Setup& setup) {
        for (const auto& channel : setup.part<UnifiedChannelModel>().rows()) {
            SetupChannel* const number = channel->firstMatching(canTransmitSourceFilter);
            if (!number) continue;
            const std::string identifier = toDbcIdentifier(channel->name());
            exact.try_emplace(identifier, number);
            anyCase.try_emplace(lowerIdentifier(identifier), number);
            const quor::RCPtr<SetupItem> source = InputModifierChain(channel->item(), RID_INPUT).source();
            if (source && source->getTid() == TID_SOURCE)
                received.try_emplace(source->getString(VID_IDENTIFIER).toUtf8(), number);
        }
    }

    SetupChannel* find(const sdb::Signal& signal) const {
        const std::string& identifier = signal.properties.name;
        if (const auto found = received.find(signal.message.name + "." + identifier); found != received.end())
            return found->second;
        if (const auto found = exact.find(identifier); found != exact.end()) return found->second;
        const auto found = anyCase.find(lowerIdentifier(identifier));
        return found == anyCase.end() ? nullptr : found->second;
    }

  private:
    std::unordered_map<std::string, SetupChannel*> exact, anyCase, received;
};

/// A counter or CRC that the user has made of it stays that.
void placeImportedSignal(const CanTransmitSignal& sent, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    const bool isNumber = !sent.isNamedByEncoding();
    if (!sent.isDbcSignal()) {
        if (isNumber) sent.setType(*byteAlignedEncoding(told));
        sent.setBytePosition(*byteAlignedPosition(told));
        return;
    }
    if (isNumber) sent.setType(CanTransmitType::UInt8);
    sent.setDbcDataType(signal.layout().dataType);
    sent.setStartBit(told.startBit);
    sent.setBitLength(told.length);
    sent.setByteOrder(told.bitField().endian);
}

String sentNameOf(const sdb::Message& message) {
    return withPlainEnding(String(message.name));
}

/// Which messages of a database a port sends already: by their names, since identifiers change with the
/// database's versions, or else by their identifiers.
class SentMessages {
  public:
    SentMessages(const Setup& setup, uint32_t port, const sdb::Database& database) {
        std::map<String, CanTransmitMsg> byName;
        std::map<quor::CanId, CanTransmitMsg> byId;
        for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, port)) {
            if (message.isReadOnly()) continue;
            byName.try_emplace(message.name(), message);
            byId.try_emplace(message.canId(), message);
        }
        std::set<const SetupItem*> taken;
        const auto take = [&](const sdb::Message& message, const auto& sent, const auto& key) {
            const auto found = sent.find(key);
            if (found != sent.end() && !messages.contains(&message) &&
                taken.insert(found->second.item().get()).second)
                messages.emplace(&message, found->second);
        };
        for (const sdb::Network& network : database.networks)
            for (const sdb::Message& message : network.messages) take(message, byName, sentNameOf(message));
        for (const sdb::Network& network : database.networks)
            for (const sdb::Message& message : network.messages) take(message, byId, message.canId());
    }
    /// Of nothing when there is none that users may edit.
    CanTransmitMsg find(const sdb::Message& message) const {
        const auto found = messages.find(&message);
        return found == messages.end() ? CanTransmitMsg() : found->second;
    }

  private:
    std::unordered_map<const sdb::Message*, CanTransmitMsg> messages;
};

using SignalsByIdentifier = std::unordered_map<String, CanTransmitSignal>;

SignalsByIdentifier signalsByIdentifier(const CanTransmitMsg& message) {
    SignalsByIdentifier signals;
    const std::vector<String> identifiers = message.dbcIdentifiers();
    for (size_t index = 0; const CanTransmitSignal& signal : message.signals())
        signals.emplace(identifiers[index++], signal);
    return signals;
}

CanTransmitMsg createSentMessage(const CanTxImport& import, const sdb::Message& message) {
    Setup& setup = *import.task.setup;
    const String wanted = sentNameOf(message);
    const String name = makeUniqueName(setup, TID_OUTPUT, {.prefix = wanted, .baseName = wanted});
    const CanTransmitMsg sent = CanTransmitMsg::create(setup, import.port, name, message.canId());
    sent.setFormat(import.format);
    return sent;
}

/// Each is named in what an import tells at its end.
struct SentChanges {
    quor::StringList leftSignals, otherIds;
};

/// The user may have forgotten them. What has no name of its own has never been in a database.
void noteLeftSignals(const SignalsByIdentifier& former, const sdb::Message& message, quor::StringList& left) {
    for (const auto& [identifier, sent] : former) {
        const bool isKnown = std::ranges::any_of(message.signals, [&](const sdb::Signal& signal) {
            return identifier == String(signal.properties.name);
        });
        if (!isKnown && !sent.identifier().empty())
            left.push_back(translate("%0 (%1)").arg(identifier).arg(sent.message().name()));
    }
}

void importSentMessage(const CanTxImport& import, const sdb::Message& message, const SentMessages& present,
                       const ChannelsOfSignals& channels, SentChanges& changes) {
    const auto isWanted = [&](const sdb::Signal& signal) {
        return signal.selected && hasTxLayout(signal.properties, import.format);
    };
    const uint8_t rate = message.transmitRateCode();
    if (std::ranges::none_of(message.signals, isWanted)) return;
    const CanTransmitMsg known = present.find(message);
    const CanTransmitMsg sent = known ? known : createSentMessage(import, message);
    const auto fits = [&](const sdb::Signal& signal) {
        return !isWanted(signal) || hasTxLayout(signal.properties, sent.format());
    };
    if (!std::ranges::all_of(message.signals, fits))
        throw quor::Exception(translate("The message '%0' is byte-aligned, and some of its signals in this "
                                        "file aren't. Remove the message and import it again.")
                                  .arg(sent.name()));
    if (sent.canId() != message.canId()) {
        changes.otherIds.push_back(translate("%0 (%1 => %2)")
                                       .arg(sent.name())
                                       .arg(canIdDisplayText(sent.canId()))
                                       .arg(canIdDisplayText(message.canId())));
        sent.setCanId(message.canId());
    }
    if (!known || message.cycleTimeMs() != 0) sent.setRate(rate);
    sent.setCanFd(message.isCanFd());
    sent.setDlc(uint8_t(std::min<int>(message.dlc, quor::CanBitField::fdBytes)));
    SignalsByIdentifier former = signalsByIdentifier(sent);
    for (const sdb::Signal& signal : message.signals) {
        if (!isWanted(signal)) continue;
        const auto same = former.extract(String(signal.properties.name));
        writeSentSignal(same ? same.mapped() : sent.addSignal(), signal, channels.at(&signal));
    }
    noteLeftSignals(former, message, changes.leftSignals);
}

} // namespace

void writeSentSignal(const CanTransmitSignal& sent, const sdb::Signal& signal,
                     const quor::RCPtr<SetupItem>& channel) {
    const sdb::SignalProperties& told = signal.properties;
    sent.setIdentifier(String(told.name));
    sent.setExportUnits(String(told.unit));
    placeImportedSignal(sent, signal);
    if (sent.isCounterOrCrc()) return;
    const sdb::AttributeValue* const units = signal.attributes.find(sdb::unitsAttribute);
    const bool hasOwnUnits = units && units->type == sdb::AttributeType::String;
    const quor::units::UnitID unit = hasOwnUnits ? quor::units::UnitID::fromText(String(units->text))
                                                 : quor::units::UnitID{String(told.unit)};
    if (!unit.isEmpty()) sent.setUnits(namedUnits(sent.item()->getSetup(), unit));
    // A missing channel may come back.
    if (channel || !sent.lostSourceChannel()) sent.setSourceChannel(channel);
    sent.setScaling({told.factor, told.offset});
}

bool isDbcTxLayout(const sdb::SignalProperties& signal) {
    if (signal.isMultiplexor || signal.isMultiplexed || signal.startBit >= 8 * quor::CanBitField::fdBytes)
        return false;
    if (signal.valueType == sdb::SignalValueType::Float) return signal.length == 32;
    if (signal.valueType == sdb::SignalValueType::Double) return signal.length == 64;
    return signal.length >= 1 && signal.length <= CanTransmitSignal::mostBits;
}

bool isByteAlignedTxLayout(const sdb::SignalProperties& signal) {
    return isDbcTxLayout(signal) && byteAlignedEncoding(signal) && byteAlignedPosition(signal);
}

std::optional<CanTransmitType> byteAlignedEncoding(const sdb::SignalProperties& signal) {
    using enum CanTransmitType;
    const auto ordered = [&](CanTransmitType little, CanTransmitType big) {
        return signal.bigEndian ? big : little;
    };
    if (signal.valueType == sdb::SignalValueType::Float) return ordered(FloatLE, FloatBE);
    if (signal.valueType == sdb::SignalValueType::Double) return ordered(DoubleLE, DoubleBE);
    if (signal.length == 8) return signal.isSigned ? Int8 : UInt8;
    if (signal.length == 16) return signal.isSigned ? ordered(Int16LE, Int16BE) : ordered(UInt16LE, UInt16BE);
    if (signal.length == 32) return signal.isSigned ? ordered(Int32LE, Int32BE) : ordered(UInt32LE, UInt32BE);
    if (signal.length == 64) return signal.isSigned ? ordered(Int64LE, Int64BE) : ordered(UInt64LE, UInt64BE);
    return std::nullopt;
}

std::optional<uint16_t> byteAlignedPosition(const sdb::SignalProperties& signal) {
    if (signal.bitField().offset % 8 != 0) return std::nullopt;
    return uint16_t(signal.startBit / 8);
}

void validateTxSignals(ImportDbcModel& model, Setup& setup, uint32_t port) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    const auto isSendable = [&](const sdb::Signal& signal) {
        return supportsCanTransmit(display) &&
               hasTxLayout(signal.properties, preferredCanTransmitFormat(display));
    };
    const ChannelsByIdentifier channels(setup);
    for (ImportDbcModel::Node* const row : model.signalRows()) {
        const sdb::Signal& signal = *row->value.as<sdb::Signal>();
        if (isSendable(signal)) row->value.channel = channels.find(signal);
    }
    model.refuseSignals([&](const sdb::Signal& signal) -> String {
        if (isSendable(signal)) return ImportDbc::refusalOfPlace(signal);
        return translate("This signal uses multiplexing or a CAN Tx bit layout unsupported by this display.");
    });
    chooseSentChannels(model, setup, port);
}

void chooseSentChannels(ImportDbcModel& model, const Setup& setup, uint32_t port) {
    const SentMessages present(setup, port, model.database());
    std::unordered_map<const sdb::Message*, SignalsByIdentifier> sent;
    for (ImportDbcModel::Node* const row : model.signalRows()) {
        const sdb::Signal& signal = *row->value.as<sdb::Signal>();
        if (row->value.isRefused) continue;
        const auto [known, isNew] = sent.try_emplace(&signal.message);
        if (isNew) known->second = signalsByIdentifier(present.find(signal.message));
        const auto same = known->second.find(String(signal.properties.name));
        if (same == known->second.end()) continue;
        if (SetupChannel* const channel = channelOfItem(same->second.sourceChannel()))
            row->value.channel = channel;
    }
}

std::optional<CanTransmitFormat> settledTxImportFormat(const Setup& setup) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    if (!supportsCanTransmit(display))
        throw quor::Exception(translate("CAN transmit is not supported by this display"));
    const bool hasBoth = supportsCanTransmit(display, CanTransmitFormat::Dbc) &&
                         supportsCanTransmit(display, CanTransmitFormat::ByteAligned);
    if (hasBoth && std::ranges::none_of(CanTransmitMsg::listAll(setup), &CanTransmitMsg::isDbcFormat))
        return std::nullopt;
    return preferredCanTransmitFormat(display);
}

TransferLog CanTxImport::run() const {
    if (isCanPortProtected(*task.setup, int(port)))
        throw quor::Exception(
            translate("Protected Model IPC signals can only be replaced by importing a JWX Model package."));
    ChannelsOfSignals channels;
    quor::StringList refused;
    for (const ImportDbcModel::Node* const row : model.signalRows()) {
        const sdb::Signal* const signal = row->value.as<sdb::Signal>();
        if (signal->selected && format == CanTransmitFormat::ByteAligned &&
            !hasTxLayout(signal->properties, format))
            refused.push_back(String(signal->properties.name));
        channels[signal] = row->value.channel ? row->value.channel->item() : nullptr;
    }
    if (!refused.empty())
        throw quor::Exception(translate("Selected signals cannot be represented in byte-aligned format. "
                                        "Choose DBC format or deselect those signals.") +
                              "\n" + listOfNames(std::move(refused)));
    SentChanges changes;
    runAsStep(*task.setup, task.title, [&] {
        const SentMessages present(*task.setup, port, model.database());
        const std::vector<const sdb::Message*> messages = model.database().selectedMessages();
        for (size_t done = 0; done < messages.size();) {
            importSentMessage(*this, *messages[done], present, channels, changes);
            progress(double(++done) / double(messages.size()));
        }
    });
    TransferLog log;
    const auto tell = [&](const String& text, quor::StringList& names) {
        if (names.empty()) return;
        std::ranges::sort(names);
        log.emplace_back(quor::logging::Level::Warning,
                         text.arg(port + 1).arg(listOfNames(std::move(names))));
    };
    tell(translate("Signals that the database doesn't have stay in the messages that port %0 sends: %1"),
         changes.leftSignals);
    tell(translate("Messages that port %0 sends have other CAN IDs now: %1"), changes.otherIds);
    return log;
}
