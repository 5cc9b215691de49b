/*
 * Shows one page of a setup as a cached picture and draws the selection on top of it. Changes of
 * the page drop the picture, and the next paint renders it again. The selection belongs to the
 * page, so takePage() moves the connections and the grid values from one page to the next. Zoom,
 * page size and window size change inside changeView(), which then brings the scroll bars in line.
 * Work that could disturb a running editor or an undo is posted to the main thread and done once
 * for several changes.
 */
#include "screens/editor/screen_panel.h"

#include <algorithm>
#include <utility>

#include <wx/dcclient.h>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "gauges/gauge_model.h"
#include "gauges/layout_lock.h"
#include "gauges/types/gauge_types.h"
#include "screens/editor/screen_canvas_input.h"
#include "screens/library/screen_commands.h"
#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/actions/action.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/graphics/canvas_painter.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/windows/app.h"

using quor::translate;

namespace {

constexpr double leastCanvasZoom = 0.1, greatestCanvasZoom = 16;
constexpr std::chrono::milliseconds animationInterval{100}, outlineInterval{150};
// More outlines than this stand still, as moving them takes too much time.
constexpr size_t mostMovingOutlines = 20;

// The pointers do not own the properties, so the gauges must outlive the result.
std::vector<Properties*> propertySetsOf(const GaugeList& gauges) {
    std::vector<Properties*> sets;
    for (const auto& gauge : gauges) sets.push_back(&gauge->properties());
    return sets;
}

/// Returns the properties from which the list for the selection is made.
std::vector<quor::RCPtr<quor::Property>> sourceProperties(ScreenPage* page, const GaugeList& selected) {
    std::vector<Properties*> sets = propertySetsOf(selected);
    // Without a selected gauge, the list shows the properties of the page itself.
    if (page && sets.empty()) sets.push_back(&page->properties());
    std::vector<quor::RCPtr<quor::Property>> all;
    for (const Properties* const set : sets)
        for (const FlatProperty& row : set->list().rows()) {
            row.property->updateEnabled(); // the channel of an input may have been removed since
            all.push_back(row.property);
        }
    return all;
}

} // namespace

ScreenPanel::ScreenPanel(wxWindow* parent)
    : GaugeSelectionPanel(parent, "ScreenPanel", wxBORDER_NONE | wxWANTS_CHARS | wxHSCROLL | wxVSCROLL),
      propertyList(std::make_unique<MultiProperties>()),
      input(std::make_unique<ScreenCanvasInput>(*this)) {
    setBackgroundSmartColour(qwx::SmartColour("Preferences/ScreenEditor"));
    // Stops the system from clearing the window before a paint event, which would flicker; paint()
    // fills the background itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    setFocusRule(qwx::FocusRule::Accepts);
    setFocusBorder(true);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        changeView([this] { canvasView.setWindowSize(GetClientSize()); });
    });
    for (const auto& type : {wxEVT_SCROLLWIN_TOP, wxEVT_SCROLLWIN_BOTTOM, wxEVT_SCROLLWIN_LINEUP,
                             wxEVT_SCROLLWIN_LINEDOWN, wxEVT_SCROLLWIN_PAGEUP, wxEVT_SCROLLWIN_PAGEDOWN,
                             wxEVT_SCROLLWIN_THUMBTRACK, wxEVT_SCROLLWIN_THUMBRELEASE}) {
        Bind(type, [this](wxScrollWinEvent&) {
            // Here the scroll bars lead and the view follows, the reverse of changeView().
            canvasView.scrollTo({GetScrollPos(wxHORIZONTAL), GetScrollPos(wxVERTICAL)});
            Refresh();
        });
    }
    Bind(qwx::EVT_FIND_SELECTION, [this](qwx::FindSelectionEvent& event) {
        // Without a selection there is no place to report, so the event goes on to other handlers.
        if (selection().isEmpty()) return event.Skip();
        event.answer(*this, canvasView.toWindow(selection().bounds()));
    });
    propertyList->changed.connect(this, &ScreenPanel::checkPropertiesSoon);
    // The resize handles depend on the lock, so a repaint makes them appear or vanish at once.
    if (const qwx::Action* const lock = layoutLockAction())
        lock->triggered.connect(this, [this] { Refresh(); });
}

