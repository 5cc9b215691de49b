/*
 * Shows the track files of a folder in a grid with check boxes, and exchanges tracks with a
 * display. The model follows the folder and reports changes and problem files through signals,
 * which set the common check box and the text below the grid. Reading and programming each open a
 * `TrackTaskDialog` with a function that makes its task; `taskDialog` refers to that window, and
 * `isDisplayAtWork` keeps it to one at a time. A read ends in `mergeTracks`, which updates the
 * model, while programming first asks about an empty or conflicting choice.
 */
#include "devices/dialogs/track_db_dialog.h"

#include <algorithm>
#include <ranges>

#include "devices/dialogs/device_task_dialog.h"
#include "devices/driver_info.h"
#include "devices/tasks/driver_controller.h"
#include "devices/tasks/track_database_tasks.h"
#include "features/tracks/track_outline_icon_source.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"
#include "framework/services/known_folders.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;

namespace {

/// Runs a task on a display that keeps tracks.
class TrackTaskDialog final : public DeviceTaskDialog {
  public:
    using MakeTask = std::function<std::shared_ptr<Display::Task>(Display::DriverController& controller)>;

    TrackTaskDialog(wxWindow* parent, Display::DriverController& controller, const char* title,
                    const char* icon, const char* actionKey, MakeTask makeTask)
        : DeviceTaskDialog(parent, controller,
                           {.title = title,
                            .name = "",
                            .geometryKey = "TrackTaskDialog/geometry",
                            .actionIcon = icon,
                            .headingKey = nullptr,
                            .actionKey = actionKey,
                            .cancelKey = "DownloadSetup/cancel",
                            .closeOkKey = "DownloadSetup/closeOk",
                            .closeErrorKey = "DownloadSetup/closeError",
                            .abortQuestion = {"Abort?", "The display is at work on its track database.",
                                              "Abort", "The operation will be terminated."}}),
          makeTask(std::move(makeTask)) {
        layOut();
    }

  private:
    // Called only when the user starts the task, which may be long after the dialog was opened, so
    // the function has to own or guard what it uses.
    std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) override {
        return makeTask(controller);
    }
    bool accepts(const Display::DriverFactory& device) const override {
        return device.driverInfo().keepsTracks != Display::Support::No;
    }

    const MakeTask makeTask;
};

// Cancel is the default button, so a hasty Enter doesn't confirm. Only the command link gives
// `wxID_OK`; closing the question counts as a refusal.
bool confirm(wxWindow* parent, const char* heading, const String& text, const char* label, const char* icon) {
    qwx::TaskDialog question(
        parent,
        {.title = translate("Track Database"),
         .icon = FindThemedPng("warning.48x48"),
         .mainInstruction = translate(heading),
         .content = text,
         .commandLinks = {{.id = wxID_OK, .label = translate(label), .icon = FindThemedPng(icon)}},
         .buttons = {
             {.id = wxID_CANCEL, .label = translate("Cancel"), .flags = qwx::DialogButton::Default}}});
    return question.ShowModal() == wxID_OK;
}

/// Returns the names of the tracks, but not more than fit onto the screen.
String listOf(const std::vector<TrackPtr>& tracks) {
    constexpr size_t mostLines = 20;
    String list;
    for (size_t line = 0; line < std::min(tracks.size(), mostLines); ++line)
        list += tracks[line]->name + "\n";
    // With 25 tracks, 20 names are followed by "and 5 more"; with exactly 20 there is no such
    // line.
    if (tracks.size() > mostLines) list += translate("and %0 more").arg(tracks.size() - mostLines).text();
    return list;
}

// The question's parent comes from the task, so this function needs nothing from the track dialog
// and still works when that is gone.
bool confirmLosses(const UserTask& task, const std::vector<TrackPtr>& lost) {
    return confirm(
        task.parent, "Replace the Display's Tracks?",
        translate("The display will lose these tracks, as they aren't selected here:\n\n") + listOf(lost),
        "Program Display", "upload-go");
}

} // namespace

