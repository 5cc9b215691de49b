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

/// A window that the layout shows. It belongs to whoever made it, and goes back to where it came from when
/// the layout has no more use for it.
class DockedWindowTarget {
  public:
    DockedWindowTarget() = default;
    explicit DockedWindowTarget(wxWindow* window);

    /// Null once the window has died.
    wxWindow* window() const { return content; }
    /// Hands the window back, unless its old parent is going or has gone.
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
    DockedWindowClosedAtEdge = 2         ///< it was hidden at an edge when it was last closed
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
    bool hidden = false; ///< closed, and kept for later
    wxSize bestSize = wxDefaultSize;
    std::vector<quor::RCPtr<DockButton>> captionButtons;

    wxWindow* window() const { return target.window(); }
    /// What the window needs on its own. It has no size yet, so that a layout gives it the best one.
    DockLayoutInfo sizeInfo() const;

    /// Moves the tab and its window out of the archive's current element, or into it. What is loaded is made
    /// in the parent, and may be missing.
    void serialize(quor::Archive& archive, wxWindow* parent);
};

using DockedWindowInfoPtr = quor::RCPtr<DockedWindowInfo>;

/// What a docked window shows, in the order of its tabs. One is active, unless all are hidden.
class DockedWindowInfoList {
  public:
    /// The old and the new active one; either may be null.
    const quor::Signal<const DockedWindowInfoPtr&, const DockedWindowInfoPtr&> activeChanged;

    const std::vector<DockedWindowInfoPtr>& infos() const { return all; }
    const DockedWindowInfoPtr& active() const { return activeInfo; }
    bool isEmpty() const { return all.empty(); }
    int visibleCount() const;

    bool contains(const DockedWindowInfo* info) const;
    /// Null when the window isn't here.
    DockedWindowInfoPtr findWindow(const wxWindow* window) const;

    void append(const DockedWindowInfoPtr& info) { all.push_back(info); }
    /// The same, and activates it.
    void add(const DockedWindowInfoPtr& info);
    /// Shows it again if it was hidden. False when it isn't here.
    bool activate(const DockedWindowInfoPtr& info);
    /// Both activate the next one that is visible if the info was active.
    void hide(const DockedWindowInfoPtr& info);
    void remove(const DockedWindowInfoPtr& info);
    /// Shows all, and adds them to the other list in their order. This one is empty then.
    void moveAllInto(DockedWindowInfoList& other);

    /// The least, the largest and the best size that suit them all; -1 where none is known.
    void computeSizes(DockLayoutInfo& layout) const;

  private:
    DockedWindowInfoPtr nextVisible(const DockedWindowInfo* info) const;
    void setActive(const DockedWindowInfoPtr& info);

    std::vector<DockedWindowInfoPtr> all;
    DockedWindowInfoPtr activeInfo;
};
