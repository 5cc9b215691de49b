#include "docking/main_dock_panel.h"

#include "docking/dock_document.h"
#include "docking/dock_splitter.h"
#include "framework/serial/archive/archive.h"

namespace {

/// Lets the program dock a component as if the user had dragged it.
class AddedComponent final : public IDragDockSource {
  public:
    explicit AddedComponent(const DockComponentPtr& component) : component(component) {}

    std::vector<DockComponentPtr> dropComponents(bool) override { return {component}; }
    qwx::DragFrame* beginDrag() override { return nullptr; }
    DockLayoutInfo dragLayoutInfo() const override {
        return component ? component->layoutInfo() : DockLayoutInfo();
    }
    void dragFinished(bool) override {}

  private:
    const DockComponentPtr component;
};

bool isEdge(DockPosition position) {
    return position >= DockTop && position <= DockBottom;
}

DockState stateBeside(const DockComponent& target) {
    return dynamic_cast<const DockDocument*>(&target) ? DockStateDocked : target.state();
}

} // namespace

MainDockPanel::MainDockPanel(wxWindow* parent)
    : DockPanel(parent),
      client(new wxPanel(this, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxTAB_TRAVERSAL | wxBORDER_NONE)) {
    setHost(this);
    SetSizer(nullptr, false); // the layout goes between the strips at the edges
    SetSizer(edges.surround(sizerAdapter));
}

MainDockPanel::~MainDockPanel() {
    releaseContent();
}

bool MainDockPanel::add(const DockComponentPtr& component, DockPosition position, DockComponent* target) {
    AddedComponent source(component);
    return (target ? *target : *this).dock(source, position);
}

bool MainDockPanel::insert(IDragDockSource& source, DockComponent& target, DockPosition position) {
    const DockLayoutGuard guard(*this);
    const bool isWhole = &target == this;
    const DockComponentPtr anchor = isWhole ? content() : &target;
    const bool isPossible =
        anchor ? isEdge(position) && anchor->parent() : isEdge(position) || position == DockInside;
    const auto components = isPossible ? source.dropComponents(false) : std::vector<DockComponentPtr>();
    const DockComponentPtr moved = components.empty() ? nullptr : components.front();
    const bool isInserted = moved && moved != anchor;
    if (isInserted) {
        moved->leaveParent();
        moved->setDockPanel(this);
        moved->measure();
        if (anchor) {
            dockBeside(anchor, moved, position);
        } else {
            setChild(moved);
        }
        moved->setState(isWhole ? DockStateDocked : stateBeside(target));
        moved->setFocus();
    }
    collapse();
    applyLayout();
    return isInserted;
}

/// Replaces the anchor by a splitter that contains both the anchor and the moved component.
void MainDockPanel::dockBeside(const DockComponentPtr& anchor, const DockComponentPtr& moved,
                               DockPosition position) {
    DockComponent* const parent = anchor->parent();
    const quor::RefCountedGuardedPtr<DockSplitter> splitter = new DockSplitter;
    splitter->setRect(anchor->rect());
    splitter->setChild(anchor);
    parent->replaceChild(anchor.get(), splitter);
    splitter->insertAt(moved, position);
}

bool MainDockPanel::showWindow(const wxWindow* window) {
    const DockLayoutGuard guard(*this);
    const bool isShown = activateWindow(window);
    auto* const docked = dockedWindowFor(window);
    if (docked && docked->state() == DockStateAutoHidden) {
        edges.open(*docked);
        docked->setFocus();
    }
    applyLayout();
    return isShown;
}

void MainDockPanel::startDrag(IDragDockSource& source, int button, const wxPoint& screenPosition) {
    if (isDragAllowed()) dragging.begin(source, button, screenPosition);
}

wxRect MainDockPanel::areaRect() const {
    return {sizerAdapter->GetPosition(), sizerAdapter->GetSize()};
}

void MainDockPanel::endLayout() {
    DockPanel::endLayout();
    if (isEmpty()) setRect(areaRect().GetSize());
    client->SetSize(areaRect());
    edges.place();
}

/// Loads or stores the layout. The format has a list of further panels, which is always empty.
void MainDockPanel::serialize(quor::Archive& archive) {
    const DockLayoutGuard guard(*this);
    DockPanel::serialize(archive);
    {
        const quor::ArchiveScope panels("panels", archive);
    }
    if (archive.isLoading()) collapse(); // removes the places of components that couldn't be read
    afterSerialize(archive);
}
