#pragma once

#include "app/automation/automation_interfaces.h"

class wxImage;
class wxRect;

/// Takes a picture of a window, or of the open menu, and saves it in a file or on the clipboard, as the
/// options say. Takes the main window if the options name none.
quor::Variant takeScreenshot(const Shell& shell, const AutomationOptions& options);

/// Computes a transparent picture of a window from its pictures on white and on black. The opaque part is
/// copied from `onWhite`.
wxImage withTransparency(const wxImage& onWhite, const wxImage& onBlack, const wxRect& opaquePart);

std::vector<AutomationMember> screenshotMembers();
