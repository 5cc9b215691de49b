#pragma once

#include <cstdint>
#include <span>

class AppPanel;
class wxWindow;
struct DisplayTypeInfo;

/// A page in the middle of the main window, with its row in the side bar.
struct ConfigurePage {
    enum class Setups : uint8_t { Editable, Locked, All };

    const char* key; ///< the name that commands and other programs use
    const char* title;
    const char* icon;
    AppPanel* (*make)(wxWindow* parent); ///< makes the page when it is first needed
    /// Null if all types of display have the page.
    bool (*isOffered)(const DisplayTypeInfo& type) = nullptr;
    Setups setups = Setups::Editable;
    /// True if this page is the first to look for items of this TID.
    bool (*isAskedFirst)(uint16_t tid) = nullptr;
    /// False if the page never shows items of other TIDs.
    bool isAskedForOthers = true;
};

/// Returns the pages in the order of the side bar.
std::span<const ConfigurePage> configurePages();