TrackDbDialog::TrackDbDialog(wxWindow* parent, Display::DriverController& controller)
    : Dialog(parent, translate("Track Database"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "TrackDbDialog"),
      tracks(new TrackDbModel),
      grid(quor::withHelpId("TrackDbDialog/grid", new qwx::ModelGridAuto(this, wxBORDER_THEME))),
      problems(new qwx::Label(this)),
      checkAll(quor::withHelpId("TrackDbDialog/checkAll", new qwx::CheckBox(this, {}, wxCHK_3STATE))),
      openButton(quor::withHelpId("TrackDbDialog/openFile", new qwx::Button(this, FindThemedPng("track")))),
      exploreButton(
          quor::withHelpId("TrackDbDialog/explore", new qwx::Button(this, FindThemedPng("folder-open")))),
      readButton(
          quor::withHelpId("TrackDbDialog/readDisplay", new qwx::Button(this, FindThemedPng("download")))),
      programButton(quor::withHelpId("TrackDbDialog/programDisplay",
                                     new qwx::Button(this, FindThemedPng("upload-go")))),
      controller(&controller),
      folder(quor::getDocumentsPath("Tracks")) {
    setUpGrid();
    connectControls();
    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(checkAll, 0, wxALIGN_CENTER_VERTICAL)
        .addSpacer(0, 1)
        .add(openButton)
        .add(exploreButton)
        .add(readButton)
        .add(programButton);
    auto content = qwx::SizerChain::vertical();
    content.add(grid, 1, wxEXPAND).add(problems, 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    problems->setWrapToWidth(true);
    problems->Hide();
    setContent(content, {480, 640}, "TrackDbDialog/geometry");
    // In some languages and fonts, the buttons need more width.
    SetMinSize(GetSizer()->ComputeFittingWindowSize(this));
    // `IncTo` raises only the side that is too small: 480 x 640 with a minimum of 520 x 300
    // becomes 520 x 640.
    wxSize size = GetSize();
    size.IncTo(GetMinSize());
    SetSize(size);
    // Comes after the signals are connected, so that the first load already reaches `showProblems`
    // and `showCheckState`.
    tracks->followFolder(folder);
}

void TrackDbDialog::setUpGrid() {
    // The grid shows the sorted view, while checks, merges and lookups go to `tracks` itself.
    sorted.setSourceModel(tracks.get());
    sorted.setSorted(true);
    grid->setCellRenderer(new qwx::ModelTraitsRenderer(*tracks));
    grid->setRowHeight(TrackOutlineIconSource::side);
    // Keeps room for three rows, and leaves the width to the default.
    grid->SetMinSize({-1, 3 * TrackOutlineIconSource::side});
    grid->look.centreVertically();
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setDeleteKeyEnabled(false);
    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&sorted);
    new qwx::EmptyNotice(*grid,
                         translate("No tracks yet. Read them from a display, or put track files into the "
                                   "folder that \"Explore\" opens."));
}

void TrackDbDialog::connectControls() {
    openButton->clicked.connect(this, &TrackDbDialog::openFile);
    exploreButton->clicked.connect(this, [this] {
        if (!quor::openOnDesktop(folder))
            showErrorMessageBox(translate("Failed to open file: %0").arg(folder), this);
    });
    readButton->clicked.connect(this, &TrackDbDialog::readDisplay);
    programButton->clicked.connect(this, &TrackDbDialog::programDisplay);
    // The box was made without `wxCHK_ALLOW_3RD_STATE_FOR_USER`, so a click gives only on or off;
    // the mixed state comes from the model alone.
    checkAll->clicked.connect(this, [this](bool isChecked) { tracks->setAllChecked(isChecked); });
    tracks->loadingFailed.connect(this, &TrackDbDialog::showProblems);
    // A change made through `checkAll` comes back this way too. Setting the box by code emits no
    // click, so the two can't trigger each other forever.
    tracks->changed.connect(this, [this](const auto&, const auto*) { showCheckState(); });
    grid->selectionChanged.connect(this,
                                   [this](const auto&) { openButton->Enable(currentTrack() != nullptr); });
    openButton->Disable();
    showCheckState();
}

void TrackDbDialog::showCheckState() {
    checkAll->Set3StateValue(tracks->checkState());
}

/// Shows the problems with files that can't be read, or that contain several tracks.
void TrackDbDialog::showProblems(const quor::StringList& files) {
    constexpr size_t mostLines = 4;
    quor::StringList lines;
    for (const String& text : files | std::views::take(mostLines))
        lines.push_back(text.StartsWith(folder) ? text.substr(folder.length() + 1) : text);
    // With 6 files, 4 lines are made and the last gives way to "and 3 more" (6 - 4 + 1), which
    // leaves three files shown and three counted.
    if (files.size() > mostLines) lines.back() = translate("and %0 more").arg(files.size() - mostLines + 1);
    // A label takes `&` as the mark of a shortcut key, so file names that contain one need
    // escaping. The tooltip gets the full list, without shortened paths.
    problems->SetLabel(wxControl::EscapeMnemonics(quor::join(lines, "\n")));
    problems->SetToolTip(quor::join(files, "\n"));
    problems->Show(!files.empty());
    Layout();
}

// Only the first selected row counts. A track without a file gives null, just as an empty
// selection does, so the open button is enabled only when there is a file to open.
TrackPtr TrackDbDialog::currentTrack() const {
    const quor::ModelSelection& selection = grid->modelSelection();
    if (selection.isEmpty() || !tracks->isValid(selection.first())) return nullptr;
    const TrackPtr& track = tracks->rowAt(selection.first()).track;
    return track->sourcePath.empty() ? nullptr : track;
}

void TrackDbDialog::openFile() {
    const TrackPtr track = currentTrack();
    if (track && !quor::openOnDesktop(track->sourcePath))
        showErrorMessageBox(translate("Failed to open file: %0").arg(track->sourcePath), this);
}

// A finished task dialog is closed here to make way for the next one. A dialog that still shows
// its options counts as at work too, as it is neither finished nor ended.
bool TrackDbDialog::isDisplayAtWork() {
    if (taskDialog && taskDialog->isFinished()) taskDialog->Close();
    // Tested anew, as the dialog may be gone after `Close`.
    if (!taskDialog || taskDialog->hasEnded()) return false;
    taskDialog->Raise();
    showAppMessageBox(translate("A display task is already running"), wxOK, taskDialog.get());
    return true;
}

bool TrackDbDialog::confirmTracks() {
    // An empty choice gets its own question, and needs no search for conflicts.
    if (tracks->checkState() == wxCHK_UNCHECKED)
        return confirm(this, "Clear Track Database?",
                       translate("There are no tracks selected - this will clear the track database."),
                       "Clear", "cross");
    const std::vector<TrackPtr> conflicts = tracks->findConflicts();
    return conflicts.empty() ||
           confirm(
               this, "Conflicting Items",
               translate("The following tracks conflict with each other either by name or location:\n\n") +
                   listOf(conflicts),
               "Continue Anyway", "upload-go");
}

void TrackDbDialog::programDisplay() {
    const quor::Guard self(this);
    // The order matters: the questions run an event loop in which this dialog may be destroyed, so
    // `self` is tested before the member `controller` is read.
    if (isDisplayAtWork() || !confirmTracks() || !self.isAlive() || !controller) return;
    // The checked tracks are taken now, so the task gets the choice that was just confirmed, even
    // if checks change while the task dialog waits.
    const auto makeTask = [database = tracks->checkedDatabase()](Display::DriverController& controller) {
        return controller.makeTask<Display::ProgramTrackDbTask>(
            translate("Program Track Database"),
            [&](quor::Stream& stream) { writeTrackDatabase(database, stream); }, confirmLosses);
    };
    taskDialog = new TrackTaskDialog(this, *controller, "Program Track Database", "upload-go",
                                     "TrackDbDialog/programDisplay", makeTask);
    taskDialog->Show();
}

void TrackDbDialog::readDisplay() {
    if (isDisplayAtWork() || !controller) return;
    // This dialog may be gone when the tracks arrive, so the callback holds a guarded pointer; the
    // stream is then still read, but the result is dropped.
    const auto merge = [self = quor::GuardedPtr(this)](quor::Stream& stream) {
        const TrackDatabase database = readTrackDatabase(stream);
        if (self) self->mergeTracks(database);
    };
    const auto makeTask = [merge](Display::DriverController& controller) {
        return controller.makeTask<Display::GetTrackDbTask>(translate("Read Track Database"), merge);
    };
    taskDialog = new TrackTaskDialog(this, *controller, "Read Track Database", "download",
                                     "TrackDbDialog/readDisplay", makeTask);
    taskDialog->Show();
}

void TrackDbDialog::mergeTracks(const TrackDatabase& database) {
    tracks->mergeTracks(database);
    if (!taskDialog) return;
    std::vector<TrackPtr> loose;
    // Goes through the whole list after the merge, so the warning also names tracks without a file
    // that came from an earlier read.
    for (const TrackDbModelNode& row : tracks->rows())
        if (row.track->sourcePath.empty()) loose.push_back(row.track);
    if (!loose.empty())
        taskDialog->progressPage->addMessage(
            quor::logging::Level::Warning,
            translate("These tracks have no file on this computer, and leave the list when the program "
                      "ends:\n%0")
                .arg(listOf(loose)));
}

bool TrackDbDialog::Show(bool show) {
    // `Show` returns false if the window is already in the wanted state, so the folder is read
    // again only when the dialog really appears.
    if (!Dialog::Show(show)) return false;
    if (show) tracks->readFolderAgain();
    return true;
}

void TrackDbDialog::cancel() {
    const quor::Guard self(this);
    // While a task runs, `DeviceTaskDialog::onClose` vetoes even if the user agrees to abort, so
    // `Close` returns false and this dialog stays until it is closed again later. A task dialog
    // that still shows its options just closes, and this one follows.
    if (taskDialog && !taskDialog->hasEnded() && !taskDialog->Close()) return;
    if (self.isAlive()) Dialog::cancel();
}
