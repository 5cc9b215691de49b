/*
 * Connects three lists, for screens, actions and effects, so that each selection decides what the
 * next list shows. A selected screen goes to both the actions model and the effects model, and a
 * selected action goes to the effects model. That model also serves as the memory of the current
 * action: when the rows of the actions change, the selection is restored from it. Meanwhile
 * `areActionsChanging` keeps selection signals from overwriting it. A new setup passes through the
 * same chain, after everything has been cleared.
 */
#include "features/events/events_tab.h"

#include "features/events/add_effect_dialog.h"
#include "screens/library/screen_library_model_renderer.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/main_window.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/bitmap_cell_renderer.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/windows/run_guarded.h"

using qwx::GenericModelEditor;

EventsTab::EventsTab(wxWindow* parent) : AppPanel(parent, "EventsTab") {
    // The lists are created from left to right, as wxWidgets takes the tab order from the order of
    // creation. `layOut` needs `actionList`, so `createActions` has to run before it.
    wxSizer* const screensColumn = createScreens();
    createActions();
    layOut(screensColumn, createEffects());
    settings.append(screens.showUnusedSetting("EventsTab/show_unused_screens"));
    // Loads only after all settings have been appended, including the splitter states that
    // `layOut` adds.
    settings.loadFromApp();
    updateButtons();
}

EventsTab::~EventsTab() {
    // Saves first, while the splitters and lists whose state is stored still exist.
    settings.saveToApp();
    // The windows are deleted after the models, and would still emit signals.
    screens.selectionChanged.disconnect(this);
    actionList->selectionChanged.disconnect(this);
    effectsEditor.grid().selectionChanged.disconnect(this);
}

wxSizer* EventsTab::createScreens() {
    wxSizer* const column = screens.create(this);
    // The handlers use only the first selected screen, so a multiple selection would be
    // misleading.
    screens.grid().setSelectionPolicy(qwx::SelectionPolicy::Single);
    screens.renderer().showEventsMarker();
    qwx::addHeaderView(screens.grid());
    quor::AssignHelpId("EventsTab/screens", &screens.grid());
    screens.selectionChanged.connect(this, &EventsTab::onScreenSelected);
    screens.grid().activatedSource.connect(this, &EventsTab::designScreen);
    return column;
}

void EventsTab::createActions() {
    // Owned by this panel as its wxWidgets parent, which deletes it; the member is only a plain
    // pointer.
    actionList = new qwx::ModelGridAuto(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME);
    actionList->setCellRenderer(new qwx::BitmapGridCellRenderer);
    // On this page only effects can be deleted; see `canDelete`.
    actionList->setDeleteKeyEnabled(false);
    actionList->setModel(&actions);
    qwx::addHeaderView(*actionList);
    quor::AssignHelpId("EventsTab/actions", actionList);
    actionList->selectionChanged.connect(this, &EventsTab::onActionSelected);
    // Stays set until `selectActionAgain` clears it, so the model must follow each of these
    // signals with `changed`. Otherwise selections would be ignored from then on.
    actions.layoutAboutToChange.connect(this, [this] { areActionsChanging = true; });
    actions.changed.connect(this, &EventsTab::selectActionAgain);
}

wxSizer* EventsTab::createEffects() {
    using enum GenericModelEditor::Option;
    wxSizer* const column = effectsEditor.create(
        this, AddButton | RemoveButton | UpButton | DownButton | Header | RemoveErasesSelection);
    effectsEditor.setModel(&effects);
    qwx::AbstractModelGrid& grid = effectsEditor.grid();
    grid.setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid.behaviour.keepsSelectionByModel = true;
    quor::AssignHelpId("EventsTab/effects", &grid);
    grid.selectionChanged.connect(this, &EventsTab::updateButtons);
    effectsEditor.button(GenericModelEditor::Action::Add)->clicked.connect(this, [this] {
        runGuarded(this, [this] { addEffects(); });
    });
    return column;
}

