#pragma once

#include <span>

class SetupPanel;
class wxWindow;
struct DisplayTypeInfo;

/// A page of the "Setup" tab: settings of the display as a whole.
struct SetupTabPage {
    const char* key; ///< the name that commands and other programs use
    const char* title;
    const char* icon;
    SetupPanel* (*make)(wxWindow* parent);
    /// Null if all types of display have the page.
    bool (*isOffered)(const DisplayTypeInfo& type) = nullptr;
};

/// Returns the pages in the order of the tab's list.
std::span<const SetupTabPage> setupTabPages();
