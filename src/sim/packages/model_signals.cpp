/*
 * Reads the DBC files of a model package, checks them, and turns them into received sources and
 * sent messages on the model's port. `parseDbcList` checks the files of one direction by
 * themselves, and `checkFramesAgainstSetup` then compares both directions with the setup; neither
 * changes it. The write and remove functions come later, inside the caller's undo step. Frames and
 * signals are passed on as pointers into `Databases`, so these must outlive each list made from
 * them. Sent signals find their channels by `matchKey`, which is why received signals are handled
 * first.
 */
#include "sim/packages/model_signals.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "can/database/can_tx_import.h"
#include "can/database/dbc_reader.h"
#include "can/database/import_can.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "framework/base/shortest_text.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/unique_name.h"

using quor::RCPtr;
using quor::String;

namespace JwModelPackageLocal {
namespace {

/// Returns the length of a frame in bytes; empty if the length is impossible. Some packages have the length
/// codes of CAN FD in place of bytes. Only the number 12 can mean both.
std::optional<uint16_t> payloadBytes(const sdb::Message& frame, bool is12InBytes) {
    // The index is the length code and the entry is the number of bytes. Codes 0 to 8 mean
    // themselves; code 9 means 12 bytes and code 15 means 64.
    constexpr uint16_t lengthsOfCodes[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 12, 16, 20, 24, 32, 48, 64};
    if (frame.dlc <= quor::CanBitField::classicBytes) return frame.dlc;
    // A longer payload exists only in CAN FD, so a classic frame with 9 or more has no valid
    // length.
    if (!frame.isCanFd()) return std::nullopt;
    // A 13 gives 32 bytes in any case, as no CAN FD frame has 13 bytes. A 12 gives 24 bytes,
    // unless the file is known to count in bytes; then it falls through to the last line and stays
    // 12.
    if (frame.dlc < std::size(lengthsOfCodes) && !(frame.dlc == 12 && is12InBytes))
        return lengthsOfCodes[frame.dlc];
    // What remains must be a length that CAN FD has. 20 is returned as it is, while 21 would be
    // rounded up to 24 and is therefore refused.
    return roundUpToCanFdLength(frame.dlc) == frame.dlc ? std::optional(frame.dlc) : std::nullopt;
}

/// True if a frame of the file has a length that can't be a code.
bool tellsBytes(const sdb::Database& database) {
    constexpr int largestCode = 15;
    // The whole file is searched, because a frame with 12 can't tell by itself. If another frame
    // has 32, the file counts in bytes and the 12 means 12 bytes.
    return std::ranges::any_of(database.networks, [](const sdb::Network& network) {
        return std::ranges::any_of(network.messages,
                                   [](const sdb::Message& frame) { return frame.dlc > largestCode; });
    });
}

/// Returns the positions of a signal's bits, beginning with the start bit.
std::vector<int> bitPositions(const sdb::SignalProperties& signal) {
    const quor::CanBitField field = signal.bitField();
    std::vector<int> positions;
    for (int step = 0; step < field.length; ++step)
        positions.push_back(field.position(signal.bigEndian ? field.length - 1 - step : step));
    return positions;
}

/// Checks each DBC file of one direction, and compares it with the others.
class DbcListChecker {
  public:
    // Use one checker for each direction. Its maps are kept between calls of `parse`, so a second
    // file is also compared with the first.
    explicit DbcListChecker(Diagnostics& diagnostics) : diagnostics(diagnostics) {}

