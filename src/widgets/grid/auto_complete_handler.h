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

/// Which suggestions a text leaves.
enum class SuggestionFilter {
    Matching = 0,       ///< none without a text
    AllWithoutText = 1, ///< the matching ones, or all
    All = 2
};

/// Which suggestion is selected at first.
enum class BestSuggestion {
    LongestPrefix = 0, ///< that begins most like the text
    LeastDistance = 1, ///< that is most like the text
    First = 2
};

/// Shows suggestions in a list below a text field. The field's owner tells what is typed, and passes on the
/// field's keys. The field itself is never changed, and keeps the focus.
///
/// Suggestions are the rows of a model, also of a tree. They are told in its indexes.
class AutoCompleteHandler : public quor::GuardedObject {
  public:
    /// The list belongs to the anchor window: the field, unless it is a part of something.
    explicit AutoCompleteHandler(wxWindow* textWindow, wxWindow* anchorWindow = nullptr);
    ~AutoCompleteHandler() override;

    const quor::Signal<const quor::ModelIndex&> accepted;
    const quor::Signal<> currentChanged; ///< by the keyboard
    const quor::Signal<> closed;         ///< the list, by the user or anybody else

    SuggestionFilter filter = SuggestionFilter::Matching;
    BestSuggestion best = BestSuggestion::LongestPrefix;
    int maxVisibleRows = 12;
    /// Whether a suggestion is selected before the user selects one.
    bool selectsAtOnce = true;
    /// Rows that are never suggested.
    std::function<bool(const quor::ModelIndex& index)> excludes;
    /// Decides instead of the built-in rule, by which a suggestion holds the text somewhere, in any case.
    std::function<bool(const quor::String& text, const quor::ModelIndex& index)> matches;

    /// The model belongs to somebody else and may die first.
    void setModel(quor::Model* model);
    quor::Model* model() const { return source.get(); }
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    /// The anchor is the field's place on the screen. Without suggestions, the list closes.
    void showSuggestions(const quor::String& text, const wxRect& anchor);
    /// An arrow in the field opens the list of all suggestions, at the one that the field holds. True when it
    /// was such a key.
    bool openByArrow(const wxKeyEvent& event, const wxRect& anchor, const quor::ModelIndex& held);
    void close();
    bool isPopupShown() const;
    /// While the list is being filled and shown.
    bool isUpdating() const { return updating; }

    /// Takes the keys that work on the list while it is shown, and skips all others.
    void onKeyDown(wxKeyEvent& event);
    /// Scrolls the list with a wheel that turns over the field. Skips it without a list.
    void onMouseWheel(wxMouseEvent& event);
    void moveHighlight(int rows);
    void acceptCurrent();
    /// The selected suggestion, or the invalid index.
    quor::ModelIndex currentSuggestion() const;

    /// Made when it is first needed.
    AbstractModelGrid& popupGrid();
    /// The height at which a pop-up shows the rows of a grid, or as many as there may be.
    int listHeight(const AbstractGrid& grid) const;

  private:
    /// A suggestion is one text.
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
    Entries entries; // that are suggested
    quor::ModelProxySort sorted;
    quor::RCPtr<IGridCellRenderer> renderer;
    quor::GuardedPtr<TransientWindow> popup;
    quor::GuardedPtr<PopupList> list;
    quor::String lastText;
    wxRect lastAnchor;
    int updating = 0;
};

} // namespace qwx
