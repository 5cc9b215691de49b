/*
 * Shows one of several windows in a single place of the layout, with a caption above it and tabs
 * below. The list of infos decides what is active; each change of the active one comes back
 * through onActiveChanged, and showActive then brings the sizer, caption and tabs into line. The
 * holder, which is the real parent of the windows, is created when the component first gets a
 * panel, so much of the code must cope without it. Changes of state or panel pass through
 * followState, which moves the holder and shows or hides it. Closing, losing or handing over
 * windows can leave the list empty, and the component then removes itself.
 */
#include "docking/docked_window.h"

#include <algorithm>
#include <optional>

#include <wx/sizer.h>

#include "docking/dock_caption.h"
#include "docking/dock_events.h"
#include "docking/dock_tab_strip.h"
#include "docking/main_dock_panel.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/window_nesting.h"

namespace {

constexpr int borderWidth = 1;
constexpr int leastSize = 16;

void send(wxEvent& event, const DockedWindowInfo& info) {
    if (auto* window = info.window()) window->GetEventHandler()->ProcessEvent(event);
}

} // namespace

/// The parent of a docked window's caption and tabs. Its background is visible as a thin border.
class DockedWindow::Holder final : public qwx::Panel {
  public:
    Holder(wxWindow* parent, DockedWindow& owner)
        : Panel(parent, wxBORDER_NONE | wxTAB_TRAVERSAL, "DockedWindowPanel"), owner(owner) {
        setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNSHADOW));
        Bind(wxEVT_CONTEXT_MENU, &Holder::onContextMenu, this);
    }

    /// Also removes the tab of a window that is destroyed or moved to another parent.
    void RemoveChild(wxWindowBase* child) override {
        Panel::RemoveChild(child);
        // The check waits until the call that takes the child away has finished, because
        // dropLostWindows compares the windows' parents with the holder.
        qwx::App::postToMainThread(&owner, [this] { owner.dropLostWindows(); });
    }

  private:
    /// Shows the active window's context menu on the caption and on the tabs too.
    void onContextMenu(wxContextMenuEvent& event) {
        const auto& active = owner.windows().active();
        auto* const shown = active ? active->window() : nullptr;
        // An event from inside the active window has already passed through it on the way up, so
        // it isn't offered again. ProcessWindowEventLocally doesn't propagate to parents, which
        // would bring the event straight back here.
        const bool isFromShown = qwx::isInside(static_cast<wxWindow*>(event.GetEventObject()), shown);
        if (!shown || isFromShown || !shown->ProcessWindowEventLocally(event)) event.Skip();
    }

    DockedWindow& owner;
};

DockedWindow::DockedWindow() {
    // The other constructors delegate to this one, so the connection exists before their first
    // window is added.
    infos.activeChanged.connect(this, &DockedWindow::onActiveChanged);
}

DockedWindow::DockedWindow(const DockedWindowInfoPtr& info) : DockedWindow() {
    infos.add(info);
}

DockedWindow::DockedWindow(wxWindow* window, const quor::String& title, const qwx::Icon& icon, int attributes)
    : DockedWindow(new DockedWindowInfo(window, title, icon, attributes,
                                        window ? window->GetBestSize() : wxDefaultSize)) {}

DockedWindow::~DockedWindow() {
    // Disconnected first, so that releasing the windows doesn't call onActiveChanged during
    // destruction. The windows must leave before the holder is destroyed, since it would destroy
    // its children with it.
    infos.activeChanged.disconnect(this);
    while (!infos.isEmpty()) release(infos.infos().back());
    if (holder) holder->Destroy();
}

// Windows

void DockedWindow::createHolder(wxWindow* parent) {
    holder = new Holder(parent, *this);
    caption = new DockCaption(holder, title(), this);
    closeButton = caption->addButton(new DockButton(FindThemedPng("dock_close"), [this] { closeActive(); }),
                                     quor::translate("Close"));
    autoHideButton =
        caption->addButton(new DockButton(FindThemedPng("dock_pinned"), FindThemedPng("dock_autohide"),
                                          [this](bool hides) { setAutoHide(hides); }),
                           quor::translate("Pin / Auto Hide"));
    tabStrip = new DockTabStrip(holder, *this);
    auto* content = new wxBoxSizer(wxVERTICAL);
    content->Add(caption, 0, wxEXPAND);
    auto* all = new wxBoxSizer(wxVERTICAL);
    // The border surrounds only the caption and the active window. The tabs lie outside it and use
    // the full width.
    all->Add(content, 1, wxEXPAND | wxALL, borderWidth);
    all->Add(tabStrip, 0, wxEXPAND);
    holder->SetSizer(all);
    // These two apply settings that were made before the holder existed. They need the sizers and
    // the tab strip, so they come last.
    setShowTitleBar(titleBar);
    setShowBorder(border);
}

