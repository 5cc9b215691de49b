/*
 * Describes how a folder looks in the address bar's two lists. Both get their column from
 * `columnWithIcon` and differ in its text; the list with names also draws its cells through
 * `drawIndented`.
 */
#include "widgets/files/address_bar_item.h"

#include <wx/dc.h>

#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/model_traits_renderer.h"

namespace qwx {

namespace {

using Column = quor::FieldTraitsColumn<FileAddressBarItem>;

Column columnWithIcon(Column::TextFunction text) {
    Column column;
    column.textGetter = std::move(text);
    column.flagsGetter = [](const FileAddressBarItem&) { return quor::ModelFlag::ReadOnlyCell; };
    column.showsIcon = true;
    column.roleGetters[quor::ValueRole::Icon] = [](const FileAddressBarItem& item) {
        return toVariant(desktopIcon(item.iconName));
    };
    return column;
}

bool drawIndented(const FileAddressBarItem& item, const quor::FieldTraitsDrawParams& params) {
    constexpr int indentation = 12; // of each level
    GridCellRenderInfo& info = params.info;
    // Depth 3 moves the name by 36 pixels. In a cell that is only 30 wide, the indent stops at 30,
    // so that the remaining width doesn't become negative.
    const int indent = std::min(indentation * item.depth, info.bounds.width);
    info.dc->SetPen(*wxTRANSPARENT_PEN);
    info.dc->SetBrush(wxBrush(info.grid->look.backgroundColour()));
    info.dc->DrawRectangle(info.bounds.x, info.bounds.y, indent, info.bounds.height);
    info.bounds.x += indent;
    info.bounds.width -= indent;
    // `cell` and `content` have to follow the narrowed bounds, as otherwise `drawDefault` would
    // get areas that still include the indent.
    info.cell = info.content = info.bounds;
    params.renderer.drawDefault(info);
    return true;
}

} // namespace

FileAddressBarItemTraits::FileAddressBarItemTraits() {
    columns.push_back(columnWithIcon([](const FileAddressBarItem& item) { return item.name; }));
    columns.back().drawCell = drawIndented;
}

FileAddressBarItemAutocompleteTraits::FileAddressBarItemAutocompleteTraits() {
    columns.push_back(
        columnWithIcon([](const FileAddressBarItem& item) { return item.path.getFileSystemPath(); }));
}

} // namespace qwx
