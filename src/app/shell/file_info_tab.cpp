#include "app/shell/file_info_tab.h"

#include "exchange/locked/locked_setup.h"
#include "exchange/setup_file_wildcard.h"
#include "framework/base/byte_size.h"
#include "framework/base/paths.h"
#include "framework/services/desktop_files.h"
#include "framework/services/files.h"
#include "framework/services/quick_look.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/text_prompt.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

String storedText(const SetupItem* item, uint16_t vid) {
    return item ? item->getString(vid) : String();
}

uint64_t storedSize(const SetupItem* item) {
    return item ? item->getValueOr<uint64_t>(VID_SIZE_64, 0) : 0;
}

auto textOfBinary(uint16_t vid) {
    return [vid](const SetupItem* binary, const SetupItem*) { return storedText(binary, vid); };
}

auto textOfSource(uint16_t vid) {
    return [vid](const SetupItem*, const SetupItem* source) { return storedText(source, vid); };
}

qwx::SizerChain labelTable() {
    auto table = qwx::SizerChain::flex(0, 2, qwx::defaultBorder(), 2 * qwx::defaultBorder());
    table.growColumn(1);
    return table;
}

/// Extracts the source setup, and asks for its password if it has one. Returns nothing if the user cancels.
std::optional<std::string> askForSourceSetup(wxWindow* window, const SetupItem& source) {
    if (auto unprotected = extractSourceSetup(source, {})) return unprotected;
    const String password = qwx::msgbox::AppGetPasswordFromUser(
        window, translate("Enter the password of the source setup:"), {}, translate("Extract Setup"));
    if (password.empty()) return std::nullopt;
    auto file = extractSourceSetup(source, password);
    if (!file) throw quor::Exception(translate("The password is incorrect."));
    return file;
}

} // namespace

FileInfoTab::FileInfoTab(wxWindow* parent) : AppPanel(parent, "FileInfoTab") {
    auto column = qwx::SizerChain::vertical();
    addBinarySection(column);
    addSourceSection(column);
    addHeading(column, "FileInfoTab/notesDiv");
    notes = new qwx::RichTextEdit(this, {}, wxRE_MULTILINE | wxRE_READONLY);
    quor::AssignHelpId("FileInfoTab/notes", notes);
    column.add(notes, 1, wxEXPAND);

    // Both sections get labels of equal width, so that their values are aligned.
    int widest = 0;
    for (const wxWindow* const label : labels) widest = std::max(widest, label->GetBestSize().x);
    for (wxWindow* const label : labels) label->SetMinSize(wxSize(widest, -1));
    SetSizer(qwx::SizerChain::vertical().add(column, 1, wxEXPAND | wxALL, 2 * qwx::defaultBorder()).build());

    exploreButton->clicked.connect(this, [this] { runGuarded(this, [this] { explore(); }); });
    extractButton->clicked.connect(this, [this] { runGuarded(this, [this] { extract(); }); });
}

void FileInfoTab::addHeading(qwx::SizerChain& column, const char* key) {
    auto* const heading = new qwx::LabelDivider(this, quor::helpId(key).title);
    quor::AssignHelpId(key, heading);
    column.add(heading, 0, wxEXPAND);
}

/// Adds a label, and returns the field for its value, which the caller places beside it.
qwx::LabelSelectable* FileInfoTab::addLabel(qwx::SizerChain& table, const std::string& key,
                                            decltype(Field::read) read, bool isBold) {
    auto* const label = new qwx::Label(this);
    auto* const value = new qwx::LabelSelectable(this);
    if (isBold) {
        label->SetFont(label->GetFont().Bold());
        value->SetFont(value->GetFont().Bold());
    }
    quor::AssignHelpId("FileInfoTab/" + key + "Label", label);
    quor::AssignHelpId("FileInfoTab/" + key + "Text", value);
    table.add(label, 0, wxALIGN_CENTER_VERTICAL | wxLEFT, 2 * qwx::defaultBorder());
    labels.push_back(label);
    fields.push_back({value, std::move(read)});
    return value;
}

void FileInfoTab::addBinarySection(qwx::SizerChain& column) {
    addHeading(column, "FileInfoTab/rawDiv");
    const auto size = [](const SetupItem* binary, const SetupItem*) {
        return quor::formatByteSize(storedSize(binary));
    };
    auto table = labelTable();
    table.add(addLabel(table, "rawSize", size), 0, wxEXPAND);
    table.add(addLabel(table, "rawChecksum", textOfBinary(VID_RAW_MD5), true), 0, wxEXPAND);
    table.add(addLabel(table, "rawSha", textOfBinary(VID_SHA_DIGEST)), 0, wxEXPAND);
    column.add(table, 0, wxEXPAND | wxBOTTOM, qwx::defaultBorder());
}

