#include "framework/models/model_selection.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include <boost/container/small_vector.hpp>

#include "framework/models/model.h"
#include "framework/models/variant_json.h"
#include "framework/serial/json/json_errors.h"

namespace quor {
namespace {

constexpr std::size_t searchedWithoutTable = 16;

bool covers(int entry, int wanted) {
    return entry == wanted || entry == -1 || wanted == -1;
}

bool covers(const ModelIndex& entry, const ModelIndex& wanted) {
    return covers(entry.row(), wanted.row()) && covers(entry.column(), wanted.column()) &&
           entry.hasSameNode(wanted);
}

void writeCell(std::string& json, const ModelIndex& index, const Model& model) {
    const ModelIndex parent = model.parent(index);
    if (parent.isValid()) {
        writeCell(json, parent, model);
        json += ',';
    }
    json += '[';
    json += std::to_string(index.row());
    json += ',';
    json += std::to_string(index.column());
    json += ']';
}

/// Writes the path from the index's top-level ancestor.
void writeIndex(std::string& json, const ModelIndex& index, const Model& model) {
    json += '[';
    writeCell(json, index, model);
    json += ']';
}

[[noreturn]] void refuse(const char* reason) {
    throw JsonParserException(reason, {});
}

const VariantList& listIn(const Variant& value) {
    if (!value.list()) refuse("Expected a list");
    return *value.list();
}

int numberIn(const Variant& value) {
    if (!value.isNumber()) refuse("Expected the number of a row or column");
    return value.toInt();
}

/// Reads a row and a column below a parent. Without a column, the index stands for the whole row.
ModelIndex readCell(const VariantList& cell, const Model* model, const ModelIndex& parent) {
    if (cell.empty() || cell.size() > 2) refuse("Expected a row and a column");
    const int row = numberIn(cell.front());
    const int column = cell.size() == 2 ? numberIn(cell.back()) : -1;
    return model ? model->index(row, column, parent) : ModelIndex(row, column);
}

/// Reads a path that `writeIndex` has written. A top-level index may also be given by its row and column
/// alone.
ModelIndex readIndex(const Variant& path, const Model* model) {
    if (path.isNumber()) return readCell({path}, model, {});
    const VariantList& cells = listIn(path);
    if (!cells.empty() && cells.front().isNumber()) return readCell(cells, model, {});
    ModelIndex index;
    for (const Variant& cell : cells) {
        index = readCell(listIn(cell), model, index);
        if (index.isNull()) break; // a row that doesn't exist has nothing below it
    }
    return index;
}

void selectAll(ModelSelection& selection, const Variant& indexes, const Model* model) {
    for (const Variant& each : listIn(indexes)) selection.select(readIndex(each, model));
}

void checkRangeSize(const ModelIndex& anchor, const ModelIndex& current) {
    constexpr double mostCells = 1'000'000;
    const double rows = std::abs(double(anchor.row()) - current.row()) + 1;
    const double columns = std::abs(double(anchor.column()) - current.column()) + 1;
    if (rows * columns > mostCells) refuse("The range is too large");
}

ModelSelection readSelection(const Variant& value, const Model* model) {
    ModelSelection selection;
    if (value.list()) {
        selectAll(selection, value, model);
        return selection;
    }
    if (!value.map()) refuse("Expected a selection");
    const VariantMap& members = *value.map();
    const auto indexes = members.find("indices");
    if (indexes != members.end()) selectAll(selection, indexes->second, model);

    const auto range = members.find("range");
    if (range == members.end()) return selection;
    const VariantList& ends = listIn(range->second);
    if (ends.size() != 2) refuse("Expected the two ends of a range");
    const ModelIndex anchor = readIndex(ends.front(), model);
    const ModelIndex current = readIndex(ends.back(), model);
    if (indexes != members.end()) {
        selection.setRange(anchor, current);
    } else {
        checkRangeSize(anchor, current);
        selection.selectRange(anchor, current, model);
    }
    return selection;
}

} // namespace

/// Finds out if any entry covers an index, without comparing all entries.
class ModelSelection::Lookup {
  public:
    void add(const ModelIndex& entry) {
        Level& level = levels[parentOf(entry)];
        level.columnsByRow[entry.row()].push_back(entry.column());
        ++level.countByColumn[entry.column()];
    }

