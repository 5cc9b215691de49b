/*
 * Lets the user choose one setup file to open or to save, with a file browser, a box for notes
 * and, when opening, possibly a preview. The mode decides the layout and how a typed name becomes
 * a path. A selection leads to onSelection, which shows the notes and the preview; a confirmed
 * name leads to accept, which completes the path, looks at the disk, and closes the dialog only if
 * isWanted and the optional `trial` agree. The system's own file dialog is another way to the same
 * checks. Disks may be slow or silent, so most looks at them can end without an answer.
 */
#include "exchange/browse_setup_dialog.h"

#include "exchange/setup_notes.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings_properties.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "framework/services/quick_look.h"
#include "framework/services/run_aside.h"
#include "framework/services/wildcards.h"
#include "screens/library/screen_library_panel.h"
#include "screens/library/screen_library_source_file.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/look_with_progress.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/files/file_browser_panel.h"
#include "widgets/files/file_browser_tool_bar.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"

using quor::ShellPath;
using quor::String;
using quor::translate;

namespace {

const char* acceptLabel(BrowseSetupMode mode) {
    if (mode == BrowseSetupMode::ExportScreenPackage) return "&Export";
    return isSaveMode(mode) ? "&Save" : "&Open";
}

/// True if the name box holds the names of several files, which are in quotes.
bool isOfSeveral(const String& name) {
    return name.StartsWith(wxS("\"")) && name.EndsWith(wxS("\""));
}

/// Returns the path of the open setup; empty if none is open or if it is locked.
String openFilePath() {
    const CurrentSetup& current = CurrentSetup::instance();
    return current.isEditable() ? current.get()->getFilePath() : String();
}

} // namespace

BrowseSetupDialog::BrowseSetupDialog(wxWindow* parent, const String& title, BrowseSetupMode mode,
                                     const String& initialPath, uint16_t displayType)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "BrowseSetupDialog"),
      mode(mode),
      wildcard(setupFileWildcard(mode, displayType)) {
    // Has to come first, as everything below uses the browser and the splitters that it creates.
    arrange();
    SetSize(1000, 620);
    CentreOnParent();
    rememberLayout();
    browser->setForgetsListedNames(!isSaveMode(mode));
    // The signals are connected before a folder is opened or a name is set, so that a selection
    // caused by that isn't missed.
    browser->selectionChanged.connect(this, &BrowseSetupDialog::onSelection);
    browser->fileAccepted.connect(this, &BrowseSetupDialog::accept);
    if (initialPath.empty())
        browser->openFolder(ShellPath::at(quor::getLastFolder("last_setup", "Setups")));
    else
        setPath(initialPath);
}

void BrowseSetupDialog::arrange() {
    constexpr int notesHeight = 80;
    notesSplitter = new qwx::Splitter(this);
    browser = new qwx::FileBrowserPanel(notesSplitter);
    auto* const notesPane = new qwx::Panel(notesSplitter);
    // Notes can be edited only when saving, where they belong to the setup to be saved. When
    // opening, they show what the selected file contains.
    notesBox = new qwx::RichTextEdit(notesPane, {},
                                     isSaveMode(mode) ? wxRE_MULTILINE : wxRE_MULTILINE | wxRE_READONLY);
    notesPane->SetSizer(qwx::SizerChain::vertical()
                            .add(new qwx::Label(notesPane, translate("Notes")))
                            .add(notesBox, 1, wxEXPAND)
                            .build());
    notesSplitter->split(browser, notesPane, qwx::SplitDirection::Stacked);
    notesSplitter->panes().setPaneSizes(-1, notesHeight);

    // This is either the splitter with files and notes, or an outer one that holds it together
    // with the preview. The sizer below has to get the outermost.
    wxWindow* const middle = addPreview();

    auto* const toolBar = new qwx::FileBrowserToolBar(this, *browser);
    toolBar->loadFavourites(quor::getAppDataPath("favourites/setup", false));
    toolBar->setWildcard(wildcard);

    auto* const osDialog = new qwx::Button(this, translate("OS File Dialog"));
    osDialog->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { showOsFileDialog(); });
    auto buttons = qwx::SizerChain::horizontal();
    // The stretching space keeps the button for the system's dialog on the left and moves the
    // other two to the right edge.
    buttons.add(osDialog).addSpacer(0, 1).add(qwx::createOkButton(this, translate(acceptLabel(mode))));
    buttons.add(qwx::createCancelButton(this));
    SetSizer(qwx::SizerChain::vertical(0)
                 .add(toolBar, 0, wxEXPAND)
                 .add(middle, 1, wxEXPAND | wxLEFT | wxRIGHT, qwx::defaultBorder())
                 .add(buttons, 0, wxEXPAND | wxALL, qwx::defaultBorder())
                 .build());
}

