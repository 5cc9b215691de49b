/*
 * Shows the palette of gauge types and lets the user create a gauge by activating or dragging one.
 * The types of the setup's display fill a list with one column, a proxy reflows that list into as
 * many columns as fit, and the grid shows the proxy. The grid's single selection is the shared
 * state: the status bar, selectedTypeCode() and the start of a drag all read it. During a drag,
 * the panel is both the source of the data and the handler that moves the picture, offers the text
 * to the window below and cleans up.
 */
#include "gauges/types/gauge_list_panel.h"

#include <wx/dataobj.h>
#include <wx/dcmemory.h>
#include <wx/sizer.h>

#include "framework/base/log.h"
#include "framework/base/numbers.h"
#include "gauges/types/gauge_types.h"
#include "setup/model/setup.h"
#include "widgets/dragging/drag_drop_event.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/dragging/drag_frame.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/run_guarded.h"

namespace {

constexpr int frameWidth = 1; // the frame that shows the focus

// Serves both the grid and the picture that follows a drag, so the two look alike. A type whose
// icon isn't found still gets its square.
void drawPaletteCell(wxDC& dc, const wxRect& area, const GaugeType& type, bool isSelected,
                     const wxWindow& window) {
    dc.SetBrush(qwx::systemColour(isSelected ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNFACE));
    dc.SetPen(isSelected ? *wxTRANSPARENT_PEN : wxPen(qwx::systemColour(wxSYS_COLOUR_APPWORKSPACE)));
    dc.DrawRectangle(area);
    const qwx::Icon icon = FindThemedPng(type.iconName);
    if (icon.isEmpty()) return;
    dc.DrawBitmap(icon.getBitmap(&window), wxRect(icon.bitmapSize(&window)).CentreIn(area).GetPosition(),
                  true);
}

class PaletteCellRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    using TypeSource = std::function<const GaugeType*(const quor::ModelIndex& cell)>;

    explicit PaletteCellRenderer(TypeSource typeAt) : typeAt(std::move(typeAt)) {}

    // The proxy's last row can have cells without a type. They are filled with the grid's
    // background, so that they don't look like squares of the palette.
    void draw(qwx::GridCellRenderInfo& info) override {
        if (const GaugeType* const type = typeAt(info.index()))
            return drawPaletteCell(*info.dc, info.bounds, *type, info.grid->isSelected(info.row, info.column),
                                   *info.grid);
        info.dc->SetBrush(info.grid->look.backgroundColour());
        info.dc->SetPen(*wxTRANSPARENT_PEN);
        info.dc->DrawRectangle(info.bounds);
    }

  private:
    const TypeSource typeAt;
};

} // namespace

GaugeListTraits::GaugeListTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = [](const GaugeType* type) { return type->title(); };
    // The second text is the title, with the tip on a line below it if the type has one.
    column.secondTextGetter = [](const GaugeType* type) {
        const quor::String tip = type->tip();
        return tip.empty() ? type->title() : type->title() + "\n" + tip;
    };
}

// Fills the list with pointers to rows of the static type table, so the entries stay valid without
// being owned. Groups are left out, and so are codes that the table doesn't know, since their type
// has no `make`.
void GaugeListModel::setSource(const DisplayTypeInfo* display) {
    clear();
    if (!display) return;
    for (const uint16_t code : display->supportedGaugeTypes) {
        if (code == GAUGE_GROUP) continue;
        quor::logging::Log::writeInfo("GaugeListModel::addGauge: ", code);
        if (const GaugeType& type = gaugeType(code); type.make) append(&type);
    }
}

// The proxy gets its source before setUpGrid() hands the proxy to the grid. The small minimum
// width lets the panel become narrow; fitToWidth() later sets the minimum height.
GaugeListPanel::GaugeListPanel(wxWindow* parent)
    : AppPanel(parent, "GaugeListPanel"),
      cells(new qwx::ModelGrid(this, wxBORDER_NONE)),
      cellSize(FromDIP(32)) {
    reflowProxy.setSourceModel(&types);
    setUpGrid();
    connectGrid();
    SetSizer(new wxBoxSizer(wxHORIZONTAL));
    GetSizer()->Add(cells, 1, wxEXPAND | wxALL, frameWidth);
    SetMinSize({10, cellSize + 2 * frameWidth});
    showFocusFrame();
}

