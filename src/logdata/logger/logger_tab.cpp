/*
 * Builds the logging page and moves data between its controls and the setup. A change isn't shown
 * at once: the watcher and `write` set `isStale`, and the idle handler calls `refresh` when the
 * page is on screen. Check boxes, pickers, buttons and the rate menu edit through `write`, which
 * does nothing while `updating` is held, so values that `refresh` puts into controls don't come
 * back as edits. The page may be destroyed while a dialog or menu is open, hence the quor::Guard
 * checks.
 */
#include "logdata/logger/logger_tab.h"

#include <algorithm>

#include <wx/gbsizer.h>
#include <wx/settings.h>
#include <wx/stopwatch.h>
#include <wx/utils.h>

#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "logdata/logger/logger_setup_file.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/panels/main_window.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

constexpr int logRateColumn = LoggerChannelModelTraits::RateColumn;

// Places a trigger picker in the grid of `createTriggerControls`. The check boxes and dividers
// take rows 0, 1 and 3 there, so `row` must avoid these.
struct TriggerPickerRow {
    LoggerSetup::Trigger trigger;
    int row;
    const char* labelKey;
    const char* pickerKey;
};

// `createTriggerControls` and `refresh` walk this table in step with `triggerPickers`, so its
// length must match that array, and its order decides which picker shows which trigger.
constexpr TriggerPickerRow triggerPickerRows[] = {
    {LoggerSetup::Trigger::Single, 2, "LoggerTab/triggerSingleLabel", "LoggerTab/triggerSingleChannel"},
    {LoggerSetup::Trigger::Start, 4, "LoggerTab/triggerLabelStart", "LoggerTab/triggerChannelStart"},
    {LoggerSetup::Trigger::Stop, 5, "LoggerTab/triggerLabelStop", "LoggerTab/triggerChannelStop"},
};

// Takes off whole days first and splits the rest into a clock time. A run time of 90061 seconds is
// 1 day and 3661 seconds, shown as 1d:1h:1m:1s. A rate of 1536 bytes per second is shown as 1.50.
String logRunTimeText(const RecordTable& table) {
    const auto days = std::chrono::floor<std::chrono::days>(table.runTime());
    const std::chrono::hh_mm_ss rest(table.runTime() - days);
    return translate("Run time: %0d:%1h:%2m:%3s  -  Log Rate: %4kBytes/s")
        .arg(days.count())
        .arg(rest.hours().count())
        .arg(rest.minutes().count())
        .arg(rest.seconds().count())
        .arg(quor::formatDouble(double(table.bytesPerSecond()) / 1024, 'f', 2));
}

bool isRateMenuKey(const wxKeyEvent& event) {
    return event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
}

} // namespace

// ---- Making the windows

LoggerTab::LoggerTab(wxWindow* parent) : AppPanel(parent, "LoggerTab") {
    constexpr int usualWidth = 800, besideColumns = 30;
    auto* const splitter = new qwx::Splitter(this);
    auto* const content = withHelpId("LoggerTab/channels", new qwx::Panel(splitter));
    warning = new qwx::IconLabel(content, FindThemedPng("warning"),
                                 translate("The attached display does not support logging"));
    warning->Hide();
    wxSizer* const table = createTable(content);

    auto column = SizerChain::vertical();
    column.add(withHelpId("LoggerTab/triggerBox", new qwx::LabelDivider(content)), 0, wxEXPAND)
        .add(createTriggerControls(content), 0, wxEXPAND)
        .add(withHelpId("LoggerTab/logSetupBox", new qwx::LabelDivider(content)), 0, wxEXPAND)
        .add(createFileButtons(content), 0, wxEXPAND);
    wxSizer* const controls = column.build();
    runTime = withHelpId("LoggerTab/runTimeLabel", new qwx::Label(content, translate("Run Time")));
    content->SetSizer(SizerChain::vertical()
                          .add(warning, 0, wxEXPAND)
                          .add(SizerChain::horizontal().add(table, 1, wxEXPAND).add(controls), 1, wxEXPAND)
                          .add(runTime, 0, wxEXPAND)
                          .build());

    splitter->split(content, new qwx::Panel(splitter), qwx::SplitDirection::SideBySide);
    // With large fonts, the columns need more than the usual width.
    const int columnsWidth = editor.grid().columnAxis().itemStart(model.columnCount());
    splitter->panes().setMinimumPaneSize(0); // the empty pane may vanish in a narrow window
    // With columns of 900 pixels and controls of 300, the first pane gets 900 + 30 + 300 = 1230
    // pixels instead of 800.
    splitter->panes().setPaneSizes(
        std::max(usualWidth, columnsWidth + besideColumns + controls->GetMinSize().x), -1);
    SetSizer(SizerChain::vertical().add(splitter, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    settings.append(splitter->stateSetting("LoggerTab/splitter/main"));
    settings.append(editor.stateSetting("LoggerTab/channels"));
    // Loaded after the default sizes are set, so that a saved layout wins over them.
    settings.loadFromApp();

    // Sets a flag instead of reading, so that a burst of changes costs one `refresh`. The wake-up
    // is needed because wx sends idle events after other events, and none may follow.
    watcher.changed.connect(this, [this] {
        isStale = true;
        wxWakeUpIdle();
    });
    // A hidden page keeps `isStale`, and catches up at the first idle event after it is shown.
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        if (isStale && IsShownOnScreen()) refresh();
    });
    if (MainWindow* const window = MainWindow::instance()) {
        window->canDisplayLogChanged.connect(this, &LoggerTab::setLoggingSupported);
        warning->Show(!window->canDisplayLog());
    }
}

