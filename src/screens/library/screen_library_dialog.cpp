/*
 * Lets the user choose a page from an open setup or from files, and can copy it into a given page.
 * Both constructors build the window with arrange(), but just the one for files has a picker. New
 * sources go through setLibrarySource(), which also updates the busy indicator and the OK button.
 * accept() asks before contents are lost, and the handler that setReplacedPage() connects to
 * `accepted` does the copying.
 */
#include "screens/library/screen_library_dialog.h"

#include <wx/utils.h>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings_properties.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/known_folders.h"
#include "screens/library/screen_library_panel.h"
#include "screens/library/screen_library_source_picker.h"
#include "screens/screen_page.h"
#include "setup/model/run_as_step.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/throbber.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;

namespace {

constexpr long libraryDialogStyle = wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER;

template <class Part>
std::shared_ptr<quor::SettingsProperty> settingOfPart(const String& key, Part* part) {
    // The setting may outlive the window it belongs to. The guarded pointer is then null, and
    // nothing is read or written.
    return quor::lenientXmlSetting(key, [part = quor::GuardedPtr(part)](quor::Archive& archive) {
        if (const quor::ArchiveScope scope("v", archive); scope && part) part->serialize(archive);
    });
}

} // namespace

ScreenLibraryDialog::ScreenLibraryDialog(wxWindow* parent, const String& title,
                                         std::shared_ptr<ScreenLibrarySource> source,
                                         const String& settingsKey)
    : Dialog(parent, title, libraryDialogStyle, "ScreenLibraryDialog"),
      panel(new ScreenLibraryPanel(this, ScreenLibraryPanel::Option::HideDefaultPages)) {
    arrange(settingsKey);
    // This has to follow arrange(), which makes the indicator and the button that
    // setLibrarySource() updates.
    setLibrarySource(std::move(source));
}

ScreenLibraryDialog::ScreenLibraryDialog(wxWindow* parent, const String& title, qwx::CacheContext& cache,
                                         const String& settingsKey)
    : Dialog(parent, title, libraryDialogStyle, "ScreenLibraryDialog"),
      picker(new ScreenLibrarySourcePicker(this, cache)) {
    using enum ScreenLibraryPanel::Option;
    // The panel is made after the picker, so it also follows the picker in the tab order.
    panel = new ScreenLibraryPanel(this, FileDetails | HideDuplicates | HideFullSetups | HideDefaultPages);
    // The path is set before the signal is connected, so it can't lead to onSourceChosen() while
    // the buttons don't exist yet.
    picker->setPath(quor::getDocumentsPath("Setups"));
    picker->changed.connect(this, [this] { runGuarded(this, [this] { onSourceChosen(); }); });
    arrange(settingsKey);
    // Sets the first source directly, so the panel has one even if the picker hasn't sent a
    // signal.
    onSourceChosen();
}

