#pragma once

#include <span>

class SetupPanel;
class wxWindow;
struct DisplayTypeInfo;

/// A page of the "Setup" tab: settings of the display as a whole.
struct SetupTabPage {
    const char* key; ///< by which commands and other programs ask for it
    const char* title;
    const char* icon;
    SetupPanel* (*make)(wxWindow* parent);
    /// Missing for a page that all types of display have.
    bool (*isOffered)(const DisplayTypeInfo& type) = nullptr;
};

/// In the order of the tab's list.
std::span<const SetupTabPage> setupTabPages();
