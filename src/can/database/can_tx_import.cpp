/*
 * Turns selected signals of a DBC model into transmit messages of a setup. validateTxSignals()
 * pairs sendable rows with channels by name and gives reasons for refusing others, and
 * settledTxImportFormat() tells whether the format is fixed or still open. CanTxImport::run()
 * checks the port and the layouts before it changes anything, then creates the messages in one
 * step. The writing code depends on those layout checks, as it uses optional encodings and
 * positions without testing them.
 */
#include "can/database/can_tx_import.h"

#include <algorithm>
#include <unordered_map>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "can/layout/dbc_identifier.h"
#include "can/transmit/can_transmit_signal_properties.h"
#include "framework/base/characters.h"
#include "framework/base/exception.h"
#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/foreign_units.h"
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

/// Finds the channel for a signal's name in a DBC file.
class ChannelsByIdentifier {
  public:
    explicit ChannelsByIdentifier(Setup& setup) {
        for (const auto& channel : setup.part<UnifiedChannelModel>().rows()) {
            SetupChannel* const number = channel->firstMatching(canTransmitSourceFilter);
            if (!number) continue;
            const std::string identifier = toDbcIdentifier(channel->name());
            // try_emplace() keeps the first channel if several names lead to the same identifier,
            // so the order of the rows decides.
            exact.try_emplace(identifier, number);
            anyCase.try_emplace(lowerIdentifier(identifier), number);
        }
    }

    SetupChannel* find(const std::string& identifier) const {
        // An exact match wins over one that ignores case. With the channels RPM and rpm in this
        // order, the signal rpm finds the second, while Rpm finds the first.
        if (const auto found = exact.find(identifier); found != exact.end()) return found->second;
        const auto found = anyCase.find(lowerIdentifier(identifier));
        return found == anyCase.end() ? nullptr : found->second;
    }

  private:
    std::unordered_map<std::string, SetupChannel*> exact, anyCase;
};

/// Sets the place and the type of a sent signal. Counters and CRCs keep their type.
void placeImportedSignal(const CanTransmitSignal& sent, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    const bool isNumber = !sent.isNamedByEncoding();
    if (!sent.isDbcSignal()) {
        // Both optionals hold a value here only if the signal has passed isByteAlignedTxLayout(),
        // so callers must check the layout first.
        if (isNumber) sent.setType(*byteAlignedEncoding(told));
        sent.setBytePosition(*byteAlignedPosition(told));
        return;
    }
    // In the DBC format, the data type and bit length below describe the number, so the type is
    // UInt8 whatever the real width.
    if (isNumber) sent.setType(CanTransmitType::UInt8);
    sent.setDbcDataType(signal.layout().dataType);
    sent.setStartBit(told.startBit);
    sent.setBitLength(told.length);
    sent.setByteOrder(told.bitField().endian);
}

void importSentMessage(const CanTxImport& import, const sdb::Message& message,
                       const ChannelsOfSignals& channels) {
    const auto isWanted = [&](const sdb::Signal& signal) {
        return signal.selected && hasTxLayout(signal.properties, import.format);
    };
    const uint8_t rate = message.transmitRateCode();
    // Leaves before the message is created, so a message without wanted signals adds nothing to
    // the setup.
    if (std::ranges::none_of(message.signals, isWanted)) return;
    Setup& setup = *import.task.setup;
    const String name = makeUniqueName(setup, TID_OUTPUT, {.prefix = withPlainEnding(String(message.name))});
    const CanTransmitMsg sent = CanTransmitMsg::create(setup, import.port, name, message.canId(), rate);
    sent.setFormat(import.format);
    sent.setCanFd(message.isCanFd());
    // The length is limited before it is narrowed; otherwise 300 would wrap to 44 in a uint8_t.
    sent.setDlc(uint8_t(std::min<int>(message.dlc, quor::CanBitField::fdBytes)));
    // at() throws for an unknown signal. The map from run() has an entry for each signal row, with
    // null where no channel was found.
    for (const sdb::Signal& signal : message.signals)
        if (isWanted(signal)) writeSentSignal(sent.addSignal(), signal, channels.at(&signal));
}

} // namespace

void writeSentSignal(const CanTransmitSignal& sent, const sdb::Signal& signal,
                     const quor::RCPtr<SetupItem>& channel) {
    const sdb::SignalProperties& told = signal.properties;
    sent.setIdentifier(String(told.name));
    sent.setExportUnits(String(told.unit));
    placeImportedSignal(sent, signal);
    // Counters and CRCs get an identifier, an export unit and a place, but no source channel,
    // units or scaling.
    if (sent.isCounterOrCrc()) return;
    const sdb::AttributeValue* const units = signal.attributes.find(sdb::unitsAttribute);
    // The units attribute names a unit exactly, as in "pressure:kPa", so it is preferred to the
    // free text of the DBC unit.
    const bool hasOwnUnits = units && units->type == sdb::AttributeType::String;
    const quor::units::UnitID unit = hasOwnUnits ? quor::units::UnitID::fromText(String(units->text))
                                                 : quor::units::UnitID{String(told.unit)};
    if (!unit.isEmpty()) sent.setUnits(unitsOfDatabase(namedUnits(sent.item()->getSetup(), unit)));
    sent.setSourceChannel(channel);
    sent.setScaling({told.factor, told.offset});
}

