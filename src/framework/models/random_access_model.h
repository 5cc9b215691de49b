#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/base/narrow_cast.h"
#include "framework/models/field_traits.h"

namespace quor {

/// The base of flat lists with rows of any type. It erases and moves rows, and announces these changes.
class AbstractListModel : public Model {
  public:
    bool isValid(const ModelIndex& index) const override;
    void notifyIndexChanged(const ModelIndex& index) override;

    bool eraseRow(int row) override;
    bool eraseSelection(const ModelSelection& selection) override;
    bool moveSelection(const ModelSelection& selection, int direction) override;

    /// Removes all rows.
    virtual void clear();
    /// Removes an existing row. Unlike `eraseRow`, it doesn't emit `changed`: the caller has to.
    virtual void removeRow(int row);
    /// Moves the selected rows to just before the target row. A negative target means the end. Returns the
    /// new number of the first moved row, or -1 if none is selected.
    virtual int moveRows(const ModelSelection& selection, int target);

  protected:
    /// Removes rows from the container, without announcing it.
    virtual void takeRows(int first, int count) = 0;
    /// Changes the order of the rows: the new row i is the old row order[i].
    virtual void reorderRows(const std::vector<int>& order) = 0;

    void announceInserted(int first, int last);

  private:
    std::vector<int> existingRows(const ModelSelection& selection) const;
    void putInOrder(const std::vector<int>& order);
};

/// A list model whose rows are values in a container.
template <class RowType, class ContainerType>
class RandomAccessModelBase : public AbstractListModel {
  public:
    using Row = RowType;
    using Container = ContainerType;

    /// Creates the row that is appended when a value is written behind the last row. If empty, no row is
    /// appended.
    std::function<Row()> newRow;

    /// Callers that change rows have to announce the change.
    const Container& rows() const { return container; }
    Container& rows() { return container; }
    const Row& rowAt(const ModelIndex& index) const { return container[index.row()]; }
    Row& rowAt(const ModelIndex& index) { return container[index.row()]; }

    int rowCount(const ModelIndex& parent = {}) const override {
        return parent.isNull() ? narrow_cast<int>(container.size()) : 0;
    }

    void append(Row row) { insertRow(-1, std::move(row)); }

    using AbstractListModel::insertRow;
    /// Inserts a row, or appends it if the position doesn't exist.
    void insertRow(int row, Row value) {
        const int count = rowCount();
        if (row < 0 || row > count) row = count;
        container.insert(container.begin() + row, std::move(value));
        announceInserted(row, row);
    }

    void assign(Container rows) {
        const int before = rowCount();
        container = std::move(rows);
        const int after = rowCount();
        if (after > before) {
            announceInserted(before, after - 1);
            return;
        }
        if (after < before) this->announceRowsRemoved(ModelIndex(), after, before - 1);
        notifyChanged();
    }

    bool setValue(const ModelIndex& index, ValueRole role, const Variant& value) override {
        if (!newRow || index.row() != rowCount()) return false;
        const Guard self(this);
        append(newRow());
        return self.isAlive() && this->setValue(index, role, value);
    }

  protected:
    void takeRows(int first, int count) override {
        const auto begin = container.begin() + first;
        if (count == int(container.size())) {
            // The model has to be empty before the rows are destroyed: their destructors may access it.
            const Container removed = std::exchange(container, Container());
        } else {
            container.erase(begin, begin + count);
        }
    }

    void reorderRows(const std::vector<int>& order) override {
        Container reordered;
        for (const int row : order) reordered.push_back(std::move(container[row]));
        container = std::move(reordered);
    }

  private:
    Container container;
};

/// Adds the columns that `Traits` describes to a model, and creates the editors of the cells. The model needs
/// a function `rowAt(index)`.
template <class Base, class Traits>
class ModelAddTraits : public Base, public ModelEditorFactory {
  public:
    using Row = typename Base::Row;

    template <class... Arguments>
        requires std::is_constructible_v<Traits, Arguments...>
    explicit ModelAddTraits(Arguments&&... arguments) : tableTraits(std::forward<Arguments>(arguments)...) {}

    const Traits& traits() const { return tableTraits; }
    Traits& traits() { return tableTraits; }

    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override {
        return this->isValid(index) ? tableTraits.text(this->rowAt(index), index, role) : String();
    }

