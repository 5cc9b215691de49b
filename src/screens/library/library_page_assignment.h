#pragma once

#include "gauges/page_scaling.h"

class ScreenPage;

/// Replaces the contents of a page by a copy of another page, which may belong to another setup. The page
/// keeps its number and its identifier.
///
/// If the other page belongs to another setup, the resources that it needs are copied too: see
/// gauges/gauge_resources.h. Channels are found by their names. If the displays have different sizes, the
/// page is scaled with its graphics.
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
