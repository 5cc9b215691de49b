#pragma once

#include <vector>

#include "framework/models/random_access_model.h"
#include "graphics/fonts/font_uses.h"
#include "widgets/frames/dialog.h"

/// Shows a gauge or a page in the main window. Returns false if it has been removed or can't be shown.
bool showFontUse(const FontUse& use);

/// Lists the gauges and pages that use a font. Activating a row shows its gauge or page. The dialog isn't
/// modal, and destroys itself.
class FontLocationDialog final : public qwx::Dialog {
  public:
    FontLocationDialog(wxWindow* parent, const quor::String& title, std::vector<FontUse> uses);
    ~FontLocationDialog() override;

  private:
    const std::vector<FontUse> uses;
    quor::DequeModel<quor::String> texts;
};
