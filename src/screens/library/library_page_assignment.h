#pragma once

#include <vector>

#include "framework/base/rc_object.h"

class ScreenPage;
class SetupItem;

/// Replaces a page by a copy of another one, of the same setup or of another. The page keeps its number and
/// its identifier.
///
/// From another setup, gauges bring along the graphics and selectors that the target has none of by name, and
/// the filters of their inputs under new names. Other channels are found by their names. A display that knows
/// no selectors gets none.
class LibraryPageAssignment {
  public:
    LibraryPageAssignment(const ScreenPage& source, ScreenPage& target);

    /// One undo step. Throws a quor::Exception, and changes nothing, when it fails or a setup is locked.
    void assign();

  private:
    using Item = quor::RCPtr<SetupItem>;

    void replaceContents();
    void copyResources();
    void copyReferenced(const SetupItem& user);
    void copyBitmapIfMissing(const SetupItem& bitmap);
    void copySelectorIfMissing(const Item& channel);

    const ScreenPage& source;
    ScreenPage& target;
    std::vector<std::pair<Item, Item>> chainOwners; // originals with inputs, and their copies
};
