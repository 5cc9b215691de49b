/*
 * Shows either the live activity of one port or the pages of a saved capture. Which one is settled
 * at construction: `file` is null for a port, and the controls that belong to the other kind
 * aren't made. A timer calls `refreshGuarded`, which reads the port or the current page into the
 * list and updates labels and buttons; commands change the manager or the filter and leave the
 * display to that refresh. Modal dialogs handle events while they are open, so commands check that
 * the window still exists before they go on.
 */
#include "can/ports/can_ports_window.h"

#include "can/ports/asc_file_sender_dialog.h"
#include "can/ports/can_asc_file_reader.h"
#include "can/ports/can_port_configuration_dialog.h"
#include "can/ports/can_ports_activity_list.h"
#include "can/ports/can_ports_menu.h"
#include "can/ports/capture_file.h"
#include "can/ports/capture_saving.h"
#include "can/ports/lost_capture_questions.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using canmonitor::ExportFormat;
using quor::String;
using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

constexpr int portRefreshInterval = 100; // milliseconds

String protectedBusText() {
    return translate(
        "Physical CAN access and capture are blocked for this bus because the setup contains protected "
        "CAN. Choose a setup without protected CAN on this bus.");
}

const char* portStateText(const CanPortStatus& status) {
    // The order decides when several flags are set: a port that is open and busy shows
    // "Working...", and an active one that isn't open yet shows "Open requested".
    return status.busy ? "Working..." : status.open ? "Open" : status.active ? "Open requested" : "Closed";
}

String portSynopsis(const CanPortSettings& settings, const CanPortStatus& status) {
    // An open port shows the timing it was opened with, which can differ from its settings.
    const quor::CanBitTiming& timing = status.open ? status.openedTiming : settings.timing;
    String text =
        translate("%0 | %1 bit/s")
            .arg(settings.interface.isNone() ? translate("No physical port") : settings.interface.name)
            .arg(timing.nominalBitRate);
    // A data bitrate of 0 means classic CAN, so the FD part is left out.
    if (timing.dataBitRate != 0) text += translate(" | FD %0 bit/s").arg(timing.dataBitRate).text();
    if (settings.rx || settings.tx)
        text +=
            translate(" | Simulator: %0 %1").arg(settings.rx ? "RX" : "").arg(settings.tx ? "TX" : "").text();
    return text;
}

// Runs while the constructor's arguments are evaluated, so a null capture throws before a dialog
// exists.
std::shared_ptr<quor::qcap::File> requireOpenedCapture(std::shared_ptr<quor::qcap::File> capture,
                                                       const String& path) {
    if (!capture)
        throw quor::Exception(
            translate("Capture '%0' could not be opened. Select a valid QCap file.").arg(path));
    return capture;
}

/// Returns the number of records in the capture, and how many were overwritten.
String recordsText(const quor::qcap::File* capture) {
    // The record count includes the overwritten ones: a count of 1000 with 200 as the first record
    // gives 800, with a note that the first 200 were overwritten.
    const uint64_t count = capture ? capture->recordCount() : 0;
    // Read after `count`, as the capture may be cleared meanwhile.
    const uint64_t overwritten = capture ? capture->firstRecord() : 0;
    if (overwritten == 0) return quor::formatInteger(count);
    return translate("%0 (the first %1 were overwritten)").arg(count - overwritten).arg(overwritten);
}

// Returns the index so that it fits into a constructor's argument list. The port has to exist
// before the constructor that does the work asks for its status.
size_t ensuredPort(CanPortsManager& ports, size_t index) {
    ports.ensurePorts(index + 1);
    return index;
}

} // namespace

CanPortsWindow& CanPortsWindow::showForPort(wxWindow* parent, size_t index, CanPortsManager& ports) {
    // Remembers the window of each port, so that a second request raises it instead of making
    // another. It has no lock, so this is for the UI thread.
    static std::map<size_t, quor::GuardedPtr<CanPortsWindow>> windows;
    quor::GuardedPtr<CanPortsWindow>& window = windows[index];
    // A window that has ended may not be destroyed yet. It is replaced too, as showing it again
    // would bring back a dialog about to vanish.
    if (!window || window->hasEnded()) window = new CanPortsWindow(parent, ports, index);
    window->Show();
    window->Raise();
    return *window;
}

