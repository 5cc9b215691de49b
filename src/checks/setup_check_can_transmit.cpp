#include "checks/setup_check_can_transmit.h"

#include "can/transmit/can_transmit_msg.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

namespace {

void checkSentSignal(SetupCheckModel& model, const CanTransmitMsg& message, const CanTransmitSignal& signal) {
    const auto about = [&](const char* text) { return quor::translate(text).arg(message.name()); };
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
    if (message.isDbcFormat()) return;
    if (signal.type() == CanTransmitType::Counter || signal.type() == CanTransmitType::Crc)
        model.addError(about("CAN transmit counter and CRC signals require DBC format on message '%0'"),
                       signal.item(), false);
    if (!signal.sourceChannel())
        model.addError(withChannel("CAN transmit signal does not have an input channel, even special values "
                                   "such as 'version' require an input channel to be specified even if its "
                                   "value is unused.  Message '%0', channel %1"),
                       signal.item(), false);
}

} // namespace

void SetupCheckCanTransmit::run() {
    const Setup& setup = model.getSetup();
    for (const Item& item : dueItems(setup.getInfoItem()->findGroup(TID_OUTPUT))) {
        const CanTransmitMsg message(item);
        if (!message || message.port() >= setup.getDisplayType().nCAN) continue;
        inspect(item, [&] {
            for (const CanTransmitSignal& signal : message.signals()) checkSentSignal(model, message, signal);
        });
    }
}
