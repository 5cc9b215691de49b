#pragma once

#include "app/automation/automation_call.h"

class wxWindow;

/// The window with all that it has, as a JSON object: what scripts find windows by, and where they are.
quor::String describeWindows(const wxWindow& window);

/// Writes a document into the file that the option "outputFile" names, and answers nothing then. Without one,
/// the answer is the document.
quor::String answerText(const AutomationOptions& options, const quor::String& document);
