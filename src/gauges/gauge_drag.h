#pragma once

#include <vector>

#include "gauges/gauge.h"

/// Moves and resizes several gauges together, in pixels of the display. Each change is an undo step, or a
/// part of the open one. Gauges that are removed from the page meanwhile are skipped.
class GaugeDrag {
  public:
    bool snapsToGrid = true;
    uint32_t gridSize = 5;

    /// Sets the gauges, and remembers where they are. A member that is listed beside its group counts once.
    void begin(const GaugeList& newGauges);
    /// Remembers where the gauges are at present.
    void refresh() { begin(GaugeList(dragged)); }
    /// Moves the gauges back to the remembered places.
    void cancel();

    /// Returns the remembered rectangle around all gauges.
    wxRect startBounds() const { return noted; }
    /// Returns the remembered rectangle as changed by all moves and resizes since `begin`.
    wxRect bounds() const { return current; }

    /// Moves the gauges to the grid line at or before the wanted place, but not out of the display. Returns
    /// how far they were moved.
    wxPoint moveBy(wxPoint offset);
    /// Scales the gauges from their remembered places into the wanted rectangle, whose dragged edges first
    /// snap to the grid. Returns the snapped rectangle.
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
