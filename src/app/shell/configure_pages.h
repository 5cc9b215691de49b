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
    /// True if this page probably shows items of this TID. When such an item has to be shown, this page is
    /// tried first, so that the other pages needn't be created.
    bool (*isAskedFirst)(uint16_t tid) = nullptr;
    /// False if the page never shows items of other TIDs.
    bool isAskedForOthers = true;
};

/// Returns the pages in the order of the side bar. If the current page isn't offered for a new setup, the
/// first one that is offered is shown.
std::span<const ConfigurePage> configurePages();
