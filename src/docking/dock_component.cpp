/*
 * Implements what the nodes of a layout tree share: links to parent and panel, area, state,
 * searches and storage. `setDockPanel` and `setState` ignore an unchanged value, store a new one,
 * and tell the subclass through a hook. The default searches pass the call on to the children and
 * stop at the first hit, so a leaf has to override them to be found. Loading sets the state
 * directly, without the hook.
 */
#include "docking/dock_component.h"

#include <algorithm>

#include "docking/main_dock_panel.h"
#include "framework/serial/archive/archive.h"

namespace {

/// Returns the state for a number or a name. A component that was being dragged counts as docked.
DockState stateFromText(const quor::String& text) {
    long number = 0;
    const bool isNumber = text.ToLong(&number);
    const bool isState = number >= DockStateDocked && number <= DockStateAutoHidden;
    // A number out of range counts as docked, and text that isn't a number is looked up as a name.
    const auto state = !isNumber ? quor::EnumTraits<DockState>::instance().fromString(text)
                       : isState ? static_cast<DockState>(number)
                                 : DockStateDocked;
    return state == DockStateMoving ? DockStateDocked : state;
}

// The docked state isn't stored. If nothing is read, `state` stays as it is, which is why
// `serializeLayout` sets `currentState` to docked before loading.
void serializeState(quor::Archive& archive, std::string_view name, DockState& state) {
    if (archive.isLoading()) {
        quor::String text;
        if (archive.serializeAttribute(name, text)) state = stateFromText(text);
    } else if (state != DockStateDocked) {
        int number = state;
        archive.serializeAttribute(name, number);
    }
}

// The result is at least 2. A maximum of 2 or less sets no limit, and a larger one wins over the
// minimum: size 50 with min 80 and max 60 gives 80, then 60.
int limited(int size, const DockLayoutAxis& axis) {
    const int atLeast = std::max({size, axis.min, 2});
    return axis.max > 2 ? std::min(atLeast, axis.max) : atLeast;
}

// Stores the first and the last pixel as fractions of the whole's last pixel: position 100 and
// size 200 in a whole of 1001 give 0.1 and 299 / 1000 = 0.299. A whole of 1 would divide by zero.
void keepFractionsOf(DockLayoutAxis& axis, int whole) {
    if (whole <= 1) return;
    axis.frac1 = axis.position / (whole - 1.0);
    axis.frac2 = (axis.position + axis.size - 1) / (whole - 1.0);
}

} // namespace

void DockComponent::leaveParent() {
    auto* const old = parent();
    // The link is cleared first, as `replaceChild` may drop the last reference to this component.
    setParent(nullptr);
    if (old) old->replaceChild(this, nullptr);
}

DockPanel* DockComponent::dockPanel() const {
    return static_cast<DockPanel*>(panelLink.get());
}

void DockComponent::setDockPanel(DockPanel* panel) {
    auto* const old = dockPanel();
    if (old == panel) return;
    panelLink = panel;
    onPanelChanged(old, panel);
}

MainDockPanel* DockComponent::mainPanel() const {
    const auto* panel = dockPanel();
    return panel ? panel->host() : nullptr;
}

wxWindow* DockComponent::contentParent() const {
    auto* panel = dockPanel();
    return panel ? panel->clientWindow() : nullptr;
}

// Climbs to the nearest splitter that also holds the document, and checks which of its children
// leads here. If the document is the second child of a side-by-side splitter, a tool anywhere in
// the first child gets `DockLeft`. A child other than the first counts as right or bottom. Without
// a main panel or a document, the climb ends at null and gives `DockNone`.
DockPosition DockComponent::dockSide() const {
    const auto* main = mainPanel();
    std::vector<const DockComponent*> aroundDocument;
    for (const DockComponent* each = main ? main->documentComponent() : nullptr; each;
         each = each->parent()) {
        aroundDocument.push_back(each);
    }
    const DockComponent* child = this;
    const DockComponent* common = parent();
    while (common && std::ranges::find(aroundDocument, common) == aroundDocument.end()) {
        // `child` follows one step behind, so it ends as the child of `common` through which the
        // climb came.
        child = std::exchange(common, common->parent());
    }
    if (!common || common->orientation() == DockSplit::Undivided) return DockNone;
    const auto siblings = common->children();
    const bool isFirst = !siblings.empty() && siblings.front() == child;
    if (common->orientation() == DockSplit::Stacked) return isFirst ? DockTop : DockBottom;
    return isFirst ? DockLeft : DockRight;
}

