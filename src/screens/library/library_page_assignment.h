#pragma once

#include "gauges/page_scaling.h"

class ScreenPage;

/// Replaces the contents of a page by a copy of another page, which may belong to another setup. The page
/// keeps its number and its identifier.
///
/// The resources of a page from another setup are copied too: see gauges/gauge_resources.h. If the displays
/// have different sizes, the page is scaled.
class LibraryPageAssignment {
  public:
    LibraryPageAssignment(const ScreenPage& source, ScreenPage& target);

    /// Replaces the page in one undo step. Throws a quor::Exception, and changes nothing, if this fails or a
    /// setup is locked.
    void assign();

  private:
    void replaceContents();
    void copyResources();

    const ScreenPage& source;
    ScreenPage& target;
    const PageScaling scaling;
};
