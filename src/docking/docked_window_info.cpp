#include "docking/docked_window_info.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "docking/dock_archive.h"
#include "docking/dock_panel.h"
#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/serial/archive/archive.h"
#include "widgets/graphics/icon_archive.h"

namespace {

/// Returns the parent to which a window moves back when the layout releases it.
wxWindow* homeOf(const wxWindow* window) {
    auto* const parent = window->GetParent();
    for (auto* around = parent; around; around = around->GetParent()) {
        if (dynamic_cast<const DockPanel*>(around)) return wxGetTopLevelParent(around);
    }
    return parent;
}

/// Returns the smaller of two sizes. -1 stands for no limit.
int smallest(int left, int right) {
    return left < 0 || right < 0 ? std::max({left, right, -1}) : std::min(left, right);
}

const quor::EnumNames& attributeNames() {
    static const quor::EnumNames names({{DockedWindowAttributesNone, "DockedWindowAttributesNone"},
                                        {DockedWindowNonDestructiveClose, "DockedWindowNonDestructiveClose"},
                                        {DockedWindowClosedAtEdge, "DockedWindowClosedAtEdge"}});
    return names;
}

quor::String attributesToText(int attributes) {
    quor::StringList names;
    for (const auto& [value, name] : attributeNames().entries()) {
        if (attributes & value) names.push_back(name);
    }
    return quor::join(names, "|");
}

int attributesFromText(const quor::String& text) {
    int attributes = 0;
    for (const auto& name : quor::split(text, "|")) {
        attributes |= attributeNames().valueOf(quor::String::fromTrimmed(name)).value_or(0);
    }
    return attributes;
}

quor::String sizeToText(const wxSize& size) {
    return quor::String("%0,%1").arg(size.x).arg(size.y);
}

wxSize sizeFromText(const quor::String& text) {
    const auto parts = quor::split(text, ",");
    const auto length = [&](std::size_t index) {
        return index < parts.size() ? quor::stringToInt(parts[index]).value_or(-1) : -1;
    };
    return {length(0), length(1)};
}

} // namespace

void moveWindowInto(wxWindow* parent, wxWindow* window) {
    if (window->GetParent() == parent) return;
    if (auto* sizer = window->GetContainingSizer()) sizer->Detach(window);
    window->Reparent(parent);
}

DockedWindowTarget::DockedWindowTarget(wxWindow* window)
    : content(window), home(window ? homeOf(window) : nullptr) {}

void DockedWindowTarget::returnHome() const {
    if (content && home && !home->IsBeingDeleted()) moveWindowInto(home, content);
}

DockedWindowInfo::DockedWindowInfo(wxWindow* window, const quor::String& title, const qwx::Icon& icon,
                                   int attributes, const wxSize& bestSize)
    : target(window), title(title), icon(icon), attributes(attributes), bestSize(bestSize) {}

DockLayoutInfo DockedWindowInfo::sizeInfo() const {
    DockLayoutInfo info;
    const wxSize least = window() ? window()->GetMinSize() : wxDefaultSize;
    const auto fill = [](DockLayoutAxis& axis, int best, int min) {
        axis.best = axis.autohide = std::max(best, -1);
        if (min >= 0) axis.min = min;
    };
    fill(info.horizontal, bestSize.x, least.x);
    fill(info.vertical, bestSize.y, least.y);
    return info;
}

void DockedWindowInfo::serialize(quor::Archive& archive, wxWindow* parent) {
    quor::String attributeText = attributesToText(attributes);
    quor::String bestSizeText = sizeToText(bestSize);
    archive.serializeAttribute("title", title);
    archive.serializeAttribute("attributes", attributeText);
    archive.serializeAttribute("hidden", hidden);
    auto* const stored = serializeWindow(archive, window(), parent);
    archive.serializeElement("icon", icon);
    archive.serializeElement("best_size", bestSizeText);
    if (!archive.isLoading()) return;
    attributes = attributesFromText(attributeText);
    bestSize = sizeFromText(bestSizeText);
    target = DockedWindowTarget(stored);
}

int DockedWindowInfoList::visibleCount() const {
    return static_cast<int>(std::ranges::count(all, false, &DockedWindowInfo::hidden));
}

bool DockedWindowInfoList::contains(const DockedWindowInfo* info) const {
    return std::ranges::find(all, info, &DockedWindowInfoPtr::get) != all.end();
}

DockedWindowInfoPtr DockedWindowInfoList::findWindow(const wxWindow* window) const {
    const auto found = std::ranges::find(all, window, &DockedWindowInfo::window);
    return window && found != all.end() ? *found : nullptr;
}

void DockedWindowInfoList::add(const DockedWindowInfoPtr& info) {
    append(info);
    activate(info);
}

bool DockedWindowInfoList::activate(const DockedWindowInfoPtr& info) {
    if (!contains(info.get())) return false;
    info->hidden = false;
    setActive(info);
    return true;
}

void DockedWindowInfoList::hide(const DockedWindowInfoPtr& info) {
    if (!contains(info.get())) return;
    info->hidden = true;
    if (info == activeInfo) setActive(nextVisible(info.get()));
}

void DockedWindowInfoList::remove(const DockedWindowInfoPtr& info) {
    const auto removed = info; // `info` may refer to an element of the list, which is erased below
    const bool wasActive = removed == activeInfo;
    const auto next = wasActive ? nextVisible(removed.get()) : activeInfo;
    std::erase(all, removed);
    setActive(next);
}

void DockedWindowInfoList::moveAllInto(DockedWindowInfoList& other) {
    if (&other == this) return;
    const auto moved = std::exchange(all, {});
    const auto active = std::exchange(activeInfo, nullptr);
    for (const auto& info : moved) {
        info->hidden = false;
        if (!other.contains(info.get())) other.all.push_back(info);
    }
    if (!other.activeInfo) other.activate(active);
}

void DockedWindowInfoList::computeSizes(DockLayoutInfo& layout) const {
    wxSize min(-1, -1), max(-1, -1), best(-1, -1);
    for (const auto& info : all) {
        const auto* window = info->window();
        if (!window) continue;
        const wxSize least = window->GetMinSize();
        const wxSize most = window->GetMaxSize();
        if (least.x != 0 && least.y != 0) min.IncTo(least);
        if (most.x != 0 && most.y != 0) max = {smallest(max.x, most.x), smallest(max.y, most.y)};
        best.IncTo(info->bestSize);
    }
    layout.setLimits(min, max);
    layout.horizontal.best = best.x;
    layout.vertical.best = best.y;
}

DockedWindowInfoPtr DockedWindowInfoList::nextVisible(const DockedWindowInfo* info) const {
    const auto isVisible = [](const auto& each) { return !each->hidden; };
    const auto here = std::ranges::find(all, info, &DockedWindowInfoPtr::get);
    const auto after = std::find_if(here == all.end() ? here : here + 1, all.end(), isVisible);
    if (after != all.end()) return *after;
    const auto before = std::find_if(std::make_reverse_iterator(here), all.rend(), isVisible);
    return before != all.rend() ? *before : nullptr;
}

void DockedWindowInfoList::setActive(const DockedWindowInfoPtr& info) {
    if (info == activeInfo) return;
    const auto old = std::exchange(activeInfo, info);
    activeChanged.emit(old, activeInfo);
}
