#include "can/layout/can_message_view.h"

#include <algorithm>
#include <bit>
#include <numeric>

#include <wx/dcmemory.h>

#include "framework/base/translate.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/zoom_scroll_bar.h"

namespace {

constexpr int viewColumnCount = 9;
constexpr int smallMargin = 3;
constexpr int largeMargin = 5;
constexpr int scrollUnitsOfRow = 32;
// Limits of a row's height, in character heights.
constexpr double lowestRow = 1.5;
constexpr double highestRow = 8;

constexpr uint32_t signalPalette[] = {0xFF0000, 0xFF7F00, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x0000FF, 0xC0C0C0,
                                      0xFF00FF, 0xDC143C, 0xB8860B, 0x008B8B, 0x556B2F, 0x8FBC8B, 0x00CED1,
                                      0x1E90FF, 0x696969, 0xDAA520, 0xC71585, 0xCD5C5C, 0x32CD32, 0x6B8E23,
                                      0xFF4500, 0x8B4513, 0xBC8F8F, 0xD8BFD8};

wxColour paletteColour(int index, uint8_t alpha) {
    const uint32_t rgb = signalPalette[size_t(index) % std::size(signalPalette)];
    return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb), alpha};
}

} // namespace

/// Draws the view once.
class CanMessageView::Painter {
  public:
    Painter(const CanMessageView& view, wxBitmap& picture) : view(view), dc(picture) {
        dc.SetFont(view.GetFont());
        dc.SetTextForeground(text);
    }

    void paint() {
        dc.SetBackground(wxBrush(background));
        dc.Clear();
        if (view.gridSize().x < viewColumnCount || view.gridSize().y <= 0) return;
        shadeUnusedBytes();
        for (const int field : view.drawingOrder()) drawSignal(field);
        if (!view.firstBytes.empty()) {
            markBytes(view.firstBytes, paletteColour(view.selected ? *view.selected + 4 : 0, 112));
            markBytes(view.secondBytes, wxColour(255, 185, 30, 133));
        }
        drawGrid();
        outlineSelection();
        drawNames();
    }