/// Adds the preview beside the files, if the dialog has one. Returns the window with both.
wxWindow* BrowseSetupDialog::addPreview() {
    // The preview needs a cache for its source and is of no use when saving. Without it, only the
    // notes splitter exists, so rememberLayout and onSelection test their pointers before they use
    // the preview or its splitter.
    if (isSaveMode(mode) || !qwx::CacheContext::current()) return notesSplitter;
    using enum ScreenLibraryPanel::Option;
    constexpr int previewWidth = 260;
    previewSplitter = new qwx::Splitter(this);
    preview = new ScreenLibraryPanel(previewSplitter, NoTools | HideDefaultPages);
    previewSplitter->split(notesSplitter, preview, qwx::SplitDirection::SideBySide);
    previewSplitter->panes().setPaneSizes(-1, previewWidth);
    // With the Tab key, the user gets to the files and the notes first and to the preview after
    // them.
    preview->MoveAfterInTabOrder(notesSplitter);
    return previewSplitter;
}

void BrowseSetupDialog::rememberLayout() {
    // Opening and saving have separate prefixes, so their layouts are remembered independently.
    // This also suits the preview's splitter, which a save dialog doesn't have.
    const String prefix = isSaveMode(mode) ? "SaveSetupDialog/" : "OpenSetupDialog/";
    // This setting has no state behind it: it reads as true, and values written to it are dropped.
    const auto showsFolders = std::make_shared<quor::SettingsPropertyLambda>(
        prefix + "show_folders", [] { return quor::Variant(true); }, [](const quor::Variant&) {});
    Settings settings{showsFolders, notesSplitter->stateSetting(prefix + "splitter/notes")};
    if (previewSplitter) settings.push_back(previewSplitter->stateSetting(prefix + "splitter/preview"));
    settings.push_back(browser->layoutSetting(prefix + "browser"));
    remember(prefix + "geometry", std::move(settings));
}

void BrowseSetupDialog::setPath(const String& path) {
    // The progress belongs to the parent window, as the constructor calls this method when the
    // dialog itself isn't visible yet.
    const quor::QuickLook look = lookWithProgress(GetParent(), path);
    if (look.findsFolder) return browser->openFolder(ShellPath::at(path));
    // If the disk doesn't answer, the file is proposed in another folder.
    const String folder = look.isAnswered ? quor::parentPath(path) : quor::getDocumentsPath("Setups");
    // The folder may be missing too, for instance if the path comes from a disk that has been
    // removed. Only a folder that was found is opened directly.
    if (quor::lookQuickly(folder).findsFolder)
        browser->openFolder(ShellPath::at(folder));
    else
        browser->openPath(folder);
    // isWanted would refuse to replace a read-only file, so a save dialog proposes a numbered name
    // from the start. When opening, such a file is as good as any other.
    const bool needsOtherName = isSaveMode(mode) && look.findsReadOnlyFile;
    browser->setNameText(quor::fileName(needsOtherName ? quor::makeNumberedName(path) : path));
}

void BrowseSetupDialog::setNameFilter(const String& patterns) {
    browser->setListFilter(patterns);
}

String BrowseSetupDialog::typedPath() const {
    const String name = browser->nameText();
    // A full path in the name box stands for itself. Any other name is taken relative to the
    // folder that the browser shows.
    return quor::isAbsolutePath(name) ? name : quor::pathInFolder(currentFolder(), name);
}

String BrowseSetupDialog::selectedFolder() const {
    // This can differ from currentFolder: if "old/car1" is typed, it is the folder "old" within
    // the one shown.
    return quor::parentPath(typedPath());
}

