#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/base/colour.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/model_index.h"
#include "framework/models/model_selection.h"
#include "framework/models/variant.h"

namespace quor {

struct FieldTraitsDrawParams;

/// The kinds of data that a cell or a header has.
enum class ValueRole : int {
    Text = 5,
    /// A cell's tool tip; a column header's help id.
    SecondText = 6,
    Description = 8,
    /// 0 unchecked, 1 checked, 2 partly checked.
    CheckState = 9,
    Icon = 10,
    /// The icon of an expanded tree row; empty if it is the same as `Icon`.
    ActiveIcon = 11,
    /// The number that identifies a column, wherever it stands in the table; -1 for none.
    ColumnId = 12,
    /// The value that an editor edits.
    Value = 13,
    SortKey = 14,
    TextColour = 15,
    BackgroundColour = 16,
    Name = 17,
    /// Any value that the model's owner stores with a cell.
    UserValue = 18
};

/// The bits of a cell's flags.
namespace ModelFlag {
inline constexpr int Selectable = 1;
inline constexpr int Editable = 2;
inline constexpr int Enabled = 4;
/// The cell has its default value.
inline constexpr int Default = 8;
/// A heading in a tree. The rows below it aren't indented.
inline constexpr int Category = 0x10;
inline constexpr int CheckBox = 0x20;
/// The cell doesn't apply: it is drawn greyed.
inline constexpr int Greyed = 0x40;
/// The user can't toggle the check box.
inline constexpr int FixedCheck = 0x80;

inline constexpr int ReadOnlyCell = Selectable | Enabled;
inline constexpr int OrdinaryCell = Selectable | Editable | Enabled;
} // namespace ModelFlag

/// The place of dropped rows, relative to the row on which they are dropped.
enum class ModelDrop : int { Before = 0, After = 1, Into = 2 };

/// The value by which a cell is sorted: its sort key, or else its text. Texts ignore case, and come before
/// all other values.
struct ModelSortKey {
    Variant key;
    String text; // in lower case

    /// Returns a negative number if this key comes first, 0 if both are equal, and otherwise a positive
    /// number. Throws a ComparisonException when the keys have no order.
    int compare(const ModelSortKey& other) const;
};

/// The base of every list, table and tree that a window shows. Cells are addressed by indexes, and signals
/// announce changes. For a cell that doesn't exist, functions return a neutral value, such as an empty text.
///
/// A model may present another model, its delegate. Most functions that it doesn't override then call the
/// delegate. Use models on the UI thread only.
class Model : public RefCountedGuardedObject {
  public:
    Model() = default;
    /// The copy's signals are connected to the same slots.
    Model(const Model&) = default;
    ~Model() override = 0;

    /// Emitted when values or rows have changed, after the signals below. If the selection is empty, anything
    /// may have changed, even the number of rows.
    Signal<const ModelSelection&, const Model*> changed;
    /// Emitted with the parent, and with the first and the last of the inserted or removed rows or columns.
    Signal<const ModelIndex&, int, int> rowsInserted;
    Signal<const ModelIndex&, int, int> rowsRemoved;
    Signal<const ModelIndex&, int, int> columnsInserted;
    Signal<const ModelIndex&, int, int> columnsRemoved;
    /// Emitted by root models when rows below the parent have got other numbers, before all other signals.
    /// The function returns a row's new number, or -1 if the row is gone.
    Signal<const ModelIndex&, const std::function<int(int row)>&> rowsMoved;
    /// Emitted before and after all rows are rebuilt.
    Signal<> layoutAboutToChange;
    Signal<> layoutChanged;
    /// Emitted when the first model has got the second one as its source.
    Signal<Model*, Model*> sourceChanged;

    virtual String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const;
    virtual Variant getValue(const ModelIndex& index, ValueRole role) const;
    virtual bool setValue(const ModelIndex& index, ValueRole role, const Variant& value);
    /// Like `getValue`, but without the values of headers.
    virtual Variant getAuxValue(const ModelIndex& index, ValueRole role) const;
    /// The cell's own text or background colour, if it has one.
    virtual std::optional<ColourRgba> getColour(const ModelIndex& index, ValueRole role) const;
    /// A set of `ModelFlag` bits.
    virtual int getFlags(const ModelIndex& index) const;
    /// True if the cell shows its icon beside its text.
    virtual bool showsIcon(const ModelIndex& index) const;
    /// Paints the cell. Returns false if the view is to paint it.
    virtual bool drawCell(const ModelIndex& index, const FieldTraitsDrawParams& params) const;
    /// Returns how many columns or rows the cell covers; 0 if a cell to its left or above covers it.
    virtual int columnSpan(const ModelIndex& index) const;
    virtual int rowSpan(const ModelIndex& index) const;

    virtual Variant getHeaderValue(const ModelIndex& index, ValueRole role) const;
    virtual Variant getRowHeaderValue(const ModelIndex& index, ValueRole role) const;
    virtual String getHeaderText(int column, const ModelIndex& parent = {}) const;
    virtual String getRowText(int row, const ModelIndex& parent = {}) const;

