#pragma once

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/weakref.h>
#include <wx/window.h>

#include "docking/dock_button.h"
#include "docking/dock_layout_info.h"
#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

/// Refers to a window that the layout shows, and remembers its former parent. The layout doesn't own the
/// window.
class DockedWindowTarget {
  public:
    DockedWindowTarget() = default;
    explicit DockedWindowTarget(wxWindow* window);

    /// The window; null if it has been destroyed.
    wxWindow* window() const { return content; }
    /// Moves the window back to its former parent, if the parent still exists.
    void returnHome() const;

  private:
    wxWeakRef<wxWindow> content;
    wxWeakRef<wxWindow> home;
};

/// Moves the window into another parent, out of the sizer that held it.
void moveWindowInto(wxWindow* parent, wxWindow* window);

/// Bits of `DockedWindowInfo::attributes`.
enum DockedWindowAttributes {
    DockedWindowAttributesNone = 0,
    DockedWindowNonDestructiveClose = 1, ///< closing only hides the window's tab
    DockedWindowClosedAtEdge = 2         ///< the window was hidden at an edge when it was last closed
};

/// One window that is shown in a docked window, as one of its tabs.
class DockedWindowInfo final : public quor::RCObject {
  public:
    DockedWindowInfo() = default;
    DockedWindowInfo(wxWindow* window, const quor::String& title, const qwx::Icon& icon = {},
                     int attributes = DockedWindowAttributesNone, const wxSize& bestSize = wxDefaultSize);

    DockedWindowTarget target;
    quor::String title;
    qwx::Icon icon;
    int attributes = DockedWindowAttributesNone;
    bool hidden = false; ///< closed, but kept so that it can be shown again
    wxSize bestSize = wxDefaultSize;
    std::vector<quor::RCPtr<DockButton>> captionButtons;

    wxWindow* window() const { return target.window(); }
    /// Returns the sizes that the window needs.
    DockLayoutInfo sizeInfo() const;

    /// Loads or stores the tab and its window in the archive's current element. The window is null if it
    /// isn't available.
    void serialize(quor::Archive& archive, wxWindow* parent);
};

using DockedWindowInfoPtr = quor::RCPtr<DockedWindowInfo>;

/// The tabs of a docked window, in their order. One of them is active, unless all are hidden.
class DockedWindowInfoList {
  public:
    /// Emitted with the former and the new active tab. Either may be null.
    const quor::Signal<const DockedWindowInfoPtr&, const DockedWindowInfoPtr&> activeChanged;

    const std::vector<DockedWindowInfoPtr>& infos() const { return all; }
    const DockedWindowInfoPtr& active() const { return activeInfo; }
    bool isEmpty() const { return all.empty(); }
    int visibleCount() const;

    bool contains(const DockedWindowInfo* info) const;
    /// Returns the tab that shows the window, or null.
    DockedWindowInfoPtr findWindow(const wxWindow* window) const;

    void append(const DockedWindowInfoPtr& info) { all.push_back(info); }
    /// Appends a tab and activates it.
    void add(const DockedWindowInfoPtr& info);
    /// Activates a tab, even if it was hidden. Returns false if the list doesn't have it.
    bool activate(const DockedWindowInfoPtr& info);
    /// Hides or removes a tab. If it was active, the next visible tab becomes active.
    void hide(const DockedWindowInfoPtr& info);
    void remove(const DockedWindowInfoPtr& info);
    /// Moves all tabs to the end of another list, and makes them visible.
    void moveAllInto(DockedWindowInfoList& other);

    /// Sets the minimum, maximum and best sizes that suit all tabs; -1 where there is none.
    void computeSizes(DockLayoutInfo& layout) const;

  private:
    DockedWindowInfoPtr nextVisible(const DockedWindowInfo* info) const;
    void setActive(const DockedWindowInfoPtr& info);

    std::vector<DockedWindowInfoPtr> all;
    DockedWindowInfoPtr activeInfo;
};
