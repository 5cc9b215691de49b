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
    double row = 0; // at first the sum of those of its children
};

/// Of its users, or of its inputs. That of the audited channel comes first. Steps at the end of their way
/// take a row each, and all others stand in the middle of those beyond them.
std::vector<AuditPlace> placeSteps(const std::vector<ChannelAuditData::Step>& steps) {
    std::vector<AuditPlace> places(steps.size() + 1);
    const auto parentOf = [&](size_t place) -> AuditPlace& {
        return places[size_t(steps[place - 1].parent + 1)];
    };
    for (size_t place = 1; place < places.size(); ++place) {
        places[place].depth = parentOf(place).depth + 1;
        ++parentOf(place).children;
    }
    int leaves = 0;
    for (size_t place = 1; place < places.size(); ++place)
        if (places[place].children == 0) places[place].row = leaves++;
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

ChannelAuditLayout::ChannelAuditLayout(const ChannelAuditData& data) : root(int(data.inputs.steps.size())) {
    const std::vector<AuditPlace> inputs = placeSteps(data.inputs.steps),
                                  users = placeSteps(data.users.steps);
    const int rootColumn = std::ranges::max(inputs, {}, &AuditPlace::depth).depth;
    const double rootRow = (users.size() > 1 ? users : inputs).front().row;
    // Inputs that would begin above the first row move down together.
    const double firstInputRow = std::max(0.0, rootRow - inputs.front().row);
    const auto boxOfInput = [&](int input) { return input < 0 ? root : input; };
    const auto boxOfUser = [&](int user) { return root + 1 + user; };
    for (const ChannelAuditData::Step& input : data.inputs.steps) {
        const AuditPlace& place = inputs[boxes.size() + 1];
        links.push_back({int(boxes.size()), boxOfInput(input.parent)});
        boxes.push_back({input, auditBoxArea(rootColumn - place.depth, firstInputRow + place.row)});
    }
    boxes.push_back({data.audited, auditBoxArea(rootColumn, rootRow)});
    for (const ChannelAuditData::Step& user : data.users.steps) {
        const AuditPlace& place = users[boxes.size() - size_t(root)];
        links.push_back({boxOfUser(user.parent), int(boxes.size())});
        boxes.push_back({user, auditBoxArea(rootColumn + place.depth, place.row)});
    }
    for (const auto& [reader, input] : data.inputs.furtherLinks)
        links.push_back({boxOfInput(input), boxOfInput(reader)});
    for (const auto& [source, user] : data.users.furtherLinks)
        links.push_back({boxOfUser(source), boxOfUser(user)});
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
    back[next] = selected;
    return next;
}
