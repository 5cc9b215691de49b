#pragma once

#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/panel.h"

namespace quor {
class Archive;
}

namespace qwx {

/// The bar between two panes. It follows the mouse, and tells its owner where to.
class SplitterSash final : public Panel {
  public:
    explicit SplitterSash(wxWindow* parent);

    /// Where the user drags the sash: the length of the first pane. Slots may change it.
    const quor::Signal<int&> dragged;
    const quor::Signal<> released;

    void setDirection(SplitDirection direction);
    /// The length of the first pane as it is now.
    void setPosition(int length) { position = length; }

  private:
    void onPress(wxMouseEvent& event);
    void onMove(wxMouseEvent& event);
    void onRelease(wxMouseEvent& event);
    int along(wxPoint point) const { return direction == SplitDirection::SideBySide ? point.x : point.y; }

    SplitDirection direction = SplitDirection::Stacked;
    int position = 0;
    int pressedAt = 0; // where the pointer would be with an empty first pane
};

/// A panel with two panes.
class Splitter : public Panel {
  public:
    explicit Splitter(wxWindow* parent);

    /// Moves the panes here. Null leaves the whole panel to the other one.
    void split(wxWindow* first, wxWindow* second, SplitDirection direction);
    /// How the panel is divided.
    SplitterLayout& panes() const { return *layout; }

    std::shared_ptr<quor::SettingsProperty> stateSetting(const quor::String& key) {
        return layout->stateSetting(key);
    }
    /// Stores or loads the sizes of the panes, in the archive's current element.
    void serialize(quor::Archive& archive);

  private:
    SplitterLayout* const layout;
};

} // namespace qwx