  private:
    int rowCount() const { return view.layout.byteCount(); }
    bool isVisible(int row) const { return view.cellRect(row, 0).Intersects(wxRect(view.gridSize())); }
    wxRect cellsRect(int row, int firstColumn, int lastColumn) const {
        return view.cellRect(row, firstColumn).Union(view.cellRect(row, lastColumn));
    }
    /// Returns the cells of a field in a row. Empty if it has none there, or if the row isn't visible.
    wxRect runRect(int field, int row) const {
        const uint8_t bits = view.layout.fields[field].bits.bitsInByte(row);
        if (bits == 0 || !isVisible(row)) return {};
        return cellsRect(row, columnOfBit(int(std::bit_width(bits)) - 1),
                         columnOfBit(std::countr_zero(bits)));
    }
    void fill(const wxRect& area, const wxColour& colour) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(wxBrush(colour));
        dc.DrawRectangle(area);
    }

    void shadeUnusedBytes() {
        for (int row = std::max(view.layout.usedBytes.value_or(rowCount()), 0); row < rowCount(); ++row)
            fill(cellsRect(row, 0, viewColumnCount - 1), qwx::mixColours(background, text, 0.3));
    }

    wxColour colourOf(int field) const {
        return field == view.selected ? qwx::mixColours(highlight, background, 0.5)
                                      : paletteColour(field, qwx::isDarkTheme() ? 95 : 127);
    }

    void drawSignal(int field) {
        const wxColour colour = colourOf(field);
        const wxColour opaque(colour.Red(), colour.Green(), colour.Blue());
        for (int row = 0; row < rowCount(); ++row) {
            const wxRect run = runRect(field, row);
            if (run.IsEmpty()) continue;
            fill(run, colour);
            drawArrow(view.layout.fields[field].bits, row, run, qwx::mixColours(line, opaque, 0.4));
        }
    }

    /// Draws the part of a signal's arrow that lies in a row.
    void drawArrow(const quor::CanBitField& bits, int row, const wxRect& run, const wxColour& colour) {
        const int aboveNumbers = largeMargin + dc.GetCharHeight();
        const int y = aboveNumbers > run.height / 2 ? run.y + run.height / 2 : run.GetBottom() - aboveNumbers;
        dc.SetPen(wxPen(colour));
        dc.SetBrush(wxBrush(colour));
        int right = run.GetRight();
        if (bits.offset >> 3 == row) {
            right = std::min(right, view.bitRect(bits.offset).x + 3 * largeMargin);
            dc.DrawCircle(right, y, largeMargin / 2);
        }
        int left = run.x;
        if (const int highest = bits.mostSignificantBit(); highest >> 3 == row) {
            const int beforeNumber =
                view.bitRect(highest).GetRight() - largeMargin - dc.GetTextExtent(L"8888").x;
            left = std::max(run.x + 1, std::min(beforeNumber - largeMargin, right - 2 * largeMargin));
            const wxPoint head[] = {{left, y},
                                    {left + largeMargin, y - largeMargin / 2},
                                    {left + largeMargin, y + largeMargin / 2}};
            dc.DrawPolygon(int(std::size(head)), head);
        }
        dc.DrawLine(left, y, right, y);
    }

    void markBytes(const std::vector<int>& bytes, const wxColour& colour) {
        const int used = std::min(view.layout.usedBytes.value_or(0), rowCount());
        for (const int byte : bytes)
            if (byte >= 0 && byte < used) fill(cellsRect(byte, 1, viewColumnCount - 1), colour);
    }

    void drawGrid() {
        const wxSize size = view.gridSize();
        dc.SetPen(wxPen(line));
        for (int column = 0; column <= viewColumnCount; ++column) {
            const int x = view.cellRect(0, column).x;
            dc.DrawLine(x, 0, x, size.y);
        }
        for (int row = 0; row <= rowCount(); ++row) {
            const int y = view.cellRect(row, 0).y;
            dc.DrawLine(0, y, size.x, y);
        }
        for (int row = 0; row < rowCount(); ++row) {
            if (!isVisible(row)) continue;
            const wxRect heading = view.cellRect(row, 0);
            const quor::String name = quor::translate("Byte %0").arg(row);
            const bool hasRoom = dc.GetTextExtent(name).x < heading.width;
            dc.DrawLabel(hasRoom ? name : quor::toString(row), heading, wxALIGN_CENTRE);
            for (int bit = 8 * row; bit < 8 * row + 8; ++bit)
                dc.DrawLabel(quor::toString(bit), view.bitRect(bit).Deflate(smallMargin),
                             wxALIGN_RIGHT | wxALIGN_BOTTOM);
        }
    }

    void outlineSelection() {
        dc.SetPen(wxPen(highlight));
        dc.SetBrush(*wxTRANSPARENT_BRUSH);
        for (int row = 0; view.selected && row < rowCount(); ++row) {
            const wxRect run = runRect(*view.selected, row);
            if (!run.IsEmpty()) dc.DrawRectangle(run.GetPosition(), run.GetSize() + wxSize(1, 1));
        }
    }

    /// Writes each field's name into the first cells that no other field covers.
    void drawNames() {
        std::vector<bool> isNamed(view.layout.fields.size());
        for (int row = 0; row < rowCount(); ++row) {
            for (int high = 8 * row + 7, low = high; high >= 8 * row; high = low - 1) {
                const std::optional<int> field = view.signalOfBit(high);
                for (low = high; low > 8 * row && view.signalOfBit(low - 1) == field;) --low;
                if (!field || isNamed[*field]) continue;
                isNamed[*field] = true;
                const wxRect room = view.bitRect(high).Union(view.bitRect(low)).Deflate(smallMargin);
                if (!isVisible(row)) continue;
                const quor::String name = qwx::ellipsizeEnd(view.layout.fields[*field].name, room.width, dc);
                const wxRect place(room.GetPosition(), dc.GetTextExtent(name));
                if (place.height + dc.GetCharHeight() > room.height) clearCellsBehind(place, high, *field);
                dc.DrawText(name, place.GetPosition());
            }
        }
    }

    /// Clears the numbers of the bits behind a name, as low rows have no room for both.
    void clearCellsBehind(const wxRect& name, int firstBit, int field) {
        for (int bit = firstBit; bit >= firstBit / 8 * 8 && view.bitRect(bit).x <= name.GetRight(); --bit) {
            const wxRect cell = view.bitRect(bit);
            fill({cell.x + 1, cell.y + 1, cell.width - 1, cell.height - 1}, background);
            fill({cell.x + 1, cell.y + 1, cell.width - 1, cell.height - 1}, colourOf(field));
        }
    }

    const CanMessageView& view;
    wxMemoryDC dc;
    const wxColour background = view.GetBackgroundColour();
    const wxColour text = view.GetForegroundColour();
    const wxColour line = qwx::isDarkTheme() ? qwx::mixColours(background, text, 0.5) : text;
    const wxColour highlight = qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT);
};