ScreenPanel::~ScreenPanel() {
    // Signals of the setup must not reach a canvas that is being destroyed.
    if (screen) screen->pageChanged.disconnect(this);
    // Comes before cancelDrag(), so that a selection changed by the cancelling no longer reaches
    // onSelectionChanged().
    selection().changed.disconnect(this);
    input->cancelDrag();
}

// ---- Setup and page

void ScreenPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    const std::shared_ptr<Screen> newScreen = newSetup ? newSetup->findPart<Screen>() : nullptr;
    // The same screen again keeps its page, selection and zoom. Null passes this test, as it must
    // clear the canvas.
    if (newScreen && newScreen.get() == screen.get()) return;
    // A drag works on gauges of the former setup, so it has to end while that setup is still in
    // place.
    input->cancelDrag();
    if (screen) {
        screen->pageChanged.disconnect(this);
        screen->pageListChanged.disconnect(this);
    }
    const std::shared_ptr<Setup> former = getSetup(); // keeps the former setup until nothing here uses it
    AppPanel::setSetup(newSetup);
    screen = newScreen.get();
    image = screen ? std::make_unique<ScreenImage>(newSetup->part<ScreenGraphics>()) : nullptr;
    const DisplayTypeInfo& display = screen ? newSetup->getDisplayType() : displayTypeInfo(DISPLAY_UNKNOWN);
    changeView([&] { canvasView.setPageSize({int(display.width), int(display.height)}); });
    if (screen) {
        screen->pageChanged.connect(this, &ScreenPanel::onPageChanged);
        screen->pageListChanged.connect(this, &ScreenPanel::onPageListChanged);
    }
    // Uses takePage() because setPage() would do nothing if the former setup showed a page with
    // the same id. Id 0 stands for no page.
    takePage(screen && !screen->pageIds().empty() ? screen->pageIds().front() : 0);
}

ScreenPage* ScreenPanel::page() const {
    return shownPage.get();
}

// The order matters: both calls before takePage() work on the page that is being left. Its gauges
// are deselected, and then its selection is watched from the background.
void ScreenPanel::setPage(uint16_t id) {
    if (id == shownId) return;
    selectNone();
    followSelectionUnseen();
    takePage(id);
}

void ScreenPanel::takePage(uint16_t id) {
    // Must come before shownPage changes, because selection() returns the selection of the shown
    // page.
    selection().changed.disconnect(this);
    shownId = id;
    shownPage = screen && id != 0 ? screen->page(id) : nullptr;
    // The page is in sight now, so it needs no watching from the background.
    selection().changed.disconnect(&unseen);
    selection().changed.connect(this, &ScreenPanel::onSelectionChanged);
    // The new page has drag options of its own, so they get the grid values kept here.
    setSnap(snaps, gridSize);
    refreshProperties();
    reloadPage();
    // Comes last, so that receivers find the page, its properties and the ticker up to date.
    pageChanged.emit(id);
}

// Keeps watching a page after it is left, so that a replayed change of its selection alone can
// bring it back. The captured pointer is tested because the page may be removed in the meantime.
void ScreenPanel::followSelectionUnseen() {
    if (!shownPage) return;
    selection().changed.connect(&unseen, [this, page = shownPage] {
        if (page && page->gaugeModel().gaugeSelection().isBusy()) noteReplay(page->number());
    });
}

void ScreenPanel::noteReplay(uint16_t id) {
    if (id == PAGE_ALL_SCREENS) return; // this page is never shown
    // The first id posts the call and later ids join the set, so one undo step leads to one call.
    // The test must come before the insertion.
    if (replayedPages.empty()) qwx::App::postToMainThread(this, [this] { showReplayed(); });
    replayedPages.insert(id);
}

