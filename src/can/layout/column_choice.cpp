/*
 * Turns a table's column order into a text and back, and changes it when the user hides or moves a
 * column. Reading goes by the defaults, so a text made for another set of columns still gives a
 * usable choice. Toggling and moving ignore an id that isn't among the entries.
 */
#include "can/layout/column_choice.h"

#include <algorithm>

#include <wx/arrstr.h>

quor::String ColumnChoice::toText() const {
    quor::String text;
    for (const Entry& entry : entries) {
        if (!text.empty()) text += L",";
        text += quor::toString(entry.isShown ? entry.id : ~entry.id);
    }
    return text;
}

ColumnChoice ColumnChoice::fromText(const quor::String& text, const ColumnChoice& defaults) {
    ColumnChoice choice;
    const auto addOnce = [&](Entry entry) {
        if (std::ranges::count(choice.entries, entry.id, &Entry::id) == 0) choice.entries.push_back(entry);
    };
    // Only parts that match a known id count, so unknown, empty or malformed parts drop out, and
    // of duplicates the first wins. With the defaults 0,1,2, the text "2,-1" gives 2, a hidden 0,
    // and then 1 as in the defaults.
    for (const quor::String part : wxSplit(text, L',', L'\0')) {
        for (const Entry& known : defaults.entries) {
            const bool isShown = part == quor::toString(known.id);
            if (isShown || part == quor::toString(~known.id)) addOnce({known.id, isShown});
        }
    }
    std::ranges::for_each(defaults.entries, addOnce);
    if (choice.shownIds().empty() && !choice.entries.empty()) choice.entries.front().isShown = true;
    return choice;
}

std::vector<int> ColumnChoice::shownIds() const {
    std::vector<int> ids;
    for (const Entry& entry : entries)
        if (entry.isShown) ids.push_back(entry.id);
    return ids;
}

bool ColumnChoice::canToggle(int id) const {
    return shownIds() != std::vector{id};
}

void ColumnChoice::toggle(int id) {
    const auto entry = std::ranges::find(entries, id, &Entry::id);
    if (entry != entries.end() && canToggle(id)) entry->isShown = !entry->isShown;
}

void ColumnChoice::move(int id, int targetId) {
    const auto moved = std::ranges::find(entries, id, &Entry::id);
    const auto target = std::ranges::find(entries, targetId, &Entry::id);
    if (moved == entries.end() || target == entries.end()) return;
    // In 0,1,2,3, moving 0 to 2 gives 1,2,0,3, and moving 3 to 1 gives 0,3,1,2.
    if (moved < target)
        std::rotate(moved, moved + 1, target + 1);
    else
        std::rotate(target, moved, moved + 1);
}
