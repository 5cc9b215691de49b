#include "checks/setup_check_can_transmit.h"

#include <algorithm>
#include <map>

#include "can/layout/can_message_layout.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

using quor::translate;

namespace {

/// Whether a signal refers to a channel that is gone.
bool reportLostChannel(SetupCheckModel& model, const CanTransmitMsg& message,
                       const CanTransmitSignal& signal) {
    const std::optional<LostChannel> lost = signal.lostSourceChannel();
    if (!lost) return false;
    const quor::String text =
        translate("Reference to missing channel \"%1\" from \"%0\".").arg(message.name()).arg(lost->name);
    if (message.isDbcFormat())
        model.addWarning(text, signal.item(), false);
    else
        model.addError(text, signal.item(), false);
    return true;
}

void checkSentSignal(SetupCheckModel& model, const CanTransmitMsg& message, const CanTransmitSignal& signal) {
    const auto about = [&](const char* text) { return translate(text).arg(message.name()); };
    const auto withChannel = [&](const char* text) -> quor::String {
        return about(text).arg(signal.sourceChannel() ? signal.sourceChannelDisplayName() : quor::String());
    };
    if (model.mayRepair() && signal.fillDefaults())
        model.addWarning(
            withChannel("Fixed CAN transmit signal data specification on message '%0', channel %1"),
            signal.item(), true);
    if (!signal.isPlacementValid())
        model.addWarning(
            withChannel(
                "CAN transmit signal has an invalid bit layout or exceeds DLC on message '%0', channel %1"),
            signal.item(), false);
    if (!signal.isCrcValid())
        model.addError(about("CAN transmit CRC configuration is invalid on message '%0'"), signal.item(),
                       false);
    const bool isChannelLost = reportLostChannel(model, message, signal);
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

/// Tells of the first two.
void reportOverlap(SetupCheckModel& model, const CanTransmitMsg& message) {
    const CanMessageLayout layout = message.layout();
    const std::vector<bool> overlapping = layout.findOverlapping();
    const auto first = int(std::ranges::find(overlapping, true) - overlapping.begin());
    if (first == int(overlapping.size())) return;
    model.addWarning(translate("CAN transmit signals '%1' and '%2' overlap on message '%0'")
                         .arg(message.name())
                         .arg(layout.fields[first].name)
                         .arg(layout.fields[layout.overlapsOf(first).front()].name),
                     message.signalAt(first).item(), false);
}

/// A new message has the usual identifier until the user has filled it.
bool isInUse(const CanTransmitMsg& message) {
    return message.isEnabled() && message.signalCount() > 0;
}

/// The messages that are sent under each identifier of a port.
class SendersById {
  public:
    explicit SendersById(const Setup& setup) {
        for (const CanTransmitMsg& message : CanTransmitMsg::listAll(setup))
            if (isInUse(message)) senders[keyOf(message)].push_back(message);
    }

    /// Tells of the first two, whichever of them the message is.
    void reportOthers(SetupCheckModel& model, const CanTransmitMsg& message) const {
        const auto found = senders.find(keyOf(message));
        if (!isInUse(message) || found == senders.end() || found->second.size() < 2) return;
        const CanTransmitMsg &first = found->second[0], &second = found->second[1];
        model.addWarning(translate("CAN transmit messages '%0' and '%1' have the same CAN ID on port %2")
                             .arg(first.name())
                             .arg(second.name())
                             .arg(message.port() + 1),
                         second.item(), false);
    }

  private:
    using Key = std::pair<uint32_t, quor::CanId>;
    static Key keyOf(const CanTransmitMsg& message) { return {message.port(), message.canId()}; }

    std::map<Key, std::vector<CanTransmitMsg>> senders;
};

} // namespace

void SetupCheckCanTransmit::run() {
    const Setup& setup = model.getSetup();
    std::optional<SendersById> senders;
    for (const Item& item : dueItems(setup.getInfoItem()->findGroup(TID_OUTPUT))) {
        const CanTransmitMsg message(item);
        if (!message || message.port() >= setup.getDisplayType().nCAN) continue;
        if (!senders) senders.emplace(setup);
        inspect(item, [&] {
            for (const CanTransmitSignal& signal : message.signals()) checkSentSignal(model, message, signal);
            reportOverlap(model, message);
            senders->reportOthers(model, message);
        });
    }
}