CanMessageView::CanMessageView(wxWindow* parent)
    : Panel(parent, wxTAB_TRAVERSAL | wxBORDER_NONE, "CanMessageView"),
      scrollBar(new qwx::ZoomScrollBar2(this, wxVERTICAL)) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNFACE));
    setForegroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNTEXT));
    wxFont font = GetFont();
    font.SetPointSize(7);
    SetFont(font);
    canvas.attach(this, [this](wxBitmap& picture) { Painter(*this, picture).paint(); });
    qwx::systemColoursChanged().connect(this, [this] { canvas.invalidate(); });

    scrollBar->changed.connect(this, [this] {
        const bool showsAll = scrollBar->visible() >= scrollBar->total();
        rowHeight = showsAll ? std::nullopt : std::optional(double(contentHeight()) / layout.byteCount());
        canvas.invalidate();
    });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        const int width = scrollBar->GetMinSize().x;
        scrollBar->SetSize(GetClientSize().x - width, 0, width, GetClientSize().y);
        fitZoom();
    });
    Bind(wxEVT_MOUSEWHEEL, [this](wxMouseEvent& event) { onWheel(event); });
    Bind(wxEVT_MOTION, [this](wxMouseEvent& event) {
        event.Skip();
        hover(signalAt(event.GetPosition()));
    });
    Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
        if (const std::optional<int> field = signalAt(event.GetPosition())) signalClicked.emit(*field);
    });
    fitZoom();
}

// ---- What it shows

void CanMessageView::setMessage(CanMessageLayout newMessage) {
    if (newMessage == layout) return;
    const bool hasOtherRows = newMessage.isCanFd != layout.isCanFd;
    if (hasOtherRows && gridSize().y > 0) rowHeight = double(contentHeight()) / layout.byteCount();
    hover(std::nullopt);
    layout = std::move(newMessage);
    if (hasOtherRows) {
        scrollBar->setRange(0, scrollBar->visible(), scrollBar->total());
        fitZoom();
    }
    setSelectedSignal(selected);
}

void CanMessageView::setSelectedSignal(std::optional<int> field) {
    selected = field && *field >= 0 && *field < int(layout.fields.size()) ? field : std::nullopt;
    const quor::CanBitField bits = selected ? layout.fields[*selected].bits : quor::CanBitField();
    if (std::exchange(scrolledTo, bits) != bits) scrollTo(bits);
    canvas.invalidate();
}

/// Scrolls to the rows with these bits. If there isn't room for all, the first one is visible.
void CanMessageView::scrollTo(const quor::CanBitField& bits) {
    int first = layout.byteCount();
    int last = -1;
    for (int row = 0; row < layout.byteCount(); ++row) {
        if (bits.bitsInByte(row) == 0) continue;
        first = std::min(first, row);
        last = row;
    }
    if (last < 0) return;
    const int64_t rowLength = scrollBar->total() / layout.byteCount();
    const int64_t fromEnd = (last + 1) * rowLength - scrollBar->visible();
    const int64_t start = std::min(std::max(scrollBar->start(), fromEnd), first * rowLength);
    if (start != scrollBar->start()) scrollBar->setStart(start);
}

