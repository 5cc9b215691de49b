/*
 * Combines an address bar for the folder with a list of the setups in it, and makes a source for
 * either the folder or one file. setPath and serialize set the folder and start a scan through
 * updateFileList, which ends in showFiles. `chosenFile` carries the wanted path over the scan,
 * until its row can be selected. A choice by the user goes the other way, from the list or the box
 * to `chosenFile`, and then to `changed`.
 */
#include "screens/library/screen_library_source_picker.h"

#include <algorithm>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "framework/services/quick_look.h"
#include "screens/library/screen_library_source_dir.h"
#include "screens/library/screen_library_source_file.h"
#include "widgets/buttons/button.h"
#include "widgets/files/file_address_bar.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;

ScreenLibrarySourcePicker::ScreenLibrarySourcePicker(wxWindow* parent, qwx::CacheContext& cache)
    : Panel(parent, wxTAB_TRAVERSAL, "ScreenLibrarySourcePicker"),
      cache(&cache),
      addressBar(new qwx::FileAddressBar(this)),
      fileBox(new qwx::CheckBox(this, translate("File"))),
      fileList(new qwx::ModelComboBox(this)) {
    auto row = qwx::SizerChain::horizontal();
    row.add(fileBox, 0, wxALIGN_CENTRE_VERTICAL).add(fileList, 1, wxALIGN_CENTRE_VERTICAL);
    for (const auto& [icon, distance] : {std::pair("arrow-up", -1), std::pair("arrow-down", 1)}) {
        auto* const button = new qwx::Button(this, FindThemedPng(icon));
        button->SetName(String(icon));
        button->clicked.connect(this, [this, distance] { stepFile(distance); });
        row.add(button, 0, wxEXPAND);
    }
    subfolderBox = new qwx::CheckBox(this, translate("Include Subfolders"));
    subfolderBox->SetValue(true);
    row.add(subfolderBox, 0, wxALIGN_CENTRE_VERTICAL);
    SetSizer(qwx::SizerChain::vertical().add(addressBar, 0, wxEXPAND).add(row, 0, wxEXPAND).build());

    fileList->setModel(&files);
    fileList->indexSignal.connect(this, &ScreenLibrarySourcePicker::onFileSelected);
    fileBox->clicked.connect(this, &ScreenLibrarySourcePicker::onFileBoxClicked);
    // For a folder, setPath leaves `chosenFile` empty, and showFiles then emits nothing. That is
    // why `changed` is emitted here.
    addressBar->pathSelected.connect(this, [this](const quor::ShellPath& place) {
        setPath(String(place.getFileSystemPath()));
        changed.emit();
    });
    subfolderBox->clicked.connect(this, [this] {
        updateFileList();
        // With a chosen file, showFiles emits the signal once the new list is there. A folder
        // source depends on the box directly, so it needn't wait.
        if (chosenFile.empty()) changed.emit();
    });
}

ScreenLibrarySourcePicker::~ScreenLibrarySourcePicker() {
    // The list is a child window, and is destroyed after the members of this class. It has to let
    // go of `files` before that, without calling onFileSelected.
    fileList->indexSignal.disconnect(this);
    fileList->setModel(nullptr);
}

String ScreenLibrarySourcePicker::selectedFile() const {
    const quor::ModelIndex& index = fileList->selectedIndex();
    return fileBox->GetValue() && index.isValid() ? files.getText(index, quor::ValueRole::Value) : String();
}

std::shared_ptr<ScreenLibrarySource> ScreenLibrarySourcePicker::createSource() const {
    if (!cache) return nullptr;
    // Until showFiles has selected the row of a chosen file, selectedFile is empty and the folder
    // is used.
    if (const String file = selectedFile(); !file.empty())
        return std::make_shared<ScreenLibrarySourceFile>(*cache, file);
    return std::make_shared<ScreenLibrarySourceDir>(*cache, addressBar->path().getFileSystemPath(),
                                                    subfolderBox->GetValue());
}

