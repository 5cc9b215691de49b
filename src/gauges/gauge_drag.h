#pragma once

#include <vector>

#include "gauges/gauge.h"

/// Moves and resizes several gauges as one, in pixels of the display. Each change is an undo step, or a part
/// of the one that is open. Gauges that leave their page meanwhile are passed over.
class GaugeDrag {
  public:
    bool snapsToGrid = true;
    uint32_t gridSize = 5;

    /// Takes the gauges, and notes where they stand. A member beside its group counts once.
    void begin(const GaugeList& newGauges);
    /// Notes where they stand now.
    void refresh() { begin(GaugeList(dragged)); }
    /// Puts them back where they were noted.
    void cancel();

    /// Around the gauges as they were noted.
    wxRect startBounds() const { return noted; }
    /// The same as far as it has been moved or resized since.
    wxRect bounds() const { return current; }

    /// Answers how far they went: to the grid line at or before the place, and not out of the display.
    wxPoint moveBy(wxPoint offset);
    /// Fits the noted rectangles into another one, whose dragged edges snap to the grid. Answers that one.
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
    std::vector<Entry> entries; ///< groups stand here as their members
    wxRect noted;
    wxRect current;
};
