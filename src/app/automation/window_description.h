#pragma once

#include "app/automation/automation_call.h"

class wxWindow;

/// Describes a window and its children as a JSON object: their names, labels and ids, by which scripts find
/// them, and their places.
quor::String describeWindows(const wxWindow& window);

/// Writes a document into the file that the option "outputFile" names, and returns nothing then. Without this
/// option, returns the document.
quor::String answerText(const AutomationOptions& options, const quor::String& document);
