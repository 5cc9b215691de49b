/*
 * Divides an area between two components with a sash, and keeps the division as the area changes.
 * `sizes` holds the wanted lengths, `share` the first child's part of them, and `placed` the
 * lengths after the minimums. In a layout pass, measure adds up the children's needs, setRect
 * spreads a change of length and places the children, and applyLayout puts the sash where arrange
 * has made room, so the calls must come in this order. A lone child is stored in `first`, and
 * collapse replaces such a splitter with it.
 */
#include "docking/dock_splitter.h"

#include <algorithm>
#include <utility>

#include "docking/dock_archive.h"
#include "docking/docked_window_info.h"
#include "docking/main_dock_panel.h"
#include "framework/serial/archive/archive.h"

DockSplitter::~DockSplitter() {
    // The sash is a child of another window and refers to this splitter as its handler, so it must
    // not outlive the splitter.
    if (sash) sash->Destroy();
}

// The pointers come by value because insertAt may pass `first` as the new second child; by
// reference, the assignment to `first` would change that argument too. `hadBoth` is read before
// the change, so that wantedSizes can tell an added child from a replaced one.
void DockSplitter::setChildren(DockComponentPtr newFirst, DockComponentPtr newSecond, DockSplit newSplit) {
    const bool hadBoth = hasBoth();
    first = std::move(newFirst);
    second = std::move(newSecond);
    if (!first) std::swap(first, second);
    split = newSplit;
    for (auto* child : children()) {
        child->setParent(this);
        child->setDockPanel(dockPanel());
    }
    updateSash();
    const Sizes wanted = hasBoth() ? wantedSizes(hadBoth) : sizes;
    setSizes(wanted.first, wanted.second);
    if (auto* panel = dockPanel()) panel->notifyLayoutChanged();
}

bool DockSplitter::insertAt(const DockComponentPtr& component, DockPosition position) {
    if (hasBoth()) return false;
    if (!first) {
        setChild(component);
        return true;
    }
    // Relies on the order of the enum, where the four sides run from DockTop to DockBottom.
    if (position < DockTop || position > DockBottom) return false;
    const bool isStacked = position == DockTop || position == DockBottom;
    const bool isBefore = position == DockTop || position == DockLeft;
    const auto newSplit = isStacked ? DockSplit::Stacked : DockSplit::SideBySide;
    const int length = layout.along(newSplit).size;
    // Starts with equal halves, the odd pixel going to the second: 301 becomes 150 and 151.
    // wantedSizes may then prefer a child's best size.
    sizes = {length / 2, length - length / 2};
    setChildren(isBefore ? component : first, isBefore ? first : component, newSplit);
    return true;
}

void DockSplitter::setChild(const DockComponentPtr& child) {
    if (child) setState(child->state());
    setChildren(child, nullptr, DockSplit::SideBySide);
}

void DockSplitter::replaceChild(const DockComponent* old, const DockComponentPtr& replacement) {
    // Without this, a null `old` would match an empty `second`.
    if (!old) return;
    if (first == old) {
        setChildren(replacement, second, split);
    } else if (second == old) {
        setChildren(first, replacement, split);
    }
}

std::vector<DockComponent*> DockSplitter::children() const {
    std::vector<DockComponent*> all;
    for (const auto& child : {first, second}) {
        if (child) all.push_back(child.get());
    }
    return all;
}

std::vector<DockComponent*> DockSplitter::dockedChildren() const {
    auto docked = children();
    std::erase_if(docked, [](const auto* child) { return !child->isDocked(); });
    return docked;
}

void DockSplitter::updateSash() {
    auto* const parent = hasBoth() ? contentParent() : nullptr;
    const auto direction = split == DockSplit::Stacked ? wxHORIZONTAL : wxVERTICAL;
    // The orientation of a sash is fixed, so a change of split needs a new one.
    if (sash && (!parent || sash->orientation() != direction)) {
        sash->Destroy();
        sash = nullptr;
    }
    if (!parent || sash) return;
    sash = new DockSash(parent, *this, direction);
    sash->Hide(); // until it has its place
    sash->Enable(dockPanel()->isResizeAllowed());
}

// Sizes

/// Returns the wanted lengths. When a child is added, the child with the lower priority gets its best size.
DockSplitter::Sizes DockSplitter::wantedSizes(bool hadBoth) const {
    // Both children must exist. With 500 available, a first child of higher priority and an added
    // second one whose best size is 120, the result is 380 and 120. The lengths in the last line
    // may not fill the area, as setSizes goes by their proportion.
    const auto& firstAxis = first->layoutInfo().along(split);
    const auto& secondAxis = second->layoutInfo().along(split);
    const auto sizeOf = [](const DockLayoutAxis& axis, int stored) {
        return axis.size <= 0 && axis.best >= 0 ? axis.best : stored;
    };
    const int whole = available() > 0 ? available() : sizes.first + sizes.second;
    const int priority = first->layoutInfo().priority - second->layoutInfo().priority;
    if (!hadBoth && priority > 0 && secondAxis.best >= 0) return {whole - secondAxis.best, secondAxis.best};
    if (!hadBoth && priority < 0 && firstAxis.best >= 0) return {firstAxis.best, whole - firstAxis.best};
    return {sizeOf(firstAxis, sizes.first), sizeOf(secondAxis, sizes.second)};
}

