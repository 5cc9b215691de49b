#pragma once

#include "framework/models/model_index.h"
#include "gauges/gauge.h"

/// Gauges that are drawn, moved, resized and edited as one. The group's bounds are those of its members. Only
/// the model adds and removes members.
class GaugeGroup : public Gauge {
  public:
    GaugeGroup(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber = GAUGE_GROUP);

    /// Returns the members in the order in which they are drawn.
    const GaugeList& children() const { return members; }
    int childCount() const { return static_cast<int>(members.size()); }
    /// Returns null if there is none.
    std::shared_ptr<Gauge> childAt(int row) const;

    GaugeGroup* asGroup() override { return this; }
    bool isUserNamed() const override { return true; }
    bool isResizable() const override;
    bool isAt(wxPoint point) const override;
    /// Returns the nearest move that all members can make without leaving the display.
    wxPoint constrainMove(wxPoint delta) const override;
    void moveBy(wxPoint delta) override;
    /// Scales the members into the rectangle.
    void setRect(const wxRect& rect, GaugeEdges dragged = {}) override;

    void draw(GaugeRenderer& renderer) override;
    void drawOverlay(GaugeRenderer& renderer) override;
    bool isAnimated() const override;

    /// True if a tree shows the members.
    bool isExpanded = true;

  protected:
    void add(const wxRect& rect) override;
    void load() override { loadCommon(); }
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    quor::String inputText() const override { return {}; }

  private:
    friend class Gauge;
    friend class GaugeModel;

    void setChildren(GaugeList newMembers);
    void appendChild(std::shared_ptr<Gauge> member);
    void onMemberMoved();
    /// Recalculates the groups below this one, and then this one.
    void recalculateAll();
    template <class Change>
    void changeMembers(Change change);

    GaugeList members;
    bool isChangingMembers = false;
    quor::RCPtr<quor::ModelPrivate> node; // identifies the group in the indexes of its members
};

/// Returns where a gauge goes when the area around it changes. A gauge at an edge of the area stays there.
wxRect scaledInto(const Gauge& gauge, const wxRect& start, const wxRect& from, const wxRect& to);

/// The group of a page's outermost gauges. It has no item, and covers the display.
class GaugeRoot final : public GaugeGroup {
  public:
    explicit GaugeRoot(GaugeModel& model);

  private:
    void recalculate() override {}
};
