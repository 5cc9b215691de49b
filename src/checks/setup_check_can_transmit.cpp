/*
 * Checks sent CAN messages and CAN requests, and adds what it finds to the check model. The run
 * takes the due items from dueMessages, which adds sent messages whose port and identifier match a
 * changed received signal. For each message, the signals are checked one by one, then the message
 * as a whole: overlaps, rate, and identifiers shared with other senders or with received signals.
 * The identifier checks use two lookups that live for one run and are filled when first needed, so
 * that their cost isn't repeated for each message.
 */
#include "checks/setup_check_can_transmit.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "can/layout/can_message_layout.h"
#include "can/receive/can_request_item.h"
#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/foreign_units.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/store/can_identifiers.h"

using quor::translate;
using quor::units::UnitID;

namespace {

/// Reports a signal whose channel is missing. Returns true for such a signal.
bool reportLostChannel(SetupCheckModel& model, const CanTransmitMsg& message,
                       const CanTransmitSignal& signal) {
    const std::optional<LostChannel> lost = signal.lostSourceChannel();
    if (!lost) return false;
    const quor::String text = translate("Reference to missing channel \"%1\" from \"%0\".")
                                  .arg(message.name())
                                  .arg(withoutProgramEndings(lost->name));
    // In DBC format a lost channel is just a warning, which fits checkSentSignal: there, such
    // messages may have signals without any channel.
    if (message.isDbcFormat())
        model.addWarning(text, signal.item(), false);
    else
        model.addError(text, signal.item(), false);
    return true;
}

/// Reports a signal that isn't sent in its Export Units. Users of an exported database would take 5 bar for 5
/// kPa.
void checkExportUnits(SetupCheckModel& model, const CanTransmitMsg& message,
                      const CanTransmitSignal& signal) {
    const Setup& setup = model.getSetup();
    const UnitID named = namedUnits(setup, UnitID::fromText(signal.exportUnits()));
    const UnitID sent = namedUnits(setup, signal.effectiveUnits());
    const quor::units::UnitSystem& known = *setup.getUnitSystem();
    const auto isKnown = [&](const UnitID& units) {
        return !units.isEmpty() && units.quantity != "unitless" && known.findUnit(units);
    };
    // Without a conversion between the two units, the signal is still reported, unless both have
    // the same abbreviation. Units that are empty, unitless or unknown to the unit system are
    // passed over on either side, as there is nothing to compare. For kPa sent and bar named, the
    // conversion exists but isn't an identity, so the warning appears.
    const std::optional<quor::units::UnitScaling> scaling = known.convert(sent, named);
    if (!isKnown(named) || !isKnown(sent) || (scaling && scaling->isIdentity()) ||
        known.abbreviationOf(named) == known.abbreviationOf(sent))
        return;
    model.addWarning(translate("CAN transmit signal '%1' on message '%0' is sent in %2, but its Export Units "
                               "are %3.")
                         .arg(message.name())
                         .arg(signal.defaultName())
                         .arg(known.abbreviationOf(sent))
                         .arg(known.abbreviationOf(named)),
                     signal.item(), false);
}

void checkSentSignal(SetupCheckModel& model, const CanTransmitMsg& message, const CanTransmitSignal& signal) {
    const auto about = [&](const char* text) { return translate(text).arg(message.name()); };
    // Expects a text with %0 for the message and %1 for the channel. A signal without a source
    // channel leaves the channel's place empty.
    const auto withChannel = [&](const char* text) -> quor::String {
        return about(text).arg(signal.sourceChannel() ? signal.sourceChannelDisplayName() : quor::String());
    };
    // Defaults are filled in before the other checks, so that these judge the completed signal. A
    // warning about the fix is added just if fillDefaults reports a change.
    if (model.mayRepair() && signal.fillDefaults())
        model.addWarning(
            withChannel("Fixed CAN transmit signal data specification on message '%0', channel %1"),
            signal.item(), true);
    if (!signal.isPlacementValid())
        model.addWarning(
            withChannel(
                "CAN transmit signal has an invalid bit layout or exceeds DLC on message '%0', channel %1"),
            signal.item(), false);
    checkExportUnits(model, message, signal);
    if (!signal.isCrcValid())
        model.addError(about("CAN transmit CRC configuration is invalid on message '%0'"), signal.item(),
                       false);
    // This has to run before the return for DBC format, because lost channels are reported in both
    // formats. The result is kept so that the last check doesn't report the same signal again for
    // having no channel.
    const bool isChannelLost = reportLostChannel(model, message, signal);
    // The remaining rules don't apply to DBC format, where counters, CRCs and signals without a
    // channel are accepted. In other formats, a counter without a channel gets both errors below.
    if (message.isDbcFormat()) return;
    if (signal.type() == CanTransmitType::Counter || signal.type() == CanTransmitType::Crc)
        model.addError(about("CAN transmit counter and CRC signals require DBC format on message '%0'"),
                       signal.item(), false);
    if (!signal.sourceChannel() && !isChannelLost)
        model.addError(withChannel("CAN transmit signal does not have an input channel, even special values "
                                   "such as 'version' require an input channel to be specified even if its "
                                   "value is unused.  Message '%0', channel %1"),
                       signal.item(), false);
}

/// Reports the first two signals that overlap.
void reportOverlap(SetupCheckModel& model, const CanTransmitMsg& message) {
    const CanMessageLayout layout = message.layout();
    const std::vector<bool> overlapping = layout.findOverlapping();
    // The flags stand in the order of the layout's fields, which is also that of the message's
    // signals, as signalAt takes the same index below. For the flags false, true, true the result
    // is 1. If none is set, or the message has no signals, it equals the size and nothing is
    // reported.
    const auto first = int(std::ranges::find(overlapping, true) - overlapping.begin());
    if (first == int(overlapping.size())) return;
    model.addWarning(translate("CAN transmit signals '%1' and '%2' overlap on message '%0'")
                         .arg(message.name())
                         .arg(layout.fields[first].name)
                         .arg(layout.fields[layout.overlapsOf(first).front()].name),
                     message.signalAt(first).item(), false);
}

void checkSentRate(SetupCheckModel& model, const CanTransmitMsg& message) {
    if (!message.isEnabled() || message.isReadOnly() || message.ratePeriodMs() != 0) return;
    model.addWarning(
        translate("CAN transmit message '%0' has no rate, and is never sent").arg(message.name()),
        message.item(), false);
}

/// True if a receiver that knows one of two messages with the same identifier misreads the other: a signal of
/// the same name is different there, or one message has all signals of the other. Messages with other signals
/// may share an identifier.
bool disturbEachOther(const CanTransmitMsg& one, const CanTransmitMsg& other) {
    // The identifiers have to be in the order of the signals, because a position in these lists is
    // used as the index for signalAt.
    const std::vector<quor::String> names = one.dbcIdentifiers(), otherNames = other.dbcIdentifiers();
    size_t shared = 0;
    for (size_t index = 0; index < names.size(); ++index) {
        const auto found = std::ranges::find(otherNames, names[index]);
        if (found == otherNames.end()) continue;
        const CanTransmitSignal own = one.signalAt(int(index));
        const CanTransmitSignal twin = other.signalAt(int(found - otherNames.begin()));
        // One difference in a signal of the same name settles the matter, whatever the remaining
        // signals are like.
        if (own.bits() != twin.bits() || own.dbcDataType() != twin.dbcDataType() ||
            own.scaling() != twin.scaling() || own.units() != twin.units())
            return true;
        ++shared;
    }
    // With signals A and B in one message and A, B and C in the other, all alike, 2 are shared and
    // the smaller message has 2, so the result is true. With A and B against A and C, 1 is shared
    // out of 2 and the result is false. The test for more than 0 keeps a message without signals
    // from counting as contained in the other.
    return shared > 0 && shared == std::min(names.size(), otherNames.size());
}

/// The enabled messages by port and identifier.
class SendersById {
  public:
    explicit SendersById(const Setup& setup) {
        for (const CanTransmitMsg& message : CanTransmitMsg::listAll(setup))
            if (message.isEnabled()) senders[keyOf(message)].push_back(message);
    }

