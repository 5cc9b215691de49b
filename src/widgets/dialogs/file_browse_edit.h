#pragma once

#include <memory>

#include "widgets/dialogs/file_dialog.h"
#include "widgets/inputs/button_edit.h"

namespace quor {
class SettingsProperty;
}

namespace qwx {

/// A text box for the path of a file. The user can type it, drop a file, or choose one in a file dialog or
/// from the last used paths.
class FileBrowseEdit : public ButtonEdit {
  public:
    explicit FileBrowseEdit(wxWindow* parent, const quor::String& buttonLabel = "...", long style = 0);

    /// The options of the file dialog, which also hold the path of the edit.
    FileDialogOptions options;
    /// True if the box shows only the file's name. A typed name then belongs to the dialog's folder.
    bool showNameOnly = false;
    /// The extension that paths must have, such as "dbc" or "*.dbc". If it is empty, all are allowed.
    quor::String requiredExtension;

    /// Emitted when the user has entered a path, even if it is the same as before.
    const quor::Signal<const quor::String&> pathChanged;
    /// Emitted when a path is refused, as it doesn't have the required extension.
    const quor::Signal<const quor::String&> pathRejected;

    const quor::String& path() const { return options.path; }
    /// Shows a path, without emitting `pathChanged`.
    void setPath(const quor::String& path);
    void setText(const quor::String& text) override { setPath(text); }
    /// Emits the present path as if the user had entered it.
    void commit();
    void clear();
    /// Lets the user choose a file. Returns false if he cancels.
    virtual bool browse();

    /// Offers the last ten entered paths, which are stored in the settings under this key.
    void setHistoryKey(const quor::String& key);

    /// Return settings that store the path and the dialog's folder.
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
