#pragma once

#include <map>

#include "framework/base/can_id.h"
#include "logdata/channels/log_channel_info_model.h"

namespace qtr {

/// How a logger asks an ECU for a channel.
enum class XcpKind : int32_t { Ccp = 1, Xcp = 2 };

/// The channels that an ECU answers with one CAN identifier; by CCP, also under one channel number.
class LoggerSetupXcpGroup final : public quor::RCObject {
  public:
    LoggerSetupXcpGroup(XcpKind kind, const std::shared_ptr<LogChannelInfo>& firstChannel);

    /// With the identifier as the user wants to see it now.
    quor::String name() const;
    bool matches(const LogChannelInfo& channel) const;
    /// Nothing happens for one that it has.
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

    /// It joins the first group that it matches, or a new one. The first channel tells the identifier under
    /// which the logger asks: one with another throws a quor::Exception, and changes nothing.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    /// 0 without a channel.
    quor::CanId masterId() const { return master; }

    const XcpKind kind;
    const int bus;
    quor::DequeModel<quor::RCPtr<LoggerSetupXcpGroup>, LoggerSetupXcpGroupTraits> groups;

  private:
    quor::CanId master;
};

/// Both lists of each CAN bus of a logger.
class LoggerSetupXcpGroups {
  public:
    /// Empty while no channel has come to it.
    LoggerSetupXcpGroupList& list(int bus, XcpKind kind);
    /// To the list of its bus and kind, which may refuse it. One that the logger doesn't ask for is ignored.
    void addChannel(const std::shared_ptr<LogChannelInfo>& channel);
    void clear() { lists.clear(); }

  private:
    std::map<std::pair<int, XcpKind>, LoggerSetupXcpGroupList> lists;
};

} // namespace qtr
