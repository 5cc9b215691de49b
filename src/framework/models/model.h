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

/// What is asked of a cell or a header.
enum class ValueRole : int {
    Text = 5,
    /// A cell's tool tip; a column header's help id.
    SecondText = 6,
    Description = 8,
    /// 0 unchecked, 1 checked, 2 partly checked.
    CheckState = 9,
    Icon = 10,
    /// The icon of a selected cell, or of an expanded tree row.
    ActiveIcon = 11,
    /// The number by which a column header is known whatever its place; -1 is none.
    ColumnId = 12,
    /// What an editor edits.
    Value = 13,
    SortKey = 14,
    TextColour = 15,
    BackgroundColour = 16,
    Name = 17,
    /// Whatever the model's owner keeps with a cell.
    UserValue = 18
};

/// The bits of a cell's flags.
namespace ModelFlag {
inline constexpr int Selectable = 1;
inline constexpr int Editable = 2;
inline constexpr int Enabled = 4;
/// The value is the one that it has without anybody's doing.
inline constexpr int Default = 8;
/// A heading in a tree: what stands below it isn't indented.
inline constexpr int Category = 0x10;
inline constexpr int CheckBox = 0x20;
/// The cell doesn't apply: it is drawn greyed.
inline constexpr int Greyed = 0x40;
/// The user can't toggle the check box.
inline constexpr int FixedCheck = 0x80;

inline constexpr int ReadOnlyCell = Selectable | Enabled;
inline constexpr int OrdinaryCell = Selectable | Editable | Enabled;
} // namespace ModelFlag

/// Where dropped rows go, seen from the target row.
enum class ModelDrop : int { Before = 0, After = 1, Into = 2 };

/// What a cell is sorted by: its sort key, or else its text without regard to case. Cells with a key come
/// after those without one.
struct ModelSortKey {
    Variant key;
    String text; // in lower case

    /// Negative, 0 or positive. Throws a ComparisonException when the keys have no order.
    int compare(const ModelSortKey& other) const;
};

/// The base of every list, table and tree that a window shows. Cells are asked for by index, changes are told
/// by signals. For what doesn't exist the answers are neutral (empty, 0 rows, 1 column, the invalid index);
/// nothing throws for it.
///
/// A model may name another one as its delegate, as proxies do: all that it doesn't override is then answered
/// by the delegate, through the two index mappings. Models belong to the UI thread.
class Model : public RefCountedGuardedObject {
  public:
    Model() = default;
    /// Who listens to a model listens to its copy, too.
    Model(const Model&) = default;
    ~Model() override = 0;

    /// Values or rows changed; an empty selection means that anything may have, the number of rows included.
    /// Comes after the signals below.
    Signal<const ModelSelection&, const Model*> changed;
    /// The parent, and the first and the last of the rows or columns that came or went.
    Signal<const ModelIndex&, int, int> rowsInserted;
    Signal<const ModelIndex&, int, int> rowsRemoved;
    Signal<const ModelIndex&, int, int> columnsInserted;
    Signal<const ModelIndex&, int, int> columnsRemoved;
    /// Rows below the parent have other numbers, which the function answers, or -1 for one that has gone.
    /// Told by models that hold data, first of all, for those who keep up rows of their own.
    Signal<const ModelIndex&, const std::function<int(int row)>&> rowsMoved;
    /// Around a rebuild of all rows.
    Signal<> layoutAboutToChange;
    Signal<> layoutChanged;
    /// The first model now presents the second one.
    Signal<Model*, Model*> sourceChanged;

    virtual String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const;
    virtual Variant getValue(const ModelIndex& index, ValueRole role) const;
    virtual bool setValue(const ModelIndex& index, ValueRole role, const Variant& value);
    /// As `getValue`, but never about a header.
    virtual Variant getAuxValue(const ModelIndex& index, ValueRole role) const;
    /// The cell's own text or background colour, if it has one.
    virtual std::optional<ColourRgba> getColour(const ModelIndex& index, ValueRole role) const;
    /// A set of `ModelFlag` bits.
    virtual int getFlags(const ModelIndex& index) const;
    /// Whether the cell shows its icon beside its text.
    virtual bool showsIcon(const ModelIndex& index) const;
    /// Paints the cell in a way of its own; false leaves that to the view.
    virtual bool drawCell(const ModelIndex& index, const FieldTraitsDrawParams& params) const;
    /// How many columns or rows the cell covers; 0 for one that a cell to its left or above covers.
    virtual int columnSpan(const ModelIndex& index) const;
    virtual int rowSpan(const ModelIndex& index) const;

    virtual Variant getHeaderValue(const ModelIndex& index, ValueRole role) const;
    virtual Variant getRowHeaderValue(const ModelIndex& index, ValueRole role) const;
    virtual String getHeaderText(int column, const ModelIndex& parent = {}) const;
    virtual String getRowText(int row, const ModelIndex& parent = {}) const;