/// Shows the page that undo or redo has changed. Otherwise, users could undo changes without seeing them.
void ScreenPanel::showReplayed() {
    // Empties the set, so that the next note posts a new call.
    const std::set<uint16_t> ids = std::exchange(replayedPages, {});
    const quor::ValueScope turning(isTurningToReplayed, true);
    // Turns the page only if the change is clear: after changes on pages 3 and 5, the canvas stays
    // where it is. A hidden canvas stays as well.
    if (ids.size() == 1 && screen && screen->page(*ids.begin()) && IsShownOnScreen()) setPage(*ids.begin());
}

void ScreenPanel::onPageListChanged() {
    if (shownPage) {
        // The page still exists but may have a new number. If page 3 was moved to 5, shownId
        // becomes 5 and the signal carries 5, while the picture and the selection remain.
        if (std::exchange(shownId, shownPage->number()) != shownPage->number()) pageChanged.emit(shownId);
        return;
    }
    // The page was removed. Shows the next page, or else the last page.
    input->cancelDrag();
    const std::vector<uint16_t>& ids = screen->pageIds();
    // Relies on ids in ascending order. With 1, 2 and 5 left, removing page 3 leads to 5, and so
    // does removing page 7; with none left, the id is 0.
    const auto next = std::ranges::lower_bound(ids, shownId);
    takePage(next != ids.end() ? *next : ids.empty() ? 0 : ids.back());
}

void ScreenPanel::onPageChanged(uint16_t id) {
    // Comes before the test for the shown page, since a replay may change a page that is out of
    // sight.
    if (getSetup()->isReplaying()) noteReplay(id);
    if (!shownPage || id != shownPage->number()) return;
    reloadPage();
    followSelection();
    checkPropertiesSoon();
    pageContentChanged.emit(id);
}

/// Scrolls to the selected gauges if they have moved, but not while they are dragged.
void ScreenPanel::followSelection() {
    const wxRect bounds = selection().bounds();
    // The exchange runs during a drag too, so the view does not jump to the new place at the next
    // change after the drag.
    if (std::exchange(followedBounds, bounds) != bounds && !input->isDragging()) scrollToSelection();
}

// Empty bitmaps tell paint() to render again, so several changes before a paint cost one
// rendering. Both must go together, as the smoothed one belongs to the picture.
void ScreenPanel::reloadPage() {
    picture = wxBitmap();
    smoothedPicture = wxGraphicsBitmap();
    updateTicker();
    Refresh();
}

// ---- Selection and properties

GaugeSelection& ScreenPanel::selection() {
    // Without a page, an empty selection is returned, so callers need no test for null.
    return shownPage ? shownPage->gaugeModel().gaugeSelection() : noSelection;
}

void ScreenPanel::onSelectionChanged() {
    // Records the new bounds, so that followSelection() reacts to gauges that move and not to a
    // mere change of the selection.
    followedBounds = selection().bounds();
    scrollToSelection();
    // Some gauges look different in the picture itself when selected. The former state counts too:
    // going from such a gauge to a plain one must also render again, to remove the old look.
    const bool wasPictured =
        std::exchange(isSelectionPictured, std::ranges::any_of(selection().gauges(), &Gauge::showsSelection));
    if (wasPictured || isSelectionPictured) {
        reloadPage();
    } else {
        refreshMarks();
        updateTicker();
    }
    if (!input->isRubberBanding()) refreshProperties(); // making editors would slow down the rubber band
    selectionChanged.emit(selection());
}

