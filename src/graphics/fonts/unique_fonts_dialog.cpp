/*
 * Shows a grid of the current setup's fonts and runs commands on the selected one. Signals for a
 * changed setup or another current setup rebuild the grid's model, and the selection is carried
 * over by the font's value. Commands from buttons, double clicks and the menu run through
 * `runGuarded` and read the selection themselves. Edit and paste both end in `replaceFont`, which
 * updates the setup, then the list, then the selection.
 */
#include "graphics/fonts/unique_fonts_dialog.h"

#include <algorithm>

#include <wx/utils.h>

#include "framework/base/translate.h"
#include "framework/serial/xml/archive_xml.h"
#include "graphics/fonts/font_location_dialog.h"
#include "graphics/fonts/gauge_font_dialog.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

const wchar_t* const copiedFontMark = L"GaugeFont"; // written before the font's XML on the clipboard

} // namespace

UniqueFontsDialog::UniqueFontsDialog(wxWindow* parent)
    : Dialog(parent, translate("Unique Fonts"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "UniqueFontsDialog"),
      grid(new qwx::ModelGridAuto(this, wxBORDER_THEME)) {
    quor::AssignHelpId("UniqueFontsDialog/fonts", grid);
    grid->setModel(&fonts);
    grid->setDeleteKeyEnabled(false);
    grid->activated.connect(this, [this](const quor::ModelIndex&) { runGuarded(this, [&] { editFont(); }); });
    grid->rightClicked.connect(this, [this](const quor::ModelIndex&) { showContextMenu(); });
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent&) { showContextMenu(); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(createButton("editButton", "format-italic", &UniqueFontsDialog::editFont))
        .add(createButton("copyButton", "copy", &UniqueFontsDialog::copyFont))
        .add(createButton("pasteButton", "paste", &UniqueFontsDialog::pasteFont))
        .add(createButton("findButton", "search", &UniqueFontsDialog::findFontUse));
    auto* const ok = qwx::createOkButton(this);
    quor::AssignHelpId("UniqueFontsDialog/okButton", ok);
    buttons.addSpacer(0, 1).add(ok);
    wxSizer* const row = buttons.build();
    auto content = qwx::SizerChain::vertical();
    content.add(grid, 1, wxEXPAND).add(row, 0, wxEXPAND);
    // The buttons widen the dialog if they need more than 400 pixels. For a row of 450 and a
    // border of 5, the width is 450 + 4 * 5 = 470.
    const int width = std::max(400, row->GetMinSize().x + 4 * qwx::defaultBorder());
    setContent(content, {width, 600}, "UniqueFontsDialog/geometry");
    setDestroyWhenEnded(true);

    watcher.changed.connect(this, &UniqueFontsDialog::refreshFonts);
    CurrentSetup::instance().changed.connect(this, &UniqueFontsDialog::setSetup);
    // The signal reports later setups only, so the present one is fetched here. The grid already
    // has its model at this point, which `refreshFonts` needs.
    setSetup(CurrentSetup::instance().get());
}

qwx::Button* UniqueFontsDialog::createButton(const std::string& key, const char* icon,
                                             void (UniqueFontsDialog::*command)()) {
    auto* const button = new qwx::Button(this, FindThemedPng(icon));
    quor::AssignHelpId("UniqueFontsDialog/" + key, button);
    button->clicked.connect(this, [this, command] { runGuarded(this, [&] { (this->*command)(); }); });
    return button;
}

void UniqueFontsDialog::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // The watcher gets a plain pointer. It moves to the new setup before the assignment below
    // releases the old one, which may destroy it. Both may be null if no setup is open.
    watcher.watch(newSetup.get());
    setup = newSetup;
    refreshFonts();
}

void UniqueFontsDialog::refreshFonts() {
    // The font is copied before the rebuild, because its row number may differ afterwards. If the
    // font is gone from the new list, `selectFont` clears the selection.
    const GaugeFont selected = selectedFont();
    if (setup)
        fonts.rebuild(*setup);
    else
        fonts.clear();
    selectFont(selected);
}

GaugeFont UniqueFontsDialog::selectedFont() const {
    return fonts.fontAt(grid->modelSelection().first().row());
}

void UniqueFontsDialog::selectFont(const GaugeFont& font) {
    const auto& rows = fonts.rows();
    const auto found =
        std::ranges::find_if(rows, [&](const GaugeFont& row) { return row.isEquivalent(font); });
    if (found == rows.end()) return grid->clearSelection();
    grid->setModelSelection(quor::ModelSelection({int(found - rows.begin()), 0}));
}

