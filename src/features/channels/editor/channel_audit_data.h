#pragma once

#include <utility>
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
    struct Step : ChannelAuditNode {
        int parent = -1; ///< the place of the next step towards the audited channel, which is -1
    };
    /// What lies on one side of the audited channel. Each stands once, as far from it as ways lead.
    struct Side {
        /// Each is followed by all that lie behind it.
        std::vector<Step> steps;
        /// From a step, or -1, to others that lie behind it beside its own.
        std::vector<std::pair<int, int>> furtherLinks;
    };

    /// Without a channel.
    ChannelAuditData() = default;
    /// The full chain also has the inputs of inputs, and the users of users.
    ChannelAuditData(Channel& channel, bool isFullChain);

    Side inputs;
    ChannelAuditNode audited{.kind = ChannelAuditNode::Kind::Audited};
    Side users;
};