CanPortsWindow::CanPortsWindow(wxWindow* parent, CanPortsManager& ports, size_t index)
    : CanPortsWindow(parent, ports, ensuredPort(ports, index), nullptr) {
    SetTitle(translate("CAN%0 Activity").arg(index + 1).text());
}

CanPortsWindow::CanPortsWindow(wxWindow* parent, CanPortsManager& ports,
                               std::shared_ptr<quor::qcap::File> capture, const String& path, size_t index)
    : CanPortsWindow(parent, ports, ensuredPort(ports, index),
                     requireOpenedCapture(std::move(capture), path)) {
    SetTitle(translate("Capture: %0").arg(quor::fileName(path)).text());
    showText(synopsis, path);
    // The list already has this port's number, because the other constructor ran a refresh and
    // `syncPorts` filled it.
    ascChannel->selectValue(int(index) + 1);
}

CanPortsWindow::CanPortsWindow(wxWindow* parent, CanPortsManager& ports, size_t index,
                               std::shared_ptr<quor::qcap::File> opened)
    : Dialog(parent, translate("CAN Ports and Activity"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      ports(ports),
      index(index),
      file(std::move(opened)) {
    // The windows are made with `new` and nobody deletes them, so each has to destroy itself.
    setDestroyWhenEnded(true);
    // These labels exist in both kinds of window and start hidden; `showText` reveals them when
    // they have something to say.
    synopsis = createWrappingLabel("CanPortsWindow/synopsis");
    error = createWrappingLabel("CanPortsWindow/error");
    guidance = createWrappingLabel("CanPortsWindow/filterGuidance");

    auto content = SizerChain::vertical();
    if (file)
        content.add(synopsis, 0, wxEXPAND);
    else
        addPortControls(content);
    content.add(error, 0, wxEXPAND);
    addFilterRow(content);
    content.add(guidance, 0, wxEXPAND);
    if (file) addPageRow(content);
    list = withHelpId("CanPortsWindow/activity", new CanPortsActivityList(this));
    content.add(list, 1, wxEXPAND);
    addFileButtons(content);
    setContent(content, {1000, 650}, "CanPortsWindow/geometry");
    SetMinSize({800, 420});

    // Fills the window before it is first seen, instead of one timer interval later.
    refreshGuarded();
    Bind(wxEVT_TIMER, [this](wxTimerEvent&) { refreshGuarded(); }, timer.GetId());
    timer.Start(portRefreshInterval);
}

qwx::Button* CanPortsWindow::createButton(const char* helpKey, const char* icon,
                                          std::function<void()> command) {
    auto* const button = withHelpId(helpKey, new qwx::Button(this, FindThemedPng(icon)));
    // Commands can throw to refuse, as `sendAscFile` does, because each one runs inside
    // `runGuarded`.
    button->clicked.connect(this, [this, command = std::move(command)] { runGuarded(this, command); });
    return button;
}

/// Makes a hidden label that wraps its text.
qwx::Label* CanPortsWindow::createWrappingLabel(const char* helpKey) {
    auto* const label = withHelpId(helpKey, new qwx::Label(this));
    label->setWrapToWidth(true);
    label->Hide();
    return label;
}

void CanPortsWindow::addPortControls(SizerChain& content) {
    configure = createButton("CanPortsWindow/configure", "cog", [this] { showConfiguration(); });
    open = createButton("CanPortsWindow/open", "connect", [this] { openPort(); });
    closePort = createButton("CanPortsWindow/closePort", "disconnect", [this] { ports.close(index); });
    sendAsc = createButton("CanPortsWindow/sendAsc", "can-message", [this] { sendAscFile(); });
    otherPort = createButton("CanPortsWindow/otherPort", "can-bus", [this] { showPortsMenu(); });
    status = withHelpId("CanPortsWindow/status", new qwx::Label(this));
    protectedBus = createWrappingLabel("CanPortsWindow/protectedBus");
    protectedBus->SetFont(GetFont().Bold());
    // Keeps its size when its text changes, so the counters can be updated at each refresh without
    // a new layout.
    counters = withHelpId("CanPortsWindow/counters", new qwx::Label(this, {}, wxST_NO_AUTORESIZE));

    auto row = SizerChain::horizontal();
    row.add(configure).add(open).add(closePort).add(sendAsc).add(otherPort).add(status, 1,
                                                                                wxALIGN_CENTER_VERTICAL);
    content.add(row, 0, wxEXPAND)
        .add(synopsis, 0, wxEXPAND)
        .add(protectedBus, 0, wxEXPAND)
        .add(counters, 0, wxEXPAND);
}

void CanPortsWindow::addFilterRow(SizerChain& content) {
    auto row = SizerChain::horizontal();
    row.add(withHelpId("CanPortsWindow/filterLabel", new qwx::Label(this)), 0, wxALIGN_CENTER_VERTICAL);
    auto* const filter = withHelpId("CanPortsWindow/filter", new qwx::TextEdit(this));
    filter->SetMinSize({130, wxDefaultCoord});
    filter->textChanged.connect(this, &CanPortsWindow::applyFilterText);
    filter->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        // The filter is made before the list, hence the test for null. A plain Down key moves the
        // focus into the list, and all other keys keep their usual effect.
        const bool leadsToList = list && event.GetKeyCode() == WXK_DOWN && !event.HasAnyModifiers();
        if (leadsToList)
            list->SetFocus();
        else
            event.Skip();
    });
    row.add(filter, 1, wxALIGN_CENTER_VERTICAL);
    // A saved capture has nothing to record, pause or clear. `pause` and `captureEnabled` aren't
    // made for it, so code shared by both kinds must test them before use.
    if (file) {
        row.addSpacer(0, 2);
    } else {
        captureEnabled = withHelpId("CanPortsWindow/captureEnabled", new qwx::CheckBox(this));
        captureEnabled->clicked.connect(this, &CanPortsWindow::setCaptureEnabled);
        pause = withHelpId("CanPortsWindow/pause", new qwx::CheckBox(this));
        row.add(captureEnabled, 0, wxALIGN_CENTER_VERTICAL)
            .add(pause, 0, wxALIGN_CENTER_VERTICAL)
            .addSpacer(0, 1);
        row.add(createButton("CanPortsWindow/clear", "delete", [this] { clearCapture(); }), 0,
                wxALIGN_CENTER_VERTICAL);
    }
    content.add(row, 0, wxEXPAND);
}

