#pragma once

#include <vector>

#include "framework/base/string.h"
#include "setup/model/setup_item.h"

class Channel;

/// A channel, a gauge or an event in an audit.
struct ChannelAuditNode {
    enum class Kind { Channel, Audited, Modifier, Gauge };

    quor::String name;
    quor::String detail; ///< the page of a gauge or an event
    Kind kind = Kind::Channel;
    quor::RCPtr<SetupItem> item;
};

/// Returns the name of the display's own function that uses a reference, such as "Page Select"; empty for
/// other references.
using AuditNamer = quor::String (*)(const SetupItem& reference);
/// Sets the function that names references in audits. Called once when the program starts.
void plugInAuditNamer(AuditNamer namer);

/// The sources of a channel's value, and the items that use it.
struct ChannelAuditData {
    struct User : ChannelAuditNode {
        int parent = -1; ///< the index in `users` of the item that this one reads; -1 for the audited channel
    };

    /// Makes an audit without a channel.
    ChannelAuditData() = default;
    /// The full chain also contains the users of users.
    ChannelAuditData(Channel& channel, bool isFullChain);

    std::vector<ChannelAuditNode> inputs;
    ChannelAuditNode audited{.kind = ChannelAuditNode::Kind::Audited};
    /// Each user is followed by all items that use it.
    std::vector<User> users;
};
