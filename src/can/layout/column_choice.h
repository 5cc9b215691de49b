#pragma once

#include <vector>

#include "framework/base/string.h"

/// The columns of a table in their order, and which of them are shown. Hidden columns keep their places.
struct ColumnChoice {
    struct Entry {
        int id; ///< not negative
        bool isShown = true;
        bool operator==(const Entry&) const = default;
    };

    std::vector<Entry> entries;

    /// Returns the ids of all columns as a text such as "0,1,-4,2". A hidden column is written as `~id`: -4
    /// stands for the column 3.
    quor::String toText() const;
    /// Reads a text that `toText` has made. The result has the columns of the defaults, and shows at least
    /// one. Columns that are missing in the text come last.
    static ColumnChoice fromText(const quor::String& text, const ColumnChoice& defaults);

    std::vector<int> shownIds() const;
    /// False for the only column that is shown, as it can't be hidden.
    bool canToggle(int id) const;
    void toggle(int id);
    /// Moves a column to the place of another one.
    void move(int id, int targetId);

    bool operator==(const ColumnChoice&) const = default;
};
