/*
 * Removes the channels that are received on a CAN port, and switches the port's mode. Channels are
 * collected first and then removed in one undo step. A switch clears the port before it inserts or
 * deletes VID_OBDII_PID in the connection's item.
 */
#include "setup/channels/can_receive.h"

#include <vector>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

quor::String undoName(uint32_t port) {
    // Ports count from 0 here but from 1 for users: port 0 is shown as 1.
    return quor::translate("Clear CAN Receive on Port %0").arg(port + 1);
}

} // namespace

void clearCanReceive(Setup& setup, uint32_t port) {
    // Removing a channel can take others with it, whose pointers then become null. Collecting
    // first also keeps the loop off a list that is changing.
    std::vector<quor::GuardedPtr<UnifiedChannel>> received;
    for (const auto& channel : setup.part<UnifiedChannelModel>().rows()) {
        // Includes hidden channels, as OBD-II has some. Filters and conversions are removed with their
        // channels.
        const bool isOwn = passesFilter(ChannelFlag::Can | FilterWord::WithHidden, channel->flags()) &&
                           !(channel->flags() & ChannelFlag::Predefined) &&
                           !InputModifierChain::isModifier(*channel->item());
        if (isOwn && getCanPort(channel->item()) == static_cast<int>(port))
            received.emplace_back(channel.get());
    }
    const SetupUndoScope scope(setup, undoName(port));
    for (const quor::GuardedPtr<UnifiedChannel>& channel : received)
        if (channel) channel->remove();
}

void setPortMode(Setup& setup, uint32_t port, CanPortMode mode) {
    const quor::RCPtr<SetupItem> connection = getConnectionItem(setup, port);
    // An unchanged mode must return here, or the port's channels would be lost.
    if (!connection || mode == getPortMode(setup, port)) return;
    if (mode == CanPortMode::None) throw quor::InternalException("Invalid port mode");
    // Encloses the scope in `clearCanReceive`, so the removal and the new mode are undone
    // together.
    const SetupUndoScope scope(setup, undoName(port));
    clearCanReceive(setup, port);
    if (mode == CanPortMode::Obdii)
        connection->insertValueT<uint8_t>(VID_OBDII_PID, 1);
    else
        connection->deleteValue(VID_OBDII_PID);
}