wxWindow* DockedWindow::holderParent() const {
    auto* const main = mainPanel();
    // While the component is slid out from an edge, its holder belongs to the sliding panel and
    // not to the usual parent.
    wxWindow* const slidOut = main ? main->autoHide().panelOf(*this) : nullptr;
    return slidOut ? slidOut : contentParent();
}

bool DockedWindow::isSeen() const {
    // A component hidden at an edge is seen only while it is slid out. One that is being dragged
    // has the state DockStateMoving and falls through to the last line, which gives false.
    if (state() == DockStateAutoHidden) return mainPanel() && mainPanel()->autoHide().panelOf(*this);
    return isDocked() || state() == DockStateFloating;
}

void DockedWindow::followState() {
    if (!holder) return;
    moveWindowInto(holderParent(), holder);
    updateTabStrip();
    show(isSeen());
}

bool DockedWindow::isHeld(const DockedWindowInfo& info) const {
    // A window that was destroyed or moved elsewhere fails this test, so the callers neither hide
    // nor lay out what is no longer theirs.
    return info.window() && info.window()->GetParent() == holder;
}

/// Moves the windows into the holder, and then notifies them.
void DockedWindow::placeWindows(const std::vector<DockedWindowInfoPtr>& placed) {
    if (!holder) return;
    for (const auto& info : placed) {
        if (info->window()) moveWindowInto(holder, info->window());
    }
    showActive();
    // A second loop, so that each handler finds all windows moved and the active one shown.
    for (const auto& info : placed) {
        NotifyDockedWindowEvent event(this, info);
        send(event, *info);
    }
}

void DockedWindow::showActive() {
    if (!holder) return;
    auto* const content = caption->GetContainingSizer();
    const auto& active = infos.active();
    for (const auto& info : infos.infos()) {
        if (!isHeld(*info)) continue;
        // Each window is detached first, so repeated calls don't add the active one to the sizer
        // twice. The inactive ones stay children of the holder but take no space.
        content->Detach(info->window());
        info->window()->Show(info == active);
        if (info == active) content->Add(info->window(), 1, wxEXPAND);
    }
    caption->setTitle(title());
    caption->setIcon(icon());
    caption->setExtraButtons(active ? active->captionButtons : std::vector<quor::RCPtr<DockButton>>());
    updateTabStrip();
    holder->Layout();
}

void DockedWindow::onActiveChanged(const DockedWindowInfoPtr& old, const DockedWindowInfoPtr& active) {
    // showActive looks only at windows in the list, so one that has just been taken out is hidden
    // here.
    if (old && isHeld(*old)) old->window()->Hide();
    showActive();
    // The focus follows only a switch from one tab to another. The first window to be added
    // doesn't take it from where the user is working.
    if (old && active && state() != DockStateAutoHidden) setFocus();
    if (auto* panel = dockPanel()) {
        panel->applyLayout();
        panel->notifyLayoutChanged();
    }
}

void DockedWindow::updateTabStrip() {
    const bool isShown = state() != DockStateAutoHidden && infos.visibleCount() > 1;
    // Show returns true only if the visibility changed, which saves a layout otherwise. Hidden
    // tabs don't count: with two tabs, one of them hidden, there is no strip.
    if (tabStrip->Show(isShown)) holder->Layout();
}

quor::String DockedWindow::title() const {
    return infos.active() ? infos.active()->title : quor::String();
}

qwx::Icon DockedWindow::icon() const {
    return infos.active() ? infos.active()->icon : qwx::Icon();
}

void DockedWindow::setWindowTitle(const DockedWindowInfoPtr& info, const quor::String& title) {
    if (info->title == title) return;
    info->title = title;
    if (holder) {
        if (info == infos.active()) caption->setTitle(title);
        // The width of a tab depends on its title, so the strip is drawn again for an inactive tab
        // too.
        tabStrip->Refresh();
    }
    if (auto* panel = dockPanel()) panel->notifyLayoutChanged();
}

