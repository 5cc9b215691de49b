/*
 * Shows the pages of a source as tiles, with tools for sorting and filters above them. Rows pass
 * from the model through `hideProxy`, `sortProxy` and `reflowProxy`, which spreads the single list
 * over several columns, into the grid. The tools change the filter or the sort order, and the
 * proxies carry the result on to the tiles. Selections and activations come back as items of the
 * model and leave through the panel's signals. Idle calls watch the cache and fill in the notice
 * of an empty grid.
 */
#include "screens/library/screen_library_panel.h"

#include <algorithm>

#include <wx/dcclient.h>
#include <wx/wrapsizer.h>

#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "screens/library/screen_library_model_renderer.h"
#include "screens/library/screen_library_selection.h"
#include "screens/library/screen_library_tile_drag.h"
#include "setup/tags/tags_filter_selector.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/heading_style.h"

using quor::translate;

namespace {

// An entry in the list of sort orders. Entries with `needsFiles` are offered only with
// `Option::FileDetails`, as they sort by what the tiles then show.
struct TileOrder {
    ScreenLibrarySortMode mode;
    const char* text;
    bool needsFiles;
};

// The list shows the orders in this sequence. The texts are translated when the list is filled, as
// this table is built at compile time.
constexpr TileOrder tileOrders[] = {
    {ScreenLibrarySortMode::None, "None", false},
    {ScreenLibrarySortMode::NameAsc, "Screen Name (A-Z)", false},
    {ScreenLibrarySortMode::NameDesc, "Screen Name (Z-A)", false},
    {ScreenLibrarySortMode::DateDesc, "Modified Date (Most Recent)", true},
    {ScreenLibrarySortMode::DateAsc, "Modified Date (Least Recent)", true},
    {ScreenLibrarySortMode::FileNameAsc, "File Name (A-Z)", true},
    {ScreenLibrarySortMode::FileNameDesc, "File Name (Z-A)", true},
};

// A missing or invisible box counts as unticked. If the box for default pages was ticked for 40
// pages and the next source has 10, the box disappears and its filter stops, but the tick is kept
// for the next large source.
bool isTicked(const qwx::CheckBox* box) {
    return box && box->IsShown() && box->GetValue();
}

} // namespace

// Works out how many tiles fit side by side, then shares the width among them. For a client width
// of 1000, no file details and a short name, a tile wants 404 pixels (twice the usual 202), which
// gives 1000 / 404 = 2 columns and cells of 993 / 2 = 496 by 160.
ScreenLibraryGridLayout::ScreenLibraryGridLayout(int clientWidth, bool hasFileDetails, int nameWidth) {
    constexpr int scrollBarRoom = 7, usualHeight = 160;
    constexpr double widthToHeight = 19.0 / 15;
    constexpr int usualWidth = int(usualHeight * widthToHeight);
    const int width = clientWidth - scrollBarRoom;
    // The part of a tile that its text can't use, found by laying out a sample tile of 320 by 160
    // and subtracting its text area. Adding the name's width gives the least width that shows the
    // whole name.
    const int besideName =
        usualHeight * 2 - ScreenLibraryTileLayout({0, 0, usualHeight * 2, usualHeight}).textArea.width;
    // Paths need more room beside the picture than names.
    const int tileWidth =
        std::max(hasFileDetails ? usualWidth * 5 / 2 : usualWidth * 2, besideName + nameWidth);
    // One column remains even if the window is narrower than a tile.
    columns = std::max(1, clientWidth / tileWidth);
    // Below the usual width, the height shrinks in proportion: a client width of 150 leaves 143
    // pixels, and 143 / (19 / 15) gives a height of 112.
    cell = {width / columns, width < usualWidth ? int(width / widthToHeight) : usualHeight};
}

// ---- The parts

ScreenLibraryPanel::ScreenLibraryPanel(wxWindow* parent, Options options)
    : Panel(parent, wxTAB_TRAVERSAL, "ScreenLibraryPanel"), options(options) {
    // The function reads `filter` at each call, so it follows later changes of that member without
    // being set again.
    hideProxy.setHideFunction([this](quor::Model*, int row) { return filter.hides(model, row); });
    hideProxy.setEnabled(false);
    hideProxy.setSourceModel(&model);
    sortProxy.setSourceModel(&hideProxy);
    reflowProxy.setSourceModel(&sortProxy);

    // The tools are created before the grid, so that the Tab key reaches them first.
    wxSizer* const tools = options.has(Option::NoTools) ? nullptr : makeTools();
    makeGrid();
    SetSizer(qwx::SizerChain::vertical(0)
                 .add(tools, 0, wxEXPAND | wxLEFT | wxTOP, qwx::defaultBorder())
                 .add(tiles, 1, wxEXPAND)
                 .build());
    // An empty selection means that the whole list has changed. Changes of single rows don't need
    // new tools or filters.
    model.changed.connect(this, [this](const quor::ModelSelection& rows) {
        if (rows.isEmpty()) onSourceChanged();
    });
    // Brings the tools and the filter in line with the model from the start, including the boxes
    // that begin ticked.
    onSourceChanged();
}