    virtual int rowCount(const ModelIndex& parent = {}) const;
    virtual int columnCount(const ModelIndex& parent = {}) const;
    virtual bool hasChildren(const ModelIndex& index) const;
    /// May say yes where `hasChildren` would first have to look.
    virtual bool mayHaveChildren(const ModelIndex& index) const;
    virtual ModelIndex index(int row, int column, const ModelIndex& parent = {}) const;
    virtual ModelIndex parent(const ModelIndex& index) const;
    /// Whether the cell exists.
    virtual bool isValid(const ModelIndex& index) const;
    /// Whether a view shows the row expanded when it first shows it; the root always is.
    virtual bool isExpanded(const ModelIndex& index) const;
    virtual void setExpanded(const ModelIndex& index, bool expanded);
    /// Whether the row is shown expanded now.
    virtual bool testIndex(const ModelIndex& index) const;

    /// The first top-level row whose text in column 0 is the given one, or the invalid index.
    virtual ModelIndex find(const String& text, ValueRole role, bool caseSensitive) const;
    ModelSortKey sortKey(const ModelIndex& index) const;
    /// Negative, 0 or positive, as the sort keys of both cells say.
    int compare(const ModelIndex& left, const ModelIndex& right) const;
    /// The rows of a tree from top to bottom, as if all were expanded. The invalid index stands before the
    /// first and after the last one.
    virtual ModelIndex nextIndex(const ModelIndex& index) const;
    virtual ModelIndex previousIndex(const ModelIndex& index) const;
    /// The index that lies so many columns and rows away under the same parent, if there is one. A whole row
    /// keeps its column, a whole column its row.
    std::optional<ModelIndex> moveIndexBy(const ModelIndex& index, int columns, int rows) const;

    /// Makes room for a row that is about to be written; -1 is the end. Models that append a row when one
    /// past the last is written have nothing to do.
    virtual bool insertRow(int row, const ModelIndex& parent);
    /// Adds what the model adds when the user asks for a new row beside the selected ones.
    virtual void insertNew(const ModelSelection& selection);
    virtual bool eraseRow(int row);
    virtual bool eraseSelection(const ModelSelection& selection);
    /// Moves the selected rows one up (direction below 0) or down.
    virtual bool moveSelection(const ModelSelection& selection, int direction);
    /// Moves the selected rows to the target; answers where they are now, or nothing when it refuses.
    virtual std::optional<ModelSelection> dropSelection(ModelDrop where, const ModelIndex& target,
                                                        const ModelSelection& selection);

    /// Announces a change of anything, of one row's data, or of some cells. Changes announced from within a
    /// `changed` slot are dropped beyond 101 levels, so that two models can't chase each other for ever.
    virtual void notifyChanged();
    virtual void notifyIndexChanged(const ModelIndex& index);
    virtual void notifyChangedSelection(const ModelSelection& selection);
    virtual void notifySourceChanged(Model* source);
    /// Around a rebuild of all rows; the end also announces that anything may have changed.
    void beginRebuild();
    void endRebuild();

    virtual Model* delegateFor() const;
    virtual ModelIndex mapToDelegate(const ModelIndex& index) const;
    virtual ModelIndex mapFromDelegate(const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToDelegate(const ModelSelection& selection) const;
    virtual ModelSelection mapSelectionFromDelegate(const ModelSelection& selection) const;

    /// The last delegate of the chain: the model that holds the data.
    virtual Model* rootModel();
    virtual ModelIndex mapToRoot(const ModelIndex& index) const;
    virtual ModelIndex mapFromRoot(const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToRoot(const ModelSelection& selection) const;
    virtual ModelSelection mapSelectionFromRoot(const ModelSelection& selection) const;
    /// The root model's index of a cell of this one.
    ModelIndex rootIndexAt(int row, int column) const;
    /// A selection that stays with what it selects, for as long as somebody has it: the model changes its
    /// indexes when rows come, go and change places, before it tells anybody. Rows that go leave it. Proxies
    /// don't do that: ask the root model.
    std::shared_ptr<const ModelSelection> track(ModelSelection selection) const;

    /// Between this model and any other one of its chain of delegates; the invalid index or an empty
    /// selection for a model outside of it.
    virtual ModelIndex mapToModel(const ModelIndex& index, const Model* target) const;
    virtual ModelIndex mapFromModel(const Model* source, const ModelIndex& index) const;
    virtual ModelSelection mapSelectionToModel(const ModelSelection& selection, const Model* target) const;
    virtual ModelSelection mapSelectionFromModel(const Model* source, const ModelSelection& selection) const;

  protected:
    /// A model that holds data calls it as soon as its rows have other numbers: moves what is tracked, and
    /// tells `rowsMoved`.
    void tellMovedRows(const ModelIndex& parent, const std::function<int(int row)>& newRow) const;
    /// The same for rows that have just come or gone, with their signal.
    void announceRowsInserted(const ModelIndex& parent, int first, int last);
    void announceRowsRemoved(const ModelIndex& parent, int first, int last);

  private:
    /// Nobody tracks a copy yet.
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