void ScreenLibraryDialog::arrange(const String& settingsKey) {
    constexpr int indicatorSize = 24;
    explanation = new qwx::Label(this);
    // Stays hidden until setExplanation() gives it a text, so it takes no room in dialogs without
    // one.
    explanation->Hide();
    auto* const clearButton = new qwx::Button(this);
    clearButton->Show(picker != nullptr); // the pages of an open setup are always up to date
    busyIndicator = new qwx::Throbber(this);
    busyIndicator->setPixelSize(indicatorSize);
    okButton = qwx::createOkButton(this);
    qwx::Button* const cancelButton = qwx::createCancelButton(this);
    quor::AssignHelpId("ScreenLibraryDialog/libraryPanel", panel);
    quor::AssignHelpId("ScreenLibraryDialog/busyIndicator", busyIndicator);
    quor::AssignHelpId("ScreenLibraryDialog/clearCache", clearButton);
    quor::AssignHelpId("ScreenLibraryDialog/ok", okButton);
    quor::AssignHelpId("ScreenLibraryDialog/cancel", cancelButton);

    panel->selectionChanged.connect(this, &ScreenLibraryDialog::updateOkButton);
    panel->itemActivated.connect(this, &ScreenLibraryDialog::accept);
    panel->busyChanged.connect(this, &ScreenLibraryDialog::onBusyChanged);
    clearButton->clicked.connect(this, [this] { runGuarded(this, [this] { clearCache(); }); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(clearButton).add(busyIndicator, 0, wxALIGN_CENTRE_VERTICAL);
    buttons.addSpacer(0, 1).add(okButton).add(cancelButton);
    auto content = qwx::SizerChain::vertical();
    content.add(explanation, 0, wxEXPAND)
        .add(picker, 0, wxEXPAND)
        .add(panel, 1, wxEXPAND)
        .add(buttons, 0, wxEXPAND);
    Settings settings{settingOfPart(settingsKey + "/library", panel)};
    // The settings have separate keys for each use of the dialog. For importing, these are
    // "ScreenLibraryDialog/Import/source", ".../library" and ".../geometry", so the dialog for
    // duplicating doesn't change them.
    if (picker) settings.insert(settings.begin(), settingOfPart(settingsKey + "/source", picker));
    setContent(content, {800, 600}, settingsKey + "/geometry", std::move(settings));
    panel->focusGrid();
}

void ScreenLibraryDialog::setLibrarySource(std::shared_ptr<ScreenLibrarySource> source) {
    panel->setSource(std::move(source));
    // The new source may already be busy or idle without a signal, so the state is asked for here.
    onBusyChanged(panel->isBusy());
    updateOkButton();
}

void ScreenLibraryDialog::onSourceChosen() {
    const std::shared_ptr<ScreenLibrarySource> source = picker->createSource();
    if (source) source->load();
    // A null source is passed on as well, so that the panel doesn't keep the previous one.
    setLibrarySource(source);
}

void ScreenLibraryDialog::onBusyChanged(bool isBusy) {
    busyIndicator->setRunning(isBusy);
    // Show() returns true only if the visibility has changed, so repeated signals don't cause a
    // new layout.
    if (busyIndicator->Show(isBusy)) Layout();
    panel->SetCursor(isBusy ? wxCursor(wxCURSOR_ARROWWAIT) : wxNullCursor);
}

void ScreenLibraryDialog::updateOkButton() {
    // Activating an item calls accept() without this button, so the code behind it checks for an
    // empty selection again.
    okButton->Enable(!panel->selectedItems().empty());
}

void ScreenLibraryDialog::clearCache() {
    qwx::CacheContext* const cache = panel->source().cacheContext();
    if (!cache) return;
    const wxBusyCursor busy;
    cache->clear();
    picker->updateFileList(); // clearing the cache may have discarded the picker's scan
    // The reload has to follow clear(), or the panel could get its old pictures from the cache
    // again.
    panel->reload();
}

void ScreenLibraryDialog::setExplanation(const String& text) {
    // A page name may contain "&", which a label would take as the mark of a shortcut. "Oil &
    // Fuel" is passed as "Oil && Fuel" and shown as it was.
    explanation->SetLabel(wxControl::EscapeMnemonics(text));
    explanation->Show();
    Layout();
}

void ScreenLibraryDialog::setReplacedPage(ScreenPage& page, const String& stepName) {
    // Remembered for mayReplace(). A dialog that moves a page doesn't set it, and so isn't asked
    // to confirm an overwrite.
    replaced = &page;
    setExplanation(quor::translate("Choose the screen that is copied into \"%0\":").arg(page.displayName()));
    // The connection is tied to the page, as the handler holds a reference to it.
    accepted.connect(&page, [this, &page, stepName] {
        if (panel->selectedItems().empty()) return;
        const wxBusyCursor busy;
        runGuarded(this, [&] {
            // Holds its own pointer to the item, in case the selection changes while the page is
            // replaced.
            const ScreenLibraryItem::Pointer item = panel->selectedItems().front();
            runAsStep(page.getSetup(), stepName, [&] { item->assignTo(page); });
        });
    });
}

void ScreenLibraryDialog::accept() {
    if (mayReplace()) Dialog::accept();
}

bool ScreenLibraryDialog::mayReplace() {
    // The question is asked only if there is something to lose: default pages and empty pages are
    // replaced without it.
    if (!replaced || panel->selectedItems().empty()) return true;
    if (replaced->isDefaultPage() || replaced->isEmpty()) return true;
    const ScreenLibraryItem& chosen = *panel->selectedItems().front();
    // The file is named only if there is a picker. Otherwise the chosen page is from the same
    // setup, and its name is enough.
    const String place =
        picker ? quor::translate(" in %0").arg(quor::fileName(chosen.sourcePath())) : String();
    const String question =
        quor::translate("The contents of \"%0\" will be overwritten by those of \"%1\"%2.\n\nContinue?")
            .arg(replaced->displayName())
            .arg(chosen.name())
            .arg(place);
    // The message box handles events while it is open, and a change of the current setup may end
    // this dialog meanwhile. The result is then false, so accept() doesn't go on with a destroyed
    // object.
    const quor::Guard self(this);
    return showAppMessageBox(question, wxYES_NO | wxNO_DEFAULT, this) == wxID_YES && self.isAlive();
}
