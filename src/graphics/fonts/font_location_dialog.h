#pragma once

#include <vector>

#include "framework/models/random_access_model.h"
#include "graphics/fonts/font_uses.h"
#include "widgets/frames/dialog.h"

/// Asks the main window to show a gauge or a page. False when that is gone, or can't be shown.
bool showFontUse(const FontUse& use);

/// Lists where a font was used when the dialog was made, and shows the place whose row is activated. It isn't
/// modal, goes with the open setup, and destroys itself.
class FontLocationDialog final : public qwx::Dialog {
  public:
    FontLocationDialog(wxWindow* parent, const quor::String& title, std::vector<FontUse> uses);
    ~FontLocationDialog() override;

  private:
    const std::vector<FontUse> uses;
    quor::DequeModel<quor::String> texts;
};
