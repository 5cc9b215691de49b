/*
 * Saves a grid's column widths as one text separated by semicolons, in column order, and applies
 * such a text again. The setting and direct callers share serializeGridColumns, which either reads
 * or writes, depending on the archive. Loading starts from the present widths and replaces only
 * those with a usable stored value.
 */
#include "widgets/grid/grid_columns_setting.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "framework/base/numbers.h"
#include "framework/base/string_list.h"
#include "framework/serial/xml/archive_xml.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

namespace {

quor::String widthsText(const AbstractGrid& grid) {
    quor::StringList widths;
    for (int column = 0; column < grid.columnCount(); ++column) {
        widths.push_back(quor::formatDouble(grid.columnWidth(column)));
    }
    return quor::join(widths, ";");
}

// Empty parts are kept so that later widths stay with their columns. For columns of 100, 80, 60
// and 40 pixels, "50;;0.3" gives 50, 80, 1 and 40: the empty part is ignored, 0.3 is raised to one
// pixel, and the last column has no stored width. Surplus stored widths are ignored.
void applyWidths(AbstractGrid& grid, const quor::String& text) {
    std::vector<int> widths;
    for (int column = 0; column < grid.columnCount(); ++column) {
        widths.push_back(int(std::lround(grid.columnWidth(column))));
    }
    const quor::StringList stored = quor::split(text, ";", quor::EmptyParts::Keep);
    for (std::size_t column = 0; column < std::min(stored.size(), widths.size()); ++column) {
        const double width = quor::parseNumber<double>(stored[column].toUtf8()).value_or(0);
        // The range is checked before rounding, since a larger number wouldn't fit into an int.
        if (width > 0 && width < INT_MAX) widths[column] = std::max(int(std::lround(width)), 1);
    }
    grid.setColumnWidths(widths);
}

} // namespace

void serializeGridColumns(std::string_view elementName, AbstractGrid& grid, quor::Archive& archive) {
    const quor::ArchiveScope scope(elementName, archive);
    if (!scope) return;
    // Some files also have widths in device-independent pixels ("widths_dp"). Here both are the same.
    if (archive.isLoading()) {
        quor::String text;
        archive.serializeAttribute("widths_dp", text);
        if (text.empty()) archive.serializeAttribute("widths", text);
        return applyWidths(grid, text);
    }
    // The total is only written; loading takes nothing from it.
    int total = grid.columnAxis().totalLength();
    quor::String widths = widthsText(grid);
    archive.serializeAttribute("total", total);
    archive.serializeAttribute("total_dp", total);
    archive.serializeAttribute("widths", widths);
    archive.serializeAttribute("widths_dp", widths);
}

GridColumnsSetting::GridColumnsSetting(AbstractGrid& grid, quor::String key)
    : SettingsPropertySerializeXml(std::move(key),
                                   [grid = quor::GuardedPtr(&grid)](quor::ArchiveXml& archive) {
                                       if (grid) serializeGridColumns("cols", *grid, archive);
                                   }) {}

void GridColumnsSetting::setValue(const quor::Variant& value) {
    try {
        SettingsPropertySerializeXml::setValue(value);
    } catch (const std::runtime_error&) {
        // Nothing to do: the user can size the columns again.
    }
}

} // namespace qwx
