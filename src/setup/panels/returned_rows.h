#pragma once

#include <unordered_set>
#include <utility>
#include <vector>

/// Finds the rows of a list that undo or redo has just brought back. The list selects them: who deletes
/// something and takes that back goes on with it, and not with its neighbour.
template <class Row>
class ReturnedRows {
  public:
    /// To be called whenever the list has been read, with whether undo or redo is the reason.
    std::vector<Row> follow(std::vector<Row> rows, bool isReplay) {
        std::vector<Row> returned;
        if (isReplay) {
            const std::unordered_set<Row> before(listed.begin(), listed.end());
            for (const Row& row : rows)
                if (!before.contains(row)) returned.push_back(row);
        }
        listed = std::move(rows);
        return returned;
    }

  private:
    std::vector<Row> listed; // only to compare
};
