#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/string.h"
#include "framework/models/model_index.h"

namespace quor {

/// How a selection's text was read: if it isn't `ok`, where it is no JSON, or its beginning if it is JSON of
/// something else, and why.
struct ModelSelectionParseResult {
    bool ok = true;
    int line = 0;
    int column = 0;
    String message;
};

/// The cells, whole rows and whole columns that are selected, in the order in which they were added, and the
/// two ends of the range that the user dragged last.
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
    /// The invalid index when there is no such entry.
    ModelIndex indexAt(int position) const;
    ModelIndex first() const { return indexAt(0); }
    auto begin() const { return entries.cbegin(); }
    auto end() const { return entries.cend(); }

    /// Where the current range began and where it ends, mostly the focused cell.
    const ModelIndex& anchor() const { return rangeAnchor; }
    const ModelIndex& current() const { return rangeCurrent; }
    bool hasRange() const { return rangeAnchor.isValid() && rangeCurrent.isValid(); }
    void setRange(const ModelIndex& anchor, const ModelIndex& current);

    /// Whether an entry covers the index. A whole row or column is covered by any cell of it.
    bool contains(const ModelIndex& index) const;
    /// False when the index is invalid or covered already.
    bool add(const ModelIndex& index);
    /// Adds the index and makes it both ends of the range.
    bool select(const ModelIndex& index);
    /// Removes the entry that is this very index.
    bool remove(const ModelIndex& index);
    void toggle(const ModelIndex& index);
    void clear();
    /// Adds the rectangle between two indexes under one parent, or else just the two. A whole row or column
    /// at an end makes the range one of whole rows or columns. Tells whether anything was added.
    bool selectRange(const ModelIndex& anchor, const ModelIndex& current, const Model* model = nullptr);
    /// Drops whole columns, and widens every other entry and both ends of the range to its row. Entries of
    /// one row are then alike.
    void setWholeRows();
    /// Gives new rows to the entries and ends of the range that count under the same parent as the sibling.
    /// What has none any more, as -1 tells, goes.
    void moveRows(const ModelIndex& sibling, const std::function<int(int row)>& newRow);
    /// Removes what the model no longer has or doesn't let the user select. Tells whether anything went.
    bool removeUnselectable(const Model& model);

    /// The selected rows in ascending order, each once.
    std::vector<int> rows() const;
    /// The selected rows as they were selected; one that repeats its predecessor is left out.
    std::vector<int> rowsInOrder() const;

    /// Compares the entries, not the range.
    bool operator==(const ModelSelection& other) const { return entries == other.entries; }

    /// {"range":[[[3,1]],[[3,1]]],"indices":[[[3,1]],[[5,0],[2,0]]]}: an index is the path of [row,column]
    /// from its top-level ancestor.
    std::string toJson(const Model& model) const;
    /// Reads what `toJson` wrote, or a plain list of indexes. "range" alone selects all that it spans. The
    /// selection is empty after an error.
    ModelSelectionParseResult fromJson(std::string_view text, const Model* model);

  private:
    class Lookup;

    const Lookup& lookupTable() const;

    std::vector<ModelIndex> entries;
    ModelIndex rangeAnchor;
    ModelIndex rangeCurrent;
    /// Made for large selections when they are first searched.
    mutable std::unique_ptr<Lookup> lookup;
};

} // namespace quor
