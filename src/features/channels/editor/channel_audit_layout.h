#pragma once

#include <map>
#include <optional>

#include <wx/gdicmn.h>

#include "features/channels/editor/channel_audit_data.h"

/// The places of an audit's boxes, in pixels at a zoom of 1: the inputs on the left, then the audited
/// channel, then its users, then their users, and so on.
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

    /// Returns the next box, or the selected one if there is no next. Returns the audited channel's box if
    /// none is selected.
    int step(const ChannelAuditLayout& layout, std::optional<int> selected, Direction direction);

  private:
    int alongLinks(const ChannelAuditLayout& layout, int selected, bool goesRight);

    std::map<int, int> lastLeft;
    std::map<int, int> lastRight;
};