String BrowseSetupDialog::selectedPath() const {
    const String path = typedPath();
    // When opening, the name stays as typed, and accept looks for files that complete it.
    if (!isSaveMode(mode)) return path;
    const quor::QuickLook look = quor::lookQuickly(path);
    // A setup gets its display's extension, even if there is a file with exactly the typed name.
    const bool isTaken = mode == BrowseSetupMode::SaveSetup ? look.findsFolder : look.finds;
    // A folder keeps its name, so that accept can open it instead of saving beside it with an
    // extension. In save modes other than SaveSetup, an existing file keeps its exact name as
    // well.
    return isTaken ? path : quor::withWholeExtension(path, browser->defaultExtension());
}

const String& BrowseSetupDialog::currentFolder() const {
    return browser->currentFolderPath();
}

String BrowseSetupDialog::notes() const {
    return notesBox->text();
}

void BrowseSetupDialog::setNotes(const String& text) {
    notesBox->setText(text);
}

int BrowseSetupDialog::ShowModal() {
    browser->focusName();
    // Shared with the callback below, which may still run after this method has returned and its
    // local variables are gone.
    const auto canLoseFile = std::make_shared<bool>(false); // false until the disk has answered
    // Finds out in the background whether the open setup has a file at the start. Otherwise, a
    // file that was already missing would count as deleted in this dialog. If the answer never
    // comes, the flag stays false and the disk isn't asked again at the end.
    quor::runAside(
        this, [path = openFilePath()] { return quor::pathExists(path); },
        [canLoseFile](bool isThere) { *canLoseFile = isThere; });
    const int answer = Dialog::ShowModal();
    const String path = openFilePath();
    const quor::QuickLook look = *canLoseFile && !path.empty() ? quor::lookQuickly(path) : quor::QuickLook();
    // A look without an answer is no proof that the file is gone, so it doesn't count as a
    // deletion.
    if (look.isAnswered && !look.finds) SetupSaver::instance().noteDeletedFile(); // deleted in this dialog
    return answer;
}

void BrowseSetupDialog::accept() {
    if (browser->nameText().empty()) return;
    if (isOfSeveral(browser->nameText()))
        return void(showAppMessageBox(translate("Select a single file."), wxOK, this));
    const String path = selectedPath();
    const quor::QuickLook look = lookWithProgress(this, path);
    // The disk hasn't answered, so nothing is known about the path. The dialog stays open and the
    // name is kept for another attempt.
    if (!look.isAnswered) return;
    // Other files are searched only when opening, and only if nothing has exactly the typed name.
    const quor::StringList endings = isSaveMode(mode) || look.finds ? quor::StringList() : endingsOf(path);
    if (endings.size() == 1) {
        // If "car1" is typed and only "car1.qvn" fits, the name is completed and accepted anew.
        // That second run normally finds the file, so it doesn't search for endings again.
        browser->setNameText(browser->nameText() + endings.front());
        return accept();
    }
    if (endings.size() > 1) {
        showAppMessageBox(
            translate("There are several files \"%0\". Choose one of them.").arg(quor::fileName(path)), wxOK,
            this);
    } else if (look.findsFolder) {
        // Confirming a folder enters it instead of closing the dialog. The name is cleared, as it
        // would otherwise be looked up again within that folder.
        browser->openFolder(ShellPath::at(path));
        browser->setNameText({});
    } else if (isWanted(path, look.finds) && (!trial || trial(path))) {
        // The order of the conditions matters: `trial` runs only after isWanted has agreed,
        // including the question about overwriting. Without a `trial`, any wanted path is
        // accepted.
        Dialog::accept();
    }
}

