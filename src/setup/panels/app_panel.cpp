/*
 * Gives panels their shared behaviour: they follow the open setup, share their title with the
 * docked window, store their properties and pass on commands. The setup arrives through setSetup,
 * either from the signal of CurrentSetup, while loading, or from a call that the constructor
 * posts. Renaming, editing the property and loading all change the title through setTitle, which
 * also updates the docked window.
 */
#include "setup/panels/app_panel.h"

#include <wx/textentry.h>

#include "docking/dock_events.h"
#include "docking/dock_panel.h"
#include "docking/docked_window.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/archive/archive_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/main_window.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/desktop/window_capture.h"
#include "widgets/dialogs/custom_dialog.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/properties/property_model.h"
#include "widgets/properties/string_policies.h"
#include "widgets/windows/app.h"
#include "widgets/windows/settings_changed_event.h"

namespace {

// Searches depth first, in the order of the children. A hidden or disabled child is skipped with
// everything inside it, so that a table on an invisible page isn't chosen. Dialogs are skipped as
// top-level windows.
wxWindow* findTable(const wxWindow& window) {
    for (wxWindow* const child : window.GetChildren()) {
        if (!child->IsShown() || !child->IsEnabled() || child->IsTopLevel()) continue;
        if (dynamic_cast<qwx::AbstractGrid*>(child)) return child;
        if (wxWindow* const table = findTable(*child)) return table;
    }
    return nullptr;
}

} // namespace

AppPanel::AppPanel(wxWindow* parent, const quor::String& name, long style)
    : Panel(parent, style, name), setup(CurrentSetup::instance().get()) {
    SetMinSize(wxSize(10, 10));
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent& event) {
        // Text fields have context menus of their own, which open if the event is skipped.
        if (dynamic_cast<wxTextEntryBase*>(event.GetEventObject())) return event.Skip();
        onContextMenu();
    });
    Bind(qwx::EVT_SETTINGS_CHANGED, [this](qwx::SettingsChangedEvent&) { onSettingsChanged(); });
    Bind(EVT_NOTIFY_DOCKED_WINDOW, [this](NotifyDockedWindowEvent& event) { onDockedWindow(event); });
    CurrentSetup::instance().changed.connect(
        this, [this](const std::shared_ptr<Setup>& current) { setSetup(current); });
    // Waits until the derived class has been constructed.
    qwx::App::postToMainThread(this, [this] {
        // Does nothing if the signal or serializeProperties has already called setSetup, so that
        // the panel doesn't get its first setup twice.
        if (setup && !knowsSetup) setSetup(CurrentSetup::instance().get());
    });
}

void AppPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    setup = newSetup;
    knowsSetup = true;
}

AppPanel::~AppPanel() {
    // The derived class is already destroyed here, so receivers may use the pointer only as an
    // AppPanel.
    destroying.emit(this);
}

const quor::String& AppPanel::getTitle() {
    if (title.empty()) {
        if (const DockedWindow* window = findDockedWindow(this))
            title = window->windows().findWindow(this)->title;
    }
    return title;
}

void AppPanel::setTitle(const quor::String& newTitle) {
    // Must be compared before the assignment, which makes both equal. The docked window gets even
    // an unchanged title, but the signal is only for a different one.
    const bool isOther = newTitle != title;
    title = newTitle;
    if (DockedWindow* window = findDockedWindow(this))
        window->setWindowTitle(window->windows().findWindow(this), newTitle);
    if (isOther) titleChanged.emit(newTitle);
}

/// Makes a closed panel keep its place in the layout, also in older stored layouts.
void AppPanel::onDockedWindow(const NotifyDockedWindowEvent& event) {
    event.info()->attributes |= DockedWindowNonDestructiveClose;
    if (!title.empty()) event.dockedWindow()->setWindowTitle(event.info(), title);
}

DockedWindow* AppPanel::dockedWindow() const {
    return findHostingDockedWindow(this);
}

AppPanel* AppPanel::parentAppPanel() const {
    // Starts at the parent, as findAppPanel would otherwise return this panel itself.
    return findAppPanel(GetParent());
}

void AppPanel::defineProperties(quor::PropertyModel& model) {
    auto description = std::make_shared<const quor::PropertyDescription>(
        "title", quor::translate("Title"), quor::translate("The title of the window."));
    model.addProperty(
        quor::makeAccessorProperty(quor::objectAccessor(this, &AppPanel::getTitle, &AppPanel::setTitle),
                                   std::move(description), quor::StringPropertyPolicy()),
        model.getOrAddCategory("appearance", quor::translate("Appearance")));
}

void AppPanel::serializeProperties(quor::Archive& archive) {
    // Loading can come before the call that the constructor posts, and an override of
    // defineProperties may need the setup.
    if (archive.isLoading()) setSetup(CurrentSetup::instance().get());
    quor::PropertyModel model;
    defineProperties(model);
    if (const quor::ArchiveScope scope("properties", archive); scope) model.serialize(archive);
}

// The SetFocus of a wxPanel would pass the focus on to a child, which could be a text field.
// SetFocusIgnoringChildren keeps it on the panel.
void AppPanel::SetFocus() {
    wxWindow* const table = findTable(*this);
    if (table)
        table->SetFocus();
    else
        SetFocusIgnoringChildren();
}

/// Calls a function of the panel around this one. Ignores recursive calls.
template <class Result>
Result AppPanel::askParent(Result (AppPanel::*operation)()) {
    // Each panel has its own flag. It ends the loop that would arise if an outer panel passed the
    // command back to this one. Then, or without an outer panel, a bool query returns false.
    const wxRecursionGuard guard(askingParent);
    AppPanel* const next = guard.IsInside() ? nullptr : parentAppPanel();
    return next ? (next->*operation)() : Result();
}
// The header calls this template without its body, so each result type that is used there must be
// instantiated here.
template void AppPanel::askParent(void (AppPanel::*)());
template bool AppPanel::askParent(bool (AppPanel::*)());

void AppPanel::onContextMenu() {
    // Commands go to the active panel, which is found by the focus. So the focus must move here
    // before the actions are updated.
    if (activeAppPanel() != this) SetFocus();
    if (MainWindow* window = MainWindow::instance()) window->updateActions();
    qwx::MenuPopup menu;
    addContextMenuItems(menu);
    if (menu.GetMenuItemCount() > 0) qwx::popUpContextMenu(*this, menu);
}

void AppPanel::renameView() {
    const auto answer = qwx::CustomDialog::editText(
        quor::translate("Enter a new title for the window:"), getTitle(), {},
        {{.id = wxID_OK, .label = quor::translate("&OK"), .flags = qwx::DialogButton::Default},
         {.id = wxID_CANCEL, .label = quor::translate("&Cancel")}});
    if (answer) setTitle(quor::String::fromTrimmed(*answer));
}

void AppPanel::takeScreenShot() {
    const DockedWindow* host = dockedWindow();
    wxWindow* const shown = host && host->panelWindow() ? host->panelWindow() : this;
    qwx::copyWindowImageToClipboard(*shown);
}

AppPanel* findAppPanel(wxWindow* window) {
    for (; window; window = window->GetParent())
        if (auto* const panel = dynamic_cast<AppPanel*>(window)) return panel;
    return nullptr;
}

AppPanel* activeAppPanel() {
    // The focus may be outside of all panels. Then the page of the main window counts, or null
    // without a main window.
    if (AppPanel* const focused = findAppPanel(wxWindow::FindFocus())) return focused;
    const MainWindow* const window = MainWindow::instance();
    return window ? window->currentPage() : nullptr;
}
