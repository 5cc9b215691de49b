#pragma once

#include <any>
#include <memory>
#include <vector>

#include "framework/base/string.h"
#include "framework/base/uuid.h"
#include "widgets/graphics/icon.h"
#include "widgets/tabs/tab_page.h"

namespace qwx {

/// Describes a tab for the tab bar.
struct ClientTabInfo {
    quor::String label = {};
    Icon icon = {};
    bool iconOnRight = false;
    quor::String toolTip = {};
    bool enabled = true;  ///< false if the tab is drawn as disabled; it still works
    bool closable = true; ///< true if the close button may close the tab
    quor::String id = {}; ///< a name by which owners find the tab
    std::any data = {};   ///< any data of the owner's for this tab
};

/// A length on the tab bar that glides to its new value, first fast and then slower.
class GlidingLength {
  public:
    int now() const { return current; }
    int target() const { return end; }
    bool isMoving() const { return progress < 1; }

    void jumpTo(int length);
    void glideTo(int length);
    /// Sets the present length, such as to follow the pointer, and keeps the target.
    void drag(int length);
    /// Moves on by a share of the whole time.
    void advance(double share);

  private:
    int current = 0;
    int start = 0;
    int end = 0;
    double progress = 1;
};

/// The strength of an item's highlight under the pointer, which fades in and out.
class HoverFade {
  public:
    double strength() const { return current; }
    bool isFading() const { return current != target; }

    void fadeTo(bool hovered) { target = hovered; }
    void clear() { current = target = 0; }
    void advance(double share);

  private:
    double current = 0;
    double target = 0;
};

/// A tab or a button of the bar, with its present look and place.
struct TabItem {
    ClientTabInfo info;
    TabPage page;
    quor::String text; ///< the label as it is shown
    int textWidth = 0;
    GlidingLength x;
    GlidingLength width;
    HoverFade hover;
    bool hidden = false; ///< a hidden tab takes no room, and keeps its place
    bool dragged = false;
    bool pressed = false;
    bool showsIcon = true;
    bool darker = false;
};

/// A group of tabs that are shown together, with its current tab and scroll position.
struct TabGroup {
    explicit TabGroup(const quor::String& name, const quor::Uuid& id = quor::Uuid::create())
        : name(name), id(id) {}

    /// Returns -1 if there is no such tab.
    int indexOf(const TabPage& page) const;
    int indexOf(const TabItem* tab) const;
    TabItem* find(const TabPage& page) const;

    quor::String name;
    const quor::Uuid id;
    std::vector<std::unique_ptr<TabItem>> tabs;
    TabItem* current = nullptr;
    int firstVisible = 0;
};

} // namespace qwx
