/*
 * Sorts the channels that a logger requests by CCP or XCP into groups. LoggerSetupXcpGroups
 * chooses the list for the channel's bus and protocol, the list checks the identifier of the
 * requests, and then either a matching group takes the channel or a new group is made from it.
 */
#include "logdata/logger/xcp_groups.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "widgets/inputs/can_id_edit.h"

namespace qtr {

using quor::CanId;
using quor::translate;

LoggerSetupXcpGroup::LoggerSetupXcpGroup(XcpKind kind, const std::shared_ptr<LogChannelInfo>& firstChannel)
    : kind(kind),
      identifier(uint32_t(firstChannel->input.canId)),
      subKey(firstChannel->input.request.channel) {
    channels.append(firstChannel);
}

quor::String LoggerSetupXcpGroup::name() const {
    const quor::String id = quor::formatCanId(identifier, qwx::canIdDisplayFormat());
    if (kind == XcpKind::Ccp) return translate("ID %0 (%1)").arg(id).arg(int(subKey));
    return translate("DTO %0").arg(id);
}

// For XCP, the identifier alone decides. Two CCP channels with the same identifier but the numbers
// 1 and 2 belong to different groups.
bool LoggerSetupXcpGroup::matches(const LogChannelInfo& channel) const {
    const LoggerInput& input = channel.input;
    return CanId(uint32_t(input.canId)) == identifier && (!input.isCcp || input.request.channel == subKey);
}

void LoggerSetupXcpGroup::addChannel(const std::shared_ptr<LogChannelInfo>& channel) {
    // Compares pointers: another LogChannelInfo with the same contents would be added.
    if (std::ranges::find(channels.rows(), channel) == channels.rows().end()) channels.append(channel);
}

LoggerSetupXcpGroupTraits::LoggerSetupXcpGroupTraits() {
    Column& column = columns.emplace_back();
    column.text = translate("Name");
    column.textGetter = [](const quor::RCPtr<LoggerSetupXcpGroup>& group) { return group->name(); };
}

void LoggerSetupXcpGroupList::addChannel(const std::shared_ptr<LogChannelInfo>& channel) {
    const CanId asking(uint32_t(channel->input.request.canId));
    // The check comes before any change, so a refused channel leaves the list as it was. An empty
    // list accepts any identifier.
    if (groups.rowCount() > 0 && asking != master)
        throw quor::Exception(translate("XCP: Multiple master CAN IDs not supported"));
    master = asking;
    const auto group =
        std::ranges::find_if(groups.rows(), [&](const auto& each) { return each->matches(*channel); });
    if (group != groups.rows().end())
        (*group)->addChannel(channel);
    else
        groups.append(new LoggerSetupXcpGroup(kind, channel));
}

LoggerSetupXcpGroupList& LoggerSetupXcpGroups::list(int bus, XcpKind kind) {
    // Makes the list only if the key is new. Elements of a map don't move, so the reference stays
    // valid until clear().
    return lists.try_emplace({bus, kind}, kind, bus).first->second;
}

void LoggerSetupXcpGroups::addChannel(const std::shared_ptr<LogChannelInfo>& channel) {
    const LoggerInput& input = channel->input;
    if (input.isCcp || input.isXcp)
        list(input.canBus, input.isCcp ? XcpKind::Ccp : XcpKind::Xcp).addChannel(channel);
}

} // namespace qtr