// A valid font also implies an open setup, as the list is cleared without one. Commands that pass
// this test therefore use `*setup` without checking it.
bool UniqueFontsDialog::mayChange() const {
    return CurrentSetup::instance().isEditable() && selectedFont().isValid();
}

void UniqueFontsDialog::replaceFont(const GaugeFont& oldFont, const GaugeFont& newFont) {
    updateFontDefinitions(*setup, oldFont, newFont);
    // The new font has no row until the list is rebuilt, so it can't be selected earlier.
    refreshFonts();
    selectFont(newFont);
}

void UniqueFontsDialog::editFont() {
    if (!mayChange()) return;
    // Events are handled while the modal dialog is open, so this dialog may be destroyed or
    // another setup opened meanwhile. `edited` keeps the setup alive for the font dialog and shows
    // afterwards whether it is still the current one. `isAlive` must be tested before `setup`,
    // which is a member of this object.
    const quor::Guard self(this);
    const GaugeFont font = selectedFont();
    const std::shared_ptr<Setup> edited = setup;
    GaugeFontDialog dialog(this, translate("Edit Font"), font, edited);
    if (dialog.ShowModal() == wxID_OK && self.isAlive() && setup == edited) replaceFont(font, dialog.font());
}

void UniqueFontsDialog::copyFont() {
    // Copying needs no editable setup, so fonts can be taken from a locked one.
    GaugeFont font = selectedFont();
    if (!font.isValid()) return;
    const wxBusyCursor busy;
    quor::ArchiveXml document(quor::ArchiveMode::Store);
    // The archive's mode decides the direction: the same call writes the font here and reads it in
    // `pasteFont`.
    font.serialize(document);
    qwx::setClipboardText(copiedFontMark + document.toString());
}

void UniqueFontsDialog::pasteFont() {
    if (!mayChange()) return;
    const wxBusyCursor busy;
    const quor::Guard self(this);
    const quor::String text = qwx::clipboardText().value_or(quor::String());
    quor::String xml;
    // Events are handled while the clipboard is read: the dialog or the selection may be gone.
    if (!self.isAlive() || !mayChange() || !text.StartsWith(copiedFontMark, &xml)) return;
    quor::ArchiveXml document(quor::ArchiveMode::Load);
    // `StartsWith` has put the text after the mark into `xml`, so the parser doesn't see the mark.
    document.fromString(xml);
    GaugeFont font;
    font.serialize(document);
    if (!font.isValid()) throw quor::Exception("invalid font");
    // An embedded font refers to a font face of the setup by name and index. A font copied from
    // another setup may have no such face here, and would then refer to nothing.
    if (font.embedded && setup->getFontFace(font.name, font.refIndex).file.empty())
        throw quor::Exception(
            translate("This setup doesn't have the vector font '%0'").arg(font.shownName()));
    // The selection is read again here, since it may have changed while the clipboard was read.
    replaceFont(selectedFont(), font);
}

void UniqueFontsDialog::findFontUse() {
    if (!setup) return;
    // Stops at the first use that can be shown. If `showFontUse` returns false, the next one is
    // tried.
    for (const FontUse& use : findFontUses(*setup, selectedFont()))
        if (showFontUse(use)) return;
}

void UniqueFontsDialog::listAssociatedGauges() {
    if (!setup) return;
    std::vector<FontUse> uses = findFontUses(*setup, selectedFont());
    if (uses.empty()) return;
    // The window isn't modal and outlives this call, so it is created with `new`; as a child, it
    // is destroyed with this dialog at the latest.
    auto* const dialog =
        new FontLocationDialog(this, translate("Associated Gauges / Screens"), std::move(uses));
    dialog->Show();
    dialog->Raise();
}

void UniqueFontsDialog::deleteAssociatedGauges() {
    if (mayChange()) deleteGaugesWithFont(*setup, selectedFont());
}

void UniqueFontsDialog::showContextMenu() {
    qwx::MenuPopup menu;
    wxMenuItem* const list = menu.append(translate("List associated gauges"),
                                         [this] { runGuarded(this, [&] { listAssociatedGauges(); }); });
    wxMenuItem* const erase = menu.append(translate("Delete all associated gauges"),
                                          [this] { runGuarded(this, [&] { deleteAssociatedGauges(); }); });
    // Listing needs just a valid font, whereas deleting also needs an editable setup.
    list->Enable(selectedFont().isValid());
    erase->Enable(mayChange());
    qwx::popUpContextMenu(*this, menu);
}