void FileInfoTab::addSourceSection(qwx::SizerChain& column) {
    addHeading(column, "FileInfoTab/sourceDiv");
    auto table = labelTable();
    table.add(addLabel(table, "sourceSetupName", textOfBinary(VID_SETUP_NAME)), 0, wxEXPAND);

    auto path = qwx::SizerChain::horizontal();
    path.add(addLabel(table, "sourcePath", textOfSource(VID_FILE_NAME)), 1, wxALIGN_CENTER_VERTICAL);
    exploreButton = new qwx::Button(this, FindThemedPng("search"));
    extractButton = new qwx::Button(this, FindThemedPng("saveas"));
    quor::AssignHelpId("FileInfoTab/exploreSource", exploreButton);
    quor::AssignHelpId("FileInfoTab/extractSetup", extractButton);
    table.add(path.add(exploreButton).add(extractButton), 0, wxEXPAND);

    const auto size = [](const SetupItem*, const SetupItem* source) {
        const uint64_t bytes = storedSize(source);
        // This is the size of the packed file, while the digests below are those of the unpacked one.
        return bytes > 0 ? translate("%0 (packed)").arg(quor::formatByteSize(bytes))
                         : translate("Source setup not embedded");
    };
    table.add(addLabel(table, "sourceSize", size), 0, wxEXPAND);
    table.add(addLabel(table, "sourceMd5", textOfSource(VID_FILE_MD5)), 0, wxEXPAND);
    table.add(addLabel(table, "sourceSha", textOfSource(VID_SHA_DIGEST)), 0, wxEXPAND);
    column.add(table, 0, wxEXPAND | wxBOTTOM, qwx::defaultBorder());
}

void FileInfoTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    AppPanel::setSetup(newSetup);
    const quor::RCPtr<SetupItem> binary = binaryItem();
    const quor::RCPtr<SetupItem> source = sourceItem();
    for (const Field& field : fields) field.window->setText(field.read(binary.get(), source.get()));
    notes->setText(binary ? getNotes(*newSetup) : String());
    exploreButton->Enable(!storedText(source.get(), VID_FILE_NAME).empty());
    extractButton->Enable(source && source->hasValue(VID_DATA));
}

quor::RCPtr<SetupItem> FileInfoTab::binaryItem() const {
    const bool isLocked = getSetup() && getSetup()->getSetupKind() == Setup::Kind::Locked;
    return isLocked ? getSetup()->getInfoItem() : nullptr;
}

quor::RCPtr<SetupItem> FileInfoTab::sourceItem() const {
    const quor::RCPtr<SetupItem> binary = binaryItem();
    return binary ? binary->itemAt(TID_EXPORT_TEMPLATE, 0) : nullptr;
}

/// Opens the folder of the source setup. The path comes from a file of another author, so nothing but a
/// folder is opened.
void FileInfoTab::explore() {
    const String path = storedText(sourceItem().get(), VID_FILE_NAME);
    const String folder = quor::parentPath(path);
    if (!quor::isAbsolutePath(path) || !quor::lookQuickly(folder).findsFolder)
        throw quor::Exception(translate("The folder of %0 was not found.").arg(path));
    if (!(quor::pathExists(path) ? quor::revealOnDesktop(path) : quor::openOnDesktop(folder)))
        throw quor::Exception(translate("Could not open %0").arg(folder));
}

void FileInfoTab::extract() {
    const quor::Guard self(this);
    const std::shared_ptr<Setup> locked = getSetup(); // another one may be opened meanwhile
    const quor::RCPtr<SetupItem> source = sourceItem();
    const std::optional<std::string> file = askForSourceSetup(this, *source);
    if (!file || !self.isAlive()) return;

    // The setup may come from a system that separates folders with a backslash.
    const String name = source->getString(VID_FILE_NAME).AfterLast(L'/').AfterLast(L'\\');
    qwx::FileDialogOptions dialog{
        .path = name,
        .message = translate("Extract Setup"),
        .directory = quor::parentPath(locked->getFilePath()),
        .wildcard = setupFileWildcard(BrowseSetupMode::SaveSetup, locked->getDisplayType().id),
        .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    if (dialog.show(this) && self.isAlive()) writeFileWithProgress(this, dialog.path, *file);
}