void DockedWindow::setShowTitleBar(bool shown) {
    titleBar = shown;
    if (!holder) return;
    caption->Show(shown);
    holder->Layout();
    applyLayout();
}

void DockedWindow::setShowBorder(bool shown) {
    border = shown;
    if (!holder) return;
    auto* const all = holder->GetSizer();
    all->GetItem(caption->GetContainingSizer())->SetBorder(shown ? borderWidth : 0);
    holder->Layout();
}

bool DockedWindow::isActive() const {
    return qwx::isInside(wxWindow::FindFocus(), holder);
}

void DockedWindow::setFocus() {
    auto* const window = infos.active() ? infos.active()->window() : nullptr;
    if (!window) return;
    // The toolkit shows a window with a new parent only when it is idle. Keys pressed before that would be
    // lost.
    for (auto* moved : {holder.get(), window}) {
        if (moved) moved->GTKShowFromOnIdle();
    }
    window->SetFocus();
}

// Closing

void DockedWindow::closeWindow(const DockedWindowInfoPtr& info) {
    // Fetched now because hideIfEmpty may take the component out of its parent, while the panel is
    // still needed at the end.
    auto* const panel = dockPanel();
    if (!info || !panel || !panel->isCloseAllowed()) return;
    const DockLayoutGuard guard(*panel);
    // Set afresh at each close, and before hiding, since hideIfEmpty can change the state that is
    // tested here.
    info->attributes &= ~DockedWindowClosedAtEdge;
    if (state() == DockStateAutoHidden) info->attributes |= DockedWindowClosedAtEdge;
    if (info->attributes & DockedWindowNonDestructiveClose) {
        // The tab stays in the list and can be shown again. The other branch takes it out and
        // gives the window back to its former parent.
        infos.hide(info);
    } else {
        release(info);
    }
    hideIfEmpty();
    if (auto* main = mainPanel()) main->autoHide().close();
    panel->applyLayout();
    panel->notifyLayoutChanged();
}

void DockedWindow::closeWindowContaining(const wxWindow* window) {
    for (const auto& info : infos.infos()) {
        if (!qwx::isInside(window, info->window())) continue;
        // Passes a copy, because closing can erase the element that the loop refers to. For the
        // same reason the loop ends here.
        closeWindow(DockedWindowInfoPtr(info));
        return;
    }
}

/// Removes a tab, and moves its window back to its former parent.
void DockedWindow::release(const DockedWindowInfoPtr& info) {
    // The argument may refer to an element of the list, as it does in the destructor, and would
    // dangle after the removal.
    const auto released = info;
    infos.remove(released);
    if (!isHeld(*released)) return;
    released->window()->Hide();
    released->target.returnHome();
}

void DockedWindow::dropLostWindows() {
    // A copy, since the loop removes from the list itself.
    const auto before = infos.infos();
    for (const auto& info : before) {
        if (!isHeld(*info)) infos.remove(info);
    }
    // Without a loss nothing happens, so a late call for a window that was released or handed over
    // in the meantime doesn't remove or hide the component a second time.
    if (infos.infos().size() != before.size()) hideIfEmpty();
}

void DockedWindow::hideIfEmpty() {
    if (infos.isEmpty()) {
        removeItself();
    } else if (infos.visibleCount() == 0) {
        // Tabs that are only hidden keep the component in the layout, so that it can come back to
        // its place.
        hideComponent();
    }
}

void DockedWindow::removeItself() {
    // Leaving the parent can drop the last other reference, and callers such as closeWindow still
    // use the object afterwards.
    const DockComponentPtr alive = this;
    if (holder) holder->Hide();
    leaveParent();
    // The call may come from a button on the caption, which must exist until the click has been handled.
    quor::MessageDelegateServer::instance().post([alive] {});
}

void DockedWindow::collapse() {
    if (infos.isEmpty()) removeItself();
}

// The layout

void DockedWindow::measure() {
    infos.computeSizes(layout);
    addDecorations(layout);
    // The strip takes height under the same count as in updateTabStrip, so the minimum leaves room
    // for it.
    if (holder && infos.visibleCount() > 1) layout.vertical.min += tabStrip->GetMinHeight();
}

