#pragma once

#include <memory>

#include "framework/base/string.h"

namespace quor {

/// As long as this object exists, all edits of a document form one undo step.
class UndoStep {
  public:
    UndoStep() = default;
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;
    virtual ~UndoStep() = default;

    /// Sets the text that the undo history will show. Call this before the step ends.
    virtual void setName(const String& name) = 0;
};

/// A document whose edits can be undone.
class UndoTarget {
  public:
    virtual ~UndoTarget() = default;
    /// Opens an undo step; never returns null. Steps that are opened within another step become a part of it.
    virtual std::unique_ptr<UndoStep> openUndoStep() = 0;
};

} // namespace quor
