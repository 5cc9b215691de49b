#pragma once

#include <wx/bmpbndl.h>

#include "widgets/frames/dialog.h"
#include "widgets/windows/themed_colour.h"

class UserSettings;
class wxListView;

namespace qwx {
class Button;
class PageContainer;
class SimplePropertyPanel;
} // namespace qwx

/// Edits the user's preferences. Changes take effect at once. "Cancel" restores the preferences as they were
/// when the dialog was shown or last applied.
///
/// The dialog isn't modal, and deletes itself when it ends.
class PreferencesDialog final : public qwx::Dialog {
  public:
    /// The settings must outlive the dialog.
    PreferencesDialog(wxWindow* parent, UserSettings& settings);

    void selectPage(int index);
    /// Selects this page. Returns false if the dialog doesn't have it.
    bool selectPage(const wxWindow& page);

    bool Show(bool show = true) override;
    /// Saves the preferences. If that fails, shows the reason and returns false, so that the dialog stays
    /// open.
    bool TransferDataFromWindow() override;
    void cancel() override;

  protected:
    /// Closes the dialog without restoring the old preferences.
    void onClose(wxCloseEvent& event) override;

  private:
    void addPage(const quor::String& title, const quor::String& icon, wxWindow* page);
    void layOut();
    void fillGeneralPage();
    void keepPreferences();
    void onPreferenceChanged();

    UserSettings& settings;
    wxListView* const pageList;
    const qwx::ThemedColour listBackground;
    const qwx::ThemedColour listText;
    wxVector<wxBitmapBundle> pageIcons;
    qwx::PageContainer* const pages;
    qwx::SimplePropertyPanel* const general;
    qwx::Button* const applyButton;
    quor::String kept; // what "Cancel" restores, as XML
};