void DockedWindow::addDecorations(DockLayoutInfo& sizes) const {
    const int around = border ? 2 * borderWidth : 0;
    const int above = titleBar && holder ? caption->GetMinHeight() : 0;
    const auto add = [](DockLayoutAxis& axis, int decoration) {
        // Negative sizes count as unset and stay so, but the minimum always gets a value. With a
        // border, a minimum of 0, a maximum of -1 and a best width of 200 become 18, -1 and 202.
        if (axis.min <= 0) axis.min = leastSize;
        for (auto* size : {&axis.min, &axis.max, &axis.best}) {
            if (*size >= 0) *size += decoration;
        }
    };
    add(sizes.horizontal, around);
    add(sizes.vertical, around + above);
}

void DockedWindow::applyLayout() {
    if (!holder) return;
    updateTabStrip();
    const bool hasOwnPlace = isDocked() || state() == DockStateFloating;
    // Elsewhere the holder isn't placed by the layout. Stopping at an unchanged area also avoids a
    // notification for each layout that moved nothing.
    if (!hasOwnPlace || holder->GetRect() == rect()) return;
    holder->SetSize(rect());
    if (auto* panel = dockPanel()) panel->notifyLayoutChanged();
}

void DockedWindow::show(bool visible) {
    if (holder) holder->Show(visible);
}

void DockedWindow::onPanelChanged(DockPanel*, DockPanel* panel) {
    // Without a panel there is no new parent, so the holder stays as it is until the next panel
    // arrives.
    if (!panel) return;
    if (!holder) {
        createHolder(holderParent());
        // Copied because placeWindows sends events, and a handler may change the list during the
        // loop.
        placeWindows(std::vector(infos.infos()));
    }
    followState();
}

void DockedWindow::onStateChanged(DockState newState, DockState) {
    if (autoHideButton) autoHideButton->setToggled(newState == DockStateAutoHidden);
    followState();
    if (auto* panel = dockPanel()) panel->notifyLayoutChanged();
}

void DockedWindow::updateFlags() {
    if (holder) {
        closeButton->setVisible(mainPanel() && dockPanel()->isCloseAllowed());
        autoHideButton->setVisible(mainPanel() && dockPanel()->isAutoHideAllowed());
    }
    // Copied for the same reason as in onPanelChanged: the handlers may add or remove tabs.
    const auto told = infos.infos();
    for (const auto& info : told) {
        DockedWindowFlagsEvent event(this);
        send(event, *info);
    }
}

DockComponent* DockedWindow::findByWindow(const wxWindow* window) {
    return infos.findWindow(window) ? this : nullptr;
}

DockComponent* DockedWindow::findByInfo(const DockedWindowInfo* info) {
    return infos.contains(info) ? this : nullptr;
}

bool DockedWindow::activateWindow(const wxWindow* window) {
    return activateInfo(infos.findWindow(window).get());
}

bool DockedWindow::activateInfo(const DockedWindowInfo* info) {
    const auto found = std::ranges::find(infos.infos(), info, &DockedWindowInfoPtr::get);
    if (found == infos.infos().end()) return false;
    infos.activate(DockedWindowInfoPtr(*found));
    if (state() != DockStateAutoHidden) showComponent(true);
    return true;
}

// Hiding at the edges

void DockedWindow::setAutoHide(bool hides) {
    auto* const panel = dockPanel();
    // Hiding needs a side of the document to hide at. Docking again doesn't.
    const bool isPossible = panel && panel->isAutoHideAllowed() && (!hides || dockSide() != DockNone);
    if (isPossible && hides) {
        // Done while the component still has its docked size, before the change of state.
        rememberAutoHideSize();
        setState(DockStateAutoHidden);
    } else if (isPossible) {
        setState(DockStateDocked);
    }
    // The click has already toggled the button, so it must be set back if the request was refused.
    autoHideButton->setToggled(state() == DockStateAutoHidden);
    if (!isPossible) return;
    panel->applyLayout();
    if (!hides) setFocus();
}

/// Docks the window if it was stored as hidden at an edge, but lies on no side of the document.
void DockedWindow::afterSerialize(quor::Archive& archive) {
    if (!archive.isLoading()) return;
    if (state() == DockStateAutoHidden && dockSide() == DockNone) setState(DockStateDocked);
    autoHideButton->setToggled(state() == DockStateAutoHidden);
}

// Dragging

void DockedWindow::startDrag(int button, const wxPoint& screenPosition) {
    if (auto* main = mainPanel()) main->startDrag(*this, button, screenPosition);
}

std::vector<DockComponentPtr> DockedWindow::dropComponents(bool) {
    return {this};
}

