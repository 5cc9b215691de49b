#pragma once

#include "gauges/page_scaling.h"

class ScreenPage;

/// Replaces a page by a copy of another one, of the same setup or of another. The page keeps its number and
/// its identifier.
///
/// From another setup, page and gauges bring along what they need: see gauges/gauge_resources.h. Channels are
/// found by their names. A page of a larger display is scaled with its graphics.
class LibraryPageAssignment {
  public:
    LibraryPageAssignment(const ScreenPage& source, ScreenPage& target);

    /// One undo step. Throws a quor::Exception, and changes nothing, when it fails or a setup is locked.
    void assign();

  private:
    void replaceContents();
    void copyResources();

    const ScreenPage& source;
    ScreenPage& target;
    const PageScaling scaling;
};