bool isDbcTxLayout(const sdb::SignalProperties& signal) {
    if (signal.isMultiplexor || signal.isMultiplexed || signal.startBit >= 8 * quor::CanBitField::fdBytes)
        return false;
    // A float must have exactly the width of its type, whereas an integer may have any length from
    // 1 bit up to the limit.
    if (signal.valueType == sdb::SignalValueType::Float) return signal.length == 32;
    if (signal.valueType == sdb::SignalValueType::Double) return signal.length == 64;
    return signal.length >= 1 && signal.length <= CanTransmitSignal::mostBits;
}

bool isByteAlignedTxLayout(const sdb::SignalProperties& signal) {
    // The optionals are tested for presence, not for their content, so byte position 0 is
    // accepted.
    return isDbcTxLayout(signal) && byteAlignedEncoding(signal) && byteAlignedPosition(signal);
}

std::optional<CanTransmitType> byteAlignedEncoding(const sdb::SignalProperties& signal) {
    using enum CanTransmitType;
    const auto ordered = [&](CanTransmitType little, CanTransmitType big) {
        return signal.bigEndian ? big : little;
    };
    if (signal.valueType == sdb::SignalValueType::Float) return ordered(FloatLE, FloatBE);
    if (signal.valueType == sdb::SignalValueType::Double) return ordered(DoubleLE, DoubleBE);
    // A single byte has no byte order, so only the sign matters here. Lengths such as 12 match
    // none of these cases and give an empty result.
    if (signal.length == 8) return signal.isSigned ? Int8 : UInt8;
    if (signal.length == 16) return signal.isSigned ? ordered(Int16LE, Int16BE) : ordered(UInt16LE, UInt16BE);
    if (signal.length == 32) return signal.isSigned ? ordered(Int32LE, Int32BE) : ordered(UInt32LE, UInt32BE);
    if (signal.length == 64) return signal.isSigned ? ordered(Int64LE, Int64BE) : ordered(UInt64LE, UInt64BE);
    return std::nullopt;
}

std::optional<uint16_t> byteAlignedPosition(const sdb::SignalProperties& signal) {
    // Alignment is judged by the field's offset, because the start bit of a big-endian signal in a
    // DBC file is its most significant bit. A signal in bytes 2 and 3 then starts at bit 23, which
    // is no multiple of 8, yet 23 / 8 still gives byte 2.
    if (signal.bitField().offset % 8 != 0) return std::nullopt;
    return uint16_t(signal.startBit / 8);
}

void validateTxSignals(ImportDbcModel& model, Setup& setup) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    const auto isSendable = [&](const sdb::Signal& signal) {
        return supportsCanTransmit(display) &&
               hasTxLayout(signal.properties, preferredCanTransmitFormat(display));
    };
    const ChannelsByIdentifier channels(setup);
    for (ImportDbcModel::Node* const row : model.signalRows()) {
        const sdb::Signal& signal = *row->value.as<sdb::Signal>();
        if (isSendable(signal)) row->value.channel = channels.find(signal.properties.name);
    }
    // Uses the same test as the pairing above, so a row without a sendable layout gets a reason
    // here and no channel there.
    model.refuseSignals([&](const sdb::Signal& signal) -> String {
        if (isSendable(signal)) return ImportDbc::refusalOfFrame(signal, display);
        return translate("This signal uses multiplexing or a CAN Tx bit layout unsupported by this display.");
    });
}

std::optional<CanTransmitFormat> settledTxImportFormat(const Setup& setup) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    if (!supportsCanTransmit(display))
        throw quor::Exception(translate("CAN transmit is not supported by this display"));
    const bool hasBoth = supportsCanTransmit(display, CanTransmitFormat::Dbc) &&
                         supportsCanTransmit(display, CanTransmitFormat::ByteAligned);
    // The choice stays open only if the display takes both formats and no existing transmit
    // message uses DBC. Once one does, the preferred format applies.
    if (hasBoth && std::ranges::none_of(CanTransmitMsg::listAll(setup), &CanTransmitMsg::isDbcFormat))
        return std::nullopt;
    return preferredCanTransmitFormat(display);
}

void CanTxImport::run() const {
    if (isCanPortProtected(*task.setup, int(port)))
        throw quor::Exception(
            translate("Protected Model IPC signals can only be replaced by importing a JWX Model package."));
    ChannelsOfSignals channels;
    quor::StringList refused;
    for (const ImportDbcModel::Node* const row : model.signalRows()) {
        const sdb::Signal* const signal = row->value.as<sdb::Signal>();
        // Unsuitable signals are gathered rather than thrown at once, so that the message can list
        // them together. For the DBC format there is no such list; importSentMessage() passes over
        // signals that don't fit.
        if (signal->selected && format == CanTransmitFormat::ByteAligned &&
            !hasTxLayout(signal->properties, format))
            refused.push_back(String(signal->properties.name));
        channels[signal] = row->value.channel ? row->value.channel->item() : nullptr;
    }
    // Comes before runAsStep(), so a refused import leaves the setup unchanged.
    if (!refused.empty())
        throw quor::Exception(translate("Selected signals cannot be represented in byte-aligned format. "
                                        "Choose DBC format or deselect those signals.") +
                              "\n" + listOfNames(std::move(refused)));
    runAsStep(*task.setup, task.title, [&] {
        const std::vector<const sdb::Message*> messages = model.database().selectedMessages();
        for (size_t done = 0; done < messages.size();) {
            importSentMessage(*this, *messages[done], channels);
            // The count rises only after the message has been imported, so four messages report
            // 0.25, 0.5, 0.75 and 1.
            progress(double(++done) / double(messages.size()));
        }
    });
}