LoggerTab::~LoggerTab() {
    // Must come before the windows are destroyed, since the settings hold the state of the
    // splitter and the table.
    settings.saveToApp();
    // Destroys the windows now. The base class would do that after the members that they use are gone.
    const wxRecursionGuard closing(updating);
    // `updating` is held here, so a control that signals a change while it is destroyed can't
    // start an edit.
    DestroyChildren();
}

wxSizer* LoggerTab::createTable(wxWindow* parent) {
    using Editor = qwx::GenericModelEditor;
    constexpr int narrowestColumn = 120;
    constexpr int nameWidth = 280; // the whole free width, since many CAN signals have long names
    wxSizer* const sizer = editor.create(parent, Editor::Header | Editor::Sortable | Editor::PlainGrid);
    editor.setModel(&model);
    editor.setCellRenderer(new qwx::ModelTraitsRenderer(model));

    qwx::AbstractModelGrid& grid = *withHelpId("LoggerTab/channelsGrid", &editor.grid());
    grid.setSelectionMode(qwx::SelectionMode::CellOrRows);
    grid.setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid.setResizeMargin(1);
    grid.setMinimumColumnWidth(narrowestColumn);
    grid.look.setAlternateRowColour(qwx::SmartColour("Preferences/AltRowColour"));
    grid.look.setAlternateRows(true);
    // Measures the sample text of a column, with four spaces as a margin. The name column gets its
    // fixed width after the loop, which would otherwise replace it.
    for (int number = 0; const auto& column : model.traits().columns)
        grid.setColumnWidth(number++, grid.GetTextExtent(column.sizeText + "    ").x);
    grid.setColumnWidth(LoggerChannelModelTraits::NameColumn, nameWidth);

    // With wxDefaultPosition, wx opens the menu at the mouse pointer.
    grid.rightClicked.connect(this, [this] { showRateMenu(wxDefaultPosition); });
    grid.viewport().Bind(wxEVT_LEFT_DOWN, &LoggerTab::onPress, this);
    // wx reports the second press of a double click as this event instead of wxEVT_LEFT_DOWN, so
    // `onPress` needs both.
    grid.viewport().Bind(wxEVT_LEFT_DCLICK, &LoggerTab::onPress, this);
    grid.viewport().Bind(wxEVT_LEFT_UP, &LoggerTab::onRelease, this);
    grid.viewport().Bind(wxEVT_KEY_DOWN, &LoggerTab::onKeyDown, this);
    grid.viewport().Bind(wxEVT_KEY_UP, &LoggerTab::onKeyUp, this);
    grid.setDeleteKeyEnabled(true);
    return sizer;
}