void CanPortsWindow::addPageRow(SizerChain& content) {
    // A page is a stretch of the capture's records, and the list holds one page at a time.
    previousPage = createButton("CanPortsWindow/previousPage", "arrow-back", [this] { stepPage(-1); });
    nextPage = createButton("CanPortsWindow/nextPage", "arrow-forward", [this] { stepPage(+1); });
    page = withHelpId("CanPortsWindow/page", new qwx::Label(this));
    auto row = SizerChain::horizontal();
    for (qwx::Button* const button : {previousPage, nextPage}) row.add(button, 0, wxALIGN_CENTER_VERTICAL);
    row.add(page, 1, wxALIGN_CENTER_VERTICAL);
    row.add(withHelpId("CanPortsWindow/ascChannelLabel", new qwx::Label(this)), 0, wxALIGN_CENTER_VERTICAL);
    ascChannel = withHelpId("CanPortsWindow/ascChannel", new qwx::DataBoundComboBox<int>(this));
    content.add(row.add(ascChannel, 0, wxALIGN_CENTER_VERTICAL), 0, wxEXPAND);
}

void CanPortsWindow::addFileButtons(SizerChain& content) {
    auto row = SizerChain::horizontal();
    row.add(createButton("CanPortsWindow/openCapture", "folder", [this] { openCapture(); }));
    row.add(createButton("CanPortsWindow/saveQcap", "save", [this] { saveCapture(ExportFormat::Qcap); }));
    // Kept in a member because an invalid filter text disables it.
    exportAsc =
        createButton("CanPortsWindow/exportAsc", "saveas", [this] { saveCapture(ExportFormat::Asc); });
    row.add(exportAsc).addSpacer(0, 1).add(
        createButton("CanPortsWindow/dismiss", "close", [this] { Close(); }));
    content.add(row, 0, wxEXPAND);
}

