/*
 * Makes a setup with fonts, graphics and screens plugged in, whose pages tests can reach by number
 * and edit.
 */
#pragma once

#include "gauges/gauge_model.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "support/new_setup.h"

/// A new setup with its pages.
struct ScreenSetup : NewSetup {
    explicit ScreenSetup(uint16_t displayType = DISPLAY_JW24)
        : NewSetup(displayType, {plugInFonts, plugInGraphics, plugInScreens}) {}

    Screen& screen = setup->part<Screen>();

    // The page must exist, as the result is dereferenced unchecked.
    ScreenPage& page(uint16_t id) const { return *screen.page(id); }
    /// Edits in one undo step.
    void edit(const std::function<void()>& change) {
        const SetupUndoScope step(*setup, "Edit");
        change();
    }
};