// While there is room, only the ratio of the two lengths counts: 100 and 300 in 800 become 200 and
// 600. The children are placed here, before the panel's layout, because that layout calls setRect
// without `mode`, and nested splitters need to know that a sash was moved.
void DockSplitter::setSizes(int firstSize, int secondSize, DockLayoutMode mode) {
    setShare({firstSize, secondSize});
    // As long as the splitter has no size, the proportion is kept for later.
    sizes = available() > 0 ? sharedSizes() : Sizes{firstSize, secondSize};
    arrange(mode);
    if (auto* panel = dockPanel()) panel->applyLayout();
}

void DockSplitter::setShare(const Sizes& given) {
    const double whole = given.first + given.second;
    if (whole > 0) share = std::clamp(given.first / whole, 0.0, 1.0);
}

DockSplitter::Sizes DockSplitter::sharedSizes() const {
    constexpr double tolerance = 1e-6; // without it, rounding could make the first child a pixel too small
    // With 100 available and a share of 0.29, the product is just below 29 and would be cut to 28.
    const int firstSize = static_cast<int>(available() * share + tolerance);
    return {firstSize, available() - firstSize};
}

// If both minimums don't fit, the child with the lower priority gets its own, or the first child
// if the priorities are equal. With 300 available and minimums of 100 and 250, the result is 50
// and 250 if the first child has the higher priority, otherwise 100 and 200.
DockSplitter::Sizes DockSplitter::withMinimums(const Sizes& wanted) const {
    const int firstLeast = first->layoutInfo().along(split).min;
    const int secondLeast = std::max(second->layoutInfo().along(split).min, 0);
    const int mostFirst = available() - secondLeast;
    const bool isSecondServedFirst = first->layoutInfo().priority > second->layoutInfo().priority;
    const int firstSize = isSecondServedFirst ? std::min(std::max(firstLeast, wanted.first), mostFirst)
                                              : std::max(firstLeast, std::min(wanted.first, mostFirst));
    const int fitting = std::clamp(firstSize, 0, std::max(available(), 0));
    return {fitting, std::max(available() - fitting, 0)};
}

void DockSplitter::takeChange(DockLayoutMode mode, bool nearEdgeMoved) {
    const int change = available() - sizes.first - sizes.second;
    // Without any room, the sizes stay as they are.
    if (change == 0 || available() <= 0) return;
    const int priority = first->layoutInfo().priority - second->layoutInfo().priority;
    const bool isSashMoved = mode == DockLayoutMode::SashMoved;
    if (isSashMoved) sizes = placed; // as the user sees them
    if (!isSashMoved && priority == 0) {
        sizes = sharedSizes(); // the share isn't computed anew, or rounding errors would add up
        return;
    }
    // After a move of an outer sash, the child beside it takes the change: the first if the near
    // edge moved, otherwise the second. In other resizes, the child with the higher priority does.
    // If the sizes are 30 and 270 and the first must give 40, it ends at 0 and the second gives
    // the other 10.
    const bool firstTakesIt = isSashMoved ? nearEdgeMoved : priority > 0;
    const int firstSize = std::clamp(sizes.first + (firstTakesIt ? change : 0), 0, available());
    sizes = {firstSize, available() - firstSize};
    setShare(sizes);
}

void DockSplitter::setRect(const wxRect& newRect, DockLayoutMode mode) {
    // Read before the base class gets the new area, as takeChange must know which edge moved.
    const int oldPosition = layout.along(split).position;
    DockComponent::setRect(newRect, mode);
    if (hasBoth()) takeChange(mode, layout.along(split).position != oldPosition);
    arrange(mode);
}

wxRect DockSplitter::part(int offset, int size) const {
    const wxRect whole = rect();
    if (split == DockSplit::Stacked) return {whole.x, whole.y + offset, whole.width, size};
    return {whole.x + offset, whole.y, size, whole.height};
}

void DockSplitter::arrange(DockLayoutMode mode) {
    const auto docked = dockedChildren();
    if (docked.size() == 1) docked.front()->setRect(rect(), mode);
    if (docked.size() != 2) return;
    // Only `placed` gets the minimums, while `sizes` keeps the wanted division for when there is
    // more room.
    placed = withMinimums(sizes);
    const int sashEnd = layout.along(split).size - placed.second;
    first->setRect(part(0, placed.first), mode);
    second->setRect(part(sashEnd, placed.second), mode);
}

// The layout

