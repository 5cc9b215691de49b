#pragma once

#include "app/automation/automation_interfaces.h"

class wxImage;
class wxRect;

/// Takes a picture of a window, or of the open menu, and saves it in a file or on the clipboard, as the
/// options say. Without a name in the options, the main window is taken. Throws if that fails.
quor::Variant takeScreenshot(const Shell& shell, const AutomationOptions& options);

/// Computes a transparent picture from two pictures of a window, one before a white background and one before
/// a black one. The opaque part isn't changed.
wxImage withTransparency(const wxImage& onWhite, const wxImage& onBlack, const wxRect& opaquePart);

std::vector<AutomationMember> screenshotMembers();