// The grid is a child window, so wxWidgets destroys it only in the base class's destructor, after
// the proxy and the list are gone. It must therefore let go of the model here. A drag that is
// still running is ended first, while the members that dragEnd() uses exist.
GaugeListPanel::~GaugeListPanel() {
    if (qwx::DragEventHandler::instance().isActiveHandler(this))
        qwx::DragEventHandler::instance().endDrag(true);
    qwx::App::focusChanged().disconnect(this);
    cells->selectionChanged.disconnect(this);
    cells->setModel(nullptr);
}

void GaugeListPanel::setUpGrid() {
    const qwx::SmartColour background("Preferences/ScreenEditor");
    setBackgroundSmartColour(background);
    cells->setBackgroundSmartColour(background);
    cells->SetFont(cells->GetFont().Scaled(0.8f));
    cells->setColumnAxis(std::make_unique<qwx::GridAxisFixed>());
    cells->setCellRenderer(new PaletteCellRenderer([this](const auto& cell) { return typeAt(cell); }));
    cells->setResizeMargin(0);
    cells->setMinimumColumnWidth(FromDIP(24));
    cells->setDefaultColumnWidth(cellSize);
    cells->setRowHeight(cellSize);
    cells->setSelectionPolicy(qwx::SelectionPolicy::Single);
    cells->setDeleteKeyEnabled(false);
    cells->setFindsByTyping(false); // it would only search the first column
    cells->setToolTipsEnabled(true);
    cells->setAutoScroll(false); // otherwise, a quick drag out of the palette could select another cell
    cells->behaviour.keepsSelectionByModel = true;
    // The model comes last, when the renderer and the sizes are in place.
    cells->setModel(&reflowProxy);
}

void GaugeListPanel::connectGrid() {
    cells->activated.connect(this, [this](const quor::ModelIndex& cell) {
        const GaugeType* const type = typeAt(cell);
        // A receiver of the signal may destroy this panel, so the guard is asked before any member
        // is used again.
        const quor::Guard self(this);
        if (type) runGuarded(this, [&] { createRequested.emit(type->code); });
        if (self.isAlive()) clearSelection();
    });
    // For a press beside all cells, the grid reports the nearest cell.
    cells->cellMouseDown.connect(this, [this](const qwx::GridCellHit& hit) {
        // dragStart() reads this flag, so that a drag from the empty space beside the cells
        // doesn't carry the nearest type.
        wasCellPressed = cells->cellRect(hit.row(), hit.column()).Contains(hit.position());
    });
    cells->dragStarted.connect(this, [this](const qwx::GridCellHit& hit) {
        qwx::DragEventHandler::beginDrag(this, qwx::mouseButtonOf(*hit.event),
                                         cells->viewport().ClientToScreen(hit.event->GetPosition()), this);
    });
    cells->selectionChanged.connect(this, [this] {
        // With the keyboard, no tip shows the type's name, so the status bar shows it.
        const GaugeType* const type = typeAt(cells->selection().first());
        qwx::App::instance()->showStatusText(type ? type->title() : quor::String());
        selectionChanged.emit();
    });
    qwx::App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) {
        // The selection goes when the focus leaves the grid. A drag of this panel is the
        // exception, because dragEnd() clears the selection itself.
        if (!cells->IsDescendant(focused) && !qwx::DragEventHandler::instance().isActiveHandler(this))
            clearSelection();
    });
}

void GaugeListPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The list is refilled only for a different setup. Null needs its own test: if the former
    // setup has been destroyed, lock() also gives null, and the two would compare equal and leave
    // the old types listed.
    if (!newSetup || newSetup != shownSetup.lock())
        types.setSource(newSetup ? &newSetup->getDisplayType() : nullptr);
    shownSetup = newSetup;
    AppPanel::setSetup(newSetup);
}

