#pragma once

#include <vector>

#include "framework/base/string.h"
#include "setup/model/setup_item.h"

class Channel;

/// A channel or a gauge in an audit.
struct ChannelAuditNode {
    enum class Kind { Channel, Audited, Modifier, Gauge };

    quor::String name;
    quor::String detail; ///< the page of a gauge
    Kind kind = Kind::Channel;
    quor::RCPtr<SetupItem> item;
};

/// What users know a reference by that something hidden holds, such as "Page Select"; empty for others.
using AuditNamer = quor::String (*)(const SetupItem& reference);
/// For all audits from now on. Called once, at program start.
void plugInAuditNamer(AuditNamer namer);

/// Where the value of a channel comes from, and who uses it.
struct ChannelAuditData {
    struct User : ChannelAuditNode {
        int parent = -1; ///< the place in `users` of what it reads; -1 for the audited channel
    };

    /// Without a channel.
    ChannelAuditData() = default;
    /// The full chain also has the users of users. Each stands once, however often it is reached.
    ChannelAuditData(Channel& channel, bool isFullChain);

    std::vector<ChannelAuditNode> inputs;
    ChannelAuditNode audited{.kind = ChannelAuditNode::Kind::Audited};
    /// Each is followed by all that use it.
    std::vector<User> users;
};