ScreenLibraryPanel::~ScreenLibraryPanel() {
    // Both were made for a grid that already existed, so they go before it, in the reverse order
    // of their creation.
    drag.reset();
    selection.reset();
    DestroyChildren(); // while the members that they call still exist
}

wxSizer* ScreenLibraryPanel::makeTools() {
    // In a narrow window, the tools take several rows.
    wxSizer* const tools = new wxWrapSizer(wxHORIZONTAL, 0);
    const int flags = wxRIGHT | wxBOTTOM | wxALIGN_CENTRE_VERTICAL;
    // Gives each tool a help ID made from its key and puts it into the sizer. It returns the tool
    // with its own type, so that the callers can keep it in a member.
    const auto add = [&]<class Tool>(Tool* tool, const std::string& key) {
        quor::AssignHelpId("ScreenLibraryPanel/" + key, tool);
        tools->Add(tool, 0, flags, qwx::defaultBorder());
        return tool;
    };
    // Without its option, a box isn't created and its member stays null, which `isTicked` and
    // `serialize` allow for.
    const auto addBox = [&](Option option, const char* key, bool isTickedAtFirst) -> qwx::CheckBox* {
        if (!options.has(option)) return nullptr;
        qwx::CheckBox* const box = add(new qwx::CheckBox(this), key);
        box->SetValue(isTickedAtFirst);
        box->clicked.connect(this, &ScreenLibraryPanel::applyFilters);
        return box;
    };

    add(new qwx::Label(this), "sortingLabel");
    sortingSelector = add(new qwx::DataBoundComboBox<ScreenLibrarySortMode>(this), "sortingSelector");
    for (const TileOrder& order : tileOrders)
        if (!order.needsFiles || options.has(Option::FileDetails))
            sortingSelector->appendItem(translate(order.text), order.mode);
    // Measures the translated texts, so that the longest order fits in any language and the tools
    // don't shift when another order is chosen.
    int widestText = 0;
    for (const wxString& text : sortingSelector->GetStrings())
        widestText = std::max(widestText, GetTextExtent(text).x);
    sortingSelector->SetMinSize({sortingSelector->GetSizeFromTextSize(widestText).x, -1});
    sortingSelector->selectValue(ScreenLibrarySortMode::None);
    // The order goes straight to the proxy, as it has no part in the filter.
    sortingSelector->valueChanged.connect(&sortProxy, &ScreenLibrarySortProxy::setOrder);

    add(new qwx::Label(this), "tagFilterLabel");
    tagFilterSelector = add(new TagsFilterSelector(this), "tagFilterSelector");
    tagFilterSelector->SetMinSize({240, -1});
    tagFilterSelector->changed.connect(this, &ScreenLibraryPanel::applyFilters);

    hideDefaultPages = addBox(Option::HideDefaultPages, "hideDefaultPages", false);
    hideDuplicates = addBox(Option::HideDuplicates, "hideDuplicates", true);
    hideFullSetupFiles = addBox(Option::HideFullSetups, "hideFullSetupFiles", true);
    // This box only appears if there are many pages. Its place is kept free, so that the other boxes don't
    // move.
    if (hideDefaultPages && (hideDuplicates || hideFullSetupFiles))
        tools->GetItem(hideDefaultPages)->SetFlag(flags | wxRESERVE_SPACE_EVEN_IF_HIDDEN);
    return tools;
}

