#pragma once

#include "app/automation/automation_interfaces.h"

class wxImage;
class wxRect;

/// Takes a picture of a window, or of the open menu, and saves it in a file or on the clipboard, as the
/// options say. Takes the main window if the options name none. Throws on failure.
quor::Variant takeScreenshot(const Shell& shell, const AutomationOptions& options);

/// Computes a transparent picture from two pictures of a window, one before a white background and one before
/// a black one. The opaque part is copied from `onWhite`.
wxImage withTransparency(const wxImage& onWhite, const wxImage& onBlack, const wxRect& opaquePart);

std::vector<AutomationMember> screenshotMembers();
