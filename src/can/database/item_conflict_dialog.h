#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;

/// An import brings an item whose name is taken. The texts are shown as they are.
struct ResolveDuplicateOptions {
    quor::String title;
    quor::String caption;
    quor::String message;
    quor::String name;
    quor::String suggestedName; ///< a free one
    wxWindow* parent = nullptr;
    bool canReplace = true; ///< false for what the display itself needs
};

enum class ItemConflictChoice {
    Cancel = 1, ///< the whole import
    Replace,
    Skip,
    Rename ///< the new item takes the suggested name
};

struct ResolveDuplicateResult {
    ItemConflictChoice choice = ItemConflictChoice::Cancel;
    bool applyToAll = false;
};

using DuplicateResolver = std::function<ResolveDuplicateResult(const ResolveDuplicateOptions&)>;

/// Asks the user.
ResolveDuplicateResult showItemConflictDialog(const ResolveDuplicateOptions& conflict);
