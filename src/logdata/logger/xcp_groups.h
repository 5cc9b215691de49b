#pragma once

#include <map>

#include "framework/base/can_id.h"
#include "logdata/channels/log_channel_info_model.h"

namespace qtr {

/// The protocol by which a logger requests a channel from an ECU.
enum class XcpKind : int32_t { Ccp = 1, Xcp = 2 };

/// Channels that an ECU sends with the same CAN identifier. For CCP, they also have the same channel number.
class LoggerSetupXcpGroup final : public quor::RCObject {
  public:
    LoggerSetupXcpGroup(XcpKind kind, const std::shared_ptr<LogChannelInfo>& firstChannel);

    /// Contains the identifier in the format that the user has chosen.
    quor::String name() const;
    bool matches(const LogChannelInfo& channel) const;
    /// Does nothing if the group already has the channel.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);

    LogChannelInfoModel channels;

  private:
    const XcpKind kind;
    const quor::CanId identifier;
    const int16_t subKey;
};

class LoggerSetupXcpGroupTraits : public quor::FieldTraitsColumns<quor::RCPtr<LoggerSetupXcpGroup>> {
  public:
    LoggerSetupXcpGroupTraits();
};

/// The groups of one kind on one CAN bus, in the order in which they were made.
class LoggerSetupXcpGroupList {
  public:
    LoggerSetupXcpGroupList(XcpKind kind, int bus) : kind(kind), bus(bus) {}

    /// Adds a channel to the first group that it matches, or to a new group. Throws a quor::Exception if the
    /// list's other channels are requested with another CAN identifier.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    /// The CAN identifier of the requests; 0 if there are no channels.
    quor::CanId masterId() const { return master; }

    const XcpKind kind;
    const int bus;
    quor::DequeModel<quor::RCPtr<LoggerSetupXcpGroup>, LoggerSetupXcpGroupTraits> groups;

  private:
    quor::CanId master;
};

/// The CCP list and the XCP list of each CAN bus of a logger.
class LoggerSetupXcpGroups {
  public:
    /// Returns a list, which is empty if no channel was added to it.
    LoggerSetupXcpGroupList& list(int bus, XcpKind kind);
    /// Adds a channel to the list of its bus and kind, which may throw. Ignores channels that aren't
    /// requested by CCP or XCP.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    void clear() { lists.clear(); }

  private:
    std::map<std::pair<int, XcpKind>, LoggerSetupXcpGroupList> lists;
};

} // namespace qtr