void ScreenLibrarySourcePicker::setPath(const String& path) {
    const quor::QuickLook look = quor::lookQuickly(path);
    // A path that doesn't exist is treated as a folder.
    const bool isFile = look.finds && !look.findsFolder;
    if (!path.empty()) addressBar->setPath(quor::ShellPath::at(isFile ? quor::parentPath(path) : path));
    chosenFile = isFile ? path : String();
    fileBox->SetValue(isFile);
    // The old selection belongs to the previous list, and must not be taken for the new choice
    // while the scan runs.
    showRow(-1);
    updateFileList();
}

void ScreenLibrarySourcePicker::updateFileList() {
    if (!cache) return;
    // Lists setups only, while a folder source shows packages too.
    scan.start(cache->primaryService(), addressBar->path().getFileSystemPath(),
               LibraryFileScan::Kinds::Setups, subfolderBox->GetValue(),
               [this](const std::vector<LibraryFile>& found) { showFiles(found); });
}

void ScreenLibrarySourcePicker::showFiles(const std::vector<LibraryFile>& found) {
    quor::StandardItemModel::Container rows;
    for (const LibraryFile& file : found) {
        rows.emplace_back(new quor::StandardModelItem(quor::fileName(file.path)));
        // The path tells files with the same name in different subfolders apart.
        rows.back()->setData(quor::ValueRole::SecondText, file.path);
        rows.back()->setData(quor::ValueRole::Value, file.path);
    }
    {
        // Replacing the rows can change the selection. If onFileSelected ran now, it would
        // overwrite `chosenFile` before it is looked up below.
        const quor::SignalBlocker quiet(fileList->indexSignal);
        files.assign(std::move(rows));
    }
    const auto chosen = std::ranges::find(found, chosenFile, &LibraryFile::path);
    // The rows have the order of `found`, so the position is also the row. A file that isn't
    // listed stays in `chosenFile`, and can be selected after a later scan.
    showRow(chosen == found.end() ? -1 : int(chosen - found.begin()));
    if (!chosenFile.empty()) changed.emit();
}

void ScreenLibrarySourcePicker::showRow(int row) {
    const quor::SignalBlocker quiet(fileList->indexSignal);
    fileList->setSelectedIndex(row < 0 || row >= files.rowCount() ? quor::ModelIndex() : files.index(row, 0));
}

void ScreenLibrarySourcePicker::onFileSelected() {
    // Ticked first, as selectedFile returns nothing while the box is clear.
    fileBox->SetValue(fileList->selectedIndex().isValid());
    chosenFile = selectedFile();
    changed.emit();
}

void ScreenLibrarySourcePicker::onFileBoxClicked(bool isTicked) {
    // Ticking the box without a selection takes the first row: the row is -1, and the maximum is
    // 0. In an empty list, showRow turns this into no selection.
    showRow(isTicked ? std::max(fileList->selectedIndex().row(), 0) : -1);
    chosenFile = selectedFile();
    changed.emit();
}

void ScreenLibrarySourcePicker::stepFile(int distance) {
    if (files.rowCount() == 0) return;
    const int row = fileList->selectedIndex().row();
    // The signal isn't blocked here, so that onFileSelected ticks the box and reports the choice.
    // In a list of 5, a step down from row 4 stays at row 4; without a selection, both buttons go
    // to row 0.
    fileList->setSelectedIndex(
        files.index(row < 0 ? 0 : std::clamp(row + distance, 0, files.rowCount() - 1), 0));
}

void ScreenLibrarySourcePicker::serialize(quor::Archive& archive) {
    const bool isLoading = archive.isLoading();
    String folder = isLoading ? String() : addressBar->path().getFileSystemPath();
    // During a scan the wanted file may not be selected yet, so its remembered path is stored
    // instead.
    String file = isLoading ? String() : scan.isRunning() ? chosenFile : selectedFile();
    bool isRecursive = subfolderBox->GetValue();
    archive.serializeAttribute("folder", folder);
    archive.serializeAttribute("file", file);
    archive.serializeAttribute("recursive2", isRecursive);
    if (!isLoading) return;

    // If the stored folder is gone, the address bar stays where it is.
    if (quor::lookQuickly(folder).findsFolder) addressBar->setPath(quor::ShellPath::at(folder));
    subfolderBox->SetValue(isRecursive);
    chosenFile = file;
    fileBox->SetValue(!file.empty());
    showRow(-1);
    updateFileList();
}
