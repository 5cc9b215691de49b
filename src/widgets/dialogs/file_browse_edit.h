#pragma once

#include <memory>

#include "widgets/dialogs/file_dialog.h"
#include "widgets/inputs/button_edit.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

/// A text box for the path of a file, which is typed, dropped, or chosen in a file dialog or from the paths
/// that were used last.
class FileBrowseEdit : public ButtonEdit {
  public:
    explicit FileBrowseEdit(wxWindow* parent, const quor::String& buttonLabel = "...", long style = 0);

    /// What the dialog asks. Its path is that of the edit.
    FileDialogOptions options;
    /// Whether the box shows the file's name alone. Names that are typed there belong to the dialog's folder.
    bool showNameOnly = false;
    /// Refuses paths with another extension, but for those that are typed whole. It may be a pattern such as
    /// "*.dbc"; empty for any.
    quor::String requiredExtension;

    /// The user has entered a path, be it the same.
    const quor::Signal<const quor::String&> pathChanged;
    /// A path has another extension than the required one. The edit keeps the one it has.
    const quor::Signal<const quor::String&> pathRejected;

    const quor::String& path() const { return options.path; }
    /// Shows the path, which isn't entered by that.
    void setPath(const quor::String& path);
    void setText(const quor::String& text) override { setPath(text); }
    /// Takes the path as entered.
    void commit();
    void clear();
    /// Lets the user choose. False when they don't.
    virtual bool browse();

    /// Offers the ten paths that were entered last. They are remembered under the key in the settings.
    void setHistoryKey(const quor::String& key);

    /// Both remember under a key. The edit may die first.
    std::shared_ptr<quor::SettingsProperty> fileNameSetting(const quor::String& key);
    std::shared_ptr<quor::SettingsProperty> directorySetting(const quor::String& key);

  private:
    void enter(const quor::String& path);
    void onTyped(const quor::String& text);
    void showHistory();

    quor::String historyKey;
    Button* historyButton = nullptr;
};

} // namespace qwx
