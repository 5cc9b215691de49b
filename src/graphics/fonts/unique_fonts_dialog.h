#pragma once

#include <memory>

#include "graphics/fonts/gauge_font_model.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
}

/// Lists the distinct fonts of the setup that is open, whichever that is, and changes one everywhere at once.
/// It isn't modal, and destroys itself.
class UniqueFontsDialog final : public qwx::Dialog {
  public:
    explicit UniqueFontsDialog(wxWindow* parent);

    /// Not valid while no row is selected.
    GaugeFont selectedFont() const;

    // These act on the selected font. Those that would change a locked setup do nothing.
    void editFont();
    void copyFont();
    /// Throws a quor::Exception when the copied font isn't valid.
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
