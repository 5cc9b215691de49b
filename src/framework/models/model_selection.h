#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/string.h"
#include "framework/models/model_index.h"

namespace quor {

/// The result of reading a selection's text. If `ok` is false, the message tells why. Line and column tell
/// where the JSON is invalid.
struct ModelSelectionParseResult {
    bool ok = true;
    int line = 0;
    int column = 0;
    String message;
};

/// The selected cells, whole rows and whole columns, in the order in which they were added. Also holds the
/// range that was selected last.
class ModelSelection {
  public:
    ModelSelection();
    explicit ModelSelection(const ModelIndex& index);
    ModelSelection(const ModelIndex& anchor, const ModelIndex& current, const Model* model);
    ModelSelection(const ModelSelection& other);
    ModelSelection(ModelSelection&& other) noexcept;
    ModelSelection& operator=(ModelSelection other) noexcept;
    ~ModelSelection();

    int count() const { return int(entries.size()); }
    bool isEmpty() const { return entries.empty(); }
    /// Returns the invalid index if there is no such entry.
    ModelIndex indexAt(int position) const;
    ModelIndex first() const { return indexAt(0); }
    auto begin() const { return entries.cbegin(); }
    auto end() const { return entries.cend(); }

    /// The two ends of the range. `current` is usually the focused cell.
    const ModelIndex& anchor() const { return rangeAnchor; }
    const ModelIndex& current() const { return rangeCurrent; }
    bool hasRange() const { return rangeAnchor.isValid() && rangeCurrent.isValid(); }
    void setRange(const ModelIndex& anchor, const ModelIndex& current);

    /// True if an entry covers the index. A whole row or column counts as covered if any cell in it is
    /// selected.
    bool contains(const ModelIndex& index) const;
    /// Returns false if the index is invalid or already covered.
    bool add(const ModelIndex& index);
    /// Adds the index and makes it both ends of the range.
    bool select(const ModelIndex& index);
    /// Removes the entry that equals the index. Returns false if there is none.
    bool remove(const ModelIndex& index);
    void toggle(const ModelIndex& index);
    void clear();
    /// Adds all cells in the rectangle between two indexes, or only these two if they have different parents.
    /// Returns true if anything was added.
    bool selectRange(const ModelIndex& anchor, const ModelIndex& current, const Model* model = nullptr);
    /// Extends all cells to whole rows, and removes whole columns.
    void setWholeRows();
    /// Changes the row numbers of the entries with the same parent as `sibling`. Entries whose new number is
    /// -1 are removed.
    void moveRows(const ModelIndex& sibling, const std::function<int(int row)>& newRow);
    /// Removes entries that the model doesn't have, or that the user can't select. Returns true if any was
    /// removed.
    bool removeUnselectable(const Model& model);

    /// The selected rows in ascending order, each once.
    std::vector<int> rows() const;
    /// The selected rows in the order in which they were selected. A row can occur more than once.
    std::vector<int> rowsInOrder() const;

    /// Compares the entries, not the range.
    bool operator==(const ModelSelection& other) const { return entries == other.entries; }

    /// Returns {"range":[[[3,1]],[[3,1]]],"indices":[[[3,1]],[[5,0],[2,0]]]}, for example. Each index is
    /// written as the path of [row,column] from its top-level ancestor.
    std::string toJson(const Model& model) const;
    /// Reads a text that `toJson` has written, or a plain list of indexes. If there is only a "range",
    /// selects all cells in it. After an error, the selection is empty.
    ModelSelectionParseResult fromJson(std::string_view text, const Model* model);

  private:
    class Lookup;

    const Lookup& lookupTable() const;

    std::vector<ModelIndex> entries;
    ModelIndex rangeAnchor;
    ModelIndex rangeCurrent;
    /// Speeds up searches. Null until a large selection is searched.
    mutable std::unique_ptr<Lookup> lookup;
};

} // namespace quor
