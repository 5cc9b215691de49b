#pragma once

#include "app/automation/automation_interfaces.h"

class wxImage;
class wxRect;

/// Takes a picture of a window, or of the menu that is open, as the options say: the main window without a
/// name. It goes into a file or onto the clipboard, and not into the answer. What can't be done is an
/// `AutomationError`.
quor::Variant takeScreenshot(const Shell& shell, const AutomationOptions& options);

/// What was seen over white and over black, with the transparency that explains both. The opaque part is
/// taken as it is.
wxImage withTransparency(const wxImage& onWhite, const wxImage& onBlack, const wxRect& opaquePart);

std::vector<AutomationMember> screenshotMembers();
