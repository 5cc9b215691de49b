#pragma once

#include <any>
#include <memory>
#include <vector>

#include "framework/base/string.h"
#include "framework/base/uuid.h"
#include "widgets/graphics/icon.h"
#include "widgets/tabs/tab_page.h"

namespace qwx {

/// What the owner of a tab bar tells of a tab.
struct ClientTabInfo {
    quor::String label = {};
    Icon icon = {};
    bool iconOnRight = false;
    quor::String toolTip = {};
    bool enabled = true;  ///< a disabled tab only looks so
    bool closable = true; ///< the close button may close it
    quor::String id = {}; ///< a name by which owners find the tab
    std::any data = {};   ///< whatever the owner keeps with the tab
};

/// A length on the tab bar that glides to its new value, fast at first.
class GlidingLength {
  public:
    int now() const { return current; }
    int target() const { return end; }
    bool isMoving() const { return progress < 1; }

    void jumpTo(int length);
    void glideTo(int length);
    /// Follows the pointer and keeps its target.
    void drag(int length);
    /// Moves on by a share of the whole way.
    void advance(double share);

  private:
    int current = 0;
    int start = 0;
    int end = 0;
    double progress = 1;
};

/// How strongly an item shows that the pointer is over it.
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

/// A tab, or a button, as it stands on the bar.
struct TabItem {
    ClientTabInfo info;
    TabPage page;
    quor::String text; ///< what the user reads on it
    int textWidth = 0;
    GlidingLength x;
    GlidingLength width;
    HoverFade hover;
    bool hidden = false; ///< takes no room, and keeps its place
    bool dragged = false;
    bool pressed = false;
    bool showsIcon = true;
    bool darker = false;
};

/// Tabs that the bar shows together, and how it showed them last.
struct TabGroup {
    explicit TabGroup(const quor::String& name, const quor::Uuid& id = quor::Uuid::create())
        : name(name), id(id) {}

    /// -1 when there is no such tab.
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