/// Scrolls to the gauge that was selected last, unless a selected gauge is visible.
void ScreenPanel::scrollToSelection() {
    const wxRect window(canvasView.windowSize());
    if (selection().isEmpty() || window.IsEmpty()) return;
    const auto placeOf = [this](const auto& gauge) { return canvasView.toWindow(gauge->boundingRect()); };
    const auto isInSight = [&](const auto& gauge) { return placeOf(gauge).Intersects(window); };
    if (std::ranges::any_of(selection().gauges(), isInSight)) return;
    const wxRect place = placeOf(selection().lastSelected());
    // Centres the gauge. At x 900 with a width of 100 in a window of 400, the way is 900 + (100 -
    // 400) / 2 = 750, which leaves the gauge at 150 to 250.
    scrollBy(place.GetPosition() + (place.GetSize() - window.GetSize()) / 2);
}

void ScreenPanel::refreshProperties() {
    auto wanted = sourceProperties(page(), selection().gauges());
    // If the properties are still the same, they keep their editors and the focus.
    if (wanted == listedProperties) return;
    // Holds the former properties until the list has changed over to the new ones.
    const auto former = std::exchange(listedProperties, std::move(wanted));
    Properties nothing;
    propertyList->showSelection(shownPage ? shownPage->properties() : nothing,
                                propertySetsOf(selection().gauges()));
}

// Refreshes the properties later, as the editor of a changed property may be running.
void ScreenPanel::checkPropertiesSoon() {
    // However many changes come before the posted call runs, one check is enough.
    if (std::exchange(isPropertyCheckPosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        isPropertyCheckPosted = false;
        if (!input->isRubberBanding()) refreshProperties();
    });
}

void ScreenPanel::setSnap(bool isEnabled, uint32_t size) {
    // Stores the values twice: in the drag options of the shown page, and here for the pages shown
    // later.
    selection().drag().snapsToGrid = snaps = isEnabled;
    selection().drag().gridSize = gridSize = size;
}

// ---- The view

template <class Change>
void ScreenPanel::changeView(const Change& change) {
    // Runs a change of the view and then sets the scroll bars from it. A range of 0 hides a bar: a
    // page 500 wide in a window of 600 needs none, while one of 800 gets a range of 800. The
    // signal is sent if the zoom or the fit differs afterwards, so plain scrolling sends none.
    const std::pair before(zoom(), isFit());
    change();
    const wxSize whole = canvasView.scaledSize(), window = canvasView.windowSize();
    const wxPoint position = canvasView.scrollPosition();
    SetScrollbar(wxHORIZONTAL, position.x, window.x, whole.x > window.x ? whole.x : 0);
    SetScrollbar(wxVERTICAL, position.y, window.y, whole.y > window.y ? whole.y : 0);
    Refresh();
    if (before != std::pair(zoom(), isFit())) zoomChanged.emit();
}

void ScreenPanel::setZoom(double newZoom) {
    // Keeps the middle of the window in place: with 600 by 400 pixels, the anchor is (300, 200).
    zoomAt(newZoom, wxPoint() + canvasView.windowSize() / 2);
}

void ScreenPanel::zoomAt(double newZoom, wxPoint anchor) {
    changeView([&] { canvasView.setZoom(std::clamp(newZoom, leastCanvasZoom, greatestCanvasZoom), anchor); });
}

void ScreenPanel::setFit(bool fit) {
    changeView([&] { canvasView.setFit(fit); });
}

void ScreenPanel::scrollBy(wxPoint way) {
    changeView([&] { canvasView.scrollTo(canvasView.scrollPosition() + way); });
}

// Places the handles afresh from the present selection and zoom. The handles are valid only if
// this returns true, so painting and hit testing both call it first.
bool ScreenPanel::layoutHandles() {
    constexpr int gap = 4;
    if (isLayoutLocked() || !selection().isResizable()) return false;
    handles.layout(canvasView.toWindow(selection().bounds()).Inflate(gap));
    return true;
}

const ResizeHandles::Handle* ScreenPanel::handleAt(wxPoint position) {
    return layoutHandles() ? handles.hitTest(position) : nullptr;
}

// ---- Painting

