#pragma once

#include <functional>

#include "setup/model/setup_item.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class TextEdit;
}

/// The base of the dialogs about a group of LED rules, a rule or a condition. They aren't modal, write every
/// change at once, destroy themselves when they end, and end when their item is removed.
class LEDItemDialog : public qwx::Dialog {
  public:
    using Item = quor::RCPtr<SetupItem>;

    const Item& item() const { return edited; }
    /// Shows it in front of the other windows, also when it is open already.
    void bringUp();
    /// Stays open while the name that was entered is refused.
    void accept() override;

  protected:
    LEDItemDialog(wxWindow* parent, const quor::String& title, const quor::String& name, Item item);

    struct Naming {
        std::function<bool(const quor::String& name)> isFree;
        quor::String stepName;
        quor::String takenMessage; ///< with a placeholder for the name
    };
    /// The box shows the item's name from now on, and changes it.
    void editNameIn(qwx::TextEdit* box, Naming rules);
    /// Soon after changes of the setup, while the item is there.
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

/// The dialogs that a window has opened, one for each item.
class LEDItemDialogs {
  public:
    LEDItemDialog* findOrMake(const quor::RCPtr<SetupItem>& item,
                              const std::function<LEDItemDialog*()>& make);
    /// Takes nothing back.
    void destroyAll();

  private:
    std::vector<quor::GuardedPtr<LEDItemDialog>> dialogs;
};

/// Asks for the name of a new group or rule until the user gives a free one. Empty when he gives up.
quor::String askForGroupName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner);
quor::String askForRuleName(wxWindow* parent, const quor::RCPtr<SetupItem>& owner);
