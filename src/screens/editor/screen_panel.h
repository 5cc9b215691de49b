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

/// The canvas of the editor. It shows one page of the setup, with outlines and handles around the selected
/// gauges, and runs the commands for them. If undo or redo changes another page, that page is shown.
///
/// After each change, the page is drawn into a picture once. Painting the window only scales the picture.
class ScreenPanel final : public GaugeSelectionPanel, public qwx::ZoomControlsTarget {
  public:
    static constexpr int scrollStep = 16;

    explicit ScreenPanel(wxWindow* parent);
    ~ScreenPanel() override;

    /// Emitted when the selection has changed. During a rubber band, `properties` isn't updated yet.
    const quor::Signal<GaugeSelection&> selectionChanged;
    /// Emitted when another page is shown, or when the page has got another number. The number is 0 if no
    /// page is shown.
    const quor::Signal<uint16_t> pageChanged;
    /// Emitted when the shown page looks different or has another name.
    const quor::Signal<uint16_t> pageContentChanged;
    /// Emitted when `zoom` or `isFit` changes.
    const quor::Signal<> zoomChanged;
    /// Emitted when the user presses Enter.
    const quor::Signal<> activated;
    /// Emitted when the user has placed a gauge from the palette.
    const quor::Signal<> placementDone;

    /// Sets the setup, and shows its first page.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Returns the shown page, or null.
    ScreenPage* page() const;
    uint16_t pageId() const { return shownId; }
    /// True while undo or redo is running, and while the canvas then turns to the changed page.
    bool isReplaying() { return isTurningToReplayed || selection().isBusy(); }
    /// Shows another page. On the former page, nothing stays selected.
    void setPage(uint16_t id);

    GaugeSelection& selection() override;
    /// The properties of the selected gauges, or of the page if none are selected.
    MultiProperties& properties() const { return *propertyList; }
    void refreshProperties();

    // The view
    const CanvasView& view() const { return canvasView; }
    double zoom() const override { return canvasView.scale(); }
    /// Both functions keep the zoom between 0.1 and 16. `zoomAt` keeps the anchor in place.
    void setZoom(double newZoom) override;
    void zoomAt(double newZoom, wxPoint anchor);
    bool isFit() const override { return canvasView.isFit(); }
    void setFit(bool fit) override;
    void scrollBy(wxPoint way);
    /// Returns the handle at a position in the window, or null.
    const ResizeHandles::Handle* handleAt(wxPoint position);

    // The grid, which is the same for all pages
    bool isSnapping() const { return snaps; }
    uint32_t snapSize() const { return gridSize; }
    void setSnap(bool isEnabled, uint32_t size);

    /// Adds a gauge of its usual size in one undo step, and selects it. `position` is its top left corner.
    /// Returns null if no page is shown, or if there is no such type.
    std::shared_ptr<Gauge> addGauge(uint16_t type, wxPoint position);
    /// Adds a gauge below the last selected gauge, or in the middle of the page if none is selected.
    std::shared_ptr<Gauge> addGaugeBelowSelection(uint16_t type);
    /// The type of gauge that the next click adds; 0 for none.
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
    std::set<uint16_t> replayedPages; ///< the pages that undo or redo has just changed
    bool isTurningToReplayed = false;
    quor::GuardedObject unseen; ///< receives the selection changes of pages that were shown before
    GaugeSelection noSelection;
    const std::unique_ptr<MultiProperties> propertyList;
    /// The properties from which `propertyList` was made.
    std::vector<quor::RCPtr<quor::Property>> listedProperties;
    bool isPropertyCheckPosted = false;

    CanvasView canvasView;
    std::unique_ptr<ScreenImage> image;
    wxBitmap picture;                 ///< invalid when the page must be drawn again
    wxGraphicsBitmap smoothedPicture; ///< the picture for zooms that need smoothing
    ResizeHandles handles;
    SelectionOutline outline;
    std::vector<wxRect> paintedMarks; ///< the places of outlines and handles in the window
    bool isSelectionPictured = false;
    wxRect followedBounds; ///< the last known place of the selection on the page
    qwx::ShadowRenderer shadow{8};
    platform::LoopTimer ticker{[this] { onTick(); }}; ///< runs while something moves

    bool snaps = true;
    uint32_t gridSize = 5;
    uint16_t pendingType = 0;
    const std::unique_ptr<ScreenCanvasInput> input;
};