    void remove(const ModelIndex& entry) {
        Level& level = levels[parentOf(entry)];
        Columns& columns = level.columnsByRow[entry.row()];
        columns.erase(std::ranges::find(columns, entry.column()));
        if (columns.empty()) level.columnsByRow.erase(entry.row());
        if (--level.countByColumn[entry.column()] == 0) level.countByColumn.erase(entry.column());
    }

    bool hasEntryFor(const ModelIndex& wanted) const {
        const auto found = levels.find(parentOf(wanted));
        if (found == levels.end()) return false;
        const Level& level = found->second;
        if (wanted.row() == -1 && wanted.column() == -1) return !level.columnsByRow.empty();
        if (wanted.row() == -1) {
            return level.countByColumn.contains(wanted.column()) || level.countByColumn.contains(-1);
        }
        return level.hasInRow(wanted.row(), wanted.column()) || level.hasInRow(-1, wanted.column());
    }

  private:
    using Columns = boost::container::small_vector<int, 4>;

    /// The entries under one parent.
    struct Level {
        bool hasInRow(int row, int column) const {
            const auto found = columnsByRow.find(row);
            return found != columnsByRow.end() &&
                   std::ranges::any_of(found->second, [&](int entry) { return covers(entry, column); });
        }

        std::unordered_map<int, Columns> columnsByRow;
        std::unordered_map<int, int> countByColumn;
    };

    /// Returns the same index for all indexes under one parent.
    static ModelIndex parentOf(const ModelIndex& index) {
        return ModelIndex(0, 0, RCPtr<ModelPrivate>(index.node()));
    }

