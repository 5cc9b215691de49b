#pragma once

#include <cstdint>
#include <span>

class AppPanel;
class wxWindow;
struct DisplayTypeInfo;

/// A page in the middle of the main window, with its row in the side bar.
struct ConfigurePage {
    enum class Setups : uint8_t { Editable, Locked, All };

    const char* key; ///< by which commands and other programs ask for it
    const char* title;
    const char* icon;
    AppPanel* (*make)(wxWindow* parent); ///< called when the page is first needed
    /// Missing for a page that all types of display have.
    bool (*isOffered)(const DisplayTypeInfo& type) = nullptr;
    Setups setups = Setups::Editable;
    /// Whether the page is asked to show items of a TID before all others, which needn't be made then.
    bool (*isAskedFirst)(uint16_t tid) = nullptr;
    /// Whether it is asked for all other items, too.
    bool isAskedForOthers = true;
};

/// In the order of the side bar. The first one is shown where another one isn't offered any more.
std::span<const ConfigurePage> configurePages();
