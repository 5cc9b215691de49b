#pragma once

#include <memory>

#include "graphics/fonts/gauge_font_model.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
}

/// Lists the distinct fonts of the open setup. An edit changes a font everywhere in the setup. The dialog
/// isn't modal, and destroys itself when the user closes it.
class UniqueFontsDialog final : public qwx::Dialog {
  public:
    explicit UniqueFontsDialog(wxWindow* parent);

    /// Returns the font of the selected row, or an invalid font if no row is selected.
    GaugeFont selectedFont() const;

    // The commands for the selected font. Commands that change the setup do nothing if it is locked.
    void editFont();
    void copyFont();
    /// Replaces the selected font by the copied font. Throws a quor::Exception if the setup can't use the
    /// copied font.
    void pasteFont();
    void findFontUse();
    void listAssociatedGauges();
    void deleteAssociatedGauges();

  private:
    qwx::Button* createButton(const std::string& key, const char* icon, void (UniqueFontsDialog::*command)());
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    void refreshFonts();
    void replaceFont(const GaugeFont& oldFont, const GaugeFont& newFont);
    void selectFont(const GaugeFont& font);
    bool mayChange() const;
    void showContextMenu();

    std::shared_ptr<Setup> setup;
    SetupWatcher watcher;
    GaugeFontModel fonts;
    qwx::AbstractModelGrid* const grid;
};
