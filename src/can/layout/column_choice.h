#pragma once

#include <vector>

#include "framework/base/string.h"

/// Which of the columns that a table can have it shows, and in which order. Hidden ones keep their places.
struct ColumnChoice {
    struct Entry {
        int id; ///< not negative
        bool isShown = true;
        bool operator==(const Entry&) const = default;
    };

    std::vector<Entry> entries;

    /// "0,1,-4,2": the ids, and the complements of those that are hidden.
    quor::String toText() const;
    /// Has exactly the columns of the defaults, whatever the text holds, and shows at least one. Those that
    /// the text lacks come last, as the defaults have them.
    static ColumnChoice fromText(const quor::String& text, const ColumnChoice& defaults);

    std::vector<int> shownIds() const;
    /// The last one that is shown can't be hidden.
    bool canToggle(int id) const;
    void toggle(int id);
    /// Drops a column on another one, from whichever side it comes. Both are told by their ids.
    void move(int id, int targetId);

    bool operator==(const ColumnChoice&) const = default;
};
