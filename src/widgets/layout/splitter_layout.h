#pragma once

#include <memory>

#include <wx/sizer.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

class SplitterSash;

enum class SplitDirection { Stacked = 0, SideBySide = 1 };

/// Divides its area between two panes, with a sash between them that the user drags. A pane is a window or
/// another sizer; both stay in the window for which the layout was made.
///
/// One stored size fixes its pane, and the other one takes the rest. Two keep their proportion. Without any,
/// each pane takes half.
class SplitterLayout : public wxSizer, public quor::GuardedObject {
  public:
    explicit SplitterLayout(wxWindow* parent);

    /// The stored sizes have changed.
    const quor::Signal<> sizesChanged;

    /// Null leaves the whole area to the other pane.
    void setPanes(wxWindow* first, wxWindow* second, SplitDirection direction);
    void setPanes(wxWindow* first, wxSizer* second, SplitDirection direction);
    void setPanes(wxSizer* first, wxWindow* second, SplitDirection direction);
    void setPanes(wxSizer* first, wxSizer* second, SplitDirection direction);

    /// -1 stands for no stored size.
    void setPaneSizes(int first, int second);
    int firstSize() const { return sizes.first; }
    int secondSize() const { return sizes.second; }
    /// No pane is dragged smaller, nor smaller than its content needs.
    void setMinimumPaneSize(int size);

    /// Both sizes with a comma between them. An empty text changes nothing.
    quor::String stateText() const;
    void applyState(const quor::String& text);
    /// Remembers the sizes. For as long as the layout lives.
    std::shared_ptr<quor::SettingsProperty> stateSetting(const quor::String& key);

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minimum) override;

  private:
    struct Sizes {
        int first;
        int second;
        bool operator==(const Sizes&) const = default;
    };

    void setItems(wxSizerItem* first, wxSizerItem* second, SplitDirection direction);
    /// A pane that is destroyed leaves the sizer by itself, so nobody keeps their items.
    bool hasBoth() const { return GetItemCount() == 2; }
    wxSizerItem* pane(std::size_t index) const;
    bool isSideBySide() const { return direction == SplitDirection::SideBySide; }
    int along(wxSize size) const { return isSideBySide() ? size.x : size.y; }
    wxRect part(int start, int length) const;
    int available() const;
    double ratio() const;
    Sizes clamped(int firstLength) const;
    void layoutAgain();
    void onSashDragged(int& position);

    SplitterSash* const sash;
    SplitDirection direction = SplitDirection::Stacked;
    int minimumPaneSize = 24;
    Sizes sizes{-1, -1};
    Sizes announcedSizes{-1, -1};
};

} // namespace qwx