    std::unordered_map<ModelIndex, Level> levels;
};

ModelSelection::ModelSelection() = default;
ModelSelection::ModelSelection(const ModelIndex& index) {
    select(index);
}
ModelSelection::ModelSelection(const ModelIndex& anchor, const ModelIndex& current, const Model* model) {
    selectRange(anchor, current, model);
}
ModelSelection::ModelSelection(const ModelSelection& other)
    : entries(other.entries), rangeAnchor(other.rangeAnchor), rangeCurrent(other.rangeCurrent) {}
ModelSelection::ModelSelection(ModelSelection&& other) noexcept = default;
ModelSelection::~ModelSelection() = default;

ModelSelection& ModelSelection::operator=(ModelSelection other) noexcept {
    entries.swap(other.entries);
    std::swap(rangeAnchor, other.rangeAnchor);
    std::swap(rangeCurrent, other.rangeCurrent);
    lookup.swap(other.lookup);
    return *this;
}

ModelIndex ModelSelection::indexAt(int position) const {
    return position >= 0 && position < count() ? entries[position] : ModelIndex();
}

void ModelSelection::setRange(const ModelIndex& anchor, const ModelIndex& current) {
    rangeAnchor = anchor;
    rangeCurrent = current;
}

const ModelSelection::Lookup& ModelSelection::lookupTable() const {
    if (!lookup) {
        lookup = std::make_unique<Lookup>();
        for (const ModelIndex& entry : entries) lookup->add(entry);
    }
    return *lookup;
}

bool ModelSelection::contains(const ModelIndex& index) const {
    if (entries.size() > searchedWithoutTable) return lookupTable().hasEntryFor(index);
    return std::ranges::any_of(entries, [&](const ModelIndex& entry) { return covers(entry, index); });
}

bool ModelSelection::add(const ModelIndex& index) {
    if (index.isNull() || contains(index)) return false;
    entries.push_back(index);
    if (lookup) lookup->add(index);
    return true;
}

bool ModelSelection::select(const ModelIndex& index) {
    setRange(index, index);
    return add(index);
}

bool ModelSelection::remove(const ModelIndex& index) {
    const auto found = std::ranges::find(entries, index);
    if (found == entries.end()) return false;
    if (lookup) lookup->remove(*found);
    entries.erase(found);
    return true;
}

void ModelSelection::toggle(const ModelIndex& index) {
    if (contains(index)) {
        remove(index);
    } else {
        add(index);
    }
}

void ModelSelection::clear() {
    *this = ModelSelection();
}

bool ModelSelection::selectRange(const ModelIndex& anchor, const ModelIndex& current, const Model* model) {
    const auto countBefore = entries.size();
    setRange(anchor, current);
    if (!anchor.hasSameNode(current)) {
        add(anchor);
        add(current);
        return entries.size() > countBefore;
    }

    const auto [firstRow, lastRow] = std::minmax({anchor.row(), current.row()});
    const auto [firstColumn, lastColumn] = std::minmax({anchor.column(), current.column()});
    const ModelIndex parent = model ? model->parent(anchor) : ModelIndex();
    const auto addCell = [&](int row, int column) {
        add(model ? model->index(row, column, parent)
                  : ModelIndex(row, column, RCPtr<ModelPrivate>(anchor.node())));
    };
    const auto addColumns = [&](int row) {
        for (int column = firstColumn; column <= lastColumn; ++column) addCell(row, column);
    };
    if (firstRow == -1) {
        if (firstColumn != -1) addColumns(-1);
    } else {
        for (int row = firstRow; row <= lastRow; ++row) {
            if (firstColumn == -1) {
                addCell(row, -1);
            } else {
                addColumns(row);
            }
        }
    }
    return entries.size() > countBefore;
}

void ModelSelection::setWholeRows() {
    lookup.reset();
    std::erase_if(entries, [](const ModelIndex& entry) { return entry.row() == -1; });
    for (ModelIndex& entry : entries) entry.setColumn(-1);
    rangeAnchor.setColumn(-1);
    rangeCurrent.setColumn(-1);
}

void ModelSelection::moveRows(const ModelIndex& sibling, const std::function<int(int row)>& newRow) {
    lookup.reset();
    const auto move = [&](ModelIndex& index) {
        if (index.row() < 0 || !index.hasSameNode(sibling)) return;
        const int row = newRow(index.row());
        index = row < 0 ? ModelIndex() : ModelIndex(row, index.column(), RCPtr<ModelPrivate>(index.node()));
    };
    std::ranges::for_each(entries, move);
    std::erase_if(entries, [](const ModelIndex& entry) { return entry.isNull(); });
    move(rangeAnchor);
    move(rangeCurrent);
}

bool ModelSelection::removeUnselectable(const Model& model) {
    const auto isUnselectable = [&](const ModelIndex& entry) {
        return entry.row() >= model.rowCount(model.parent(entry)) ||
               !(model.getFlags(entry) & ModelFlag::Selectable);
    };
    if (std::erase_if(entries, isUnselectable) == 0) return false;
    lookup.reset();
    if (hasRange() && (isUnselectable(rangeAnchor) || isUnselectable(rangeCurrent)))
        setRange(first(), first());
    return true;
}

std::vector<int> ModelSelection::rows() const {
    std::vector<int> rows = rowsInOrder();
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    return rows;
}

std::vector<int> ModelSelection::rowsInOrder() const {
    std::vector<int> rows;
    rows.reserve(entries.size());
    for (const ModelIndex& entry : entries) {
        const bool repeats = !rows.empty() && rows.back() == entry.row();
        if (entry.row() >= 0 && !repeats) rows.push_back(entry.row());
    }
    return rows;
}

std::string ModelSelection::toJson(const Model& model) const {
    if (isEmpty() && !hasRange()) return "{}";
    std::string json = "{";
    if (hasRange()) {
        json += "\"range\":[";
        writeIndex(json, rangeAnchor, model);
        json += ',';
        writeIndex(json, rangeCurrent, model);
        json += "],";
    }
    json += "\"indices\":[";
    for (const ModelIndex& entry : entries) {
        if (&entry != &entries.front()) json += ',';
        writeIndex(json, entry, model);
    }
    return json += "]}";
}

ModelSelectionParseResult ModelSelection::fromJson(std::string_view text, const Model* model) {
    clear();
    try {
        *this = readSelection(parseJsonToVariant(text), model);
        return {};
    } catch (const JsonParserException& error) {
        return {false, error.position.line, error.position.column, String(error.what())};
    }
}

} // namespace quor