    void reportTwins(SetupCheckModel& model, const CanTransmitMsg& message) const {
        const auto found = senders.find(keyOf(message));
        // Disabled messages aren't in the map, so one is never compared with the enabled ones. A
        // list of one entry holds just the message itself.
        if (!message.isEnabled() || found == senders.end() || found->second.size() < 2) return;
        std::vector<CanTransmitMsg> twins;
        std::ranges::copy_if(found->second, std::back_inserter(twins), [&](const CanTransmitMsg& each) {
            // The message itself is kept along with those it conflicts with, so fewer than two
            // entries mean that there is no conflict.
            return each == message || disturbEachOther(each, message);
        });
        if (twins.size() < 2) return;
        // The names follow the order of the list and not the message being inspected. For a pair,
        // both inspections therefore give the same text on the same item, the second of the two.
        model.addWarning(translate("CAN transmit messages '%0' and '%1' have the same CAN ID on port %2")
                             .arg(twins[0].name())
                             .arg(twins[1].name())
                             .arg(message.port() + 1),
                         twins[1].item(), false);
    }

  private:
    using Key = std::pair<uint32_t, quor::CanId>;
    // The port is part of the key, as the same identifier on two ports is no conflict.
    static Key keyOf(const CanTransmitMsg& message) { return {message.port(), message.canId()}; }

