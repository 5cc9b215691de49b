#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;

/// Describes a conflict: an import has an item whose name is taken. The texts are shown to the user.
struct ResolveDuplicateOptions {
    quor::String title;
    quor::String caption;
    quor::String message;
    quor::String name;
    quor::String suggestedName; ///< a name that isn't taken
    wxWindow* parent = nullptr;
    bool canReplace = true; ///< false if the display itself needs the existing item
};

enum class ItemConflictChoice {
    Cancel = 1, ///< cancels the whole import
    Replace,
    Skip,
    Rename ///< the new item gets the suggested name
};

struct ResolveDuplicateResult {
    ItemConflictChoice choice = ItemConflictChoice::Cancel;
    bool applyToAll = false;
};

using DuplicateResolver = std::function<ResolveDuplicateResult(const ResolveDuplicateOptions&)>;

/// Asks the user what to do.
ResolveDuplicateResult showItemConflictDialog(const ResolveDuplicateOptions& conflict);
