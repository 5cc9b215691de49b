/*
 * Keeps one row for each page of the setup and draws it as a thumbnail above the page's name.
 * Signals from the setup's `Screen` either rebuild the rows or discard a single picture. A picture
 * is made only when a row is drawn or `render` is called, and then stays in the row until the page
 * or the height changes. The rows share one `ScreenImage`, which is made from the current setup's
 * graphics and is therefore dropped with that setup.
 */
#include "screens/editor/screen_preview_model.h"

#include <algorithm>

#include <wx/dc.h>

#include "screens/screen.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/resize_image.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/grid/model_traits_renderer.h"

ScreenPreviewModel::ScreenPreviewModel() {
    using Preview = std::shared_ptr<ScreenPreview>;
    traits().columns.assign(1, {});
    auto& column = traits().columns.front();
    // The name is asked from the page each time and not kept in the row, so a new name can't leave
    // a stale copy here.
    column.textGetter = [this](const Preview& preview) {
        const ScreenPage* const page = pageOf(*preview);
        return page ? page->displayName() : quor::String();
    };
    column.drawCell = [this](const Preview& preview, const quor::FieldTraitsDrawParams& params) {
        drawRow(*preview, params);
        return true;
    };
}

ScreenPreviewModel::~ScreenPreviewModel() = default;

void ScreenPreviewModel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    if (const auto screen = setup ? setup->findPart<Screen>() : nullptr) {
        screen->pageChanged.disconnect(this);
        screen->pageListChanged.disconnect(this);
    }
    // The rows have to go, as `rebuild` would otherwise reuse pictures of the former setup for
    // pages with the same numbers. If the new setup has no `Screen`, the model stays empty.
    clear();
    image.reset();
    setup = newSetup;
    const auto screen = setup ? setup->findPart<Screen>() : nullptr;
    if (!screen) return;
    screen->pageChanged.connect(this, &ScreenPreviewModel::onPageChanged);
    screen->pageListChanged.connect(this, &ScreenPreviewModel::rebuild);
    rebuild();
}

int ScreenPreviewModel::rowFromPageId(uint16_t id) const {
    const auto found = std::ranges::find(rows(), id, &ScreenPreview::pageId);
    return found == rows().end() ? -1 : int(found - rows().begin());
}

ScreenPage* ScreenPreviewModel::pageOf(const ScreenPreview& preview) const {
    const auto screen = setup ? setup->findPart<Screen>() : nullptr;
    return screen ? screen->page(preview.pageId) : nullptr;
}

// Reuses the row of a page that is still listed, so that its picture survives. With rows for 1, 2
// and 3 and a new list of 1, 3 and 4, the rows of 1 and 3 are kept and 4 gets an empty one. The
// old rows are searched until `assign` replaces them at the end.
void ScreenPreviewModel::rebuild() {
    Container previews;
    for (const uint16_t id : setup->part<Screen>().pageIds()) {
        const int row = rowFromPageId(id);
        previews.push_back(row < 0 ? std::make_shared<ScreenPreview>() : rows()[row]);
        previews.back()->pageId = id;
    }
    assign(std::move(previews));
}

void ScreenPreviewModel::onPageChanged(uint16_t id) {
    const int row = rowFromPageId(id);
    if (row < 0) return;
    rows()[row]->bitmap = wxBitmap(); // a new page may have the same change count
    notifyChangedSelection(quor::ModelSelection(index(row, 0)));
}

const wxBitmap& ScreenPreviewModel::render(int row, int height) {
    return render(*rows().at(row), height);
}

// A row holds a picture for one height only, so asking for two heights in turn renders the page
// each time.
const wxBitmap& ScreenPreviewModel::render(ScreenPreview& preview, int height) {
    const ScreenPage* const page = pageOf(preview);
    if (!page || height <= 0) return wxNullBitmap;
    wxBitmap& bitmap = preview.bitmap;
    if (bitmap.IsOk() && bitmap.GetHeight() == height && preview.changeCount == page->changeCount())
        return bitmap;

    if (!image) image = std::make_unique<ScreenImage>(setup->part<ScreenGraphics>());
    const wxImage whole =
        setup->getSetupKind() == Setup::Kind::Locked ? page->storedImage() : image->render(*page);
    if (!whole.IsOk()) return wxNullBitmap;
    // The product is made with 64 bits so that it can't overflow, and a very narrow result is
    // raised to 1. An image of 800 x 480 at a height of 120 becomes 800 * 120 / 480 = 200 wide.
    const int width = std::max(1, int(int64_t(whole.GetWidth()) * height / whole.GetHeight()));
    bitmap = qwx::resizeImage(whole, {width, height});
    preview.changeCount = page->changeCount();
    return bitmap;
}

void ScreenPreviewModel::drawRow(ScreenPreview& preview, const quor::FieldTraitsDrawParams& params) {
    qwx::GridCellRenderInfo& info = params.info;
    params.renderer.prepare(info);
    params.renderer.drawParts(info, qwx::IGridCellRenderer::Background);
    wxDC& dc = *info.dc;
    const wxRect cell = info.cell;
    const wxDCClipper clipper(dc, cell);
    if (info.state.has(qwx::CellState::Selected)) {
        const wxDCPenChanger pen(dc, wxPen(qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT)));
        const wxDCBrushChanger brush(dc, *wxTRANSPARENT_BRUSH);
        dc.DrawRectangle(cell);
    }

    // A cell 150 high with text 15 high has a margin of 9 and a picture of 150 - 18 - 5 - 15 =
    // 112. The picture ends 121 below the top and the name starts at 125. In a cell too low for a
    // picture, the height isn't positive and only the name is drawn.
    const int margin = cell.height * 6 / 100, line = dc.GetCharHeight();
    const wxBitmap& bitmap = render(preview, cell.height - 2 * margin - line / 3 - line);
    if (bitmap.IsOk()) dc.DrawBitmap(bitmap, cell.x + (cell.width - bitmap.GetWidth()) / 2, cell.y + margin);

    const wxDCTextColourChanger colour(dc, info.textColour);
    const quor::String name = qwx::ellipsizeEnd(getText(params.index), cell.width, dc);
    dc.DrawText(name, cell.x + (cell.width - dc.GetTextExtent(name).x) / 2, cell.GetBottom() - line - margin);
}