wxSizer* LoggerTab::createTriggerControls(wxWindow* parent) {
    constexpr int gap = 5;
    auto* const sizer = new wxGridBagSizer(gap, gap);
    logAlways = withHelpId("LoggerTab/triggerLogAlways", new qwx::CheckBox(parent));
    loopLogging = withHelpId("LoggerTab/loopLogging", new qwx::CheckBox(parent));
    logAlways->clicked.connect(this, [this](bool isOn) { write([&] { logger.setLogAlways(isOn); }); });
    loopLogging->clicked.connect(this, [this](bool isOn) { write([&] { logger.setLoopLogging(isOn); }); });
    sizer->Add(logAlways, {0, 0});
    sizer->Add(loopLogging, {0, 1});
    for (const int row : {1, 3}) sizer->Add(new qwx::LabelDivider(parent), {row, 0}, {1, 2}, wxEXPAND);

    for (size_t number = 0; const TriggerPickerRow& row : triggerPickerRows) {
        sizer->Add(withHelpId(row.labelKey, new qwx::Label(parent)), {row.row, 0}, {1, 1},
                   wxALIGN_CENTER_VERTICAL);
        auto* const picker = withHelpId(row.pickerKey, new ChannelPicker(parent));
        picker->SetMinSize({GetTextExtent(String("XXXXXXXXXXXXXXXXXXXXXXXXXXXX")).x + 8, wxDefaultCoord});
        // The picker and the trigger are captured by value, because the handler runs after this
        // loop has ended.
        picker->channelChanged.connect(this, [this, picker, trigger = row.trigger] {
            write([&] { logger.setTrigger(trigger, picker->selectedChannelItem()); });
        });
        sizer->Add(picker, {row.row, 1}, {1, 1}, wxEXPAND);
        triggerPickers[number++] = picker;
    }
    sizer->AddGrowableCol(1);
    return sizer;
}

wxSizer* LoggerTab::createFileButtons(wxWindow* parent) {
    auto row = SizerChain::horizontal();
    // Wraps a command in `write`. Without an editable setup the command doesn't run, and after it
    // the page is read again even if the user has cancelled.
    const auto add = [&](const char* key, const qwx::Icon& icon, void (LoggerTab::*command)()) {
        auto* const button = withHelpId(key, new qwx::Button(parent, icon));
        button->clicked.connect(this, [this, command] { write([&] { (this->*command)(); }); });
        row.add(button, 1);
    };
    add("LoggerTab/logSetupSave", FindThemedPng("save"), &LoggerTab::saveRates);
    add("LoggerTab/logSetupLoad", FindThemedPng("folder-open"), &LoggerTab::loadRates);
    add("LoggerTab/logSetupMerge", FindThemedPng("plus"), &LoggerTab::mergeRates);
    add("LoggerTab/logSetupClear", FindThemedPng("delete"), &LoggerTab::clearRates);
    return row.build();
}

// ---- Showing the setup

void LoggerTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Comes first, because `editedSetup` asks the base class for the setup.
    AppPanel::setSetup(newSetup);
    Setup* const setup = editedSetup();
    logger.setSetup(setup ? newSetup : nullptr);
    watcher.watch(setup);
    // Drops the old rows at once, since `refresh` may run much later if the page is hidden.
    model.clear();

    const wxRecursionGuard filling(updating);
    const auto channels =
        setup && setup->getDisplayType().hasLogging ? setup->findPart<UnifiedChannelModel>() : nullptr;
    // `updating` is held, so clearing a picker isn't taken as an edit that removes the trigger
    // from the new setup. Without a logger in the display, the pickers get no model.
    for (ChannelPicker* const picker : triggerPickers) {
        picker->clearChannel();
        picker->setModel(channels ? channels->getChannelFilterModel(ChannelFlag::Numeric) : nullptr);
    }
    isStale = true;
    wxWakeUpIdle();
}

// A locked setup counts as none. The pointer is not owning, so ask again after a dialog instead of
// keeping it.
Setup* LoggerTab::editedSetup() const {
    return getSetup() && getSetup()->getSetupKind() != Setup::Kind::Locked ? getSetup().get() : nullptr;
}

bool LoggerTab::showNode(const quor::RCPtr<SetupNode>& node) {
    return node && editedSetup() && node == logger.location();
}

// Clears `isStale` first, so that a change reported during the reading causes another pass instead
// of being lost. The same record table serves the rows, the check for a missing start and the run
// time, so these agree.
void LoggerTab::refresh() {
    isStale = false;
    const wxRecursionGuard filling(updating);
    Setup* const setup = editedSetup();
    qwx::AbstractModelGrid& grid = editor.grid();
    const RecordTable table = logger.recordTable();
    // The selection passes through `read`, since the rows may differ afterwards. It is set only if
    // it has changed.
    const quor::ModelSelection selection = model.read(setup, table, grid.modelSelection());
    if (selection != grid.modelSelection()) grid.setModelSelection(selection);

    logAlways->SetValue(logger.isLogAlways());
    loopLogging->SetValue(logger.isLoopLogging());
    for (size_t number = 0; const TriggerPickerRow& row : triggerPickerRows)
        triggerPickers[number++]->setChannelItem(logger.trigger(row.trigger),
                                                 logger.lostTrigger(row.trigger));
    const String problem =
        logger.lacksStart(table) ? translate("Nothing starts the logger") + "  -  " : String();
    runTime->SetLabel(problem + logRunTimeText(table));
}

