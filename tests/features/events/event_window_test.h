#pragma once

#include "features/events/event_setup.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "support/modal_dialog_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"

/// The base of tests with windows that show events.
class EventWindowTest : public ModalDialogTest, protected EventSetup {
  protected:
    explicit EventWindowTest(uint16_t displayType = DISPLAY_JW24)
        : EventSetup(displayType, {plugInFonts, plugInGraphics, plugInScreens}) {}
    ~EventWindowTest() override {
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    /// Clicks on a row, each time at another place, as two clicks at the same place would be a double click.
    void clickRow(qwx::AbstractModelGrid& grid, int row, int modifiers = wxMOD_NONE) {
        grid.ensureVisible(row, 0);
        const wxRect cell = grid.cellClientRect(row, 0);
        click(grid.viewport(), {30 + 20 * (clicks++ % 3), cell.y + cell.height / 2}, wxMOUSE_BTN_LEFT,
              modifiers);
    }

    /// Calls `look` in each theme, with an ending for the names of pictures.
    void inBothThemes(const std::function<void(const std::string& ending)>& look) {
        for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
            frame->DestroyChildren();
            qwx::App::useTheme(mode);
            qwx::registerThemeColours();
            look(mode == qwx::ThemeMode::Dark ? "_dark" : "_light");
        }
    }

    int clicks = 0;
};
