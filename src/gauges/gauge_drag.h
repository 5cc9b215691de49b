#pragma once

#include <vector>

#include "gauges/gauge.h"

/// Moves and resizes several gauges together, in pixels of the display. Each change is one undo step. Gauges
/// that are removed from the page meanwhile are skipped.
class GaugeDrag {
  public:
    bool snapsToGrid = true;
    uint32_t gridSize = 5;

    /// Sets the gauges, and remembers where they are.
    void begin(const GaugeList& newGauges);
    /// Remembers where the gauges are at present.
    void refresh() { begin(GaugeList(dragged)); }
    /// Moves the gauges back to the remembered places.
    void cancel();

    /// Returns the remembered rectangle around all gauges.
    wxRect startBounds() const { return noted; }
    /// Returns the rectangle after all moves and resizes since `begin`.
    wxRect bounds() const { return current; }

    /// Moves the gauges as far as the grid and the display allow. Returns how far they were moved.
    wxPoint moveBy(wxPoint offset);
    /// Scales the gauges into the wanted rectangle, whose dragged edges snap to the grid. Returns the snapped
    /// rectangle.
    wxRect resizeTo(const wxRect& wanted, GaugeEdges edges);

  private:
    struct Entry {
        std::shared_ptr<Gauge> gauge;
        wxRect start;
    };

    void note(const GaugeList& gauges);
    int snapped(int coordinate) const;
    template <class Place>
    void placeAll(const Place& place, GaugeEdges edges);

    GaugeList dragged;
    std::vector<Entry> entries; ///< a group is replaced by its members
    wxRect noted;
    wxRect current;
};
