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

/// How tiles fill a grid of some width.
struct ScreenLibraryGridLayout {
    /// Names of that width are to be read beside the pictures.
    ScreenLibraryGridLayout(int clientWidth, bool hasFileDetails, int nameWidth = 0);

    int columns;
    wxSize cell;
};

/// Shows a source as tiles, which the user sorts, filters, selects and may drag into another order.
class ScreenLibraryPanel final : public qwx::Panel {
  public:
    enum class Option {
        FileDetails = 0x01,  ///< tiles show file and date, and can be sorted by them
        StackedTools = 0x02, ///< in a column
        /// Duplicates are always hidden then with `HideFullSetups`, and default pages with their option.
        NoTools = 0x04,
        HideDuplicates = 0x08,   ///< a box, ticked at first
        HideFullSetups = 0x10,   ///< likewise
        HideDefaultPages = 0x20, ///< a box that is there for more than 16 pages
        Reorder = 0x40
    };
    using Options = quor::Flags<Option>;
    friend constexpr Options operator|(Option left, Option right) { return Options(left) | right; }

    ScreenLibraryPanel(wxWindow* parent, Options options);
    ~ScreenLibraryPanel() override;

    const quor::Signal<const ScreenLibraryItems&> selectionChanged;
    const quor::Signal<const ScreenLibraryItem::Pointer&> itemDoubleClicked;
    /// By a double click or Enter.
    const quor::Signal<const ScreenLibraryItem::Pointer&> itemActivated;
    /// Whether the workers of the source's cache have something to do.
    const quor::Signal<bool> busyChanged;
    /// Pages were dropped before or after a target, by the order of the source. Who doesn't move them clears
    /// the last argument.
    const quor::Signal<quor::ModelDrop, uint16_t, const std::vector<uint16_t>&, bool&> pagesDropped;

    /// Null shows nothing. Whoever makes a source loads it.
    void setSource(std::shared_ptr<ScreenLibrarySource> newSource);
    ScreenLibrarySource& source() const { return model.source(); }
    void reload();
    bool isBusy() const { return busy; }

    // In the order in which they were selected.
    const ScreenLibraryItems& selectedItems() const;
    std::vector<uint16_t> selectedPageIds() const;
    std::optional<uint16_t> firstSelectedPageId() const;
    /// Scrolls to them, and emits nothing.
    void selectPageIds(const std::vector<uint16_t>& ids);
    void clearSelection();

    qwx::ModelGrid& grid() const { return *tiles; }
    /// The orders, while the user chooses one; else null.
    wxWindow* openList() const;
    void focusGrid();
    bool Layout() override;
    /// What the tools say, in the archive's current element.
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

    // Null where the options don't ask for them.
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