void CanMessageView::setHighlightBytes(std::vector<int> first, std::vector<int> second) {
    firstBytes = std::move(first);
    secondBytes = std::move(second);
    canvas.invalidate();
}

void CanMessageView::clear() {
    setMessage({});
}

std::vector<int> CanMessageView::drawingOrder() const {
    std::vector<int> order(layout.fields.size());
    std::iota(order.begin(), order.end(), 0);
    if (selected) std::rotate(order.begin() + *selected, order.begin() + *selected + 1, order.end());
    return order;
}

std::optional<int> CanMessageView::signalOfBit(int bit) const {
    const auto holdsBit = [&](int field) {
        return layout.fields[field].bits.bitsInByte(bit / 8) >> bit % 8 & 1;
    };
    if (selected && holdsBit(*selected)) return selected;
    for (int field = int(layout.fields.size()) - 1; field >= 0; --field)
        if (holdsBit(field)) return field;
    return std::nullopt;
}

// ---- Where things are

wxSize CanMessageView::DoGetBestClientSize() const {
    const int column = GetTextExtent(L"888").x + 2 * largeMargin;
    const auto row = int(lowestRow * GetCharHeight());
    return {viewColumnCount * column + scrollBar->GetMinSize().x, quor::CanBitField::classicBytes * row};
}

wxSize CanMessageView::gridSize() const {
    return GetClientSize() - wxSize(scrollBar->GetMinSize().x + 2, 1);
}

int CanMessageView::contentHeight() const {
    return int(scrollBar->total() * std::max(gridSize().y, 0) / std::max<int64_t>(scrollBar->visible(), 1));
}

int CanMessageView::contentTop() const {
    return -int(contentHeight() * scrollBar->start() / std::max<int64_t>(scrollBar->total(), 1));
}

wxRect CanMessageView::cellRect(int row, int column) const {
    const int width = gridSize().x;
    const int height = contentHeight();
    const auto left = [&](int each) { return each * width / viewColumnCount; };
    const auto top = [&](int each) { return each * height / layout.byteCount(); };
    return {left(column), contentTop() + top(row), left(column + 1) - left(column), top(row + 1) - top(row)};
}

std::optional<int> CanMessageView::signalAt(wxPoint position) const {
    for (int row = 0; row < layout.byteCount(); ++row) {
        if (position.y > cellRect(row, 0).GetBottom()) continue;
        for (int bit = 8 * row; bit < 8 * row + 8; ++bit)
            if (bitRect(bit).Contains(position)) return signalOfBit(bit);
        break;
    }
    return std::nullopt;
}

// ---- Zoom and mouse

void CanMessageView::fitZoom() {
    const std::optional<double> kept = rowHeight;
    zoomTo(kept && *kept > 0 ? gridSize().y / (*kept * layout.byteCount()) : 1);
    // Keeps the old height, as the scroll bar's coarse steps would change it a little with each new size.
    rowHeight = scrollBar->visible() < scrollBar->total() ? kept : std::nullopt;
}

void CanMessageView::zoomTo(double visibleShare) {
    const int total = scrollUnitsOfRow * layout.byteCount();
    const auto visibleWith = [&](double row) {
        const double rows = gridSize().y / (row * std::max(GetCharHeight(), 1));
        return std::clamp<int64_t>(int64_t(rows * scrollUnitsOfRow), 1, total);
    };
    scrollBar->setVisibleLimits(visibleWith(highestRow), visibleWith(lowestRow));
    scrollBar->setZoom(visibleShare, scrollBar->scrollFraction(), total);
}

void CanMessageView::onWheel(const wxMouseEvent& event) {
    const int notches = wheel.add(event);
    const double zoom = scrollBar->zoomFraction() * (1 - 0.125 * notches);
    if (!event.ControlDown())
        scrollBar->stepBy(-notches);
    else if (notches != 0 && zoom > 0)
        zoomTo(zoom);
    hover(signalAt(event.GetPosition()));
}

void CanMessageView::hover(std::optional<int> field) {
    if (field == hovered) return;
    hovered = field;
    if (field)
        SetToolTip(layout.fields[*field].toolTip());
    else
        UnsetToolTip();
}
