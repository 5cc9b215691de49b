/*
 * Places an audit on a grid of columns and rows, and finds the box that an arrow key leads to. The
 * constructor gets a depth and a row for each user from `placeUsers`, turns them into pixel areas,
 * and fills `boxes`, `links` and `size`. Links and navigation name a box by its index in `boxes`.
 * Navigation also remembers earlier steps by these indices, so its memory fits only the layout
 * that it was used with.
 */
#include "features/channels/editor/channel_audit_layout.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int auditMargin = 24;
constexpr int auditColumnPitch = 280;
constexpr int auditRowPitch = 64;
const wxSize auditBoxSize(180, 48);

wxRect auditBoxArea(int column, double row) {
    return {
        wxPoint(column * auditColumnPitch + auditMargin, int(std::lround(row * auditRowPitch)) + auditMargin),
        auditBoxSize};
}

struct AuditPlace {
    int depth = 0;
    int children = 0;
    double row = 0; // while placing, the sum of the children's rows
};

/// Returns the places of the audited channel and of its users, in this order. Each channel is in the middle
/// of its own users.
std::vector<AuditPlace> placeUsers(const std::vector<ChannelAuditData::User>& users) {
    // Place 0 is the audited channel and place i + 1 is `users[i]`, so a parent of -1 means the
    // audited channel. Each user must come after its parent, as the first loop reads the parent's
    // finished depth.
    std::vector<AuditPlace> places(users.size() + 1);
    const auto parentOf = [&](size_t place) -> AuditPlace& {
        return places[size_t(users[place - 1].parent + 1)];
    };
    for (size_t place = 1; place < places.size(); ++place) {
        places[place].depth = parentOf(place).depth + 1;
        ++parentOf(place).children;
    }
    int leaves = 0;
    for (size_t place = 1; place < places.size(); ++place)
        if (places[place].children == 0) places[place].row = leaves++;
    // Going backwards finishes the children before their parent. With the parents -1, 0, 0 and -1,
    // places 2, 3 and 4 are leaves in rows 0, 1 and 2; place 1 gets (0 + 1) / 2 = 0.5, and place 0
    // gets (0.5 + 2) / 2 = 1.25.
    for (size_t place = places.size(); place-- > 0;) {
        if (places[place].children > 0) places[place].row /= places[place].children;
        if (place > 0) parentOf(place).row += places[place].row;
    }
    return places;
}

int middleOf(const wxRect& area) {
    return area.y + area.height / 2;
}

int neighbourInColumn(const ChannelAuditLayout& layout, int selected, int direction) {
    const wxRect& from = layout.boxes[size_t(selected)].area;
    std::vector<int> column;
    for (int box = 0; box < std::ssize(layout.boxes); ++box)
        if (layout.boxes[size_t(box)].area.x == from.x) column.push_back(box);
    std::ranges::stable_sort(column, {}, [&](int box) { return layout.boxes[size_t(box)].area.y; });
    const auto place = std::ranges::find(column, selected) - column.begin() + direction;
    return place >= 0 && place < std::ssize(column) ? column[size_t(place)] : selected;
}

} // namespace

ChannelAuditLayout::ChannelAuditLayout(const ChannelAuditData& data) : root(int(data.inputs.size())) {
    const std::vector<AuditPlace> places = placeUsers(data.users);
    const int rootColumn = data.inputs.empty() ? 0 : 1;
    const double rootRow = data.users.empty() ? (std::max(1, root) - 1) / 2.0 : places.front().row;
    // Five inputs beside a channel in row 0.5 would start at 0.5 - 2 = -1.5, so they start at row
    // 0 and aren't centred on it.
    const double firstInputRow = std::max(0.0, rootRow - (root - 1) / 2.0);
    for (int input = 0; input < root; ++input) {
        boxes.push_back({data.inputs[size_t(input)], auditBoxArea(0, firstInputRow + input)});
        links.push_back({input, root});
    }
    boxes.push_back({data.audited, auditBoxArea(rootColumn, rootRow)});
    for (size_t user = 0; user < data.users.size(); ++user) {
        // The link comes first, as `boxes.size()` is still the index that the user's box is about
        // to get.
        links.push_back({root + 1 + data.users[user].parent, int(boxes.size())});
        boxes.push_back(
            {data.users[user], auditBoxArea(rootColumn + places[user + 1].depth, places[user + 1].row)});
    }
    for (const Box& box : boxes)
        size.IncTo({box.area.x + box.area.width + auditMargin, box.area.y + box.area.height + auditMargin});
}

int ChannelAuditNavigation::step(const ChannelAuditLayout& layout, std::optional<int> selected,
                                 Direction direction) {
    if (!selected) return layout.root;
    if (direction == Direction::Left || direction == Direction::Right)
        return alongLinks(layout, *selected, direction == Direction::Right);
    return neighbourInColumn(layout, *selected, direction == Direction::Up ? -1 : 1);
}

int ChannelAuditNavigation::alongLinks(const ChannelAuditLayout& layout, int selected, bool goesRight) {
    std::vector<int> linked;
    for (const auto [from, to] : layout.links)
        if ((goesRight ? from : to) == selected) linked.push_back(goesRight ? to : from);
    if (linked.empty()) return selected;

    std::map<int, int>& forth = goesRight ? lastRight : lastLeft;
    std::map<int, int>& back = goesRight ? lastLeft : lastRight;
    const auto distance = [&](int box) {
        return std::abs(middleOf(layout.boxes[size_t(box)].area) -
                        middleOf(layout.boxes[size_t(selected)].area));
    };
    const int next = forth.contains(selected) ? forth[selected] : std::ranges::min(linked, {}, distance);
    forth[selected] = next;
    // With users A and B of one channel, going Right to A, Down to B and Left stores B as the
    // channel's last step right, so Right then leads to B even if A is nearer.
    back[next] = selected;
    return next;
}