    virtual int rowCount(const ModelIndex& parent = {}) const;
    virtual int columnCount(const ModelIndex& parent = {}) const;
    virtual bool hasChildren(const ModelIndex& index) const;
    /// A quick estimate of `hasChildren`: may return true for a row without children.
    virtual bool mayHaveChildren(const ModelIndex& index) const;
    virtual ModelIndex index(int row, int column, const ModelIndex& parent = {}) const;
    virtual ModelIndex parent(const ModelIndex& index) const;
    /// True if the cell exists.
    virtual bool isValid(const ModelIndex& index) const;
    /// True if a view shows the row expanded at first.
    virtual bool isExpanded(const ModelIndex& index) const;
    virtual void setExpanded(const ModelIndex& index, bool expanded);
    /// True if a view shows the row expanded at present.
    virtual bool isShownExpanded(const ModelIndex& index) const;

    /// Returns the first top-level row with this text in column 0, or the invalid index.
    virtual ModelIndex find(const String& text, ValueRole role, bool caseSensitive) const;
    ModelSortKey sortKey(const ModelIndex& index) const;
    /// Compares the sort keys of both cells. Returns a negative number, 0 or a positive one.
    int compare(const ModelIndex& left, const ModelIndex& right) const;
    /// Returns the next or the previous row of a tree, as if all rows were expanded. The invalid index stands
    /// before the first row and after the last one.
    virtual ModelIndex nextIndex(const ModelIndex& index) const;
    virtual ModelIndex previousIndex(const ModelIndex& index) const;
    /// Returns the index at this distance under the same parent, if it exists.
    std::optional<ModelIndex> moveIndexBy(const ModelIndex& index, int columns, int rows) const;

    /// Inserts a row that the caller will write next; -1 means at the end.
    virtual bool insertRow(int row, const ModelIndex& parent);
    /// Called when the user asks for a new row beside the selected ones. The model decides what it adds.
    virtual void insertNew(const ModelSelection& selection);
    virtual bool eraseRow(int row);
    virtual bool eraseSelection(const ModelSelection& selection);
    /// Moves the selected rows up (if the direction is negative) or down by one.
    virtual bool moveSelection(const ModelSelection& selection, int direction);
    /// Moves the selected rows to the target. Returns their new indexes, or nothing if the model refuses.
    virtual std::optional<ModelSelection> dropSelection(ModelDrop where, const ModelIndex& target,
                                                        const ModelSelection& selection);

    /// The first three announce a change: of anything, of one row's data, or of some cells.
    virtual void notifyChanged();
    virtual void notifyIndexChanged(const ModelIndex& index);
    virtual void notifyChangedSelection(const ModelSelection& selection);
    virtual void notifySourceChanged(Model* source);
    /// Call these before and after rebuilding all rows. `endRebuild` also calls `notifyChanged`.
    void beginRebuild();
    void endRebuild();

    virtual Model* delegateFor() const;
    virtual ModelIndex mapToDelegate(const ModelIndex& index) const;
    virtual ModelIndex mapFromDelegate(const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToDelegate(const ModelSelection& selection) const;
    virtual ModelSelection mapSelectionFromDelegate(const ModelSelection& selection) const;

    /// Returns the last delegate of the chain: the model that holds the data.
    virtual Model* rootModel();
    virtual ModelIndex mapToRoot(const ModelIndex& index) const;
    virtual ModelIndex mapFromRoot(const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToRoot(const ModelSelection& selection) const;
    virtual ModelSelection mapSelectionFromRoot(const ModelSelection& selection) const;
    /// Returns the root model's index of a cell of this model.
    ModelIndex rootIndexAt(int row, int column) const;
    /// Returns a selection that the model keeps up to date when rows are inserted, removed or moved. Call
    /// this for the root model: proxies don't update selections.
    std::shared_ptr<const ModelSelection> track(ModelSelection selection) const;

    /// These translate between this model and any other one in its chain of delegates. For a model outside of
    /// the chain, they return the invalid index or an empty selection.
    virtual ModelIndex mapToModel(const ModelIndex& index, const Model* target) const;
    virtual ModelIndex mapFromModel(const Model* source, const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToModel(const ModelSelection& selection, const Model* target) const;
    virtual ModelSelection mapSelectionFromModel(const Model* source, const ModelSelection& selection) const;

  protected:
    /// Corrects the tracked selections, and emits `rowsMoved`. Root models call this as soon as their rows
    /// have other numbers.
    void tellMovedRows(const ModelIndex& parent, const std::function<int(int row)>& newRow) const;
    /// Call these right after inserting or removing rows. They call `tellMovedRows`, and emit `rowsInserted`
    /// or `rowsRemoved`.
    void announceRowsInserted(const ModelIndex& parent, int first, int last);
    void announceRowsRemoved(const ModelIndex& parent, int first, int last);

  private:
    /// A copy of the model has no tracked selections.
    struct TrackedSelections {
        TrackedSelections() = default;
        TrackedSelections(const TrackedSelections&) {}
        std::vector<std::weak_ptr<ModelSelection>> list;
    };

    ModelIndex headerInDelegate(const ModelIndex& index) const;
    ModelIndex existingIndex(int row, int column, const ModelIndex& parentIndex) const;
    ModelIndex lastDescendant(ModelIndex last, int column) const;

    int notificationDepth = 0;
    mutable TrackedSelections tracked;
};

} // namespace quor