    /// Reads a file. Null if a problem was reported.
    std::unique_ptr<sdb::Database> parse(const DbcReference& file) {
        const DiagnosticsContext inFile(diagnostics, file.path);
        // Errors are counted from here, so that a problem in an earlier file doesn't reject this
        // one.
        const uint64_t errorsBefore = diagnostics.errorCount();
        auto database = std::make_unique<sdb::Database>();
        if (!diagnostics.check(read(*database, file.bytes),
                               "DBC file '%0' is empty or cannot be parsed as a DBC definition. Ask the "
                               "model supplier to check its DBC syntax and supply a complete file.",
                               file.path))
            return nullptr;
        size_t frameCount = 0;
        // This must be decided before the loop, which replaces codes by bytes. A frame with code
        // 13 becomes 32 there, and would then look like proof that the file counts in bytes.
        const bool is12InBytes = tellsBytes(*database);
        for (sdb::Network& network : database->networks) {
            frameCount += network.messages.size();
            for (sdb::Message& frame : network.messages) {
                const std::optional<uint16_t> bytes = payloadBytes(frame, is12InBytes);
                checkFrame(frame, bytes, file.path);
                // From here on `dlc` is in bytes, and later functions rely on that. An impossible
                // length keeps its number, but `checkFrame` has reported it, so the file isn't
                // returned.
                frame.dlc = bytes.value_or(frame.dlc);
            }
        }
        diagnostics.check(frameCount != 0,
                          "DBC file '%0' contains no CAN frames. Ask the model supplier to include frame "
                          "definitions or remove the file reference.",
                          file.path);
        // The file is given up only at its end, after all its frames have been checked and their
        // problems reported.
        return diagnostics.errorCount() == errorsBefore ? std::move(database) : nullptr;
    }

  private:
    static bool read(sdb::Database& database, const std::string& text) {
        // One signal that isn't `selected` is enough to treat the whole file as unreadable.
        const auto isWhole = [](const sdb::Message& frame) {
            return std::ranges::all_of(frame.signals, &sdb::Signal::selected);
        };
        // An exception from the reader gives the same result as bad syntax, so `parse` has a
        // single message for both and goes on with the other files.
        try {
            return !text.empty() && sdb::dbc::read(database, text) &&
                   std::ranges::all_of(database.networks, [&](const sdb::Network& network) {
                       return std::ranges::all_of(network.messages, isWhole);
                   });
        } catch (const quor::Exception&) {
            return false;
        } catch (const std::exception&) {
            return false;
        }
    }

    void checkFrame(const sdb::Message& frame, std::optional<uint16_t> bytes, const String& path) {
        const String described = describeFrame(frame);
        const String definer = path + ": " + described;
        diagnostics.check(
            (frame.id & ~sdb::Message::extendedFlag) <= (frame.isExtended() ? 0x1FFFFFFFu : 0x7FFu),
            "%0 has an out-of-range CAN identifier. Standard IDs must be 0x000 to 0x7FF and extended IDs "
            "0x00000000 to 0x1FFFFFFF. Ask the model supplier to correct the ID.",
            described);
        // The key still contains the extended flag, so a standard and an extended frame may share
        // the same number. `try_emplace` keeps the first definer, and a third duplicate is
        // compared with that one, too.
        const auto [first, isNew] = identifiers.try_emplace(frame.id, definer);
        diagnostics.check(isNew,
                          "Duplicate CAN identifier in %0 in '%1'; it is already defined by %2. Ask the "
                          "model supplier to assign unique CAN IDs within each DBC direction.",
                          described, path, first->second);
        diagnostics.check(!frame.signals.empty(),
                          "%0 has no signals. Ask the model supplier to add its signal definitions or remove "
                          "the empty frame.",
                          described);
        // The checks above don't need the length. Those of the signals do, and `*bytes` below
        // would be invalid without this return.
        if (!diagnostics.check(bytes.has_value(),
                               "%0 uses DLC %1; the maximum is %2 for this frame format. Ask the model "
                               "supplier to correct the frame length.",
                               described, frame.dlc, frame.isCanFd() ? 15 : 8))
            return;
        for (size_t index = 0; index < frame.signals.size(); ++index) {
            const sdb::SignalProperties& signal = frame.signals[index].properties;
            diagnostics.check(!signal.name.empty(),
                              "Signal %0 in %1 has an empty name. Ask the model supplier to give every "
                              "signal a unique name.",
                              index, described);
            // Names must be unique in the whole direction and not just within a frame. "Speed" in
            // one file and "SPEED" in another are a duplicate.
            const auto [earlier, isNewName] = signalNames.try_emplace(String(signal.name).lower(), definer);
            diagnostics.check(isNewName,
                              "Signal '%0' in %1 duplicates a signal name in %2 (matching ignores letter "
                              "case). Ask the model supplier to rename one of these signals.",
                              signal.name, described, earlier->second);
            checkEncoding(signal, described, 8 * *bytes);
        }
    }

