/*
 * Lets a group act on its members and derives the group's own bounds from theirs. Moves and
 * resizes run through changeMembers(), which hands the change to each member and then calls
 * recalculate() once. Nested groups do the same in turn, so a change travels down the tree and the
 * bounds settle on the way back up. A group that is empty or invalid is moved and resized like a
 * plain gauge.
 */
#include "gauges/gauge_group.h"

#include <algorithm>
#include <cmath>

#include "framework/base/value_scope.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/properties/property_merger.h"

wxRect scaledInto(const Gauge& gauge, const wxRect& start, const wxRect& from, const wxRect& to) {
    const auto scale = [](int offset, int oldLength, int newLength) {
        return oldLength <= 0 ? 0 : static_cast<int>(std::ceil(double(offset) * newLength / oldLength));
    };
    const wxPoint offset = start.GetPosition() - from.GetPosition();
    if (!gauge.isResizable()) {
        // A gauge of fixed size keeps its share of the free space instead. Offset 30 and width 40
        // in an area of 100 leave 60 free; in an area of 200, 160 are free, so the new offset is
        // 30 * 160 / 60 = 80.
        const auto shift = [&](int way, int length, int oldLength, int newLength) {
            return scale(way, oldLength - length, std::max(0, newLength - length));
        };
        return {to.GetPosition() + wxPoint(shift(offset.x, start.width, from.width, to.width),
                                           shift(offset.y, start.height, from.height, to.height)),
                start.GetSize()};
    }
    const auto scalePoint = [&](wxPoint point) {
        return to.GetPosition() +
               wxPoint(scale(point.x, from.width, to.width), scale(point.y, from.height, to.height));
    };
    // Scales both edges and not the width, so that touching gauges still touch: when 100 shrinks
    // to 50, one from 0 to 33 ends at 17, and one from 33 to 66 starts there.
    const wxPoint first = scalePoint(offset), behind = scalePoint(offset + start.GetSize());
    return {first, wxSize(std::max(1, behind.x - first.x), std::max(1, behind.y - first.y))};
}

GaugeGroup::GaugeGroup(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber) {}

std::shared_ptr<Gauge> GaugeGroup::childAt(int row) const {
    return row >= 0 && row < childCount() ? members[row] : nullptr;
}

void GaugeGroup::setChildren(GaugeList newMembers) {
    members.clear();
    for (auto& member : newMembers) appendChild(std::move(member));
    queuePropertyRebuild();
    invalidate();
}

void GaugeGroup::appendChild(std::shared_ptr<Gauge> member) {
    member->parentGroup = this;
    // Must be set before the member is pushed, so that it equals the member's index.
    member->place = childCount();
    members.push_back(std::move(member));
}

void GaugeGroup::add(const wxRect& rect) {
    gaugeName = "Group";
    writeIdentity();
    setPosition(rect.GetPosition());
}

// ---- Geometry

void GaugeGroup::recalculate() {
    if (members.empty() || !isValid() || !setGeometry(unionRect(members))) return;
    const GaugeChangeScope change(*this);
    applySizeLimits();
    applyPositionLimits();
}

void GaugeGroup::onMemberMoved() {
    if (!isChangingMembers) recalculate();
}

template <class Change>
void GaugeGroup::changeMembers(Change change) {
    {
        // Holds back onMemberMoved() meanwhile; otherwise the bounds would be computed anew after
        // each member that reports a move.
        const quor::ValueScope changing(isChangingMembers, true);
        for (const auto& member : members) change(*member);
    }
    recalculate();
}

void GaugeGroup::recalculateAll() {
    changeMembers([](Gauge& member) {
        if (GaugeGroup* const group = member.asGroup()) group->recalculateAll();
    });
}

wxPoint GaugeGroup::constrainMove(wxPoint delta) const {
    if (members.empty()) return Gauge::constrainMove(delta);
    // Each member narrows what the ones before it allowed: if 10 is asked for and they allow 6 and
    // 4, the result is 4.
    for (const auto& member : members) delta = member->constrainMove(delta);
    return delta;
}

void GaugeGroup::moveBy(wxPoint delta) {
    if (members.empty() || !isValid()) return Gauge::moveBy(delta);
    const GaugeChangeScope change(*this);
    // The move is limited once, before any member moves, so that all go equally far and keep their
    // arrangement.
    changeMembers([allowed = constrainMove(delta)](Gauge& member) { member.moveBy(allowed); });
}

bool GaugeGroup::isResizable() const {
    return members.empty() || std::ranges::any_of(members, &Gauge::isResizable);
}

bool GaugeGroup::isAt(wxPoint point) const {
    return Gauge::isAt(point) ||
           std::ranges::any_of(members, [point](const auto& member) { return member->isAt(point); });
}

void GaugeGroup::setRect(const wxRect& rect, GaugeEdges dragged) {
    if (members.empty() || !isValid()) return Gauge::setRect(rect, dragged);
    const GaugeChangeScope change(*this);
    const wxRect from = unionRect(members);
    // The size is limited first, because the allowed position depends on it.
    const wxSize newSize = clampSizeToDisplay(rect.GetSize());
    const wxRect to(constrainToDisplay(rect.GetPosition(), newSize), newSize);
    changeMembers(
        [&](Gauge& member) { member.setRect(scaledInto(member, member.boundingRect(), from, to), dragged); });
}

// ---- Drawing

void GaugeGroup::draw(GaugeRenderer& renderer) {
    if (!boundingRect().Intersects(renderer.clip())) return;
    for (const auto& member : members) {
        if (!member->isValid()) continue;
        // Set for each member, since a nested group leaves the renderer with the origin and
        // antialiasing of its own last member.
        renderer.setOrigin(member->drawOrigin());
        renderer.setAntialiased(renderer.isAntialiasingAllowed() &&
                                member->antiAliasing().value_or(renderer.isAntialiasedByDefault()));
        member->draw(renderer);
    }
}

void GaugeGroup::drawOverlay(GaugeRenderer& renderer) {
    if (!boundingRect().Intersects(renderer.clip())) return;
    for (const auto& member : members) {
        if (!member->isValid()) continue;
        renderer.setOrigin(member->drawOrigin());
        member->drawOverlay(renderer);
    }
}

bool GaugeGroup::isAnimated() const {
    return std::ranges::any_of(members, &Gauge::isAnimated);
}

void GaugeGroup::defineProperties(GaugeProperties& rows) {
    Gauge::defineProperties(rows);
    rows.addSize();
    PropertyMerger merger(PropertyMerger::Rule::dropExcluded);
    for (const auto& member : members) merger.add(member->properties());
    merger.fill(rows.set());
}

GaugeRoot::GaugeRoot(GaugeModel& model) : GaugeGroup(model, nullptr) {
    setSize(wxSize(displayType().width, displayType().height));
}
