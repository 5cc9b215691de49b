#include "framework/models/tagged_grid_column_widths.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "framework/base/numbers.h"
#include "framework/models/model.h"
#include "framework/models/settings_properties.h"
#include "framework/models/variant_json.h"
#include "framework/serial/json/json_errors.h"
#include "framework/serial/xml/archive_xml.h"

namespace quor {
namespace {

bool isTag(const Variant& value) {
    return !value.isEmpty() && !value.isNull() && !(value.isNumber() && value.toInt() == -1);
}

Variant columnTag(const Model& model, int column) {
    const ModelIndex header(-1, column);
    const Variant id = model.getHeaderValue(header, ValueRole::ColumnId);
    if (isTag(id)) return id;
    const Variant value = model.getValue(header, ValueRole::ColumnId);
    if (isTag(value)) return value;
    const String title = model.getHeaderText(column);
    return title.empty() ? String("col_%0").arg(column).text() : title;
}

/// Returns the id or the title that identifies a column, as JSON.
std::optional<String> columnKey(const GridColumns& grid, int column) {
    const Model* const model = grid.model();
    return model ? columnTag(*model, column).toJson() : std::nullopt;
}

/// Returns an empty value if the text is no valid JSON.
Variant readTag(std::string_view json) {
    try {
        return parseJsonToVariant(json);
    } catch (const JsonParserException&) {
        return {};
    }
}

/// Removes the part before the next comma outside of quotes, and returns it.
std::string_view nextEntry(std::string_view& entries) {
    bool isQuoted = false;
    std::size_t end = 0;
    for (; end < entries.size() && (isQuoted || entries[end] != ','); ++end) {
        if (entries[end] == '"') isQuoted = !isQuoted;
        if (entries[end] == '\\') ++end;
    }
    const std::string_view entry = entries.substr(0, end);
    entries.remove_prefix(std::min(end + 1, entries.size()));
    return entry;
}

} // namespace

void TaggedGridColumnWidths::storeColumnWidth(const GridColumns& grid, int column) {
    if (const auto key = columnKey(grid, column)) widths[*key] = grid.columnWidth(column);
}

void TaggedGridColumnWidths::storeAll(const GridColumns& grid) {
    for (int column = 0; column < grid.columnCount(); ++column) storeColumnWidth(grid, column);
}

void TaggedGridColumnWidths::applyColumnWidth(GridColumns& grid, int column) const {
    const auto key = columnKey(grid, column);
    const auto width = key ? widths.find(*key) : widths.end();
    if (width != widths.end()) grid.setColumnWidth(column, width->second);
}

void TaggedGridColumnWidths::applyAll(GridColumns& grid) const {
    for (int column = 0; column < grid.columnCount(); ++column) applyColumnWidth(grid, column);
}

void TaggedGridColumnWidths::load(GridColumns& grid, const String& text) {
    const std::string utf8 = text.toUtf8();
    for (std::string_view entries = utf8; !entries.empty();) {
        const std::string_view entry = nextEntry(entries);
        const std::size_t colon = entry.rfind(':');
        if (colon == std::string_view::npos) continue;
        const Variant tag = readTag(entry.substr(0, colon));
        const double width = requireNumber<double>(entry.substr(colon + 1));
        if (isTag(tag) && width > 0 && std::isfinite(width)) widths[tag.toJson().value()] = width;
    }
    applyAll(grid);
}

void TaggedGridColumnWidths::serializeWidths(GridColumns& grid, Archive& archive) {
    String text;
    if (archive.isLoading()) {
        archive.serializeAttribute("w_dp", text);
        if (text.empty()) archive.serializeAttribute("w", text); // as older versions wrote it
        load(grid, text);
        return;
    }
    for (const auto& [key, width] : widths) {
        if (!text.empty()) text += ",";
        text += key + ":" + formatDouble(width);
    }
    archive.serializeAttribute("w_dp", text);
}

void TaggedGridColumnWidths::serialize(std::string_view elementName, GridColumns& grid, Archive& archive) {
    if (!archive.isLoading()) {
        storeAll(grid);
        if (widths.empty()) return;
    }
    if (const ArchiveScope scope(elementName, archive); scope) serializeWidths(grid, archive);
}

std::shared_ptr<SettingsProperty> TaggedGridColumnWidths::makeSetting(
    String key, Guard guard, GridColumns& grid, std::function<void(GridColumns&, Archive&)> exchange) {
    return lenientXmlSetting(std::move(key), [guard = std::move(guard), &grid,
                                              exchange = std::move(exchange)](ArchiveXml& archive) {
        if (guard.isAlive()) exchange(grid, archive);
    });
}

} // namespace quor
