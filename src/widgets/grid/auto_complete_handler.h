#pragma once

#include <functional>
#include <optional>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/model_proxy_index_list.h"
#include "framework/models/model_proxy_sort.h"
#include "widgets/grid/cell_renderer.h"

class wxKeyEvent;
class wxMouseEvent;
class wxWindow;

namespace qwx {

class AbstractGrid;
class AbstractModelGrid;
class PopupList;
class TransientWindow;

/// Decides which suggestions are shown for a text.
enum class SuggestionFilter {
    Matching = 0,       ///< those that match the text; none for an empty text
    AllWithoutText = 1, ///< those that match the text; all for an empty text
    All = 2
};

/// Decides which suggestion is selected at first.
enum class BestSuggestion {
    LongestPrefix = 0, ///< the one that contains the text, or begins like it
    LeastDistance = 1, ///< the one with the least edit distance to the text
    First = 2
};

/// Shows suggestions in a list below a text field. The field's owner reports the typed text, and passes on
/// the field's keys. The field keeps the focus, and this class never changes its text.
///
/// Suggestions are the rows of a model, which may be a tree. They are identified by indexes of that model.
class AutoCompleteHandler : public quor::GuardedObject {
  public:
    /// `anchorWindow` is the larger control of which the field is a part. By default, it is the field itself.
    explicit AutoCompleteHandler(wxWindow* textWindow, wxWindow* anchorWindow = nullptr);
    ~AutoCompleteHandler() override;

    const quor::Signal<const quor::ModelIndex&> accepted;
    const quor::Signal<> currentChanged; ///< emitted when a key has selected another suggestion
    const quor::Signal<> closed;         ///< emitted when the list has closed

    SuggestionFilter filter = SuggestionFilter::Matching;
    BestSuggestion best = BestSuggestion::LongestPrefix;
    int maxVisibleRows = 12;
    /// True if a suggestion is selected before the user selects one.
    bool selectsAtOnce = true;
    /// Returns true for rows that are never suggested.
    std::function<bool(const quor::ModelIndex& index)> excludes;
    /// Returns true if a row matches the text. By default, rows that contain the text match, ignoring case.
    std::function<bool(const quor::String& text, const quor::ModelIndex& index)> matches;

    /// The model may be destroyed before this object.
    void setModel(quor::Model* model);
    quor::Model* model() const { return source.get(); }
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    /// Shows the suggestions for a text. `anchor` is the field's area on the screen. If there are no
    /// suggestions, the list closes.
    void showSuggestions(const quor::String& text, const wxRect& anchor);
    /// Opens the list by an arrow or page key, and selects `held`, the suggestion in the field. Returns false
    /// if the key wasn't used.
    bool openByArrow(const wxKeyEvent& event, const wxRect& anchor, const quor::ModelIndex& held);
    void close();
    bool isPopupShown() const;
    /// True while the list is being filled and shown.
    bool isUpdating() const { return updating; }

    /// Handles keys for the open list, and skips all others.
    void onKeyDown(wxKeyEvent& event);
    /// Scrolls the open list when the user turns the wheel over the field.
    void onMouseWheel(wxMouseEvent& event);
    void moveHighlight(int rows);
    void acceptCurrent();
    /// Returns the selected suggestion, or the invalid index.
    quor::ModelIndex currentSuggestion() const;

    /// Returns the grid of the list, which is created if need be.
    AbstractModelGrid& popupGrid();
    /// Returns the height of a pop-up that shows the rows of a grid, up to `maxVisibleRows`.
    int listHeight(const AbstractGrid& grid) const;

  private:
    /// Has one column, as each suggestion is one text.
    class Entries final : public quor::ModelProxyIndexList {
      public:
        int columnCount(const quor::ModelIndex& = {}) const override { return 1; }
    };

    void createPopup();
    void fillList(const quor::String& text);
    std::vector<quor::ModelIndex> suggestionsFor(const quor::String& text) const;
    void selectEntry(int entry);
    void selectBest(const wxString& query);
    std::optional<int> longestPrefix(const wxString& query) const;
    std::optional<int> leastDistance(const wxString& query) const;
    wxString entryText(int entry) const; // in lower case

    wxWindow& textWindow;
    wxWindow& anchorWindow;
    quor::GuardedPtr<quor::Model> source;
    Entries entries; // the rows that are suggested
    quor::ModelProxySort sorted;
    quor::RCPtr<IGridCellRenderer> renderer;
    quor::GuardedPtr<TransientWindow> popup;
    quor::GuardedPtr<PopupList> list;
    quor::String lastText;
    wxRect lastAnchor;
    int updating = 0;
};

} // namespace qwx
