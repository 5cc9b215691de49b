#pragma once

#include <functional>

#include "framework/base/string.h"

class wxWindow;
namespace quor::parsers {
class Reporter;
}

/// Runs an operation that reports its problems, and answers whether it has succeeded. If not, the user sees
/// them in a dialog of the title.
bool runReported(wxWindow* window, const quor::String& title,
                 const std::function<bool(quor::parsers::Reporter&)>& operation);
