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
/// another sizer. All windows must be children of the layout's `parent`.
///
/// If the size of only one pane is stored, that pane keeps it, and the other pane takes the rest. If both
/// sizes are stored, the panes keep their proportion. Without stored sizes, each pane takes half.
class SplitterLayout : public wxSizer, public quor::GuardedObject {
  public:
    explicit SplitterLayout(wxWindow* parent);

    /// Emitted when the stored sizes have changed.
    const quor::Signal<> sizesChanged;

    /// Sets the panes. If one is null, the other one fills the whole area.
    void setPanes(wxWindow* first, wxWindow* second, SplitDirection direction);
    void setPanes(wxWindow* first, wxSizer* second, SplitDirection direction);
    void setPanes(wxSizer* first, wxWindow* second, SplitDirection direction);
    void setPanes(wxSizer* first, wxSizer* second, SplitDirection direction);

    /// Stores the sizes. -1 stands for a size that isn't stored.
    void setPaneSizes(int first, int second);
    int firstSize() const { return sizes.first; }
    int secondSize() const { return sizes.second; }
    /// Sets the least size to which a pane can be dragged. A pane is also never smaller than its content
    /// needs.
    void setMinimumPaneSize(int size);

    /// Returns both sizes with a comma between them.
    quor::String stateText() const;
    void applyState(const quor::String& text);
    /// Returns a setting that stores the sizes under this key. The layout must outlive the setting.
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
    /// True if there are two panes. A destroyed pane leaves the sizer by itself.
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