void CanPortsWindow::refreshGuarded() {
    try {
        // Comes before the test below, so that new ports are offered even during an export.
        syncPorts();
        // The timer keeps running while an export shows its progress, so the capture isn't read
        // for display in the meantime.
        if (isExporting) return;
        if (file)
            refreshPage();
        else
            refreshPort();
    } catch (const std::exception& failure) {
        // Failures go to a label, as this runs from a timer: a message box would come up again at
        // each tick. Nothing may escape into the event loop.
        showText(error, translate("Activity could not be read: %0").arg(failure.what()));
    } catch (...) {
        showText(error, translate("Activity could not be read because of an unexpected error."));
    }
}

void CanPortsWindow::syncPorts() {
    const auto count = int(ports.portCount());
    // `Show` returns true only if the visibility changed, so the layout is redone just when the
    // second port appears.
    if (otherPort && otherPort->Show(count > 1)) Layout();
    if (!ascChannel) return;
    // Appends only the missing numbers, which leaves the user's choice alone: a box with 2 items
    // gets CAN3 and CAN4 when there are 4 ports. This is enough because ports are never removed.
    for (int number = int(ascChannel->GetCount()) + 1; number <= count; ++number)
        ascChannel->appendItem(translate("CAN%0").arg(number), number);
}

void CanPortsWindow::refreshPort() {
    // Status and settings are fetched once each, so that all controls below reflect the same
    // values.
    const CanPortStatus now = ports.status(index);
    const CanPortSettings settings = ports.portSettings(index);
    showText(status, translate(portStateText(now)));
    showText(synopsis, portSynopsis(settings, now));
    showText(protectedBus, now.blocked ? protectedBusText() : String());
    captureEnabled->SetValue(settings.captureEnabled);
    open->Enable(!now.open && !now.busy && !now.blocked);
    // Also enabled while the port is busy or only asked to open, so that the user can call off a
    // pending request.
    closePort->Enable(now.open || now.busy || now.active);
    configure->Enable(!now.busy);
    captureEnabled->Enable(!now.blocked);
    sendAsc->Enable(!now.blocked);

    const auto capture = ports.captureFile(index);
    // Pausing stops only the list. The port goes on capturing, and the counters below stay
    // current.
    if (capture && !pause->GetValue()) {
        // A filter entered during a pause is already set in `activity`, but the rows shown were
        // read with the previous one. They are dropped once, at the first refresh after the pause.
        if (std::exchange(isFilterPending, false)) {
            list->clear();
            // The text may have become invalid since the filter was set. Its message has to stay
            // then, so only the note about the pause is removed.
            if (isFilterTextValid) showText(guidance, {});
        }
        // The list is redrawn and moved to its last row only when there is something new to show,
        // so an idle port leaves the user's scroll position alone.
        if (list->activity.readNewest(capture)) {
            list->commitRows();
            list->scrollToEnd();
        }
    }
    counters->SetLabel(translate("RX %0   TX %1   Dropped %2   Records %3   Skipped %4")
                           .arg(now.framesReceived)
                           .arg(now.framesTransmitted)
                           .arg(now.framesDropped)
                           .arg(recordsText(capture.get()))
                           .arg(list->activity.skipped())
                           .text());
    // An empty text also removes the message of an earlier failed refresh.
    showText(error, now.lastError.empty() ? String() : translate("Port error: %0").arg(now.lastError).text());
}

void CanPortsWindow::refreshPage() {
    if (list->activity.readPage(file, pageStart)) list->commitRows();
    const uint64_t count = file->recordCount();
    // The last page may be short. If a page held 1000 records, a capture of 2500 with `pageStart`
    // at 2000 would show "Records 2001-2500 of 2500". An empty capture shows "Records 0-0 of 0".
    const uint64_t end = std::min(pageStart + CanActivity::capacity, count);
    previousPage->Enable(pageStart > 0);
    nextPage->Enable(end < count);
    showText(page, translate("Records %0-%1 of %2").arg(count > 0 ? pageStart + 1 : 0).arg(end).arg(count));
    const uint64_t damaged = file->damagedBlockCount();
    showText(error, damaged == 0
                        ? String()
                        : translate("Parts of this capture are damaged (%0). All records that can still be "
                                    "read are shown.")
                              .arg(damaged)
                              .text());
}

