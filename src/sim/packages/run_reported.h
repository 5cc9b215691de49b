#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;
namespace quor::parsers {
class Reporter;
}

/// Runs an operation that reports its problems, and returns whether it has succeeded. If it hasn't, a dialog
/// with this title shows the problems.
bool runReported(wxWindow* window, const quor::String& title,
                 const std::function<bool(quor::parsers::Reporter&)>& operation);