/// Returns the extensions of the setups and packages that have the typed name.
quor::StringList BrowseSetupDialog::endingsOf(const String& path) {
    String patterns;
    for (const quor::FileTypeFilter& filter : quor::parseFileTypeFilter(wildcard))
        if (filter.patterns != String("*")) patterns += filter.patterns + ";";
    const auto files = runUnlessAborted(this, translate("Looking for the file"),
                                        [folder = quor::parentPath(path), patterns] {
                                            return quor::findFiles(folder, quor::split(patterns, ";"));
                                        });
    const String name = quor::fileName(path);
    // Names may contain points: "car1.old.jw6.qvn" is the setup "car1.old", not "car1".
    const auto isEnding = [](const String& text) {
        // For the file "car1.old.jw6.qvn", the name "car1" leaves ".old.jw6.qvn" with three
        // points, which is refused. "car1.old" leaves ".jw6.qvn" with two, which counts if the
        // display type is known. "car10.qvn" isn't offered for "car1" either, as the rest "0.qvn"
        // doesn't start with a point.
        const size_t points = text.Freq('.');
        return text.StartsWith(wxS(".")) &&
               (points == 1 || (points == 2 && displayTypeOfFile(text) != DISPLAY_UNKNOWN));
    };
    quor::StringList endings;
    // If the user aborts the search, there is no list, and the result is the same as if no file
    // fitted.
    for (const String& file : files.value_or(quor::StringList())) {
        wxString ending;
        if (quor::fileName(file).StartsWith(name, &ending) && isEnding(ending)) endings.push_back(ending);
    }
    return endings;
}

bool BrowseSetupDialog::isWanted(const String& path, bool exists) {
    if (isSaveMode(mode)) {
        // The caller only knows that something is there, so the file is looked at again. This
        // comes before the question, as agreeing to overwrite wouldn't help with a read-only file.
        if (exists && quor::lookQuickly(path).findsReadOnlyFile) {
            showAppMessageBox(translate("\"%0\" is read-only.").arg(quor::fileName(path)), wxOK, this);
            return false;
        }
        const String question = translate("\"%1\" already exists.  Overwrite?").arg(quor::fileName(path));
        return !exists || AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) == wxID_YES;
    }
    if (!exists) showAppMessageBox(translate("Selected file does not exist."), wxOK, this);
    return exists;
}

/// Shows the notes and the preview of the selected file. When saving, the setup's own notes stay.
void BrowseSetupDialog::onSelection(const String& file) {
    if (isSaveMode(mode)) return;
    qwx::CacheContext* const cache = qwx::CacheContext::current();
    showNotes(file, cache);
    if (!preview) return;
    // Without a selected file or a cache the source is null, so the preview doesn't keep the file
    // that was selected before.
    preview->setSource(cache && !file.empty() ? std::make_shared<ScreenLibrarySourceFile>(*cache, file)
                                              : nullptr);
    preview->reload();
}

/// Reads the notes, if possible in the background, as networks may be slow.
void BrowseSetupDialog::showNotes(const String& file, qwx::CacheContext* cache) {
    // Counts up before any return, so each call makes the pending ones outdated. If the second
    // file is selected while the notes of the first are still loading, their late text carries
    // number 1 instead of 2 and is dropped. Clearing the selection has the same effect.
    const int number = ++newestNotes;
    if (!cache || file.empty()) return notesBox->setText(file.empty() ? String() : readSetupNotes(file));
    const auto show = [this, number](const String& text) {
        if (number == newestNotes) notesBox->setText(text);
    };
    // An error takes the same way as the notes: its message appears in the box, but only if no
    // newer selection has been made.
    cache->primaryService().post(
        this, [file] { return readSetupNotes(file); }, show,
        [show](const quor::Exception& error) { show(error.message()); });
}

void BrowseSetupDialog::showOsFileDialog() {
    // With these flags, the system's dialog itself asks before it replaces a file, or insists on
    // an existing one. The checks at the end are thus needed only for a path that differs from the
    // chosen one.
    const long style =
        isSaveMode(mode) ? wxFD_SAVE | wxFD_OVERWRITE_PROMPT : wxFD_OPEN | wxFD_FILE_MUST_EXIST;
    qwx::FileDialog dialog(this, GetTitle(), currentFolder(), quor::fileName(selectedPath()), wildcard,
                           style);
    // Cancelling the system's dialog ends this one too, instead of returning to it.
    if (dialog.ShowModal() != wxID_OK) return cancel();
    const String chosen = dialog.GetPath();
    // The choice goes back into the browser, so that selectedPath applies the same rules for
    // extensions to it as to a typed name.
    browser->setFolder(ShellPath::at(quor::parentPath(chosen)));
    browser->setNameText(quor::fileName(chosen));
    // If the extension was missing, the desktop hasn't asked whether to replace the file.
    const String path = selectedPath();
    if ((path == chosen || isWanted(path, quor::pathExists(path))) && (!trial || trial(path)))
        Dialog::accept();
}