/// Shows the text, or hides the label if the text is empty. This is called ten times a second, so it does
/// nothing if the text is unchanged.
void CanPortsWindow::showText(qwx::Label* label, const String& text) {
    // Stores the new text and compares the one it replaces. A label not seen before counts as
    // empty, so an empty text leaves a new label as it is.
    if (std::exchange(shownTexts[label], text) == text) return;
    // Without this an ampersand in a path or an interface name would be taken for a keyboard
    // mnemonic and disappear.
    label->SetLabel(wxControl::EscapeMnemonics(text));
    label->Show(!text.empty());
    // Text that wraps differently, or a label that comes or goes, changes the height left for the
    // list.
    Layout();
}

void CanPortsWindow::showConfiguration() {
    // The window can be destroyed while the dialog is open, after which no member may be touched.
    const quor::Guard self(this);
    CanPortConfigurationDialog(this, ports, index).ShowModal();
    if (self.isAlive()) refreshGuarded();
}

void CanPortsWindow::openPort() {
    // Explains the block here, before the user is led through a configuration that couldn't be
    // used.
    if (ports.status(index).blocked) return showErrorMessageBox(protectedBusText(), this);
    // Asks the manager at each call, because the answer can change while the configuration dialog
    // is open.
    const auto isUnbound = [this] { return ports.portSettings(index).interface.isNone(); };
    if (isUnbound()) {
        const quor::Guard self(this);
        showConfiguration();
        // The order matters: `isUnbound` uses this window, so it may run only if the window is
        // alive. A port still without an interface means the user chose none, and the command ends
        // quietly.
        if (!self.isAlive() || isUnbound()) return;
    }
    ports.open(index);
}

void CanPortsWindow::showPortsMenu() {
    qwx::MenuPopup menu;
    // The other windows get this window's parent, so that they stay open when it closes.
    BuildCanPortsMenu(menu, wxGetTopLevelParent(GetParent()), ports);
    PopupMenu(&menu, otherPort->GetRect().GetBottomLeft());
}

void CanPortsWindow::sendAscFile() {
    // Checked before the user picks a file and waits for it to be read.
    if (!ports.canPlay(index))
        throw quor::Exception(
            translate("CAN%0 has no playback destination. Open this port or start the simulator, then "
                      "send the ASC file again.")
                .arg(index + 1));
    const quor::Guard self(this);
    const String path = selectAscFile(this);
    if (path.empty() || !self.isAlive()) return;
    // Works on its own copy of the path and uses nothing of the window, which may close while the
    // file is read.
    const auto read = [path](quor::WorkProgress& progress) {
        auto trace = std::make_unique<CanAscFileReader>(path);
        // Finding the channels here lets the dialog receive them ready-made, together with the
        // same reader.
        std::set<uint8_t> channels = trace->findChannels(progress);
        return std::pair(std::move(trace), std::move(channels));
    };
    auto trace = runUnlessAborted(this, translate("Send ASC File"), read);
    if (!trace || !self.isAlive()) return;
    // The dialog gets this window's parent, so that it goes on sending when the window closes.
    auto* const sender =
        new AscFileSenderDialog(wxGetTopLevelParent(GetParent()), std::move(trace->first),
                                ports.createPlaybackPort(index), trace->second, uint8_t(index + 1));
    sender->SetTitle(translate("CAN%0 - Send ASC File").arg(index + 1).text());
    sender->Show();
}

void CanPortsWindow::setCaptureEnabled(bool isOn) {
    // The check box isn't made by `createButton`, so it needs its own guard. The choice is saved
    // at once and holds for the next start.
    runGuarded(this, [&] {
        ports.setCaptureEnabled(index, isOn);
        ports.saveSettings(quor::appSettings());
    });
}

void CanPortsWindow::clearCapture() {
    const quor::Guard self(this);
    // The question is modal, so the window is checked again even after a yes.
    if (!confirmClearingCapture(this, index + 1) || !self.isAlive()) return;
    ports.clearCapture(index);
    // Empties the list right away. While the display is paused, the refresh wouldn't do it.
    list->clear();
}

