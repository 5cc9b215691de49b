/*
 * Strips latch settings that the target display can't have from copied channels, and notes which
 * channels really lose something. Once add has seen the channels, texts turns the noted names into
 * at most two messages, or none if nothing was lost.
 */
#include "features/logic/latch_losses.h"

#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

void LatchLosses::add(const SetupItemAdaptor& channel, SetupItemAdaptor copy) {
    if (channel.getReference(RID_SENSOR).getTid() != TID_ALARM) return;
    if (!to.hasLogicChannelLatch.canBeAvailable()) {
        copy.deleteValue(VID_LATCH);
        copy.removeReference(RID_RESET_SOURCE);
    }
    if (!to.logicChannelLatchTimeout.canBeAvailable()) copy.deleteValue(VID_TIMEOUT_MS_32);
    // The copy is stripped before this test, so unsupported values go even if the latch is off,
    // but only a channel with its latch on is reported.
    if (!channel.getBool(VID_LATCH, false)) return;
    const auto isLost = [this](FirmwareGate DisplayTypeInfo::* feature) {
        return (from.*feature).canBeAvailable() && !(to.*feature).canBeAvailable();
    };
    // A channel that loses its latch isn't listed again for its timeout. A timeout of 0 is no
    // loss.
    if (isLost(&DisplayTypeInfo::hasLogicChannelLatch))
        latches.push_back(channel.getString(VID_NAME));
    else if (channel.getInteger(VID_TIMEOUT_MS_32) != 0 && isLost(&DisplayTypeInfo::logicChannelLatchTimeout))
        timeouts.push_back(channel.getString(VID_NAME));
}

quor::StringList LatchLosses::texts() const {
    quor::StringList texts;
    if (!latches.empty())
        texts.push_back(quor::translate("Latches of logic channels can't be converted: %0")
                            .arg(quor::listOfNames(latches)));
    if (!timeouts.empty())
        texts.push_back(quor::translate("Latch timeouts of logic channels can't be converted: %0")
                            .arg(quor::listOfNames(timeouts)));
    return texts;
}
