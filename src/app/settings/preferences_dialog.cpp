/*
 * Shows the preferences in a dialog whose edits go straight into the settings, and keeps an XML
 * snapshot of them for undoing. keepPreferences() takes the snapshot when the dialog appears and
 * after a successful save; cancel() loads it back through the same property model. Changes made
 * here or announced by a settings event enable the Apply button until the next save. A list of
 * icons picks the page, and its items share their indices with the pages.
 */
#include "app/settings/preferences_dialog.h"

#include <wx/listctrl.h>

#include "app/settings/preferences.h"
#include "app/settings/user_settings.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/disk_work.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/property_grid.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/settings_changed_event.h"

using quor::String;
using quor::translate;

namespace {

constexpr int pageListWidth = 120;
constexpr int labelWidth = 220;

// Used for both storing and loading, so the two agree on the element. Without that element in the
// archive, the preferences stay as they are.
void serializePreferences(const quor::PropertyModel& preferences, quor::Archive& archive) {
    if (const quor::ArchiveScope element("preferences", archive); element) preferences.serialize(archive);
}

} // namespace

// The colour callbacks use pageList, and the property panel is a child of pages, so these members
// must keep their order of declaration.
PreferencesDialog::PreferencesDialog(wxWindow* parent, UserSettings& settings)
    : Dialog(parent, translate("Preferences"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "PreferencesDialog"),
      settings(settings),
      pageList(new wxListView(this, wxID_ANY, wxDefaultPosition, {pageListWidth, wxDefaultCoord},
                              wxLC_ICON | wxLC_SINGLE_SEL | wxBORDER_NONE, wxDefaultValidator,
                              String("listCtrl"))),
      listBackground(qwx::SmartColour(wxSYS_COLOUR_WINDOW),
                     [this](const wxColour& colour) { pageList->SetBackgroundColour(colour); }),
      listText(qwx::SmartColour(wxSYS_COLOUR_WINDOWTEXT),
               [this](const wxColour& colour) { pageList->SetForegroundColour(colour); }),
      pages(new qwx::PageContainer(this)),
      general(new qwx::SimplePropertyPanel(pages)),
      applyButton(new qwx::Button(this, translate("&Apply"), 0, wxID_APPLY)) {
    setDestroyWhenEnded(true);
    addPage(translate("General"), "cog.48x48", general);
    fillGeneralPage();
    layOut();
    selectPage(0);
    pageList->Bind(wxEVT_LIST_ITEM_SELECTED,
                   [this](wxListEvent& event) { pages->showPageAt(static_cast<int>(event.GetIndex())); });
    general->model().propertyChanged.connect(this, &PreferencesDialog::onPreferenceChanged);
    Bind(qwx::EVT_SETTINGS_CHANGED, [this](qwx::SettingsChangedEvent&) { onPreferenceChanged(); });
    applyButton->Disable();
    quor::AssignHelpId("PreferencesDialog/pageSelect", pageList);
    quor::AssignHelpId("PreferencesDialog/pages", pages);
}

void PreferencesDialog::addPage(const String& title, const String& icon, wxWindow* page) {
    // One index serves the item, its icon and its page, 0 for "General", so a page must be added
    // to all three lists together.
    const int index = pageList->GetItemCount();
    pageIcons.push_back(FindThemedPng(icon).toBitmapBundle());
    pageList->SetNormalImages(pageIcons);
    pageList->InsertItem(index, title, index);
    pages->addPage(page);
}

void PreferencesDialog::layOut() {
    auto content = qwx::SizerChain::horizontal();
    content.add(pageList, 0, wxEXPAND).add(pages, 1, wxEXPAND);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1)
        .add(qwx::createOkButton(this))
        .add(qwx::createCancelButton(this))
        .add(applyButton, 0, wxEXPAND);
    auto all = qwx::SizerChain::vertical();
    all.add(content, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(all, {640, 640}, "PreferencesDialog/geometry");
}

void PreferencesDialog::fillGeneralPage() {
    general->model().beginRebuild();
    defineUserPreferences(settings, general->model());
    general->model().endRebuild();
    general->grid().fitLabels(labelWidth);
}

void PreferencesDialog::selectPage(int index) {
    pageList->Select(index);
    // Shown directly too, since the constructor calls this before it binds the selection event.
    pages->showPageAt(index);
}

bool PreferencesDialog::selectPage(const wxWindow& page) {
    const int index = pages->indexOf(&page);
    if (index >= 0) selectPage(index);
    return index >= 0;
}

void PreferencesDialog::keepPreferences() {
    quor::ArchiveXml archive(quor::ArchiveMode::Store);
    serializePreferences(general->model(), archive);
    kept = archive.toString();
}

void PreferencesDialog::onPreferenceChanged() {
    general->refresh();
    applyButton->Enable();
}

bool PreferencesDialog::Show(bool show) {
    // Only the step from hidden to shown takes a snapshot. A repeated Show(true) would otherwise
    // replace it with values edited since.
    if (show && !IsShown()) keepPreferences();
    return Dialog::Show(show);
}

bool PreferencesDialog::TransferDataFromWindow() {
    general->grid().endEdit(true);
    // Other events may run while the progress is shown, so the dialog can be gone after the save.
    // No member may be touched until isAlive() has been checked.
    const quor::Guard self(this);
    const bool hasFailed = runGuarded(this, [this] {
        const quor::DiskWork aside([this](const auto& work) {
            runWithProgress(this, translate("Saving"), [&](quor::WorkProgress&) { work(); });
        });
        settings.saveAll();
    });
    if (hasFailed || !self.isAlive()) return false;
    qwx::SettingsChangedEvent::broadcast();
    keepPreferences();
    // Has to follow the broadcast, as this dialog's own handler for that event enables the button.
    applyButton->Disable();
    return true;
}

void PreferencesDialog::cancel() {
    // An open cell editor is dropped first, so that its text can't land on top of the restored
    // values.
    general->grid().endEdit(false);
    quor::ArchiveXml archive(quor::ArchiveMode::Load);
    archive.fromString(kept);
    serializePreferences(general->model(), archive);
    qwx::SettingsChangedEvent::broadcast();
    Dialog::cancel();
}

void PreferencesDialog::onClose(wxCloseEvent&) {
    // Takes over the text of an open cell editor, as changes stay in effect on this way out.
    general->grid().endEdit(true);
    endDialog(wxID_CLOSE);
}