int GaugeListPanel::fitToWidth(int width) {
    // With squares of 32 and a width of 200, (200 - 2) / 32 gives 6 columns. If the types then
    // need 5 rows, the height is 5 * 32 + 2 = 162. A width too small for one square still gives
    // one column, which also keeps the count from being 0.
    const int columns = std::max(1, (width - 2 * frameWidth) / cellSize);
    if (columns != reflowProxy.columnCount()) reflowProxy.setColumns(columns);
    const int height = reflowProxy.rowCount() * cellSize + 2 * frameWidth;
    SetMinSize({GetMinWidth(), height});
    return height;
}

// Maps the grid's cell back through the proxy to the list. Having no selection or a blank cell
// ends in null, so callers must test the result.
const GaugeType* GaugeListPanel::typeAt(const quor::ModelIndex& cell) const {
    const quor::ModelIndex index = reflowProxy.mapToDelegate(cell);
    return index.row() >= 0 && types.isValid(index) ? types.rowAt(index) : nullptr;
}

uint16_t GaugeListPanel::selectedTypeCode() const {
    const GaugeType* const type = typeAt(cells->selection().first());
    return type ? type->code : 0;
}

void GaugeListPanel::clearSelection() {
    cells->clearSelection();
}

// ---- Dragging

void GaugeListPanel::dragStart(const qwx::DragInfo& drag) {
    // Old data goes first. If no type was pressed, the data stays null, and then dragMove() shows
    // the "no entry" cursor and dragDrop() refuses.
    dragData.reset();
    const GaugeType* const type = typeAt(cells->selection().first());
    if (!type || !wasCellPressed) return;
    dragData =
        std::make_unique<wxTextDataObject>(quor::String("<dd:create_gauge type=\"%0\"/>").arg(type->code));

    wxBitmap picture;
    picture.CreateWithDIPSize(cellSize, cellSize, GetDPIScaleFactor());
    {
        // The inner block ends the DC's life, which releases the bitmap before the icon uses it.
        wxMemoryDC dc(picture);
        drawPaletteCell(dc, {0, 0, cellSize, cellSize}, *type, false, *this);
    }
    dragImage = qwx::createImageDragFrame(this, qwx::Icon::fromFixedBitmap(picture));
    dragMove(drag);
}

void GaugeListPanel::dragMove(const qwx::DragInfo& drag) {
    if (dragImage) {
        dragImage->Move(drag.position + wxPoint(16, 0));
        dragImage->Show();
    }
    // The window below the pointer is asked at each move whether it would take the data, and the
    // cursor shows its answer.
    const bool isTaken = dragData && wxIsDragResultOk(qwx::sendDragOverAt(drag, drag.position));
    showCursor(wxCursor(isTaken ? wxCURSOR_HAND : wxCURSOR_NO_ENTRY));
}

// A drop is sent only if the drag wasn't cancelled and has data; the result tells whether the
// target accepted it.
bool GaugeListPanel::dragDrop(bool cancelled, const qwx::DragInfo& drag) {
    return !cancelled && dragData && wxIsDragResultOk(qwx::sendDropAt(drag, drag.position));
}

// Runs the same clean-up for dropped and cancelled drags. The selection must be cleared here,
// since the focus handler leaves it alone during a drag.
void GaugeListPanel::dragEnd(bool, const qwx::DragInfo&) {
    if (dragImage) dragImage->Destroy();
    dragImage = nullptr;
    dragData.reset();
    showCursor(wxNullCursor);
    clearSelection();
}

// Sets the cursor for the application and also for the grid's viewport, whose own cursor would
// otherwise show while the pointer is over it.
void GaugeListPanel::showCursor(const wxCursor& cursor) {
    wxSetCursor(cursor);
    cells->viewport().SetCursor(cursor);
}
