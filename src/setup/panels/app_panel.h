#pragma once

#include <memory>

#include <wx/recguard.h>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "setup/panels/edit_commands.h"
#include "widgets/windows/panel.h"

class DockedWindow;
class NotifyDockedWindowEvent;
class Setup;
class SetupNode;

namespace quor {
class Archive;
class PropertyModel;
} // namespace quor

namespace qwx {
class MenuPopup;
}

/// The base class of everything that the main window shows as a page or in a docked window. A panel shows the
/// open setup, and handles the menu commands while it is active. Its title and properties are stored with the
/// layout of the windows.
class AppPanel : public qwx::Panel, public EditCommands {
  public:
    AppPanel(wxWindow* parent, const quor::String& name, long style = wxTAB_TRAVERSAL);
    ~AppPanel() override;

    /// Emitted while the panel is being destroyed.
    const quor::Signal<AppPanel*> destroying;
    const quor::Signal<const quor::String&> titleChanged;

    /// Sets the open setup, or null if none is open. Overrides must call this implementation.
    virtual void setSetup(const std::shared_ptr<Setup>& newSetup);
    const std::shared_ptr<Setup>& getSetup() const { return setup; }

    /// Returns the panel's title, or else the title of its docked window.
    const quor::String& getTitle();
    void setTitle(const quor::String& newTitle);
    /// Returns the docked window that contains the panel, or null.
    DockedWindow* dockedWindow() const;
    /// Returns the nearest panel that contains this one, or null.
    AppPanel* parentAppPanel() const;

    /// Adds the properties that the user can change.
    virtual void defineProperties(quor::PropertyModel& model);
    /// Loads the panel's properties from the archive's current element, or saves them there.
    virtual void serializeProperties(quor::Archive& archive);

    // More commands for the selection

    virtual void group() {}
    virtual void ungroup() {}
    virtual void raise() {}
    virtual void lower() {}
    virtual void raiseToTop() {}
    virtual void lowerToBottom() {}
    virtual void selectPrevious() {}
    virtual void selectNext() {}

    virtual bool canGroup() { return false; }
    virtual bool canUngroup() { return false; }
    virtual bool canRaise() { return false; }
    virtual bool canLower() { return false; }
    virtual bool canRaiseToTop() { return false; }
    virtual bool canLowerToBottom() { return false; }
    virtual bool canSelectPreviousNext() { return false; }

    // Commands for screens. A panel that doesn't override them passes them to the panel around it.

    virtual void screenClear() { askParent(&AppPanel::screenClear); }
    virtual void screenMove() { askParent(&AppPanel::screenMove); }
    virtual void screenDuplicate() { askParent(&AppPanel::screenDuplicate); }
    virtual void screenImport() { askParent(&AppPanel::screenImport); }
    virtual void screenExport() { askParent(&AppPanel::screenExport); }
    virtual void screenSelect() { askParent(&AppPanel::screenSelect); }
    virtual void screenEnable() { askParent(&AppPanel::screenEnable); }

    virtual bool canScreenClear() { return askParent(&AppPanel::canScreenClear); }
    virtual bool canScreenMove() { return askParent(&AppPanel::canScreenMove); }
    virtual bool canScreenDuplicate() { return askParent(&AppPanel::canScreenDuplicate); }
    virtual bool canScreenImport() { return askParent(&AppPanel::canScreenImport); }
    virtual bool canScreenExport() { return askParent(&AppPanel::canScreenExport); }
    virtual bool canScreenEnable() { return askParent(&AppPanel::canScreenEnable); }

    // Commands for the view

    virtual void configureView() {}
    /// Asks the user for another title.
    void renameView();
    /// Copies a picture of the panel, or of its docked window, to the clipboard.
    void takeScreenShot();
    /// `copySensor` and `pasteSensor` return false if the panel has no sensors.
    virtual bool copySensor() { return false; }
    virtual bool pasteSensor() { return false; }

    /// Selects an item of the setup and scrolls to it. False if the panel doesn't show the item.
    virtual bool showNode(const quor::RCPtr<SetupNode>&) { return false; }
    /// Returns the name of the visible page inside this panel. Empty for a panel without pages.
    virtual quor::String currentPageName() const { return {}; }
    virtual bool selectPageByName(const quor::String&) { return false; }

    bool AcceptsFocus() const override { return true; }
    /// Gives the keyboard focus to the first table or list in the panel. A text field would take the next key
    /// as input.
    void SetFocus() override;

  protected:
    /// Adds the items of the context menu. The menu isn't shown if there are none.
    virtual void addContextMenuItems(qwx::MenuPopup&) {}
    virtual void onSettingsChanged() { Refresh(); }

    wxSize DoGetBestSize() const override { return FromDIP(wxSize(200, 200)); }

  private:
    template <class Result>
    Result askParent(Result (AppPanel::*operation)());
    void onContextMenu();
    void onDockedWindow(const NotifyDockedWindowEvent& event);

    std::shared_ptr<Setup> setup;
    bool knowsSetup = false;
    quor::String title;
    wxRecursionGuardFlag askingParent = 0;
};

/// Returns the window itself if it is a panel, or the nearest panel around it. Null if there is none.
AppPanel* findAppPanel(wxWindow* window);
/// Returns the panel that gets the menu commands: the one with the keyboard focus, or else the main window's
/// page.
AppPanel* activeAppPanel();