void CanPortsWindow::applyFilterText(const String& text) {
    const auto filter = parseCanIdFilter(text);
    // Remembered beyond this call, because `refreshPort` and `saveCapture` depend on it too.
    isFilterTextValid = filter.has_value();
    // An export uses the filter last accepted, which wouldn't match an invalid text in the box, so
    // exporting is off until the text is valid.
    exportAsc->Enable(isFilterTextValid);
    if (!filter)
        return showText(
            guidance,
            translate("Invalid CAN ID. Enter hex from 0 to 1FFFFFFF, optionally with 0x prefix and x "
                      "suffix. Use 123x for extended ID 123; empty shows all. The previous filter "
                      "remains active."));
    list->activity.setFilter(*filter);
    // A window for a saved capture has no `pause`, so its filter applies immediately.
    isFilterPending = pause && pause->GetValue();
    showText(guidance, isFilterPending ? translate("Display paused; filter applies on resume.") : String());
    // The rows stay as they are, since a paused display must not change under the user.
    if (isFilterPending) return;
    // A new filter starts again at the first page, and the old rows are dropped before the refresh
    // reads new ones.
    pageStart = 0;
    list->clear();
    refreshGuarded();
}

void CanPortsWindow::stepPage(int direction) {
    if (direction < 0)
        pageStart -= std::min<uint64_t>(pageStart, CanActivity::capacity);
    else if (pageStart + CanActivity::capacity < file->recordCount())
        pageStart += CanActivity::capacity;
    list->clear();
    refreshGuarded();
}

void CanPortsWindow::openCapture() {
    const quor::Guard self(this);
    qwx::FileDialogOptions dialog{.message = translate("Open Capture"),
                                  .wildcard = translate(captureFileFilter),
                                  .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    if (!askForCaptureFile(this, dialog) || !self.isAlive()) return;
    // ASC files are turned away with a hint before any import begins.
    if (quor::hasExtension(dialog.path, "asc"))
        return showErrorMessageBox(
            translate("An ASC file can't be shown here. \"Send ASC File...\" plays it on the bus."), this);
    // The import gets a copy of the path and doesn't use the window.
    const auto capture = runUnlessAborted(this, dialog.message,
                                          [path = dialog.path] { return canmonitor::importCapture(path); });
    // An aborted import gives no result and no window. The new window gets this window's parent,
    // so it stays open when this one closes, and `index` preselects its ASC channel.
    if (capture && self.isAlive())
        (new CanPortsWindow(wxGetTopLevelParent(GetParent()), ports, *capture, dialog.path, index))->Show();
}

void CanPortsWindow::saveCapture(ExportFormat format) {
    const bool isTrace = format == ExportFormat::Asc;
    // The buttons still work during an export, so a second one is refused here. An invalid filter
    // text stops only the ASC format.
    if (isExporting || (isTrace && !isFilterTextValid)) return;
    // Holding the shared pointer keeps the capture alive for the export, even if the window
    // closes.
    const auto capture = file ? file : ports.captureFile(index);
    if (!capture) return showErrorMessageBox(translate("No capture is available for this CAN port."), this);

    const quor::Guard self(this);
    qwx::FileDialogOptions dialog{
        .message = translate(isTrace ? "Export ASC" : "Save Capture"),
        .wildcard = translate(isTrace ? "CAN ASC (*.asc)|*.asc" : captureFileFilter),
        .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    if (!askForCaptureFile(this, dialog) || !self.isAlive()) return;
    // A port's window uses the port's own number, so index 0 is channel 1. A saved capture uses
    // the channel chosen in the box, or 1 if none is chosen.
    const int channel = ascChannel ? ascChannel->value().value_or(1) : int(index) + 1;
    runExport({capture, dialog.path, format, list->activity.filter(), uint32_t(channel)});
}

void CanPortsWindow::runExport(const canmonitor::ExportTask& task) {
    const quor::Guard self(this);
    // Makes `refreshGuarded` leave the capture alone and `saveCapture` refuse another export until
    // this one is done.
    isExporting = true;
    exportWithProgress(this, task);
    // The window may have been closed during the export, and then the flag no longer exists.
    if (self.isAlive()) isExporting = false;
}
