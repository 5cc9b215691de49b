#pragma once

#include <optional>

#include "framework/base/flags.h"
#include "framework/models/model_proxy_hide.h"
#include "framework/models/model_proxy_reflow.h"
#include "screens/library/screen_library_filter.h"
#include "screens/library/screen_library_model.h"
#include "screens/library/screen_library_sort_proxy.h"
#include "widgets/windows/panel.h"

class ScreenLibrarySelection;
class ScreenLibraryTileDrag;
class TagsFilterSelector;

namespace qwx {
class CheckBox;
class EmptyNotice;
class ModelGrid;
template <class Value>
class DataBoundComboBox;
} // namespace qwx

/// The number and size of the tiles that fill a grid of some width.
struct ScreenLibraryGridLayout {
    /// The tiles get wide enough to show names of `nameWidth` beside the pictures.
    ScreenLibraryGridLayout(int clientWidth, bool hasFileDetails, int nameWidth = 0);

    int columns;
    wxSize cell;
};

/// Shows the pages of a source as tiles. The user can sort, filter and select them, and drag them into
/// another order if the options allow it.
class ScreenLibraryPanel final : public qwx::Panel {
  public:
    enum class Option {
        FileDetails = 0x01, ///< tiles show file and date, and can be sorted by them
        /// Leaves out the tools for sorting and filters. `HideDefaultPages` then always hides default pages.
        NoTools = 0x04,
        HideDuplicates = 0x08,   ///< shows a box for this, which is ticked at first
        HideFullSetups = 0x10,   ///< shows a box for this, which is ticked at first
        HideDefaultPages = 0x20, ///< shows a box for this if there are more than 16 pages
        Reorder = 0x40
    };
    using Options = quor::Flags<Option>;
    friend constexpr Options operator|(Option left, Option right) { return Options(left) | right; }

    ScreenLibraryPanel(wxWindow* parent, Options options);
    ~ScreenLibraryPanel() override;

    const quor::Signal<const ScreenLibraryItems&> selectionChanged;
    /// Emitted after a double click or Enter.
    const quor::Signal<const ScreenLibraryItem::Pointer&> itemActivated;
    /// Emitted when the workers of the source's cache begin or end their work.
    const quor::Signal<bool> busyChanged;
    /// Emitted when the user has dropped pages before or after a target page. The receiver has to move the
    /// pages, or to set the last argument to false.
    const quor::Signal<quor::ModelDrop, uint16_t, const std::vector<uint16_t>&, bool&> pagesDropped;

    /// Sets the source, without loading it. Null shows no tiles.
    void setSource(std::shared_ptr<ScreenLibrarySource> newSource);
    ScreenLibrarySource& source() const { return model.source(); }
    void reload();
    bool isBusy() const { return busy; }

    // The selected tiles, in the order in which they were selected.
    const ScreenLibraryItems& selectedItems() const;
    std::vector<uint16_t> selectedPageIds() const;
    std::optional<uint16_t> firstSelectedPageId() const;
    /// Selects pages and scrolls to them. Emits no signal.
    void selectPageIds(const std::vector<uint16_t>& ids);
    void clearSelection();

    qwx::ModelGrid& grid() const { return *tiles; }
    /// The open list of sort orders; null while it is closed.
    wxWindow* openList() const;
    void focusGrid();
    bool Layout() override;
    /// Stores or loads the state of the tools, in the archive's current element.
    void serialize(quor::Archive& archive);

  private:
    wxSizer* makeTools();
    void makeGrid();
    void onSourceChanged();
    void syncTagFilter();
    void applyFilters();
    void updateTileLayout();
    quor::String emptyText() const;
    void onGridDoubleClick(const quor::ModelIndex& index);
    void onGridCharHook(wxKeyEvent& event);
    void OnInternalIdle() override;

    const Options options;
    ScreenLibraryModel model;
    ScreenLibraryFilter filter;
    quor::ModelProxyHide hideProxy;
    ScreenLibrarySortProxy sortProxy{model};
    quor::ModelProxyReflow reflowProxy;

    // These tools are null if the options don't include them.
    qwx::DataBoundComboBox<ScreenLibrarySortMode>* sortingSelector = nullptr;
    TagsFilterSelector* tagFilterSelector = nullptr;
    qwx::CheckBox* hideDefaultPages = nullptr;
    qwx::CheckBox* hideDuplicates = nullptr;
    qwx::CheckBox* hideFullSetupFiles = nullptr;

    qwx::ModelGrid* tiles = nullptr;
    qwx::EmptyNotice* emptyNotice = nullptr;
    std::unique_ptr<ScreenLibrarySelection> selection;
    std::unique_ptr<ScreenLibraryTileDrag> drag;
    bool busy = false;
};