void DockComponent::setRect(const wxRect& rect, DockLayoutMode mode) {
    layout.setRect(rect);
    if (mode == DockLayoutMode::Fractions) keepFractions();
}

void DockComponent::keepFractions() {
    const auto* main = mainPanel();
    if (!main) return;
    const wxSize whole = main->areaRect().GetSize();
    keepFractionsOf(layout.horizontal, whole.x);
    keepFractionsOf(layout.vertical, whole.y);
}

wxRect DockComponent::constrainSize(wxRect rect) const {
    rect.width = limited(rect.width, layout.horizontal);
    rect.height = limited(rect.height, layout.vertical);
    return rect;
}

void DockComponent::rememberAutoHideSize() {
    for (auto* axis : {&layout.horizontal, &layout.vertical}) axis->autohide = axis->size;
}

void DockComponent::setState(DockState state) {
    if (state == currentState) return;
    const auto old = currentState;
    // Moving and hidden are no states to come back to, and an auto-hidden component comes back
    // docked. A drag out of auto-hidden thus sets `unhidden` to docked, while `lastState` keeps
    // auto-hidden for a cancelled drag.
    if (old != DockStateMoving && old != DockStateHidden) {
        unhidden = old == DockStateAutoHidden ? DockStateDocked : old;
    }
    currentState = state;
    onStateChanged(state, old);
    // Set after the hook, so `stateBeforeDrag` still gives the earlier state inside it.
    if (currentState != DockStateMoving) lastState = currentState;
}

void DockComponent::showComponent(bool visible) {
    show(visible);
    if (visible && currentState == DockStateHidden) setState(unhidden);
}

void DockComponent::hideComponent() {
    setState(DockStateHidden);
    show(false);
}

DockComponent* DockComponent::hitTest(const wxPoint& point, const DockComponent* skipped) {
    return this != skipped && rect().Contains(point) ? this : nullptr;
}

DockComponent* DockComponent::findByWindow(const wxWindow* window) {
    for (auto* child : children()) {
        if (auto* found = child->findByWindow(window)) return found;
    }
    return nullptr;
}

DockComponent* DockComponent::findByInfo(const DockedWindowInfo* info) {
    for (auto* child : children()) {
        if (auto* found = child->findByInfo(info)) return found;
    }
    return nullptr;
}

DockedWindow* DockComponent::dockedWindowFor(const wxWindow* window) {
    auto* found = window ? findByWindow(window) : nullptr;
    return found ? found->asDockedWindow() : nullptr;
}

bool DockComponent::activateWindow(const wxWindow* window) {
    return std::ranges::any_of(children(), [&](auto* child) { return child->activateWindow(window); });
}

bool DockComponent::activateInfo(const DockedWindowInfo* info) {
    return std::ranges::any_of(children(), [&](auto* child) { return child->activateInfo(info); });
}

void DockComponent::updateFlags() {
    for (auto* child : children()) child->updateFlags();
}

void DockComponent::afterSerialize(quor::Archive& archive) {
    for (auto* child : children()) child->afterSerialize(archive);
}

void DockComponent::serializeLayout(quor::Archive& archive) {
    archive.serializeElement("size", layout);
    if (!archive.isLoading()) {
        // A layout stored during a drag gets the state from before the drag.
        DockState kept = currentState == DockStateMoving ? lastState : currentState;
        serializeState(archive, "state", kept);
        serializeState(archive, "unhidden", unhidden);
        return;
    }
    currentState = DockStateDocked;
    serializeState(archive, "state", currentState);
    serializeState(archive, "unhidden", unhidden);
    // `onStateChanged` isn't called, as the rest of the layout hasn't been loaded yet.
    lastState = currentState;
    if (currentState == DockStateHidden) show(false);
}