    void checkEncoding(const sdb::SignalProperties& signal, const String& described, int payloadBits) {
        diagnostics.check(std::isfinite(signal.factor) && std::isfinite(signal.offset),
                          "Signal '%0' in %1 has nonfinite scaling: factor=%2, offset=%3. Ask the model "
                          "supplier to use finite numeric scaling values.",
                          signal.name, described, quor::shortestText(signal.factor),
                          quor::shortestText(signal.offset));
        // Integers may have any length here. A float needs exactly 32 bits, and the remaining
        // type, double, needs 64.
        diagnostics.check(
            signal.valueType == sdb::SignalValueType::Integer ||
                signal.length == (signal.valueType == sdb::SignalValueType::Float ? 32 : 64),
            "Floating-point signal '%0' in %1 uses %2 bits. IEEE float signals require 32 bits and double "
            "signals require 64 bits. Ask the model supplier to correct its type or length.",
            signal.name, described, signal.length);
        // The return keeps `bitPositions` from working with an impossible length.
        if (!diagnostics.check(signal.length >= 1 && signal.length <= 64,
                               "Signal '%0' in %1 has bit length %2; supported lengths are 1 to 64. Ask the "
                               "model supplier to correct the signal length.",
                               signal.name, described, signal.length))
            return;
        // The first bit outside ends the loop, so a signal is reported once. A little-endian
        // signal of 16 bits from bit 56 covers bits 56 to 71; in a frame of 8 bytes the report
        // names bit 64.
        for (const int position : bitPositions(signal))
            if (!diagnostics.check(
                    position < payloadBits,
                    "Signal '%0' in %1 reaches bit %2 beyond the %3-bit payload (start bit=%4, length=%5). "
                    "Ask the model supplier to correct the start bit, byte order, bit length or frame DLC.",
                    signal.name, described, position, payloadBits, signal.startBit, signal.length))
                return;
    }

    Diagnostics& diagnostics;
    // The identifiers and names found so far, and where each was first defined.
    std::unordered_map<uint32_t, String> identifiers;
    std::unordered_map<String, String> signalNames;
};

// Returns the outputs that can feed a sent signal. Transmit messages are outputs, too, and are
// left out. An output without a stored type counts as numeric.
std::vector<RCPtr<SetupItem>> numericOutputs(const Setup& setup) {
    constexpr uint64_t numberType = 1;
    std::vector<RCPtr<SetupItem>> outputs = getChannelItems(setup);
    std::erase_if(outputs, [](const RCPtr<SetupItem>& item) {
        return item->getTid() != TID_OUTPUT || CanTransmitMsg(item) ||
               (item->hasValue(VID_OUTPUT_TYPE) && item->getInteger(VID_OUTPUT_TYPE) != numberType);
    });
    return outputs;
}

/// Checks whether frames fit into the setup. Channels of the setup's present model don't count, as they will
/// be replaced.
class SetupFitChecker {
  public:
    SetupFitChecker(const Setup& setup, const Databases& receive, Diagnostics& diagnostics)
        : display(setup.getDisplayType()), diagnostics(diagnostics) {
        std::vector<ImportedSignal> signals = signalsOf(receive);
        // This fills in `source` for signals that the setup already has on the model's port. The
        // list itself is temporary, but `knownSignals` keeps the addresses of the signals in
        // `receive`, so `receive` must outlive the checker.
        findSources(signals, setup, modelCanPort);
        for (const ImportedSignal& each : signals)
            if (each.source) knownSignals.insert(each.signal);
        for (const RCPtr<SetupItem>& source : modelSources(setup)) {
            ownSources.insert(source);
            // The map leads from a channel back to its source, because the later checks start from
            // a channel and ask whether it belongs to the model.
            for (const RCPtr<SetupItem>& channel : channelsReading(source)) sourceOfChannel[channel] = source;
        }
        for (const RCPtr<SetupItem>& item : getChannelItems(setup)) {
            if (item->getTid() == TID_SOURCE) sources.try_emplace(item->getString(VID_NAME), item);
            if (item->getTid() == TID_OUTPUT) outputs.try_emplace(item->getString(VID_NAME), item);
        }
        // The names of the model's own messages count as free. `removeModelMessages` removes a
        // message whose name a receive signal needs.
        for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, modelCanPort))
            outputs.erase(message.item()->getString(VID_NAME));
        // Channels of the present model are left out here, as the new package may no longer have
        // them. `checkReceiveFrame` adds the names of those that the package brings.
        for (const RCPtr<SetupItem>& output : numericOutputs(setup))
            if (!modelSourceOf(output)) addNumericName(output->getString(VID_NAME));
    }

