/*
 * Computes where two panes and the sash go, from a pair of stored sizes. `RepositionChildren`
 * turns the sizes into a share, the share into a length, and limits that length by what the panes
 * need. A drag takes the opposite way: it limits the sash's position and writes it back as sizes,
 * while the panes stay until the release runs the layout again. Changed sizes are announced from
 * the layout pass, not from the drag.
 */
#include "widgets/layout/splitter_layout.h"

#include <algorithm>

#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/models/settings_properties.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/layout/splitter.h"

namespace qwx {

namespace {

constexpr int sashThickness = defaultBorder();

template <class Pane>
wxSizerItem* makeItem(Pane* pane) {
    return pane ? new wxSizerItem(pane, 0, wxEXPAND, 0, nullptr) : nullptr;
}

void place(wxSizerItem& item, const wxRect& area) {
    item.SetDimension(area.GetPosition(), area.GetSize());
}

} // namespace

// The sash is a child window of `parent`, which destroys it. It isn't added as a sizer item, so
// `hasBoth` counts panes only.
SplitterLayout::SplitterLayout(wxWindow* parent) : sash(new SplitterSash(parent)) {
    sash->Hide();
    sash->dragged.connect(this, &SplitterLayout::onSashDragged);
    sash->released.connect(this, &SplitterLayout::layoutAgain);
}

void SplitterLayout::setPanes(wxWindow* first, wxWindow* second, SplitDirection direction) {
    setItems(makeItem(first), makeItem(second), direction);
}
void SplitterLayout::setPanes(wxWindow* first, wxSizer* second, SplitDirection direction) {
    setItems(makeItem(first), makeItem(second), direction);
}
void SplitterLayout::setPanes(wxSizer* first, wxWindow* second, SplitDirection direction) {
    setItems(makeItem(first), makeItem(second), direction);
}
void SplitterLayout::setPanes(wxSizer* first, wxSizer* second, SplitDirection direction) {
    setItems(makeItem(first), makeItem(second), direction);
}

void SplitterLayout::setItems(wxSizerItem* first, wxSizerItem* second, SplitDirection newDirection) {
    // Deletes the old items, along with a sizer that was a pane. Windows that were panes stay
    // alive.
    Clear();
    direction = newDirection;
    if (first) Add(first);
    if (second) Add(second);
    sash->setDirection(direction);
    sash->Show(hasBoth());
    layoutAgain();
}

void SplitterLayout::setPaneSizes(int firstSize, int secondSize) {
    sizes = {firstSize, secondSize};
    layoutAgain();
}

void SplitterLayout::setMinimumPaneSize(int size) {
    minimumPaneSize = size;
    layoutAgain();
}

quor::String SplitterLayout::stateText() const {
    return quor::String("%0,%1").arg(sizes.first).arg(sizes.second);
}

// A missing part counts as -1 and an unreadable one as 0: "300" gives 300 and -1. Text in which
// neither size is stored leaves the present sizes alone.
void SplitterLayout::applyState(const quor::String& text) {
    if (text.isEmpty()) return;
    const auto parts = quor::split(text, ",", quor::EmptyParts::Keep);
    const auto size = [&](std::size_t index) {
        return index < parts.size() ? quor::stringToInt(parts[index]).value_or(0) : -1;
    };
    if (size(0) != -1 || size(1) != -1) setPaneSizes(size(0), size(1));
}

std::shared_ptr<quor::SettingsProperty> SplitterLayout::stateSetting(const quor::String& key) {
    return std::make_shared<quor::SettingsPropertyLambda>(
        key, [this] { return quor::Variant(stateText()); },
        [this](const quor::Variant& value) { applyState(value.toString()); });
}

// Null if there is no such item. If only a second pane was given, it has index 0.
wxSizerItem* SplitterLayout::pane(std::size_t index) const {
    return index < GetItemCount() ? GetChildren()[index] : nullptr;
}

// The panes' `CalcMin` also refreshes the minimum sizes that `clamped` reads later. Side by side,
// panes of 100x50 and 80x70 need a width of 180 plus the sash, and a height of 70.
wxSize SplitterLayout::CalcMin() {
    const wxSize least = pane(0) ? pane(0)->CalcMin() : wxSize();
    const wxSize other = pane(1) ? pane(1)->CalcMin() : wxSize();
    const int thickness = hasBoth() ? sashThickness : 0;
    if (isSideBySide()) return {least.x + thickness + other.x, std::max(least.y, other.y)};
    return {std::max(least.x, other.x), least.y + thickness + other.y};
}

void SplitterLayout::RepositionChildren(const wxSize&) {
    if (m_size.x <= 0 || m_size.y <= 0) return;
    if (hasBoth()) {
        const auto lengths = clamped(static_cast<int>(available() * ratio()));
        sash->setPosition(lengths.first);
        place(*pane(0), part(0, lengths.first));
        sash->SetSize(part(lengths.first, sashThickness));
        place(*pane(1), part(lengths.first + sashThickness, lengths.second));
    } else {
        // Needed when a pane was destroyed, as `setItems` doesn't run then.
        sash->Hide();
        if (pane(0)) pane(0)->SetDimension(m_position, m_size);
    }
    // A drag changes `sizes` many times, but the signal waits for the layout after the release.
    // The copy is updated before emitting, so a slot that causes another layout doesn't get the
    // same sizes announced again.
    if (sizes == announcedSizes) return;
    announcedSizes = sizes;
    sizesChanged.emit();
}

wxRect SplitterLayout::part(int start, int length) const {
    if (isSideBySide()) return {m_position.x + start, m_position.y, length, m_size.y};
    return {m_position.x, m_position.y + start, m_size.x, length};
}

int SplitterLayout::available() const {
    // At least 2, so `ratio` never divides by zero in a tiny area.
    return std::max(along(m_size) - sashThickness, 2);
}

// With 600 pixels available, sizes of 200 and -1 give a share of 1/3, and -1 and 150 give 0.75.
// Sizes of 100 and 300 give 0.25, so the first pane gets 150. Two zeros say nothing about a
// proportion and give half.
double SplitterLayout::ratio() const {
    const double length = available();
    double share = 0.5;
    if (sizes.first >= 0 && sizes.second >= 0) {
        if (sizes.first + sizes.second > 0) share = double(sizes.first) / (sizes.first + sizes.second);
    } else if (sizes.first >= 0) {
        share = sizes.first / length;
    } else if (sizes.second >= 0) {
        share = 1 - sizes.second / length;
    }
    return std::clamp(share, 0.0, 1.0);
}

// Needs both panes. With 400 pixels available and least lengths of 100 and 120, the first pane
// gets 100 to 280. If the room is too small for both, each gets its least length, and together
// they may reach beyond the area.
SplitterLayout::Sizes SplitterLayout::clamped(int firstLength) const {
    const int leastFirst = std::max(minimumPaneSize, along(pane(0)->GetMinSizeWithBorder()));
    const int leastSecond = std::max(minimumPaneSize, along(pane(1)->GetMinSizeWithBorder()));
    const int mostFirst = available() - leastSecond;
    if (mostFirst <= leastFirst) return {leastFirst, leastSecond};
    const int length = std::clamp(firstLength, leastFirst, mostFirst);
    return {length, available() - length};
}

void SplitterLayout::onSashDragged(int& position) {
    if (!hasBoth()) return;
    position = clamped(std::clamp(position, 0, available())).first;
    const int rest = available() - position;
    // If only one size is stored, a drag must keep it that way, or the panes would start to share
    // later changes of the window's size. With 400 available and only the second size stored, a
    // drag to 300 stores -1 and 100.
    const bool fixesSecond = sizes.first < 0 && sizes.second >= 0;
    const bool fixesFirst = sizes.first >= 0 && sizes.second < 0;
    sizes = {fixesSecond ? -1 : position, fixesFirst ? -1 : rest};
}

void SplitterLayout::layoutAgain() {
    // Without an area there is nothing to place yet. The stored values take effect in the first
    // layout that has one.
    if (m_size.x > 0 && m_size.y > 0) Layout();
}

} // namespace qwx