std::vector<wxRect> ScreenPanel::selectionMarks() {
    // Must cover what is drawn outside the gauges, such as the outlines and the handles; anything
    // beyond it would leave traces when the selection changes.
    constexpr int handleReach = 12;
    std::vector<wxRect> places;
    for (const auto& gauge : selection().gauges())
        places.push_back(canvasView.toWindow(gauge->boundingRect()).Inflate(handleReach));
    if (layoutHandles()) places.push_back(wxRect(handles.outerRect()).Inflate(handleReach));
    return places;
}

/// Repaints only the places of the former and the present selection.
void ScreenPanel::refreshMarks() {
    // The places of the last paint are needed to wipe out marks of gauges that are no longer
    // selected.
    for (const wxRect& mark : paintedMarks) RefreshRect(mark, false);
    for (const wxRect& mark : selectionMarks()) RefreshRect(mark, false);
}

void ScreenPanel::paint() {
    // Must exist even if nothing is drawn, because on Windows the area otherwise stays invalid and
    // paint events keep coming.
    wxPaintDC dc(this);
    qwx::CanvasPainter painter(dc);
    painter.clear(GetBackgroundColour());
    if (!shownPage) return;
    // The one place where the page is rendered, so changes while the canvas is hidden cost nothing
    // until it is painted.
    if (!picture.IsOk()) picture = image->render(*shownPage);
    // Drawing the shadow far outside the window would only take time.
    const wxRect nearby = GetClientRect().Inflate(50);
    shadow.draw(dc, canvasView.toWindow(wxRect(canvasView.pageSize())).Intersect(nearby));
    painter.setTransform(canvasView.scale(), canvasView.origin());
    painter.drawBitmap(picture, &smoothedPicture);
    // Outlines and handles get positions already converted to window pixels, so their lines do not
    // grow with the zoom.
    drawOutlines(dc);
    if (layoutHandles()) handles.draw(dc);
    paintedMarks = selectionMarks(); // gauges can move and grow while they stay selected
    paintFocusFrame(dc);
    // The ticker stops while the canvas is hidden, and the first paint after that starts it again.
    updateTicker();
}

void ScreenPanel::drawOutlines(wxDC& dc) {
    for (const auto& gauge : selection().gauges())
        outline.draw(dc, canvasView.toWindow(gauge->boundingRect()).Inflate(1));
}

bool ScreenPanel::isAnimated() const {
    return shownPage && shownPage->gaugeModel().isAnimated();
}

// The ticker runs for 1 to 20 outlines or for an animated page, and only while the canvas is
// visible. A running ticker is left alone: paint() calls this as well, and restarting each time
// would put off the next tick.
void ScreenPanel::updateTicker() {
    const size_t outlines = selection().gauges().size();
    const bool areOutlinesMoving = outlines > 0 && outlines <= mostMovingOutlines;
    const bool isMoving = IsShownOnScreen() && (areOutlinesMoving || isAnimated());
    if (!isMoving)
        ticker.stop();
    else if (!ticker.isRunning())
        ticker.start(isAnimated() ? animationInterval : outlineInterval);
}

void ScreenPanel::onTick() {
    // An animated page is rendered anew at each tick; otherwise, a tick moves just the outlines.
    if (isAnimated() && IsShownOnScreen()) reloadPage();
    if (outline.updatePhase()) refreshOutlines();
    updateTicker();
}

/// Repaints the outlines by a paint event: drawn directly, they would cover a tool window over the page.
void ScreenPanel::refreshOutlines() {
    // Repaints four thin strips for each gauge instead of its whole area: a frame of 100 by 50
    // takes two strips of 100 by 1 and two of 1 by 50.
    constexpr int width = 1;
    const auto& gauges = selection().gauges();
    if (gauges.size() > mostMovingOutlines) return;
    for (const auto& gauge : gauges) {
        const wxRect frame = canvasView.toWindow(gauge->boundingRect()).Inflate(1);
        RefreshRect({frame.GetTopLeft(), wxSize(frame.width, width)}, false);
        RefreshRect({frame.GetBottomLeft(), wxSize(frame.width, width)}, false);
        RefreshRect({frame.GetTopLeft(), wxSize(width, frame.height)}, false);
        RefreshRect({frame.GetTopRight(), wxSize(width, frame.height)}, false);
    }
}

