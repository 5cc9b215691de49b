#pragma once

#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "framework/base/string_list.h"

/// Finds the rows of a list that undo or redo has just brought back. The list selects them: who deletes
/// something and takes that back goes on with it, and not with its neighbour. Rows that nobody had selected
/// when they went aren't meant, nor those that come in place of others: imports do both.
template <class Row>
class ReturnedRows {
  public:
    /// To be called whenever the list has been read, with whether undo or redo is the reason, and with what
    /// was selected until then. Rows without names count as selected.
    std::vector<Row> follow(std::vector<Row> rows, const quor::StringList& names, bool isReplay,
                            const std::vector<Row>& selected) {
        const std::unordered_set<Row> chosen(selected.begin(), selected.end());
        const std::unordered_set<Row> present(rows.begin(), rows.end());
        bool hasLeft = false;
        for (const auto& [row, name] : listed) {
            if (present.contains(row)) continue;
            hasLeft = true;
            if (chosen.contains(row) || name.empty())
                leftUnselected.erase(name);
            else
                leftUnselected.insert(name);
        }
        std::vector<Row> returned;
        for (size_t index = 0; isReplay && !hasLeft && index < rows.size(); ++index)
            if (!listed.contains(rows[index]) && !leftUnselected.contains(names[index]))
                returned.push_back(rows[index]);
        listed.clear();
        for (size_t index = 0; index < rows.size(); ++index)
            listed.emplace(std::move(rows[index]), names[index]);
        return returned;
    }

  private:
    std::unordered_map<Row, quor::String> listed; // only to compare
    std::unordered_set<quor::String> leftUnselected;
};