    void checkReceiveFrame(const sdb::Message& frame) {
        diagnostics.check(!frame.isCanFd() || display.hasCANFD,
                          "Receive %0 uses CAN FD, which display '%1' does not support. Use a compatible "
                          "display or ask the model supplier for a model without CAN FD.",
                          describeFrame(frame), display.name);
        for (const sdb::Signal& signal : frame.signals) {
            const String name = signal.properties.name;
            const String numberName = name + ChannelSuffix::value;
            // An enumerated signal has its text under the plain name, and its number in a second
            // channel with the suffix. Only the numeric one can feed a sent signal.
            const bool isText =
                ImportCan::channelKind(signal.properties) == ImportCan::ChannelKind::Enumerated;
            const String& numeric = isText ? numberName : name;
            if (knownSignals.contains(&signal)) { // the signal keeps its channel, which may have any name
                // The name is added only if nothing matches it yet. A second entry under the same
                // key would make the match look ambiguous.
                if (!numericNames.contains(matchKey(numeric))) addNumericName(numeric);
                continue;
            }
            // If shortening for a channel changes the name, the signal is refused, as the channel
            // would no longer have the signal's name.
            diagnostics.check(ImportCan::channelNameFor(name) == name,
                              "JWX Model receive signal '%0' has a name that is too long for a channel. Ask "
                              "the model supplier to shorten it, then import the model again.",
                              name);
            const RCPtr<SetupItem> source = find(sources, name);
            // A source of the same name is accepted if it is on the model's port, because the
            // import replaces it.
            diagnostics.check(
                !source || ownSources.contains(source),
                "JWX Model receive signal '%0' has the same name as an existing source. Rename the existing "
                "source, or ask the model supplier to rename the signal, then import the model again.",
                name);
            // Both names are checked for each new signal, whether or not it is enumerated.
            for (const String& channelName : {name, numberName}) {
                const RCPtr<SetupItem> output = find(outputs, channelName);
                // A channel that already has the name is accepted only if it belongs to the
                // model's source of this signal: it reads the source directly, or its primary
                // channel does.
                diagnostics.check(!output || (source && (output->getReference(RID_INPUT) == source ||
                                                         modelSourceOf(output) == source)),
                                  "JWX Model receive signal '%0' needs a channel named '%1', but that name "
                                  "is already used by an existing channel. Rename the existing, or ask the "
                                  "model supplier to rename the signal, then import the model again.",
                                  name, channelName);
            }
            addNumericName(numeric);
        }
    }

