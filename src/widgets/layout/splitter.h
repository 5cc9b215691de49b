#pragma once

#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/panel.h"

namespace quor {
class Archive;
}

namespace qwx {

/// The bar between two panes, which the user drags.
class SplitterSash final : public Panel {
  public:
    explicit SplitterSash(wxWindow* parent);

    /// Emitted with the new length of the first pane while the user drags. Slots may change the length.
    const quor::Signal<int&> dragged;
    const quor::Signal<> released;

    void setDirection(SplitDirection direction);
    /// Sets the present length of the first pane.
    void setPosition(int length) { position = length; }

  private:
    void onPress(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void onRelease(wxMouseEvent& event);
    int along(wxPoint point) const { return direction == SplitDirection::SideBySide ? point.x : point.y; }

    SplitDirection direction = SplitDirection::Stacked;
    int position = 0;
    int pressedAt = 0; // the pointer's position at which the first pane would be empty
};

/// A panel with two panes and a bar between them.
class Splitter : public Panel {
  public:
    explicit Splitter(wxWindow* parent);

    /// Sets the panes, which are moved into this panel. If one is null, the other one fills the panel.
    void split(wxWindow* first, wxWindow* second, SplitDirection direction);
    /// The layout that divides the panel.
    SplitterLayout& panes() const { return *layout; }

    std::shared_ptr<quor::SettingsProperty> stateSetting(const quor::String& key) {
        return layout->stateSetting(key);
    }
    /// Stores or loads the sizes of the panes in the archive's current element.
    void serialize(quor::Archive& archive);

  private:
    SplitterLayout* const layout;
};

} // namespace qwx