// ---- Commands

std::shared_ptr<Gauge> ScreenPanel::addGauge(uint16_t type, wxPoint position) {
    if (!shownPage) return nullptr;
    // Creating, placing and selecting the gauge form one undo step, so a single undo takes back
    // the lot.
    return runAsStep(*getSetup(), translate("Add %0 Gauge").arg(gaugeType(type).title()), [&] {
        const GaugeSelectionUndo selecting(selection());
        // The size of 30 by 30 is temporary, as the default size is known only once the gauge
        // exists.
        const std::shared_ptr<Gauge> gauge =
            shownPage->gaugeModel().createGauge(type, {position, wxSize(30, 30)});
        if (!gauge) return gauge;
        gauge->setRect({position, gauge->defaultSize()});
        // A text gauge has set its own width, which may have moved it to the side.
        gauge->moveBy(gauge->constrainMove(position - gauge->drawOrigin()));
        selection().selectOnly({gauge});
        return gauge;
    });
}

std::shared_ptr<Gauge> ScreenPanel::addGaugeBelowSelection(uint16_t type) {
    // A gauge at (10, 20) with a size of 50 by 30 gives (10, 49), its last row. Without a
    // selection, the new gauge starts at the middle of the page.
    const std::shared_ptr<Gauge> last = selection().lastSelected();
    return addGauge(type,
                    last ? last->boundingRect().GetBottomLeft() : wxPoint() + canvasView.pageSize() / 2);
}

void ScreenPanel::selectNone() {
    // Ends the drag first, while the gauges that it moves are still selected.
    input->cancelDrag();
    selection().selectNone();
}

void ScreenPanel::screenClear() {
    if (!shownPage) return;
    runAsStep(*getSetup(), shownPage->clearTitle(), [this] {
        // Deselects inside the step and before the gauges are removed, so the selection does not
        // refer to gauges that are gone.
        selection().selectNone();
        shownPage->clear();
    });
}

void ScreenPanel::screenMove() {
    // Also cancels a running drag, so the command does not start from gauges that are half moved.
    selectNone();
    if (shownPage) MoveScreen(this, *shownPage, qwx::CacheContext::current());
}

void ScreenPanel::screenDuplicate() {
    selectNone();
    if (shownPage) DuplicateScreen(this, *shownPage, qwx::CacheContext::current());
}

void ScreenPanel::screenImport() {
    selectNone();
    if (shownPage) ImportScreen(this, *shownPage, qwx::CacheContext::current());
}

void ScreenPanel::screenExport() {
    // Leaves the selection and a running drag as they are, unlike moving, duplicating and
    // importing.
    if (shownPage) saveScreenAsPackage(this, *shownPage);
}

void ScreenPanel::screenEnable() {
    if (shownPage) shownPage->toggleEnabled();
}

bool ScreenPanel::canScreenMove() {
    return shownPage && !shownPage->isSpecialPage();
}

bool ScreenPanel::canScreenEnable() {
    return shownPage && shownPage->supportsEnable();
}

void ScreenPanel::addContextMenuItems(qwx::MenuPopup& menu) {
    menu.appendActions({{"actions/lockLayout"},
                        {"actions/editCut", "actions/editCopy", "actions/editPaste", "actions/editDelete"},
                        {"actions/group", "actions/ungroup"},
                        {"actions/raise", "actions/lower", "actions/raiseToTop", "actions/lowerToBottom"},
                        {"actions/selectPrevious", "actions/selectNext"},
                        {"actions/screenClear", "actions/screenMove", "actions/screenDuplicate",
                         "actions/screenImport", "actions/screenExport"},
                        {"actions/screenSelect"}});
}
