#pragma once

#include <memory>

#include "framework/base/string.h"

namespace quor {

/// Gathers all edits of a document into one undo step for as long as it lives.
class UndoStep {
  public:
    UndoStep() = default;
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;
    virtual ~UndoStep() = default;

    /// The text that the undo history will show. It may be known only at the end of the edit.
    virtual void setName(const String& name) = 0;
};

/// A document whose edits can be undone. Those who edit it need to know no more of it than this.
class UndoTarget {
  public:
    virtual ~UndoTarget() = default;
    /// Never null. A step that is opened while another is open, undone or redone becomes a part of that one.
    virtual std::unique_ptr<UndoStep> openUndoStep() = 0;
};

} // namespace quor
