#pragma once

#include <functional>

#include "setup/model/setup_item.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class TextEdit;
}

/// The base of the dialogs for a group of LED rules, a rule or a condition. They aren't modal, and store
/// every change at once. They close when their item is removed, and delete themselves.
class LEDItemDialog : public qwx::Dialog {
  public:
    using Item = quor::RCPtr<SetupItem>;

    const Item& item() const { return edited; }
    /// Shows the dialog in front of other windows.
    void bringUp();
    /// Closes the dialog, unless the name that was entered is refused.
    void accept() override;

  protected:
    LEDItemDialog(wxWindow* parent, const quor::String& title, const quor::String& name, Item item);

    struct Naming {
        std::function<bool(const quor::String& name)> isFree;
        quor::String stepName;
        quor::String takenMessage; ///< contains a placeholder for the name
    };
    /// Makes the text field show and edit the item's name.
    void editNameIn(qwx::TextEdit* box, Naming rules);
    /// Called soon after changes of the setup, if the item still exists.
    virtual void update() {}

  private:
    void onSetupChanged();
    void storeName();
    void refuseName();

    const Item edited;
    SetupWatcher watcher;
    qwx::TextEdit* nameBox = nullptr;
    Naming naming;
    quor::String shownName;
    bool isRefusing = false;
};

/// The dialogs that a window has opened, at most one for each item.
class LEDItemDialogs {
  public:
    LEDItemDialog* findOrMake(const quor::RCPtr<SetupItem>& item,
                              const std::function<LEDItemDialog*()>& make);
    /// Closes all dialogs. Their changes stay.
    void destroyAll();

  private:
    std::vector<quor::GuardedPtr<LEDItemDialog>> dialogs;
};

/// Ask for an unused name for a new group or rule. Empty if the user cancels.
quor::String askForGroupName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner);
quor::String askForRuleName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner);