    std::map<Key, std::vector<CanTransmitMsg>> senders;
};

/// The received signals of each port, by their messages.
class ReceivedMessages {
  public:
    explicit ReceivedMessages(Setup& setup) : setup(setup) {}

    void reportSent(SetupCheckModel& model, const CanTransmitMsg& message) {
        if (!message.isEnabled() || message.isReadOnly()) return;
        report(model, message.item(), message.port(), message.canId(),
               "CAN transmit message '%0' has the CAN ID of '%1', which is received on port %2");
    }

    void reportRequested(SetupCheckModel& model, const CanRequestItem& request, uint32_t port) {
        report(model, request.item(), port, request.canId(),
               "CAN request '%0' has the CAN ID of '%1', which is received on port %2");
    }

  private:
    /// Reports the first received signal with the identifier of a sent message.
    void report(SetupCheckModel& model, const quor::RCPtr<SetupItem>& sender, uint32_t port, quor::CanId id,
                const char* text) {
        // The index of a port is built when the first message or request for it arrives. Later
        // calls for that port find it in the map and leave it as it is.
        CanSourceIndex& sources = ports.try_emplace(port, setup, port).first->second;
        const CanSourceIndex::Sources received = sources.find(CanSourceIndex::messageKey(id, false));
        if (received.empty()) return;
        model.addWarning(translate(text)
                             .arg(sender->getString(VID_NAME))
                             .arg(channelBaseName(*received.front()))
                             .arg(port + 1),
                         sender, false);
    }

    // Held by reference, so the setup has to outlive this object.
    Setup& setup;
    std::map<uint32_t, CanSourceIndex> ports;
};

} // namespace

std::vector<SetupCheckAlgorithm::Item> SetupCheckCanTransmit::dueMessages() {
    const Setup& setup = model.getSetup();
    std::vector<Item> due = dueItems(setup.getInfoItem()->findGroup(TID_OUTPUT));
    // If all items are due, the output group's list is complete, and the search through received
    // signals can be left out.
    if (areAllDue()) return due;
    // Sent messages are also due if a received signal with the same identifier has changed.
    std::set<std::pair<int, quor::CanId>> received;
    // Just source groups contribute here. Signals without a readable identifier can't match a sent
    // message and are left out.
    for (const quor::RCPtr<SetupGroup>& group : getChannelGroups(setup))
        for (const Item& source : group->getTid() == TID_SOURCE ? dueItems(group) : std::vector<Item>())
            if (const auto id = readCanId(*source, canOutputId)) received.emplace(getCanPort(source), *id);
    if (received.empty()) return due;
    // All messages of a kind share one sensor.
    for (const uint16_t kind : {TID_CAN_OUTPUT_SSR, TID_CAN_TRANSMIT, TID_CAN_TX_WAKEUP})
        for (const Item& sensor : setup.getInfoItem()->getGroup(kind)->items())
            for (const Item& reference : sensor->getReferrers()) {
                // The sensor is referred to from within the sent messages, so the parent of each
                // reference is the message.
                const Item sent = reference->getParent();
                const auto id = readCanId(*sent, canOutputId);
                // A message without a port setting counts as being on port 0. Port and identifier
                // both have to match a changed signal.
                if (id && received.contains({sent->getValueOr<uint8_t>(VID_CAN_PORT, 0), *id}))
                    due.push_back(sent);
            }
    // A message can be in the list twice, through its own change and through a received signal.
    // The sort puts such duplicates side by side, which unique needs to remove them, and each
    // message is then inspected once.
    std::ranges::sort(due, {}, &SetupItem::indexInGroup);
    due.erase(std::ranges::unique(due).begin(), due.end());
    return due;
}

void SetupCheckCanTransmit::run() {
    Setup& setup = model.getSetup();
    std::optional<SendersById> senders;
    ReceivedMessages received(setup);
    for (const Item& item : dueMessages()) {
        const uint32_t portCount = setup.getDisplayType().nCAN;
        // Requests on a port that the display doesn't have are skipped, and so are messages
        // further below.
        if (const auto port = CanRequestItem::portOf(*item); port && *port < portCount)
            inspect(item, [&] { received.reportRequested(model, CanRequestItem(item), *port); });
        const CanTransmitMsg message(item);
        if (!message || message.port() >= portCount) continue;
        // Built at most once in a run, and not at all if no due item is a message on an existing
        // port.
        if (!senders) senders.emplace(setup);
        inspect(item, [&] {
            // Signals go first, since checkSentSignal may fill in missing defaults before the
            // overlaps and the conflicts with other messages are examined.
            for (const CanTransmitSignal& signal : message.signals()) checkSentSignal(model, message, signal);
            reportOverlap(model, message);
            checkSentRate(model, message);
            senders->reportTwins(model, message);
            received.reportSent(model, message);
        });
    }
}