    void checkTransmitFrame(const sdb::Message& frame) {
        const String described = describeFrame(frame);
        diagnostics.check(supportsCanTransmit(display, CanTransmitFormat::Dbc),
                          "Transmit %0 requires DBC transmission, which display '%1' does not support. Use a "
                          "compatible display or obtain a model without transmit signals.",
                          described, display.name);
        diagnostics.check(!frame.isCanFd() || display.hasCANFD,
                          "Transmit %0 uses CAN FD, which display '%1' does not support. Use a compatible "
                          "display or obtain a model without CAN FD.",
                          described, display.name);
        // Maps each used bit of this frame to the first signal that claims it. The names belong to
        // the frame, which outlives the map.
        std::map<int, const std::string*> signalsOfBits;
        for (const sdb::Signal& each : frame.signals) {
            const sdb::SignalProperties& signal = each.properties;
            diagnostics.check(!signal.isMultiplexed && !signal.isMultiplexor && signal.factor != 0,
                              "Transmit signal '%0' in %1 has multiplexed=%2, multiplexor=%3, scale "
                              "factor=%4. Multiplexing and zero scaling are unsupported; ask the model "
                              "supplier to remove multiplexing and use a nonzero scale factor.",
                              signal.name, described, int(signal.isMultiplexed), int(signal.isMultiplexor),
                              quor::shortestText(signal.factor));
            checkHasOneChannel(signal.name, described);
            bool isApart = true;
            for (const int position : bitPositions(signal)) {
                const auto [user, isFree] = signalsOfBits.try_emplace(position, &signal.name);
                // After the first overlap the check is skipped, but the loop goes on, so that the
                // remaining bits are still entered for later signals. Two signals that share eight
                // bits give one message and not eight.
                isApart =
                    isApart && diagnostics.check(
                                   isFree,
                                   "Transmit signal '%0' overlaps signal '%1' at bit %2 in %3. Ask the model "
                                   "supplier to correct the signal bit positions in the transmit DBC file.",
                                   signal.name, *user->second, position, described);
            }
        }
    }

  private:
    using ItemsByName = std::unordered_map<String, RCPtr<SetupItem>>;

    static RCPtr<SetupItem> find(const ItemsByName& items, const String& name) {
        const auto found = items.find(name);
        return found == items.end() ? nullptr : found->second;
    }

    /// Returns the model's source that an output reads; null if there is none.
    RCPtr<SetupItem> modelSourceOf(const RCPtr<SetupItem>& output) const {
        // The search uses the primary channel, so that a companion is also recognized as part of
        // the model.
        const auto found = sourceOfChannel.find(primaryChannelItem(output));
        return found == sourceOfChannel.end() ? nullptr : found->second;
    }

    // The original spellings are stored under the common key, because the message about several
    // matches lists them.
    void addNumericName(const String& name) { numericNames[matchKey(name)].push_back(name); }

    void checkHasOneChannel(const String& signalName, const String& described) {
        // For an unknown name this creates an empty list, and `contains` in `checkReceiveFrame`
        // would then find the key. This is one more reason to check all receive frames first.
        const std::vector<String>& names = numericNames[matchKey(signalName)];
        diagnostics.check(
            !names.empty(),
            "JWX Model transmit signal '%0' in %1 has no matching numeric channel. Create or rename a "
            "numeric channel to match this signal, or ask the model supplier to correct the transmit signal "
            "name. Matching ignores letter case and replaces spaces and punctuation with underscores.",
            signalName, described);
        String list;
        for (const String& name : names) list += name + "\n";
        // Two channels such as "Motor Speed" and "motor_speed" have the same key, so the signal
        // could mean either, and the user has to decide.
        diagnostics.check(names.size() <= 1,
                          "JWX Model transmit signal '%0' in %1 matches more than one numeric "
                          "channel:\n\n%2\nRename the conflicting channels so that only one matches this "
                          "signal, or ask the model supplier to change the signal name. Matching ignores "
                          "letter case and replaces spaces and punctuation with underscores.",
                          signalName, described, list);
    }