void EventsTab::layOut(wxSizer* screensColumn, wxSizer* effectsColumn) {
    // Four columns of one width, the last of which is empty.
    constexpr int share = 100;
    const auto split = [this](wxSizer* left, auto* right, int columnsOnLeft, const char* key) {
        auto* const layout = new qwx::SplitterLayout(this);
        layout->setPanes(left, right, qwx::SplitDirection::SideBySide);
        // The left pane counts for as many columns as are nested in it. Of a width of 400, the
        // outermost split gives 300 to the left, the next divides that into 200 and 100, and the
        // innermost divides 200 into 100 and 100.
        layout->setPaneSizes(columnsOnLeft * share, share);
        settings.append(layout->stateSetting(key));
        return layout;
    };
    wxSizer* const withActions = split(screensColumn, actionList, 1, "EventsTab/splitter/actions");
    wxSizer* const withEffects = split(withActions, effectsColumn, 2, "EventsTab/splitter/effects");
    wxSizer* const rest = qwx::SizerChain::vertical().addSpacer(0, 1).build();
    wxSizer* const all = split(withEffects, rest, 3, "EventsTab/splitter/main");
    SetSizer(qwx::SizerChain::vertical().add(all, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
}

void EventsTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Clears all lists first, so that nothing of the old setup is left when the new one is read.
    effectsEditor.grid().clearSelection();
    actionList->clearSelection();
    screens.setSetup(nullptr);
    effects.setAction(std::nullopt);
    AppPanel::setSetup(newSetup);
    effects.setSetup(newSetup);
    actions.setSetup(newSetup);
    // The screens come last. A selection that they signal runs `onScreenSelected`, which sets the
    // screen in both models, and these must have the new setup by then.
    screens.setSetup(newSetup);
    updateButtons();
}

bool EventsTab::showNode(const quor::RCPtr<SetupNode>& node) {
    auto* const event = dynamic_cast<SetupItem*>(node.get());
    // A null node fails the cast and ends here too. False means that this page can't show the
    // node.
    if (!event || !event->isValid() || event->getTid() != TID_KEYPAD_EVENT) return false;
    const auto screen = event->getParent()->getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
    // Unused screens can be hidden, so the screen has to be listed before it can be selected.
    screens.listAlways({screen});
    screens.selectPageIds({screen});
    // Looked up only now, because selecting the screen passes it to both models through
    // `onScreenSelected`.
    const int action = actions.rowOf(actions.actionOf(*event));
    // Still a success, as the event's screen is shown.
    if (action < 0) return true;
    actionList->setSelection(quor::ModelSelection(actions.index(action, 0)));
    actionList->ensureVisible(action, -1);
    // Comes after the selection of the action, which decides what effects the model has rows for.
    if (const int effect = effects.rowOfEvent(*event); effect >= 0)
        effectsEditor.grid().setSelection(quor::ModelSelection(effects.index(effect, 0)));
    return true;
}

void EventsTab::onScreenSelected() {
    const std::vector<uint16_t> selected = screens.selectedPageIds();
    const auto screen = selected.empty() ? std::nullopt : std::optional(selected.front());
    // Cleared before the model changes, so that selected rows don't carry over to effects of
    // another screen.
    effectsEditor.grid().clearSelection();
    // Goes before the actions: if their model signals a change, `selectActionAgain` runs and
    // already uses the effects model.
    effects.setScreen(screen);
    actions.setScreen(screen);
    updateButtons();
}

void EventsTab::designScreen() {
    const std::vector<uint16_t> selected = screens.selectedPageIds();
    // The entry for all screens has no page of its own to design, and the main window may not
    // exist.
    if (selected.empty() || selected.front() == PAGE_ALL_SCREENS || !MainWindow::instance()) return;
    if (const auto page = getPageItem(*getSetup(), selected.front())) MainWindow::instance()->showNode(page);
}

void EventsTab::onActionSelected() {
    // While rows move, the selected row may stand for another action. Passing that on would
    // overwrite the action that `selectActionAgain` has to find.
    if (areActionsChanging) return;
    const std::optional<EventActionEntry> action = actions.entryAt(actionList->selection().first().row());
    // Selecting the same action again, as after a change of rows, keeps the selected effects.
    if (action != effects.action()) effectsEditor.grid().clearSelection();
    effects.setAction(action);
    updateButtons();
}

/// Selects the action again, as added or removed channels may have changed its row.
void EventsTab::selectActionAgain() {
    const int row = effects.action() ? actions.rowOf(*effects.action()) : -1;
    if (row < 0) {
        actionList->clearSelection();
    } else if (row != actionList->selection().first().row()) {
        // If a channel added above moves the action from row 3 to row 4, row 4 is selected.
        actionList->setSelection(quor::ModelSelection(actions.index(row, 0)));
    }
    // Cleared only after the selection is right. The signals until then were ignored, so the
    // handler is called directly to catch up.
    areActionsChanging = false;
    onActionSelected();
}

void EventsTab::updateButtons() {
    using enum GenericModelEditor::Action;
    effectsEditor.setButtonEnabled(Add, effects.canAdd());
    for (const auto button : {Remove, Up, Down})
        effectsEditor.setButtonEnabled(button, !effectsEditor.selection().isEmpty());
}

void EventsTab::addEffects() {
    if (!effects.canAdd()) return;
    // The modal dialog runs its own event loop, in which this panel may be destroyed or get
    // another setup. The checks after it run in that order, since `getSetup` may only be called on
    // a living panel. The shared pointer keeps the setup alive for the dialog.
    const quor::Guard self(this);
    const std::shared_ptr<Setup> setup = getSetup();
    AddEffectDialog dialog(this, setup);
    if (dialog.ShowModal() == wxID_OK && self.isAlive() && getSetup() == setup)
        effects.addEffects(dialog.selectedEffects());
}

bool EventsTab::canDelete() {
    // Requires the focus, so that a delete command given in another list doesn't remove effects.
    return effectsEditor.grid().isFocusInside() && !effectsEditor.selection().isEmpty();
}

bool EventsTab::deleteSelection() {
    return canDelete() && effectsEditor.grid().eraseSelection();
}
