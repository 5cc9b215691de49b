#pragma once

#include "framework/base/string.h"

class wxDC;

namespace qwx {

/// The text, or as much of its beginning as fits the width together with an ellipsis. One character stays
/// however narrow the place is, and nothing where there is none.
quor::String ellipsizeEnd(const quor::String& text, int width, const wxDC& dc);

/// The same for a path, from which folders in the middle go first: the reader sees on which drive a file is
/// and what it is called.
quor::String shortenPath(const quor::String& path, int width, const wxDC& dc);

} // namespace qwx
