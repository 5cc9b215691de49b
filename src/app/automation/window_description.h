#pragma once

#include "app/automation/automation_call.h"

class wxWindow;

/// Describes a window and its children as a JSON object: their names, labels and ids, by which scripts find
/// them, and their places.
quor::String describeWindows(const wxWindow& window);

/// Returns the document. With the option "outputFile", writes it to that file instead, and returns an empty
/// text.
quor::String answerText(const AutomationOptions& options, const quor::String& document);
