#include "framework/models/model.h"

#include <utility>

#include "framework/base/name_order.h"

namespace quor {
namespace {

constexpr int deepestNotification = 100; // keeps two models from notifying each other forever

bool hasValue(const Variant& value) {
    return !value.isEmpty() && !value.isNull();
}

template <class Map>
ModelSelection mapEach(const ModelSelection& selection, Map map) {
    ModelSelection mapped;
    for (const ModelIndex& each : selection) {
        const ModelIndex index = map(each);
        if (index.isValid()) mapped.select(index);
    }
    return mapped;
}

template <class Map>
ModelSelection mapEachWithRange(const ModelSelection& selection, Map map) {
    ModelSelection mapped = mapEach(selection, map);
    mapped.setRange(map(selection.anchor()), map(selection.current()));
    return mapped;
}

} // namespace

Model::~Model() = default;

String Model::getText(const ModelIndex& index, ValueRole role) const {
    const Model* source = delegateFor();
    return source ? source->getText(mapToDelegate(index), role) : String();
}

Variant Model::getValue(const ModelIndex& index, ValueRole role) const {
    const Model* source = delegateFor();
    return source ? source->getValue(mapToDelegate(index), role) : Variant();
}

bool Model::setValue(const ModelIndex& index, ValueRole role, const Variant& value) {
    Model* source = delegateFor();
    return source && source->setValue(mapToDelegate(index), role, value);
}

Variant Model::getAuxValue(const ModelIndex& index, ValueRole role) const {
    const Model* source = delegateFor();
    return source ? source->getAuxValue(mapToDelegate(index), role) : Variant();
}

std::optional<ColourRgba> Model::getColour(const ModelIndex& index, ValueRole role) const {
    const Model* source = delegateFor();
    return source ? source->getColour(mapToDelegate(index), role) : std::nullopt;
}

int Model::getFlags(const ModelIndex& index) const {
    const Model* source = delegateFor();
    if (!source) return ModelFlag::OrdinaryCell;
    const ModelIndex mapped = mapToDelegate(index);
    return mapped.isValid() ? source->getFlags(mapped) : 0;
}

bool Model::showsIcon(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source && source->showsIcon(mapToDelegate(index));
}

bool Model::drawCell(const ModelIndex& index, const FieldTraitsDrawParams& params) const {
    const Model* source = delegateFor();
    return source && source->drawCell(mapToDelegate(index), params);
}

int Model::columnSpan(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source ? source->columnSpan(mapToDelegate(index)) : 1;
}

int Model::rowSpan(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source ? source->rowSpan(mapToDelegate(index)) : 1;
}

/// Translates the column only, since columns have headers even if there are no rows.
ModelIndex Model::headerInDelegate(const ModelIndex& index) const {
    ModelIndex mapped = mapToDelegate(index);
    if (mapped.isNull()) return ModelIndex(index.row(), index.column());
    mapped.setRow(index.row(), delegateFor());
    return mapped;
}

Variant Model::getHeaderValue(const ModelIndex& index, ValueRole role) const {
    if (const Model* source = delegateFor()) return source->getHeaderValue(headerInDelegate(index), role);
    return role == ValueRole::Text ? Variant(getHeaderText(index.column())) : Variant();
}

Variant Model::getRowHeaderValue(const ModelIndex& index, ValueRole role) const {
    if (const Model* source = delegateFor()) {
        ModelIndex mapped = mapToDelegate(index);
        mapped.setColumn(index.column());
        return source->getRowHeaderValue(mapped, role);
    }
    return role == ValueRole::Text ? Variant(getRowText(index.row())) : Variant();
}

String Model::getHeaderText(int column, const ModelIndex& parent) const {
    const Model* source = delegateFor();
    return source ? source->getHeaderText(column, mapToDelegate(parent)) : String();
}

String Model::getRowText(int row, const ModelIndex& parent) const {
    const Model* source = delegateFor();
    return source ? source->getRowText(row, mapToDelegate(parent)) : String();
}

int Model::rowCount(const ModelIndex& parent) const {
    const Model* source = delegateFor();
    return source ? source->rowCount(mapToDelegate(parent)) : 0;
}

int Model::columnCount(const ModelIndex& parent) const {
    const Model* source = delegateFor();
    return source ? source->columnCount(mapToDelegate(parent)) : 1;
}

bool Model::hasChildren(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source && source->hasChildren(mapToDelegate(index));
}

bool Model::mayHaveChildren(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source ? source->mayHaveChildren(mapToDelegate(index)) : hasChildren(index);
}

ModelIndex Model::index(int row, int column, const ModelIndex&) const {
    return ModelIndex(row, column);
}

ModelIndex Model::parent(const ModelIndex& index) const {
    const Model* source = delegateFor();
    if (!source) return {};
    const ModelIndex parentIndex = source->parent(mapToDelegate(index));
    return parentIndex.isValid() ? mapFromDelegate(parentIndex) : parentIndex;
}

bool Model::isValid(const ModelIndex& index) const {
    if (index.row() < 0 || index.column() < 0) return false;
    const ModelIndex parentIndex = parent(index);
    return index.row() < rowCount(parentIndex) && index.column() < columnCount(parentIndex);
}

bool Model::isExpanded(const ModelIndex& index) const {
    if (const Model* source = delegateFor()) {
        const ModelIndex mapped = mapToDelegate(index);
        if (mapped.isValid()) return source->isExpanded(mapped);
    }
    return index.isNull();
}

void Model::setExpanded(const ModelIndex& index, bool expanded) {
    Model* source = delegateFor();
    if (!source) return;
    const ModelIndex mapped = mapToDelegate(index);
    if (mapped.isValid()) source->setExpanded(mapped, expanded);
}

bool Model::isShownExpanded(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source && source->isShownExpanded(mapToDelegate(index));
}

ModelIndex Model::find(const String& text, ValueRole role, bool caseSensitive) const {
    const int count = rowCount();
    for (int row = 0; row < count; ++row) {
        const ModelIndex candidate = index(row, 0);
        if (getText(candidate, role).IsSameAs(text, caseSensitive)) return candidate;
    }
    return {};
}

int ModelSortKey::compare(const ModelSortKey& other) const {
    if (hasValue(key) != hasValue(other.key)) return hasValue(key) ? 1 : -1;
    return hasValue(key) ? key.compare(other.key) : compareNames(text, other.text);
}

ModelSortKey Model::sortKey(const ModelIndex& index) const {
    Variant key = getValue(index, ValueRole::SortKey);
    if (key.isText()) return {Variant(), key.toString().Lower()};
    if (hasValue(key)) return {std::move(key), String()};
    return {Variant(), getText(index).Lower()};
}

int Model::compare(const ModelIndex& left, const ModelIndex& right) const {
    return sortKey(left).compare(sortKey(right));
}

ModelIndex Model::existingIndex(int row, int column, const ModelIndex& parentIndex) const {
    return row >= 0 && row < rowCount(parentIndex) ? index(row, column, parentIndex) : ModelIndex();
}

ModelIndex Model::lastDescendant(ModelIndex last, int column) const {
    while (last.isValid()) {
        const ModelIndex lastChild = existingIndex(rowCount(last) - 1, column, last);
        if (lastChild.isNull()) break;
        last = lastChild;
    }
    return last;
}

ModelIndex Model::nextIndex(const ModelIndex& from) const {
    if (from.isNull()) return existingIndex(0, 0, from);
    const ModelIndex firstChild = existingIndex(0, from.column(), from);
    if (firstChild.isValid()) return firstChild;
    for (ModelIndex each = from; each.isValid(); each = parent(each)) {
        const ModelIndex sibling = existingIndex(each.row() + 1, from.column(), parent(each));
        if (sibling.isValid()) return sibling;
    }
    return {};
}

ModelIndex Model::previousIndex(const ModelIndex& from) const {
    if (from.isNull()) return lastDescendant(existingIndex(rowCount() - 1, 0, from), 0);
    if (from.row() <= 0) return parent(from);
    return lastDescendant(existingIndex(from.row() - 1, from.column(), parent(from)), from.column());
}

std::optional<ModelIndex> Model::moveIndexBy(const ModelIndex& from, int columns, int rows) const {
    const ModelIndex parentIndex = parent(from);
    const int row = from.row() == -1 ? -1 : from.row() + rows;
    const int column = from.column() == -1 ? -1 : from.column() + columns;
    if (from.row() != -1 && (row < 0 || row >= rowCount(parentIndex))) return std::nullopt;
    if (from.column() != -1 && (column < 0 || column >= columnCount(parentIndex))) return std::nullopt;
    return index(row, column, parentIndex);
}

bool Model::insertRow(int, const ModelIndex&) {
    return false;
}

void Model::insertNew(const ModelSelection& selection) {
    if (Model* source = delegateFor()) source->insertNew(mapSelectionToDelegate(selection));
}

bool Model::eraseRow(int) {
    return false;
}

bool Model::eraseSelection(const ModelSelection& selection) {
    Model* source = delegateFor();
    if (!source) return false;
    const ModelSelection mapped = mapSelectionToDelegate(selection);
    return !mapped.isEmpty() && source->eraseSelection(mapped);
}

bool Model::moveSelection(const ModelSelection& selection, int direction) {
    Model* source = delegateFor();
    if (!source) return false;
    const ModelSelection mapped = mapSelectionToDelegate(selection);
    return !mapped.isEmpty() && source->moveSelection(mapped, direction);
}

std::optional<ModelSelection> Model::dropSelection(ModelDrop where, const ModelIndex& target,
                                                   const ModelSelection& selection) {
    Model* source = delegateFor();
    if (!source) return std::nullopt;
    const ModelIndex mappedTarget = mapToDelegate(target);
    const ModelSelection mapped = mapSelectionToDelegate(selection);
    if (mapped.isEmpty() || mappedTarget.isNull()) return std::nullopt;
    const std::optional<ModelSelection> dropped = source->dropSelection(where, mappedTarget, mapped);
    if (!dropped) return std::nullopt;
    return mapSelectionFromDelegate(*dropped);
}

void Model::notifyChanged() {
    static const ModelSelection anything;
    notifyChangedSelection(anything);
}

void Model::notifyIndexChanged(const ModelIndex& index) {
    if (Model* source = delegateFor()) source->notifyIndexChanged(mapToDelegate(index));
}

void Model::notifyChangedSelection(const ModelSelection& selection) {
    if (notificationDepth > deepestNotification) return;
    struct Nesting {
        explicit Nesting(Model* model) : model(model) { ++model->notificationDepth; }
        ~Nesting() {
            if (model) --model->notificationDepth;
        }
        GuardedPtr<Model> model; // a slot may destroy it
    };
    const Nesting nesting(this);
    changed.emit(selection, this);
}

void Model::notifySourceChanged(Model* source) {
    sourceChanged.emit(this, source);
}

void Model::beginRebuild() {
    layoutAboutToChange.emit();
}

void Model::endRebuild() {
    const Guard self(this);
    layoutChanged.emit();
    if (self.isAlive()) notifyChanged();
}

Model* Model::delegateFor() const {
    return nullptr;
}
ModelIndex Model::mapToDelegate(const ModelIndex& index) const {
    return index;
}
ModelIndex Model::mapFromDelegate(const ModelIndex& index) const {
    return index;
}

ModelSelection Model::mapSelectionToDelegate(const ModelSelection& selection) const {
    if (!delegateFor()) return selection;
    return mapEachWithRange(selection, [this](const ModelIndex& index) { return mapToDelegate(index); });
}

ModelSelection Model::mapSelectionFromDelegate(const ModelSelection& selection) const {
    if (!delegateFor()) return selection;
    return mapEachWithRange(selection, [this](const ModelIndex& index) { return mapFromDelegate(index); });
}

Model* Model::rootModel() {
    Model* source = delegateFor();
    return source ? source->rootModel() : this;
}

ModelIndex Model::mapToRoot(const ModelIndex& index) const {
    const Model* source = delegateFor();
    if (!source) return index;
    const ModelIndex mapped = mapToDelegate(index);
    return mapped.isValid() ? source->mapToRoot(mapped) : mapped;
}

ModelIndex Model::mapFromRoot(const ModelIndex& index) const {
    const Model* source = delegateFor();
    return source ? mapFromDelegate(source->mapFromRoot(index)) : index;
}

ModelSelection Model::mapSelectionToRoot(const ModelSelection& selection) const {
    if (!delegateFor()) return selection;
    return mapEach(selection, [this](const ModelIndex& index) { return mapToRoot(index); });
}

ModelSelection Model::mapSelectionFromRoot(const ModelSelection& selection) const {
    if (!delegateFor()) return selection;
    return mapEach(selection, [this](const ModelIndex& index) { return mapFromRoot(index); });
}

ModelIndex Model::rootIndexAt(int row, int column) const {
    return mapToRoot(index(row, column));
}

std::shared_ptr<const ModelSelection> Model::track(ModelSelection selection) const {
    std::erase_if(tracked.list, [](const auto& each) { return each.expired(); });
    const auto kept = std::make_shared<ModelSelection>(std::move(selection));
    tracked.list.push_back(kept);
    return kept;
}

void Model::tellMovedRows(const ModelIndex& parent, const std::function<int(int row)>& newRow) const {
    const ModelIndex sibling = index(-1, 0, parent);
    for (const auto& each : tracked.list) {
        if (const auto selection = each.lock()) selection->moveRows(sibling, newRow);
    }
    rowsMoved.emit(parent, newRow);
}

void Model::announceRowsInserted(const ModelIndex& parent, int first, int last) {
    // An index right behind the last row stands for the next row to be added, so it keeps its number.
    const bool isAtEnd = last + 1 >= rowCount(parent);
    tellMovedRows(parent, [&](int row) { return row < first || isAtEnd ? row : row + last - first + 1; });
    rowsInserted.emit(parent, first, last);
}

void Model::announceRowsRemoved(const ModelIndex& parent, int first, int last) {
    tellMovedRows(parent, [&](int row) {
        if (row < first) return row;
        return row > last ? row - (last - first + 1) : -1;
    });
    rowsRemoved.emit(parent, first, last);
}

ModelIndex Model::mapToModel(const ModelIndex& index, const Model* target) const {
    if (target == this) return index;
    const Model* source = delegateFor();
    return source ? source->mapToModel(mapToDelegate(index), target) : ModelIndex();
}

ModelIndex Model::mapFromModel(const Model* source, const ModelIndex& index) const {
    if (source == this) return index;
    const Model* next = delegateFor();
    if (!next) return {};
    const ModelIndex mapped = next->mapFromModel(source, index);
    return mapped.isValid() ? mapFromDelegate(mapped) : mapped;
}

ModelSelection Model::mapSelectionToModel(const ModelSelection& selection, const Model* target) const {
    if (target == this) return selection;
    const Model* source = delegateFor();
    return source ? source->mapSelectionToModel(mapSelectionToDelegate(selection), target) : ModelSelection();
}

ModelSelection Model::mapSelectionFromModel(const Model* source, const ModelSelection& selection) const {
    if (source == this) return selection;
    const Model* next = delegateFor();
    if (!next) return {};
    return mapSelectionFromDelegate(next->mapSelectionFromModel(source, selection));
}

} // namespace quor