qwx::DragFrame* DockedWindow::beginDrag() {
    // The change of state reaches followState, which hides the holder. The layout then gives its
    // space to the others, and the drag frame uses contentParent because the holder is out of
    // sight.
    setState(DockStateMoving);
    dockPanel()->applyLayout();
    return createCaptionDragFrame(contentParent(), title(), icon());
}

void DockedWindow::dragFinished(bool notDropped) {
    // After a successful drop the component already has its new state. Only one that is still
    // moving goes back to where it was.
    if (!notDropped || state() != DockStateMoving) return;
    setState(stateBeforeDrag());
    if (auto* panel = dockPanel()) panel->applyLayout();
    if (state() == DockStateAutoHidden && mainPanel()) mainPanel()->autoHide().open(*this);
    setFocus(); // the toolkit gave the focus to another field when the window was hidden
}

bool DockedWindow::dock(IDragDockSource& source, DockPosition position) {
    if (position == DockInsert) return insertIntoActive(source);
    if (position != DockInside) return mainPanel() && mainPanel()->insert(source, *this, position);
    for (const auto& component : source.dropComponents(false)) {
        auto* const other = component ? component->asDockedWindow() : nullptr;
        // The source offers this same component when it is dropped on itself, and there is nothing
        // to move then.
        if (other && other != this) takeWindowsOf(*other);
    }
    return true;
}

bool DockedWindow::insertIntoActive(IDragDockSource& source) {
    DockInsertEvent event(&source);
    if (infos.active()) send(event, *infos.active());
    return !event.GetSkipped();
}

void DockedWindow::takeWindowsOf(DockedWindow& other) {
    auto* const panel = dockPanel();
    if (!panel) return;
    const DockLayoutGuard guard(*panel);
    // The source may be a tab of this very strip. It must be forgotten, or dragFinished would
    // remove the tab that is taken in here.
    tabStrip->keepDraggedTab();
    // Both are read before moveAllInto empties the other list.
    const auto active = other.infos.active();
    const auto taken = other.infos.infos();
    other.infos.moveAllInto(infos);
    // The windows must be in the holder before one is activated, because activation shows it and
    // may give it the focus.
    placeWindows(taken);
    infos.activate(active);
    other.collapse();
    panel->applyLayout();
}

// Storing

void DockedWindow::serialize(quor::Archive& archive) {
    archive.serializeAttribute("show_title_bar", titleBar);
    archive.serializeAttribute("show_border", border);
    serializeLayout(archive);
    if (!archive.isLoading()) {
        storeWindows(archive);
        return;
    }
    loadWindows(archive);
    // Loading only filled the two fields. These calls carry the values over to a holder that
    // already exists.
    setShowTitleBar(titleBar);
    setShowBorder(border);
}

/// Stores the tabs. Several tabs are stored in an element "windows", and the active one is marked.
void DockedWindow::storeWindows(quor::Archive& archive) const {
    const bool isList = infos.infos().size() > 1;
    // Declared outside the condition so that the element stays open around the whole loop. A
    // single tab is stored as a bare "info" element.
    std::optional<quor::ArchiveScope> list;
    if (isList) list.emplace("windows", archive);
    for (const auto& info : infos.infos()) {
        const quor::ArchiveScope element("info", archive);
        int mark = 1;
        if (isList && info == infos.active()) archive.serializeAttribute("active", mark);
        info->serialize(archive, nullptr);
    }
}

/// Loads the tabs. Windows that aren't available are left out.
void DockedWindow::loadWindows(quor::Archive& archive) {
    DockedWindowInfoPtr active;
    const quor::ArchiveScope list("windows", archive);
    for (quor::ArchiveSection element("info", archive); element.next();) {
        int mark = 0;
        archive.serializeAttribute("active", mark);
        const DockedWindowInfoPtr info = new DockedWindowInfo;
        info->serialize(archive, holder);
        // Leaves out an info whose window is missing, and one whose window already has a tab, so
        // no window is listed twice.
        const bool isNew = info->window() && !infos.findWindow(info->window());
        if (isNew) infos.append(info);
        // The first usable tab is the default and a marked one replaces it. For A, B and C with B
        // marked, the choice goes from A to B and stays there; if B isn't available, it remains A.
        if (isNew && (!active || mark != 0)) active = info;
        // Without a "windows" element there is just the bare "info" that storeWindows writes for a
        // single tab.
        if (!list) break;
    }
    placeWindows(std::vector(infos.infos()));
    infos.activate(active);
}