void LoggerTab::setLoggingSupported(bool isSupported) {
    warning->Show(!isSupported);
    warning->GetParent()->Layout();
}

/// Runs an edit, and then shows the setup again. This is needed even if the edit has changed nothing, since
/// the user may have changed a control.
void LoggerTab::write(const std::function<void()>& edit) {
    // Held while the page fills its own controls, whose signals must not be written back.
    if (updating) return;
    const quor::Guard self(this);
    if (editedSetup()) runGuarded(this, edit);
    // The edit may have opened a dialog during which the page was destroyed, so no member may be
    // touched before this check.
    if (self.isAlive()) isStale = true;
}

// ---- The table

void LoggerTab::selectAll() {
    // Indexes must belong to the model that the grid shows. Column -1 stands for whole rows. An
    // empty table is ruled out, because its last row would be -1.
    const quor::Model* const shown = editor.grid().model();
    if (canSelectAll())
        editor.grid().setSelection({shown->index(0, -1), shown->index(shown->rowCount() - 1, -1), shown});
}

bool LoggerTab::canSelectNone() {
    return !editor.selection().isEmpty();
}

void LoggerTab::selectNone() {
    editor.grid().clearSelection();
}

/// Keeps a press on a selected rate from the table, which would select only that cell.
void LoggerTab::onPress(wxMouseEvent& event) {
    qwx::AbstractModelGrid& grid = editor.grid();
    // Adds the scroll offset: a press at y = 30 in a table scrolled down by 200 pixels is looked
    // up at 230.
    const quor::ModelIndex cell = grid.indexAt(event.GetPosition() + grid.viewOriginPixels());
    const bool wantsMenu =
        !event.HasAnyModifiers() && cell.column() == logRateColumn && grid.selection().contains(cell);
    // Kept for `onRelease`. A press elsewhere clears it, so that the next release goes on to the
    // table.
    pressedRow = wantsMenu ? std::optional(cell.row()) : std::nullopt;
    // An event that isn't skipped ends here, so a selection of many rows survives the press. The
    // table then doesn't take the focus itself, which is why it is set below.
    event.Skip(!wantsMenu);
    if (wantsMenu) grid.SetFocus();
}

void LoggerTab::onRelease(wxMouseEvent& event) {
    const std::optional<int> row = std::exchange(pressedRow, std::nullopt);
    event.Skip(!row);
    // Posted instead of called, so that the release is fully handled before the menu starts its
    // own event loop.
    if (row) qwx::App::postToMainThread(this, [this, row] { showRateMenuAfterClick(*row); });
}

void LoggerTab::onKeyDown(wxKeyEvent& event) {
    // Another key, or Enter with a modifier, withdraws a pending Enter. Thus `onKeyUp` ignores a
    // release whose press went elsewhere, such as an Enter that closed a dialog.
    isEnterPending = isRateMenuKey(event) && !event.HasAnyModifiers();
    const quor::ModelIndex first = editor.selection().first();
    // Escape shrinks the selection to its first item and stops here. Without a selection it is
    // passed on like other keys.
    if (event.GetKeyCode() != WXK_ESCAPE || !first.isValid()) return event.Skip();
    editor.grid().setSelection(quor::ModelSelection(first));
}

/// Opens the menu when Enter is released. A menu that opened while Enter is down would take the key as the
/// choice of its first rate.
void LoggerTab::onKeyUp(wxKeyEvent& event) {
    if (!isRateMenuKey(event)) return event.Skip();
    const quor::ModelIndex first = editor.selection().first();
    // A selection of whole rows has a negative column, so the menu opens at the rate instead.
    if (std::exchange(isEnterPending, false) && first.isValid())
        showRateMenuAt(first.row(), first.column() < 0 ? logRateColumn : first.column());
}

/// Shows the rate menu, and shows it again if a double click has closed it, or has chosen a rate.
void LoggerTab::showRateMenuAfterClick(int row) {
    const quor::Guard self(this);
    const wxPoint pointer = wxGetMousePosition();
    const wxStopWatch sinceClick;
    // If the system's double-click time is 500 ms, a second click after 200 ms with the pointer at
    // rest counts, and one after 600 ms doesn't. GetMetric returns -1 where the system doesn't
    // know the time, and then nothing counts.
    const auto isDoubleClick = [&] {
        return sinceClick.Time() < wxSystemSettings::GetMetric(wxSYS_DCLICK_MSEC) &&
               wxGetMousePosition() == pointer;
    };
    // The first menu ignores a choice that looks like the second half of a double click, and
    // returns false. The second menu has no such test, so a choice in it holds.
    if (!showRateMenuAt(row, logRateColumn, isDoubleClick) && isDoubleClick() && self.isAlive())
        showRateMenuAt(row, logRateColumn);
}