    const DisplayTypeInfo& display;
    Diagnostics& diagnostics;
    ItemsByName sources, outputs;
    std::unordered_set<const sdb::Signal*> knownSignals; // signals that the last build had, too
    std::unordered_set<RCPtr<SetupItem>> ownSources;
    std::unordered_map<RCPtr<SetupItem>, RCPtr<SetupItem>> sourceOfChannel;
    std::unordered_map<std::string, std::vector<String>> numericNames; // by their match keys
};

/// Returns the name of the frame for which a message was made. The message itself may have another name.
String frameNameOf(const CanTransmitMsg& message) {
    const String name = message.item()->getString(VID_IDENTIFIER);
    // A message without a stored frame name is matched by its own name.
    return name.empty() ? message.name() : name;
}

CanTransmitMsg createMessage(Setup& setup, const sdb::Message& frame) {
    // The name may differ from the frame's if that is already taken. `writeTransmitMessages`
    // therefore stores the frame's name separately, for `frameNameOf` to find at the next
    // installation.
    const String name = makeUniqueName(setup, TID_OUTPUT, {.prefix = frame.name, .baseName = frame.name});
    const CanTransmitMsg message = CanTransmitMsg::create(setup, modelCanPort, name, frame.canId());
    message.setFormat(CanTransmitFormat::Dbc);
    return message;
}

} // namespace

Databases parseDbcList(const std::vector<DbcReference>& references, Diagnostics& diagnostics) {
    DbcListChecker checker(diagnostics);
    // The set refers to the texts in `references` without copying them.
    std::set<std::string_view> seen;
    Databases databases;
    for (const DbcReference& file : references) {
        // A file with the same contents as an earlier one is skipped, whatever its path is.
        // Otherwise each of its frames would be reported as a duplicate.
        if (!seen.insert(file.bytes).second) continue;
        // A rejected file is left out, but its errors are in `diagnostics`. The caller must look
        // there, as a shorter list doesn't show the failure.
        if (auto database = checker.parse(file)) databases.push_back(std::move(database));
    }
    return databases;
}

std::vector<const sdb::Message*> framesOf(const Databases& databases) {
    std::vector<const sdb::Message*> frames;
    for (const auto& database : databases)
        for (const sdb::Network& network : database->networks)
            for (const sdb::Message& frame : network.messages) frames.push_back(&frame);
    return frames;
}

std::vector<ImportedSignal> signalsOf(const Databases& databases) {
    std::vector<ImportedSignal> signals;
    for (const sdb::Message* const frame : framesOf(databases))
        for (const sdb::Signal& signal : frame->signals)
            signals.push_back({&signal, frame->canId(), signal.properties.name, identityOf(signal, false)});
    return signals;
}

String describeFrame(const sdb::Message& frame) {
    return quor::translate("frame '%0' (CAN ID 0x%1, %2)")
        .arg(String(frame.name))
        .arg(eightDigits(frame.id & ~sdb::Message::extendedFlag))
        .arg(quor::translate(frame.isExtended() ? "extended" : "standard"));
}

std::string matchKey(const String& name) {
    // Both sides of a comparison must go through this function, as the result differs from the
    // visible name in case and punctuation.
    return toDbcIdentifier(name.lower());
}

void checkFramesAgainstSetup(const Setup& setup, const Databases& receive, const Databases& transmit,
                             Diagnostics& diagnostics) {
    SetupFitChecker checker(setup, receive, diagnostics);
    // The receive frames must come first: they add the channels that the import will create, and a
    // transmit signal may refer to one of these.
    for (const sdb::Message* const frame : framesOf(receive)) checker.checkReceiveFrame(*frame);
    for (const sdb::Message* const frame : framesOf(transmit)) checker.checkTransmitFrame(*frame);
}

std::vector<RCPtr<SetupItem>> modelSources(const Setup& setup) {
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, modelCanPort);
    const RCPtr<SetupGroup> sources = equipment ? equipment->findGroup(TID_SOURCE) : nullptr;
    // Without equipment or sources the list is empty, so callers can loop over it without a test.
    return sources ? sources->items() : std::vector<RCPtr<SetupItem>>();
}

