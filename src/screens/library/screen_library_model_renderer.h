#pragma once

#include "widgets/graphics/icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/grid/cell_renderer.h"

class ScreenLibraryItem;

/// The places of a tile's parts in its cell.
struct ScreenLibraryTileLayout {
    explicit ScreenLibraryTileLayout(const wxRect& cell);

    bool isCompact; ///< a low cell has only picture and name
    wxRect tile;
    wxRect thumbnailFrame;
    wxRect thumbnail;
    wxRect textArea;
};

/// Draws the rows of a `ScreenLibraryModel` as tiles: the page's picture, and beside it name, file, date,
/// tags and comment. A disabled page is greyed.
class ScreenLibraryModelRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    /// The height of rows in lists that show only picture and name.
    static constexpr int compactRowHeight = 40;

    ScreenLibraryModelRenderer();

    /// Sets whether file and date are shown. They are by default.
    void setShowFileDetails(bool areShown) { showsFileDetails = areShown; }
    /// Shows a sign after the names of pages with events.
    void showEventsMarker() { showsEventsMarker = true; }

    void draw(qwx::GridCellRenderInfo& info) override;

  private:
    void drawFrames(const qwx::GridCellRenderInfo& info, const ScreenLibraryTileLayout& layout) const;
    void drawThumbnail(wxDC& dc, const wxRect& area, ScreenLibraryItem& item) const;
    void drawTileText(const qwx::GridCellRenderInfo& info, const ScreenLibraryTileLayout& layout,
                      const ScreenLibraryItem& item) const;
    void drawHeading(const qwx::GridCellRenderInfo& info, wxRect line, const ScreenLibraryItem& item) const;

    bool showsFileDetails = true;
    bool showsEventsMarker = false;
    const qwx::SmartColour tileColour{"Preferences/ScreenLibraryTile"};
    const qwx::SmartColour highlightColour{"Preferences/ScreenLibraryTileHighlight"};
    const qwx::SmartColour thumbnailColour{"Preferences/ScreenLibraryThumbnail"};
    const qwx::SmartColour thumbnailTextColour{"Preferences/ScreenLibraryThumbnailText"};
    const qwx::SmartColour headingColour{"Preferences/ScreenLibraryTileHeading"};
    const qwx::SmartColour textColour{"Preferences/ScreenLibraryTileText"};
    const qwx::Icon starFilled, starBorder, events;
};