/// Returns true if a rate was chosen, or if a key has closed the menu.
bool LoggerTab::showRateMenuAt(int row, int column, const std::function<bool()>& isMistake) {
    const qwx::AbstractModelGrid& grid = editor.grid();
    // The row was noted in an earlier event, and the table may have become shorter since.
    if (row >= grid.rowCount()) return false;
    const wxPoint corner = grid.cellClientRect(row, column).GetBottomLeft();
    // If the cell is scrolled out of view, the menu opens at the top edge of the viewport, at the
    // rate column.
    const bool isVisible = grid.viewport().GetClientRect().Contains(corner);
    return showRateMenu(isVisible ? corner : wxPoint(grid.cellClientRect(row, logRateColumn).x, 0),
                        isMistake);
}

bool LoggerTab::showRateMenu(wxPoint position, const std::function<bool()>& isMistake) {
    if (editor.selection().isEmpty()) return false;
    bool isAnswered = false;
    qwx::MenuPopup menu;
    for (const LogRateChoice& choice : logRateChoices())
        menu.append(choice.text, [&, code = choice.code] {
            // An ignored choice leaves `isAnswered` false, which lets `showRateMenuAfterClick`
            // open the menu again. If the menu was closed by a key before this runs, `isAnswered`
            // is already true, and a quick choice by keyboard counts.
            if (!isAnswered && isMistake && isMistake()) return;
            isAnswered = true;
            setSelectedRates(code);
        });
    menu.Bind(wxEVT_MENU_CLOSE, [&](wxMenuEvent& event) {
        event.Skip();
        isAnswered |= qwx::gtk::isHandlingKey();
    });
    // Returns after the menu has closed, so its handlers may refer to local variables.
    editor.grid().viewport().PopupMenu(&menu, position);
    return isAnswered;
}

void LoggerTab::setSelectedRates(uint8_t code) {
    write([&] { model.setRates(editor.grid().modelSelection().rowsInOrder(), code); });
}

// ---- Files of rates

std::optional<String> LoggerTab::askForFile(const String& title, bool isToSave) {
    // Saving, loading and merging share this key, so a dialog starts in the folder of the file
    // chosen last.
    const String folderKey = "logsetup";
    const String ownFiles = translate("Log Setups (*.dashlogsetup)|*.dashlogsetup");
    qwx::FileDialogOptions dialog{
        .message = title,
        .directory = quor::getLastFolder(folderKey, {}),
        .wildcard = isToSave ? ownFiles : String(ownFiles + translate("|All Files (*.*)|*.*")),
        .style = isToSave ? wxFD_SAVE | wxFD_OVERWRITE_PROMPT : wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    const quor::Guard self(this);
    // The folder is remembered only after a choice, and only if the page still exists.
    if (!dialog.show(this) || !self.isAlive()) return std::nullopt;
    quor::setLastFolder(folderKey, quor::parentPath(dialog.path));
    return dialog.path;
}

void LoggerTab::saveRates() {
    // Files hold just the logged channels, and `LoggerSetupFile::open` refuses a file without
    // rates, so an empty one is not written.
    if (!model.hasLoggedRows()) {
        showAppMessageBox(translate("Current log setup does not log any outputs."), wxOK, this);
    } else if (const std::optional<String> path = askForFile(translate("Save Log Setup"), true)) {
        const std::vector<char> bytes = LoggerSetupFile::bytesFor(model.rows());
        writeFileWithProgress(this, *path, {bytes.data(), bytes.size()});
    }
}

void LoggerTab::loadRates() {
    // No file means that the user has cancelled, or that the page or its editable setup is gone.
    // The model must not be touched then.
    if (const auto file = openFile(translate("Load Log Setup"))) model.load(*file);
}

void LoggerTab::mergeRates() {
    if (const auto file = openFile(translate("Merge Log Setup"))) model.merge(*file);
}

std::optional<LoggerSetupFile> LoggerTab::openFile(const String& title) {
    const quor::Guard self(this);
    const std::optional<String> path = askForFile(title, false);
    if (!path) return std::nullopt;
    auto file = runUnlessAborted(this, title, [path = *path] { return LoggerSetupFile::open(path); });
    // `isAlive` is asked first, because `editedSetup` reads the page. The setup may have been
    // closed or replaced by a locked one during the dialogs, and then the file is dropped.
    return self.isAlive() && editedSetup() ? file : std::nullopt;
}