void writeTransmitMessages(Setup& setup, const Databases& transmit, Diagnostics& diagnostics) {
    std::unordered_map<std::string, RCPtr<SetupItem>> channels;
    for (const RCPtr<SetupItem>& output : numericOutputs(setup))
        channels.try_emplace(matchKey(output->getString(VID_NAME)), output);
    // Messages are found again by the name of their frame. One that is found is updated in place
    // and keeps its item and its own name, even if its CAN identifier has changed.
    std::unordered_map<String, CanTransmitMsg> former;
    for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, modelCanPort))
        former.emplace(frameNameOf(message), message);

    for (const sdb::Message* const frame : framesOf(transmit)) {
        const auto present = former.find(frame->name);
        const CanTransmitMsg message =
            present != former.end() ? present->second : createMessage(setup, *frame);
        message.item()->changeString(VID_IDENTIFIER, frame->name);
        message.setCanId(frame->canId());
        message.setRate(frame->transmitRateCode());
        message.setCanFd(frame->isCanFd());
        // The cast loses nothing, because `parse` has turned the length into bytes, which are at
        // most 64.
        message.setDlc(uint8_t(frame->dlc));
        std::unordered_map<String, CanTransmitSignal> signals;
        for (const CanTransmitSignal& signal : message.signals())
            signals.emplace(signal.identifier(), signal);
        for (const sdb::Signal& signal : frame->signals) {
            // `extract` takes a signal out of the map when the frame still has it. What is left
            // after the loop are signals that the new frame lacks, and these are removed.
            const auto known = signals.extract(String(signal.properties.name));
            const CanTransmitSignal sent = known ? known.mapped() : message.addSignal();
            const auto named = channels.find(matchKey(signal.properties.name));
            // A channel with a matching name wins. If there is none, a signal that was already
            // sent keeps the channel it had.
            const RCPtr<SetupItem> channel = named != channels.end() ? named->second : sent.sourceChannel();
            if (!channel)
                diagnostics.require(false,
                                    "Transmit signal '%0' in %1 has no usable numeric source channel after "
                                    "RX import. Check the matching channel's source connection and import "
                                    "the model again. The installation will be rolled back.",
                                    signal.properties.name, describeFrame(*frame));
            writeSentSignal(sent, signal, channel);
        }
        for (const auto& [identifier, signal] : signals) signal.remove();
    }
}

// The next two functions remove the last items first, which is faster.

void removeModelMessages(Setup& setup, const Databases& receive, const Databases& transmit) {
    // `staying` holds names of frames, and `needed` holds names that the import wants for
    // channels. If `transmit` is empty, nothing is staying and every message on the port is
    // removed.
    std::unordered_set<String> staying, needed;
    for (const sdb::Message* const frame : framesOf(transmit)) staying.insert(frame->name);
    for (const sdb::Message* const frame : framesOf(receive))
        for (const sdb::Signal& signal : frame->signals) needed.insert(signal.properties.name);
    const std::vector<CanTransmitMsg> messages = CanTransmitMsg::listOnPort(setup, modelCanPort);
    std::for_each(messages.rbegin(), messages.rend(), [&](const CanTransmitMsg& message) {
        // The two tests use different names on purpose: the frame's name decides whether the
        // message still has a use, and the message's own name is the one that could block a
        // channel.
        if (!staying.contains(frameNameOf(message)) || needed.contains(message.name())) message.remove();
    });
}

void removeModelSources(Setup& setup) {
    // The list is a copy, so removing items doesn't disturb the loop.
    const std::vector<RCPtr<SetupItem>> sources = modelSources(setup);
    std::for_each(sources.rbegin(), sources.rend(), [](const RCPtr<SetupItem>& source) {
        // The channels go before their source, while `channelsReading` can still find them through
        // it.
        std::ranges::for_each(channelsReading(source), removeWithCompanions);
        removeChannelItem(*source);
    });
}

} // namespace JwModelPackageLocal