    Variant getValue(const ModelIndex& index, ValueRole role) const override {
        return index.row() < 0 ? tableTraits.headerData(index.column(), role) : getAuxValue(index, role);
    }

    Variant getAuxValue(const ModelIndex& index, ValueRole role) const override {
        return this->isValid(index) ? tableTraits.data(this->rowAt(index), index, role) : Variant();
    }

    bool setValue(const ModelIndex& index, ValueRole role, const Variant& value) override {
        if (this->isValid(index)) {
            const Guard self(this); // a setter may destroy the table
            auto&& row = this->rowAt(index);
            const bool isTaken = tableTraits.setData(row, index, role, value);
            if (self.isAlive() && isTaken) this->notifyChangedSelection(ModelSelection(index));
            if (!self.isAlive() || isTaken) return isTaken;
        }
        return Base::setValue(index, role, value);
    }

    int getFlags(const ModelIndex& index) const override {
        return this->isValid(index) ? tableTraits.flags(this->rowAt(index), index)
                                    : tableTraits.invalidIndexFlags;
    }

    std::optional<ColourRgba> getColour(const ModelIndex& index, ValueRole role) const override {
        return this->isValid(index) ? tableTraits.colour(this->rowAt(index), index, role) : std::nullopt;
    }

    bool showsIcon(const ModelIndex& index) const override { return tableTraits.showsIcon(index); }

    bool drawCell(const ModelIndex& index, const FieldTraitsDrawParams& params) const override {
        return this->isValid(index) && tableTraits.drawCell(this->rowAt(index), index, params);
    }

    int columnCount(const ModelIndex& = {}) const override { return tableTraits.columnCount(); }
    String getHeaderText(int column, const ModelIndex& = {}) const override {
        return tableTraits.headerText(column);
    }
    Variant getHeaderValue(const ModelIndex& index, ValueRole role) const override {
        return tableTraits.headerValue(index.column(), role);
    }

    wxWindow* createEditor(wxWindow* parent, Model* model, const ModelIndex& viewIndex,
                           const ModelEditorStyle& style, ModelEditorHost* host) override {
        FieldTraitsEditorParams params{this, parent, ownIndex(model, viewIndex), style, host};
        if (this->isValid(params.index)) {
            auto&& row = this->rowAt(params.index);
            return tableTraits.createEditor(row, std::move(params));
        }
        if constexpr (requires { this->newRow; } && std::is_default_constructible_v<Row>) {
            if (params.index.isValid() && params.index.row() == this->rowCount()) {
                Row row = this->newRow ? this->newRow() : Row();
                params.addRow = true;
                return tableTraits.createEditor(row, std::move(params));
            }
        }
        return nullptr;
    }

    bool finishEditor(wxWindow* editor, Model* model, const ModelIndex& index, const ModelEditorStyle&,
                      ModelEditorHost*) override {
        return tableTraits.keepsEditor && this->isValid(ownIndex(model, index)) &&
               tableTraits.keepsEditor(editor);
    }

  private:
    /// Translates another model's index to this model. Either of the two models may be a proxy of the other.
    ModelIndex ownIndex(const Model* model, const ModelIndex& index) const {
        const ModelIndex mapped = model->mapToModel(index, this);
        return mapped.isValid() ? mapped : this->mapFromModel(model, index);
    }

    Traits tableTraits;
};

/// A table whose rows are values in a container and whose columns are described by traits.
template <class Row, class Container, class Traits = StandardFieldTraits<Row>>
class RandomAccessModel : public ModelAddTraits<RandomAccessModelBase<Row, Container>, Traits> {
  public:
    using ModelAddTraits<RandomAccessModelBase<Row, Container>, Traits>::ModelAddTraits;
};

template <class Row, class Traits = StandardFieldTraits<Row>>
using DequeModel = RandomAccessModel<Row, std::deque<Row>, Traits>;

template <class Row, class Traits = StandardFieldTraits<Row>>
using VectorModel = RandomAccessModel<Row, std::vector<Row>, Traits>;

extern template class RandomAccessModelBase<String, std::deque<String>>;
extern template class RandomAccessModelBase<String, std::vector<String>>;

} // namespace quor