void DockSplitter::measure() {
    // Children come first: measuring a nested splitter may hide or show it, and so change which
    // children are docked.
    for (auto* child : children()) child->measure();
    followChildren();
    layout.priority = 0;
    for (auto* axis : {&layout.horizontal, &layout.vertical}) axis->min = axis->max = axis->best = 0;
    const auto docked = dockedChildren();
    auto& along = layout.along(split);
    auto& across = layout.across(split);
    if (docked.size() == 2 && sash) along.min = DockSash::thickness;
    for (const auto* child : docked) {
        auto needed = child->layoutInfo();
        layout.priority = std::max(layout.priority, needed.priority);
        // Side by side, minimum widths of 100 and 150 and the sash's 4 make 254, while heights of
        // 80 and 120 make 120. A best size of -1 counts as 0.
        for (const auto size : {&DockLayoutAxis::min, &DockLayoutAxis::best}) {
            along.*size += std::max(needed.along(split).*size, 0);
            across.*size = std::max(across.*size, needed.across(split).*size);
        }
    }
}

/// Hides the splitter while none of its children is docked.
void DockSplitter::followChildren() {
    const bool isEmpty = dockedChildren().empty();
    if (isEmpty) {
        setState(DockStateHidden);
    } else if (state() == DockStateHidden) {
        showComponent(true);
    }
}

void DockSplitter::applyLayout() {
    const auto docked = dockedChildren();
    if (sash) {
        sash->Show(docked.size() == 2);
        if (docked.size() == 2) sash->SetSize(part(placed.first, DockSash::thickness));
    }
    for (auto* child : docked) child->applyLayout();
}

void DockSplitter::show(bool visible) {
    const auto docked = dockedChildren();
    for (auto* child : docked) child->showComponent(visible);
    if (sash) sash->Show(visible && docked.size() == 2);
}

void DockSplitter::onStateChanged(DockState newState, DockState) {
    if (sash) sash->Show(newState != DockStateHidden && newState != DockStateAutoHidden);
}

void DockSplitter::onPanelChanged(DockPanel*, DockPanel* panel) {
    // An existing sash moves into the new panel's window first; updateSash then creates one if it
    // is lacking.
    if (sash && panel) moveWindowInto(panel->clientWindow(), sash);
    for (auto* child : children()) child->setDockPanel(panel);
    updateSash();
    updateFlags();
}

void DockSplitter::updateFlags() {
    if (sash && dockPanel()) sash->Enable(dockPanel()->isResizeAllowed());
    DockComponent::updateFlags();
}

bool DockSplitter::dock(IDragDockSource& source, DockPosition position) {
    auto* main = mainPanel();
    return main && main->insert(source, *this, position);
}

void DockSplitter::collapse() {
    const DockComponentPtr alive = this; // the parent may release its reference
    // The braces copy both pointers, so the loop isn't disturbed when a nested splitter replaces
    // itself in `first` or `second`.
    for (const auto& child : {first, second}) {
        if (child) child->collapse();
    }
    if (hasBoth() || !parent()) return;
    const DockComponentPtr only = std::exchange(first, nullptr);
    parent()->replaceChild(this, only);
}

DockComponent* DockSplitter::hitTest(const wxPoint& point, const DockComponent* skipped) {
    if (this == skipped || !rect().Contains(point)) return nullptr;
    for (auto* child : dockedChildren()) {
        if (auto* found = child->hitTest(point, skipped)) return found;
    }
    return nullptr;
}

// The sash

int DockSplitter::sashOffset(const wxPoint& screenPosition) const {
    const wxPoint position = dockPanel()->screenToLayout(screenPosition) - rect().GetPosition();
    return split == DockSplit::Stacked ? position.y : position.x;
}

wxPoint DockSplitter::constrainSashPosition(const wxPoint& position) const {
    // The sash begins where the first child ends, so its offset is the first child's length. With
    // 400 available and a minimum of 100 for the second child alone, an offset of 350 gives a move
    // of -50.
    const int offset = sashOffset(position);
    const int moved = withMinimums({offset, available() - offset}).first - offset;
    return position + (split == DockSplit::Stacked ? wxPoint(0, moved) : wxPoint(moved, 0));
}

void DockSplitter::sashMoved(const wxPoint& position) {
    const int offset = sashOffset(constrainSashPosition(position));
    setSizes(offset, available() - offset, DockLayoutMode::SashMoved);
}

void DockSplitter::serialize(quor::Archive& archive) {
    serializeLayout(archive);
    archive.serializeAttribute("split", split);
    archive.serializeAttribute("proportion", share);
    archive.serializeAttribute("size1", sizes.first);
    archive.serializeAttribute("size2", sizes.second);
    serializeComponent(archive, first, dockPanel(), this);
    serializeComponent(archive, second, dockPanel(), this);
    if (!archive.isLoading()) return;
    for (auto* child : children()) {
        if (!child->isDocked()) child->show(false);
    }
    constexpr int most = 100000; // a damaged file may have any number
    sizes = {std::clamp(sizes.first, 0, most), std::clamp(sizes.second, 0, most)};
    // Written this way, the test also catches NaN, which fails both comparisons.
    if (!(share >= 0 && share <= 1)) share = 0.5;
    const double storedShare = share; // more exact than one computed from the sizes
    setChildren(first, second, split);
    // setChildren has computed the share anew from whole pixels.
    share = storedShare;
}