void ScreenLibraryPanel::makeGrid() {
    const qwx::SmartColour background("Preferences/ScreenLibraryBackground");
    const quor::RCPtr<ScreenLibraryModelRenderer> renderer = new ScreenLibraryModelRenderer;
    renderer->setShowFileDetails(options.has(Option::FileDetails));
    tiles = new qwx::ModelGrid(this, wxVSCROLL);
    tiles->setCellRenderer(renderer);
    tiles->setResizeMargin(0);
    tiles->setMinimumColumnWidth(48);
    tiles->setToolTipsEnabled(true);
    tiles->setDeleteKeyEnabled(false);
    tiles->setFindsByTyping(false); // this would search only the first column
    tiles->SetFont(tiles->GetFont().Scaled(0.8F));
    tiles->setBackgroundSmartColour(background);
    tiles->setModel(&reflowProxy);
    quor::AssignHelpId("ScreenLibraryPanel/itemGrid", tiles);

    emptyNotice = new qwx::EmptyNotice(*tiles, {});
    emptyNotice->setBackgroundSmartColour(background);
    // The notice's icon sits on a panel of its own, which would otherwise stand out against the
    // background.
    for (wxWindow* const part : emptyNotice->GetChildren())
        if (auto* const icon = dynamic_cast<qwx::Panel*>(part)) icon->setBackgroundSmartColour(background);
    // This has to follow `setModel`: the selection must hear of model changes after the proxies,
    // or it would restore tiles while the grid still has its old rows.
    selection = std::make_unique<ScreenLibrarySelection>(*tiles, model);
    selection->changed.connect(this,
                               [this](const ScreenLibraryItems& items) { selectionChanged.emit(items); });
    if (options.has(Option::Reorder)) drag = std::make_unique<ScreenLibraryTileDrag>(*this);
    tiles->activatedSource.connect(this, &ScreenLibraryPanel::onGridDoubleClick);
    // wxWidgets sends this event before the focused window handles the key, so Enter gets here
    // before the grid can use it.
    tiles->Bind(wxEVT_CHAR_HOOK, &ScreenLibraryPanel::onGridCharHook, this);
    tiles->Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        // Lets the grid handle its new size as well.
        event.Skip();
        updateTileLayout();
    });
    updateTileLayout();
}

// Uses a minimum size, as GTK logs warnings about controls without room.
bool ScreenLibraryPanel::Layout() {
    // With tools, the sizer gets at least 280 by 240 pixels, even if the window is smaller and
    // cuts off the rest.
    wxSize room = GetClientSize();
    if (sortingSelector) room.IncTo({280, 240});
    if (wxSizer* const sizer = GetSizer()) sizer->SetDimension({}, room);
    return true;
}

// Fits columns and cells to the grid's present width. The name's width is measured with a
// three-digit page number, so that ordinary unnamed pages have room for their names.
void ScreenLibraryPanel::updateTileLayout() {
    wxClientDC dc(this);
    dc.SetFont(qwx::mainInstructionFont(*this));
    const int nameWidth = dc.GetTextExtent(translate("Screen %0").arg(100).text()).x;
    const ScreenLibraryGridLayout layout(tiles->GetClientSize().x, options.has(Option::FileDetails),
                                         nameWidth);
    // A grid without a size yet would get cells of width -7, so the old layout stays until the
    // next size event.
    if (layout.cell.x <= 0 || layout.cell.y <= 0) return;
    reflowProxy.setColumns(layout.columns);
    tiles->columnAxis().setUniformItemSize(layout.cell.x);
    // Row height and scroll rate depend only on the cell's height, so a mere change of width ends
    // here.
    if (tiles->rowAxis().defaultItemSize() == layout.cell.y) return tiles->updateLayout();
    tiles->setRowHeight(layout.cell.y);
    // One scroll step is a quarter of a tile, or 40 pixels at the usual height. The lower limit
    // keeps the step from becoming 0.
    tiles->SetScrollRate(1, std::max(1, layout.cell.y / 4));
}

// ---- What is shown

void ScreenLibraryPanel::setSource(std::shared_ptr<ScreenLibrarySource> newSource) {
    // The old tiles are deselected first, so that the selection doesn't look for them in the new
    // source.
    clearSelection();
    model.setSource(std::move(newSource));
}

void ScreenLibraryPanel::reload() {
    source().load();
    // Collects the tags again even if the model reports only single rows, as those don't lead to
    // `onSourceChanged`.
    syncTagFilter();
}

void ScreenLibraryPanel::onSourceChanged() {
    constexpr int fewPages = 16;
    // With 16 pages the box is hidden, with 17 it is shown. `Show` returns true only if that
    // changes something, which saves needless layouts. It must run before `applyFilters`, which
    // ignores hidden boxes.
    if (hideDefaultPages && hideDefaultPages->Show(source().count() > fewPages)) Layout();
    syncTagFilter();
    applyFilters();
}

void ScreenLibraryPanel::syncTagFilter() {
    if (!tagFilterSelector) return;
    TagFilterModel tags;
    source().collectTags(tags);
    tagFilterSelector->setAvailableTags(tags);
}

