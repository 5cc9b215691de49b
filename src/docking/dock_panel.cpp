/*
 * Joins a tree of dock components to a window and its sizer. A change calls applyLayout, which
 * runs wxWidgets' Layout; that asks the sizer adapter for the minimum size, gives the tree its
 * area and has it place its windows. endLayout then copies the tree's layout info into the panel.
 * A DockLayoutGuard postpones this until the outermost guard ends. The list of existing panels
 * lets the free functions find the docked window of a tab.
 */
#include "docking/dock_panel.h"

#include <algorithm>

#include "docking/dock_archive.h"
#include "docking/main_dock_panel.h"

namespace {

std::vector<DockPanel*>& panels() {
    static std::vector<DockPanel*> all;
    return all;
}

} // namespace

wxSize DockWxSizerAdapter::CalcMin() {
    if (!component) return {};
    component->measure();
    const auto& layout = component->layoutInfo();
    return {layout.horizontal.min, layout.vertical.min};
}

void DockWxSizerAdapter::RepositionChildren(const wxSize&) {
    if (!component) return;
    // A wxRect made from a size alone begins at (0, 0), so the layout's coordinates start at the
    // panel's corner.
    component->setRect(GetSize());
    component->applyLayout();
}

DockPanel::DockPanel(wxWindow* parent)
    // The panel begins without a size, so that the stored sizes are applied when it gets its real one.
    : wxPanel(parent, wxID_ANY, wxDefaultPosition, wxSize(0, 0), wxBORDER_NONE, L"DockPanel") {
    DockPanelOwner::panel = this;
    setDockPanel(this);
    SetSizer(sizerAdapter);
    panels().push_back(this);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        Layout();
        endLayout();
    });
}

DockPanel::~DockPanel() {
    // Taken off the list first, so that lookups during the teardown can't reach this panel.
    std::erase(panels(), this);
    hostLink.reset();
    releaseContent();
}

void DockPanel::releaseContent() {
    // The adapter holds a second reference to the tree, so both must go for the components to be
    // destroyed.
    sizerAdapter->setComponent(nullptr);
    top.reset();
}

const std::vector<DockPanel*>& DockPanel::all() {
    return panels();
}

void DockPanel::clear() {
    setChild(nullptr);
}

MainDockPanel* DockPanel::host() const {
    return static_cast<MainDockPanel*>(hostLink.get());
}

void DockPanel::setHost(MainDockPanel* panel) {
    hostLink = panel;
}

bool DockPanel::isAllowed(bool DockPanel::* permission) const {
    const DockPanel* const around = host();
    // A panel that is its own host ends the recursion, as does one without a host.
    return this->*permission && (!around || around == this || around->isAllowed(permission));
}

wxRect DockPanel::layoutToScreen(const wxRect& rect) {
    return {clientWindow()->ClientToScreen(rect.GetPosition()), rect.GetSize()};
}

wxPoint DockPanel::screenToLayout(const wxPoint& point) {
    return clientWindow()->ScreenToClient(point);
}

void DockPanel::notifyLayoutChanged() {
    DockPanel* const around = host();
    if (around && around != this) around->notifyLayoutChanged();
}

std::vector<DockComponent*> DockPanel::children() const {
    return top ? std::vector{top.get()} : std::vector<DockComponent*>();
}

void DockPanel::setChild(const DockComponentPtr& child) {
    // Declared before `old`, so the guard ends after the old tree is released, and the layout then
    // runs without it. Until then, applyLayout below only marks the layout as pending.
    const DockLayoutGuard guard(*this);
    const DockComponentPtr old = std::exchange(top, child); // destroyed at the end of this function
    sizerAdapter->setComponent(top);
    if (top) {
        top->setDockPanel(this);
        top->setParent(this);
        top->updateFlags();
    }
    applyLayout();
    notifyLayoutChanged();
}

void DockPanel::replaceChild(const DockComponent* old, const DockComponentPtr& replacement) {
    if (old && top == old) setChild(replacement);
}

void DockPanel::applyLayout() {
    layoutPending = !layoutEnabled;
    if (layoutPending) return;
    beginLayout();
    Layout();
    endLayout();
    Refresh();
}

void DockPanel::endLayout() {
    if (top) layout = top->layoutInfo();
}

void DockPanel::show(bool visible) {
    Show(visible);
    if (top) top->showComponent(visible);
}

bool DockPanel::dock(IDragDockSource& source, DockPosition position) {
    return host() && host()->insert(source, *this, position);
}

void DockPanel::collapse() {
    const DockLayoutGuard guard(*this);
    // The local reference keeps the component alive, as a splitter with fewer than two children
    // replaces itself here through replaceChild.
    if (const DockComponentPtr content = top) content->collapse();
}

DockComponent* DockPanel::hitTest(const wxPoint& point, const DockComponent* skipped) {
    return top && top != skipped ? top->hitTest(point, skipped) : nullptr;
}

void DockPanel::serialize(quor::Archive& archive) {
    const DockLayoutGuard guard(*this);
    serializeLayout(archive);
    DockComponentPtr content = top;
    serializeComponent(archive, content, this, this);
    if (content != top) setChild(content);
}

// A nested guard stores false in `wasEnabled`, so it neither enables the layout nor applies it.
DockLayoutGuard::DockLayoutGuard(DockPanel& panel) : panel(&panel), wasEnabled(panel.layoutEnabled) {
    panel.layoutEnabled = false;
    panel.Freeze();
}

DockLayoutGuard::~DockLayoutGuard() {
    if (!panel) return;
    panel->layoutEnabled = wasEnabled;
    // Laid out before Thaw, so that the windows aren't painted in their old places.
    if (wasEnabled && panel->layoutPending) panel->applyLayout();
    panel->Thaw();
}

DockedWindow* findDockedWindow(const wxWindow* window) {
    for (auto* panel : DockPanel::all()) {
        if (auto* found = panel->dockedWindowFor(window)) return found;
    }
    return nullptr;
}

DockedWindow* findHostingDockedWindow(const wxWindow* window) {
    for (; window; window = window->GetParent()) {
        if (auto* found = findDockedWindow(window)) return found;
    }
    return nullptr;
}
