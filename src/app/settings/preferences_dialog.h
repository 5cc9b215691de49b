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

/// Changes the user's preferences at once, and keeps them when the user says so: "Cancel" puts back what they
/// were when the dialog was shown or last applied. Nothing else of the settings is touched.
///
/// It isn't modal, and destroys itself when it ends.
class PreferencesDialog final : public qwx::Dialog {
  public:
    /// The settings must outlive the dialog.
    PreferencesDialog(wxWindow* parent, UserSettings& settings);

    void selectPage(int index);
    /// The same for the page's own window. False for any other.
    bool selectPage(const wxWindow& page);

    bool Show(bool show = true) override;
    /// Saves the preferences. When that fails, the reason is shown, and the dialog stays.
    bool TransferDataFromWindow() override;
    void cancel() override;

  protected:
    /// Leaves the preferences as they are.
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
    quor::String kept; // the preferences as XML
};
