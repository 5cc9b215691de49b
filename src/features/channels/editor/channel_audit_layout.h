#pragma once

#include <map>
#include <optional>

#include <wx/gdicmn.h>

#include "features/channels/editor/channel_audit_data.h"

/// The places of an audit's boxes, in pixels at a zoom of 1. From left to right: the inputs, the audited
/// channel, and its users.
struct ChannelAuditLayout {
    struct Box : ChannelAuditNode {
        wxRect area;
    };
    /// An arrow between two boxes, by their indices in `boxes`.
    struct Link {
        int from;
        int to;
    };

    explicit ChannelAuditLayout(const ChannelAuditData& data = {});

    /// The boxes of the inputs, of the audited channel, and of its users, in this order.
    std::vector<Box> boxes;
    std::vector<Link> links;
    int root = 0;
    wxSize size;
};

/// Moves the selection of an audit by arrow keys. A step back returns to the former box.
class ChannelAuditNavigation {
  public:
    enum class Direction { Left, Right, Up, Down };

    /// Returns the next box. If none is selected, returns the audited channel's box.
    int step(const ChannelAuditLayout& layout, std::optional<int> selected, Direction direction);

  private:
    int alongLinks(const ChannelAuditLayout& layout, int selected, bool goesRight);

    std::map<int, int> lastLeft;
    std::map<int, int> lastRight;
};
