/*
 * Computes where the parts of the address bar lie, without painting them. `setPath` makes segments
 * that have no position yet, `arrange` measures and places them, and `areaOf` and `hitTest` read
 * the result. So `arrange` has to run after each `setPath` and each change of size. Positions
 * count from the bar's left edge, and the parts take its whole height.
 */
#include "widgets/files/address_bar_layout.h"

namespace qwx {

using Part = FileAddressBarPart;

namespace {

constexpr int iconWidth = 19;
constexpr int arrowWidth = 12;
constexpr int buttonWidth = 15;
constexpr int labelMargins = 8;
constexpr int firstSegment = iconWidth + arrowWidth;

int widthOf(const FileAddressBarSegment& segment) {
    return segment.textWidth + labelMargins + arrowWidth;
}

} // namespace

void FileAddressBarLayout::setPath(const quor::ShellPath& path) {
    folders.clear();
    if (path.isTop()) return;
    for (const quor::ShellPath& crumb : path.getBreadCrumbs())
        folders.push_back({crumb, crumb.getDisplayName()});
}

void FileAddressBarLayout::arrange(wxSize newSize,
                                   const std::function<int(const quor::String& text)>& measure) {
    size = newSize;
    const int available = size.x - firstSegment - buttonWidth;
    int total = firstSegment;
    auto first = folders.end();
    while (first != folders.begin()) {
        auto& segment = *std::prev(first);
        segment.textWidth = measure(segment.label);
        total += widthOf(segment);
        // The deepest folder is kept even if it is too wide for the bar. The search ends at the
        // first other folder without room, which is then hidden together with its parents.
        if (total > available && first != folders.end()) break;
        --first;
    }
    for (auto hidden = folders.begin(); hidden != first; ++hidden) hidden->x = -1;
    int x = firstSegment;
    for (auto segment = first; segment != folders.end(); ++segment) {
        segment->x = x;
        x += widthOf(*segment);
    }
}

wxRect FileAddressBarLayout::areaOf(const Part& part) const {
    const auto area = [&](int x, int width) { return wxRect(x, 0, width, size.y); };
    switch (part.kind) {
        case Part::Icon:
            return area(0, iconWidth - 1);
        case Part::RootArrow:
            return area(iconWidth, arrowWidth);
        case Part::DropButton:
            return area(size.x - buttonWidth, buttonWidth);
        case Part::Label:
            return area(folders[part.segment].x, folders[part.segment].textWidth + labelMargins);
        case Part::Arrow: {
            const wxRect label = areaOf({Part::Label, part.segment});
            // With a label of 48 pixels at x = 31, the arrow covers 78 to 90, and the next segment
            // starts at 91.
            return area(label.GetRight(), arrowWidth + 1); // label and arrow share a border
        }
        default:
            return {};
    }
}

Part FileAddressBarLayout::hitTest(wxPoint position) const {
    // The drop button is tested before the labels, so it wins over a wide label that reaches below
    // it.
    for (const Part part : {Part{Part::DropButton}, Part{Part::Icon}, Part{Part::RootArrow}})
        if (areaOf(part).Contains(position)) return part;
    for (int segment = 0; segment < int(folders.size()); ++segment) {
        if (folders[segment].x < 0) continue;
        for (const Part part : {Part{Part::Label, segment}, Part{Part::Arrow, segment}})
            if (areaOf(part).Contains(position)) return part;
    }
    return {};
}

} // namespace qwx
