#pragma once

#include <set>
#include <vector>

#include <wx/bitmap.h>
#include <wx/graphics.h>

#include "gauges/gauge_selection_panel.h"
#include "platform/loop_timer.h"
#include "screens/editor/canvas_view.h"
#include "screens/editor/resize_handles.h"
#include "screens/editor/selection_outline.h"
#include "widgets/inputs/zoom_controls.h"
#include "widgets/popups/shadow_frame.h"

class MultiProperties;
class Screen;
class ScreenCanvasInput;
class ScreenImage;
class ScreenPage;

namespace quor {
class Property;
}

/// The canvas: shows one page of the setup at a zoom, with outlines and handles around the selected gauges,
/// and runs the commands for them. The page stays in view when it gets another number. What undo and redo
/// change on another page alone brings that into view.
///
/// A page is drawn once for each change; painting only enlarges that picture.
class ScreenPanel final : public GaugeSelectionPanel, public qwx::ZoomControlsTarget {
  public:
    static constexpr int scrollStep = 16;

    explicit ScreenPanel(wxWindow* parent);
    ~ScreenPanel() override;

    /// Comes after the picture and the properties have followed.
    const quor::Signal<GaugeSelection&> selectionChanged;
    /// Another page is shown, or the same one under another number; 0 for none.
    const quor::Signal<uint16_t> pageChanged;
    /// The page that is shown looks different, or has another name.
    const quor::Signal<uint16_t> pageContentChanged;
    /// The scale has changed, or whether it follows the window.
    const quor::Signal<> zoomChanged;
    /// The user has pressed Enter.
    const quor::Signal<> activated;
    /// The user has put a gauge of the palette on the page.
    const quor::Signal<> placementDone;

    /// Shows the first page.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Null while none is shown.
    ScreenPage* page() const;
    uint16_t pageId() const { return shownId; }
    /// Whether an undo or a redo turns to a page or changes the selection, and not the user.
    bool isReplaying() { return isTurningToReplayed || selection().isBusy(); }
    /// Ends the selection on the page that was shown.
    void setPage(uint16_t id);

    GaugeSelection& selection() override;
    /// Those of the selected gauges, else of the page. Its tree is `rebuilt` only when it has other
    /// properties.
    MultiProperties& properties() const { return *propertyList; }
    void refreshProperties();

    // The view
    const CanvasView& view() const { return canvasView; }
    double zoom() const override { return canvasView.scale(); }
    /// Both take the nearest zoom from 0.1 to 16. The window's middle stays in place, or the anchor.
    void setZoom(double newZoom) override;
    void zoomAt(double newZoom, wxPoint anchor);
    bool isFit() const override { return canvasView.isFit(); }
    void setFit(bool fit) override;
    void scrollBy(wxPoint way);
    /// Null where the window shows none.
    const ResizeHandles::Handle* handleAt(wxPoint position);

    // The grid, which is the same for all pages
    bool isSnapping() const { return snaps; }
    uint32_t snapSize() const { return gridSize; }
    void setSnap(bool isEnabled, uint32_t size);

    /// A new gauge of its usual size, with its top left corner at a point of the display, in one undo step.
    /// It is selected alone. Null without a page, and for a code that is no type.
    std::shared_ptr<Gauge> addGauge(uint16_t type, wxPoint position);
    /// The same below the gauge that was selected last, else in the middle of the page.
    std::shared_ptr<Gauge> addGaugeBelowSelection(uint16_t type);
    /// The type that the next click puts on the page; 0 for none.
    uint16_t pendingGaugeType() const { return pendingType; }
    void setPendingGaugeType(uint16_t type) { pendingType = type; }

    void selectNone() override;
    void selectPrevious() override { selection().selectPrevious(); }
    void selectNext() override { selection().selectNext(); }
    void screenClear() override;
    void screenMove() override;
    void screenDuplicate() override;
    void screenImport() override;
    void screenExport() override;
    void screenEnable() override;

    bool canSelectPreviousNext() override { return true; }
    bool canScreenClear() override { return true; }
    bool canScreenMove() override;
    bool canScreenDuplicate() override { return true; }
    bool canScreenImport() override { return true; }
    bool canScreenExport() override { return true; }
    bool canScreenEnable() override;

  private:
    void addContextMenuItems(qwx::MenuPopup& menu) override;

    void takePage(uint16_t id);
    void followSelectionUnseen();
    void noteReplay(uint16_t id);
    void showReplayed();
    void onPageListChanged();
    void onPageChanged(uint16_t id);
    void onSelectionChanged();
    void checkPropertiesSoon();
    void reloadPage();
    void followSelection();
    void scrollToSelection();

    template <class Change>
    void changeView(const Change& change);
    bool layoutHandles();
    std::vector<wxRect> selectionMarks();
    void refreshMarks();
    void paint();
    void drawOutlines(wxDC& dc);
    void refreshOutlines();
    bool isAnimated() const;
    void updateTicker();
    void onTick();

    quor::GuardedPtr<Screen> screen;
    quor::GuardedPtr<ScreenPage> shownPage;
    uint16_t shownId = 0;
    std::set<uint16_t> replayedPages; ///< that undo or redo has just changed
    bool isTurningToReplayed = false;
    quor::GuardedObject unseen; ///< hears of selections on pages that were shown before
    GaugeSelection noSelection;
    const std::unique_ptr<MultiProperties> propertyList;
    std::vector<quor::RCPtr<quor::Property>> listedProperties; ///< of all objects that the list was made from
    bool isPropertyCheckPosted = false;

    CanvasView canvasView;
    std::unique_ptr<ScreenImage> image;
    wxBitmap picture;                 ///< invalid when the page must be drawn again
    wxGraphicsBitmap smoothedPicture; ///< the same, for the zooms at which it is smoothed
    ResizeHandles handles;
    SelectionOutline outline;
    std::vector<wxRect> paintedMarks; ///< where outlines and handles stand in the window
    bool isSelectionPictured = false;
    wxRect followedBounds; ///< where the selection stood on the page
    qwx::ShadowRenderer shadow{8};
    platform::LoopTimer ticker{[this] { onTick(); }}; ///< runs while something moves

    bool snaps = true;
    uint32_t gridSize = 5;
    uint16_t pendingType = 0;
    const std::unique_ptr<ScreenCanvasInput> input;
};
