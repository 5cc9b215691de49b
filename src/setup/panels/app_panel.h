#pragma once

#include <memory>

#include <wx/recguard.h>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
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

/// The base of everything that the main window shows as a page or a docked window. A panel follows the open
/// setup, answers the commands of the menus while it is the active one, and has a title and properties that
/// are kept with the arrangement of windows.
///
/// What a panel doesn't override does nothing, and counts as impossible.
class AppPanel : public qwx::Panel {
  public:
    AppPanel(wxWindow* parent, const quor::String& name, long style = wxTAB_TRAVERSAL);
    ~AppPanel() override;

    /// The panel is being destroyed.
    const quor::Signal<AppPanel*> destroying;
    const quor::Signal<const quor::String&> titleChanged;

    /// Called whenever another setup is open; null when there is none. A new panel has the open setup at
    /// once, and is told of it from the main loop, unless somebody has done so by then. Heirs call this one
    /// too.
    virtual void setSetup(const std::shared_ptr<Setup>& newSetup);
    const std::shared_ptr<Setup>& getSetup() const { return setup; }

    /// An untitled panel has the title of its docked window.
    const quor::String& getTitle();
    void setTitle(const quor::String& newTitle);
    /// The docked window in which the panel stands, or null.
    DockedWindow* dockedWindow() const;
    /// The next panel around this one, or null.
    AppPanel* parentAppPanel() const;

    /// Adds what the user can change of the panel.
    virtual void defineProperties(quor::PropertyModel& model);
    /// Moves what is kept of the panel out of the archive's current element, or into it.
    virtual void serializeProperties(quor::Archive& archive);

    // Commands for the selection

    virtual void selectAll() {}
    virtual void selectNone() {}
    virtual void cut() {}
    virtual void copy() {}
    virtual void paste() {}
    /// False when there was nothing to delete.
    virtual bool deleteSelection() { return false; }
    virtual void group() {}
    virtual void ungroup() {}
    virtual void raise() {}
    virtual void lower() {}
    virtual void raiseToTop() {}
    virtual void lowerToBottom() {}
    virtual void selectPrevious() {}
    virtual void selectNext() {}

    virtual bool canSelectAll() { return false; }
    virtual bool canSelectNone() { return false; }
    virtual bool canCut() { return false; }
    virtual bool canCopy() { return false; }
    virtual bool canPaste() { return false; }
    virtual bool canDelete() { return false; }
    virtual bool canGroup() { return false; }
    virtual bool canUngroup() { return false; }
    virtual bool canRaise() { return false; }
    virtual bool canLower() { return false; }
    virtual bool canRaiseToTop() { return false; }
    virtual bool canLowerToBottom() { return false; }
    virtual bool canSelectPreviousNext() { return false; }

    // Commands for the screen. What a panel leaves alone is up to the next panel around it.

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
    /// Asks for another title.
    void renameView();
    /// Puts a picture of the panel, or of its docked window, on the clipboard.
    void takeScreenShot();
    /// Both are false for panels that have no sensors.
    virtual bool copySensor() { return false; }
    virtual bool pasteSensor() { return false; }

    /// Selects an item of the setup and brings it into view. False when the panel doesn't show it.
    virtual bool showNode(const quor::RCPtr<SetupNode>&) { return false; }
    /// The page inside this one that the user sees; empty for a panel without pages.
    virtual quor::String currentPageName() const { return {}; }
    virtual bool selectPageByName(const quor::String&) { return false; }

    bool AcceptsFocus() const override { return true; }
    /// Gives the focus to the first table or list in the panel, as a field would take the next key for a new
    /// value. Without one the panel has it itself.
    void SetFocus() override;

  protected:
    /// Fills the menu that a click with the right mouse button opens. An empty one isn't shown.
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

/// The window itself, or the next panel around it; null when there is none.
AppPanel* findAppPanel(wxWindow* window);
/// The panel that commands of the menus are for: that with the keyboard's focus, else the main window's page.
AppPanel* activeAppPanel();
