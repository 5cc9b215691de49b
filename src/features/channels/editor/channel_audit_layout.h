#pragma once

#include <map>
#include <optional>

#include <wx/gdicmn.h>

#include "features/channels/editor/channel_audit_data.h"

/// Where the boxes of an audit stand, in pixels at a zoom of 1: the inputs on the left, then the audited
/// channel, and a column for each step of its users.
struct ChannelAuditLayout {
    struct Box : ChannelAuditNode {
        wxRect area;
    };
    /// By places in `boxes`.
    struct Link {
        int from;
        int to;
    };

    explicit ChannelAuditLayout(const ChannelAuditData& data = {});

    /// The inputs, the audited channel, the users.
    std::vector<Box> boxes;
    std::vector<Link> links;
    int root = 0;
    wxSize size;
};

/// Where the arrow keys lead in an audit. A step back returns to the box from which the user came.
class ChannelAuditNavigation {
  public:
    enum class Direction { Left, Right, Up, Down };

    /// The same box where there is no other, and the audited channel's when none is selected.
    int step(const ChannelAuditLayout& layout, std::optional<int> selected, Direction direction);

  private:
    int alongLinks(const ChannelAuditLayout& layout, int selected, bool goesRight);

    std::map<int, int> lastLeft;
    std::map<int, int> lastRight;
};
