#pragma once

#include "framework/base/string.h"

class wxDC;

namespace qwx {

/// Returns the text, or its beginning with an ellipsis if the text is too wide.
quor::String ellipsizeEnd(const quor::String& text, int width, const wxDC& dc);
/// Likewise, but keeps the beginning and the end.
quor::String ellipsizeMiddle(const quor::String& text, int width, const wxDC& dc);

/// Shortens a path to fit the width. Folders in the middle are left out first, so that the drive and the
/// file's name stay readable.
quor::String shortenPath(const quor::String& path, int width, const wxDC& dc);

} // namespace qwx