// Gathers the state of the tools into one filter. Tools are created all together or not at all, so
// the tag selector shows whether there are any; without them, the options take their place.
void ScreenLibraryPanel::applyFilters() {
    const ScreenLibraryFilter wanted =
        tagFilterSelector ? ScreenLibraryFilter{isTicked(hideDuplicates), isTicked(hideFullSetupFiles),
                                                isTicked(hideDefaultPages), tagFilterSelector->getFilter()}
                          : ScreenLibraryFilter{.hidesDuplicates = options.has(Option::HideFullSetups),
                                                .hidesDefaultPages = options.has(Option::HideDefaultPages)};
    // The new filter is stored before the proxy is told, as the hide function reads the member. An
    // equal filter leaves the proxy alone.
    if (std::exchange(filter, wanted) != wanted) hideProxy.setEnabled(filter.isActive());
}

// Each value is read from its tool, passed through the archive and written back, so that one path
// serves storing and loading. A panel without tools has no state to keep.
void ScreenLibraryPanel::serialize(quor::Archive& archive) {
    if (!sortingSelector) return;
    ScreenLibrarySortMode mode = sortProxy.order();
    archive.serializeAttribute("sort", mode);
    sortingSelector->selectValue(mode);

    for (const auto& [name, box] :
         {std::pair("hide_duplicates", hideDuplicates), std::pair("hide_full_setups", hideFullSetupFiles),
          std::pair("hide_default_pages", hideDefaultPages)}) {
        if (!box) continue;
        bool hides = box->GetValue();
        archive.serializeAttribute(name, hides);
        box->SetValue(hides);
    }
    TagFilter tags = tagFilterSelector->getFilter();
    archive.serializeElement("filter", tags);
    if (archive.isLoading()) tagFilterSelector->setFilter(tags);
    // Runs once at the end, so that the loaded boxes and tags take effect together.
    applyFilters();
}

// Asks for the cache's state at idle time and emits `busyChanged` only when it differs from the
// last one seen. A source without a cache counts as idle.
void ScreenLibraryPanel::OnInternalIdle() {
    Panel::OnInternalIdle();
    const qwx::CacheContext* const cache = source().cacheContext();
    const bool isWorking = cache && cache->isBusy();
    if (tiles->rowCount() == 0) emptyNotice->setText(emptyText());
    if (std::exchange(busy, isWorking) != isWorking) busyChanged.emit(isWorking);
}

quor::String ScreenLibraryPanel::emptyText() const {
    // The grid is empty here, so rows in the model mean that the filter hides them all. This is
    // checked first, as a search that is still running wouldn't explain them.
    if (model.rowCount() > 0)
        return translate("All %0 screens are hidden. Untick the boxes above, or clear the tag filter.")
            .arg(model.rowCount());
    if (busy) return translate("Looking for screens...");
    return options.has(Option::FileDetails)
               ? translate("No screens here. Choose a file or a folder with setups above.")
               : translate("No Screens");
}

// ---- The selection

const ScreenLibraryItems& ScreenLibraryPanel::selectedItems() const {
    return selection->items();
}

std::vector<uint16_t> ScreenLibraryPanel::selectedPageIds() const {
    return selection->pageIds();
}

std::optional<uint16_t> ScreenLibraryPanel::firstSelectedPageId() const {
    return selectedItems().empty() ? std::nullopt : std::optional(selectedItems().front()->pageId());
}

wxWindow* ScreenLibraryPanel::openList() const {
    const bool isOpen = sortingSelector && sortingSelector->IsPopupShown();
    return isOpen ? sortingSelector->GetPopupControl()->GetControl() : nullptr;
}

void ScreenLibraryPanel::selectPageIds(const std::vector<uint16_t>& ids) {
    selection->selectPageIds(ids);
}

void ScreenLibraryPanel::clearSelection() {
    tiles->clearSelection();
}

void ScreenLibraryPanel::focusGrid() {
    tiles->SetFocus();
}

// The index belongs to the model and not to the grid's reflowed cells, so its row can be looked up
// directly. A cell without an item does nothing.
void ScreenLibraryPanel::onGridDoubleClick(const quor::ModelIndex& index) {
    const ScreenLibraryItem::Pointer item = model.itemAt(index.row());
    if (item) itemActivated.emit(item);
}

// Enter activates the tile that was selected first, not the topmost one. `HasModifiers` covers
// Ctrl and Alt but not Shift, so Shift+Enter activates too; other keys go on to the grid.
void ScreenLibraryPanel::onGridCharHook(wxKeyEvent& event) {
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    if (!isEnter || event.HasModifiers() || selectedItems().empty()) return event.Skip();
    // Emits a copy of the pointer, as a receiver that changes the selection would empty the list
    // that holds the original.
    itemActivated.emit(ScreenLibraryItem::Pointer(selectedItems().front()));
}
