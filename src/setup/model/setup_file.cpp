/*
 * Opens setup files, brings old ones up to date, and writes them back. On opening, `ReadSetupFile`
 * loads the bytes into a store without needing a `Setup`; `settleDisplayType` and `upgradeSetup`
 * work on raw store items, while `upgradeGroupReferences` needs the finished model. A thread-local
 * pointer joins `open` and `forOpening`, so both have to run on one thread. Saving writes a
 * temporary file next to the target, reads it back as a check, and moves it over the target as the
 * last step, so a failure before that leaves the old file as it was.
 */
#include "setup/model/setup_file.h"

#include <algorithm>
#include <cerrno>
#include <span>
#include <system_error>
#include <utility>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/base/uuid.h"
#include "framework/services/file_hash.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/work_progress.h"
#include "platform/file.h"
#include "platform/volumes.h"
#include "setup/displaytypes/display_type_catalogue.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file_errors.h"
#include "setup/model/setup_group.h"
#include "setup/store/file_problem.h"
#include "setup/store/store_items.h"
#include "setup/store/store_tree_cursor.h"
#include "setup/store/store_values.h"
#include "setup/store/velmora_error.h"

using quor::RCPtr;
using quor::translate;
using quor::logging::Log;
using Velmora5::ItemHandle;

// ---- Opening

void openSetupFile(Velmora5::Session& store, const quor::String& path) {
    if (store.openFile(path, Velmora5::FileReading::Whole) == VM5_ERROR_NONE) return;
    Log::writeError("last error: ", errno);
    throw InvalidSetupFileException(
        translate("Could not open setup file\n%0\n\n%1").arg(path).arg(describeFileProblem(store, path)));
}

// Members are initialized in the order of their declaration, so the stamp and the digest are taken
// before the contents are read. If the file is missing, both come out blank without an exception,
// and `openSetupFile` reports the problem in the body.
ReadSetupFile::ReadSetupFile(const quor::String& path)
    : path(path), stamp(readFileStamp(path)), digest(readFileDigest(path)) {
    Log::writeInfo("SetupModel: open file");
    openSetupFile(store, path);
}

namespace {

// Hands a file from `open` to `forOpening`. It points at the parameter of `open`, so it has to be
// taken before that call returns. Being thread-local, it keeps files apart that other threads open
// at the same time.
thread_local ReadSetupFile* fileToOpen = nullptr;

} // namespace

std::shared_ptr<Setup> ReadSetupFile::open(ReadSetupFile file) {
    fileToOpen = &file;
    return Setup::openShared(quor::String(file.path)); // `file` is moved from during the call
}

size_t ReadSetupFile::itemCount() const {
    const ItemHandle contents = Velmora5::getItemAt(store.root(), findInfoItemTid(store.root()), 0);
    size_t count = VM5_getItemCount(contents, TID_OUTPUT);
    for (const ItemHandle page : Velmora5::ItemIterator(contents, TID_SCREEN_PAGES))
        count += VM5_getItemCount(page, TID_GAUGE);
    return count;
}

ReadSetupFile ReadSetupFile::forOpening(const quor::String& path) {
    // The exchange clears the pointer, so a file is handed over once, and a second call reads from
    // the disk. When a file was handed over, `path` is ignored.
    ReadSetupFile* const read = std::exchange(fileToOpen, nullptr);
    return read ? std::move(*read) : ReadSetupFile(path);
}

uint16_t findInfoItemTid(ItemHandle root) {
    for (const uint16_t tid : {EQUIP_JW24, TID_SCREEN_PAGES, TID_SETUP})
        if (VM5_getItemCount(root, tid) > 0) return tid;
    return 0;
}

void requireEditable(uint16_t displayType) {
    if (displayType == DISPLAY_UNKNOWN)
        throw UnknownSetupFileTypeException(translate("Unknown display type."));
    constexpr uint16_t others[] = {DISPLAY_FZ10, DISPLAY_JW23, DISPLAY_PELLOW_JW1};
    const bool isOther = std::ranges::find(others, displayType) != std::end(others);
    if (isOther || (displayType > lastDisplayType() && displayType != DISPLAY_TEST))
        throw quor::Exception(translate("%0 setups are not supported by %1")
                                  .arg(displayTypeInfo(displayType).name)
                                  .arg(quor::product::name));
}

uint16_t settleDisplayType(ItemHandle infoItem, const quor::String& path, SetupCheckModel& checks) {
    const uint16_t named = displayTypeOfFile(path);
    const std::optional<uint16_t> stored = Velmora5::findValue<uint16_t>(infoItem, VID_DISPLAY_TYPE);
    if (!stored && named == DISPLAY_UNKNOWN)
        throw UnknownSetupFileTypeException(translate("Unknown file extension."));

    // A stored DISPLAY_UNKNOWN counts like a missing value, so the type from the name replaces it.
    // Any other stored type wins over the name.
    const uint16_t type = stored.value_or(DISPLAY_UNKNOWN) != DISPLAY_UNKNOWN ? *stored : named;
    if (const quor::String note = describeMisleadingName(path, type); !note.empty()) {
        Log::writeInfo(note);
        if (checks.isLive()) checks.addAdhocInfo(note);
    }
    Velmora5::changeValue<uint16_t>(infoItem, VID_DISPLAY_TYPE, type);
    requireEditable(type);
    return type;
}

quor::String describeMisleadingName(const quor::String& path, uint16_t displayType) {
    const uint16_t named = displayTypeOfFile(path);
    // Files for the WZN8D may have the extension of the WZN8.
    const bool isShared = named == DISPLAY_WZN8 && displayType == DISPLAY_WZN8D;
    if (named == DISPLAY_UNKNOWN || named == displayType || isShared) return {};
    return translate(
               "\"%0\" is named like a setup for the %1, but holds one for the %2. It has to be saved "
               "under another name.")
        .arg(quor::fileName(path))
        .arg(displayTypeInfo(named).name)
        .arg(displayTypeInfo(displayType).name);
}

// ---- Upgrades

uint32_t getCompatibilityVersion(ItemHandle infoItem) {
    return Velmora5::getValueOr<uint32_t>(infoItem, VID_COMPATIBILITY_VERSION, 0);
}

namespace {

/// Converts all texts from older encodings.
void convertTextsToUtf8(ItemHandle root) {
    constexpr uint16_t textVids[] = {VID_NAME,          VID_UNITS,     VID_VARSTR,      VID_FORMAT,
                                     VID_FTO_STRING,    VID_FILE_NAME, VID_LONG_VARSTR, VID_FIN_FILE,
                                     VID_QIN_FILE,      VID_QZF_FILE,  VID_MENU_FILE,   VID_TEMPLATE_FILE,
                                     VID_LOCAL_FILENAME};
    // The walk changes values but no items, so the tree under the cursor keeps its shape. Texts
    // are written back only where one was found, so items gain no new values.
    for (Velmora5::StoreTreeCursor cursor(root); const ItemHandle item = cursor.item(); cursor.next())
        for (const uint16_t vid : textVids)
            if (const std::optional<std::string> text = Velmora5::findUtf8String(item, vid))
                Velmora5::setUtf8(item, vid, *text);
}

} // namespace

// With a latest version of 4, a setup of version 5 is refused before anything changes, versions 1
// to 4 are left alone, and version 0 is converted and marked as version 1.
bool upgradeSetup(ItemHandle infoItem, SetupCheckModel& checks) {
    const uint32_t version = getCompatibilityVersion(infoItem);
    if (version > latestCompatibilityVersion)
        throw quor::Exception(
            translate("Upgrade of %0 is required\n\nSetup is not compatible with this version of "
                      "%0.\n\nSetup was previously edited with version %1")
                .arg(quor::product::name)
                .arg(Velmora5::getString(infoItem, VID_EDITOR_VERSION)));
    if (version > 0) return false;

    // The conversion covers the whole store, not just the info item. The version is written after
    // it, so a setup whose conversion throws still counts as old.
    convertTextsToUtf8(VM5_getRoot(VM5_getItemSession(infoItem)));
    checks.addAdhocInfo(translate("Converted strings to UTF-8"));
    Velmora5::setValueT<uint32_t>(infoItem, VID_COMPATIBILITY_VERSION, 1);
    Log::writeInfo("SetupModel: compatibility version changed.  Was ", version,
                   ", maximum: ", latestCompatibilityVersion);
    checks.addAdhocInfo(translate("Setup compatibility version changed."));
    return true;
}

namespace {

// A gauge stays as it is if its reference is missing or leads nowhere, or if the group has no
// UUID, because the cross reference identifies the group by its UUID.
void upgradeGroupReference(SetupItem& gauge) {
    const RCPtr<SetupItem> group = gauge.getReference(RID_PARENT_GROUP);
    if (!group || !group->hasValue(VID_UUID_STR)) return;
    // The cross reference is written before the old reference goes, so the link to the group
    // survives if writing throws.
    setXref(gauge, RID_PARENT_GROUP, VID_UUID_STR, *group);
    gauge.removeReference(RID_PARENT_GROUP);
}

} // namespace

void upgradeGroupReferences(const Setup& setup) {
    constexpr quor::FileVersion firstWithCrossReferences{2, 20};
    if (setup.getEditorVersion() >= firstWithCrossReferences) return;
    const RCPtr<SetupItem>& info = setup.getInfoItem();
    for (uint32_t page = 0; page < info->itemCount(TID_SCREEN_PAGES); ++page) {
        const RCPtr<SetupItem> gauges = info->itemAt(TID_SCREEN_PAGES, page);
        for (uint32_t gauge = 0; gauge < gauges->itemCount(TID_GAUGE); ++gauge)
            upgradeGroupReference(*gauges->itemAt(TID_GAUGE, gauge));
    }
}

// ---- Names

namespace {

quor::String endingOf(const Setup& setup) {
    return "." + setupExtension(setup.getDisplayType().id);
}

} // namespace

bool needsFileExtension(const Setup& setup, const quor::String& path) {
    return setup.getSetupKind() == Setup::Kind::Display && !path.lower().EndsWith(endingOf(setup).lower());
}

quor::String withFileExtension(const Setup& setup, const quor::String& path) {
    if (!needsFileExtension(setup, path)) return path;
    const quor::String stem = quor::removeExtension(path);
    // If the rest of the name still ends with the extension of some display type, that goes too.
    // Say the setup's extension is `new`, `old` belongs to a display type, and `v2` to none:
    // `car.old.tmp` becomes `car.new`, while `car.v2.tmp` becomes `car.v2.new`.
    const bool isOfOtherType = findDisplayTypeByExtension(quor::fileExtensionNoDot(stem)) != nullptr;
    return (isOfOtherType ? quor::removeExtension(stem) : stem) + endingOf(setup);
}

// ---- Saving

namespace {

constexpr const char* savedFilePurpose = "setup-save";

/// Throws a quor::Exception if the file is read-only, or if its folder doesn't exist.
void requirePlace(const quor::String& path, const std::filesystem::path& target) {
    if (quor::isReadOnlyFile(quor::fromSystemPath(target)))
        throw quor::Exception(translate("\"%0\" is read-only.").arg(quor::fileName(path)));
    const std::filesystem::path folder = target.parent_path();
    if (!folder.empty() && !std::filesystem::exists(folder))
        throw quor::Exception(
            translate("The file's folder doesn't exist:\n%0").arg(quor::fromSystemPath(folder)));
}

/// Keeps the new file under a name of its own, and returns this name.
quor::String keepBeside(platform::TemporaryFile& written, const quor::String& path) {
    const quor::String endings = quor::fileName(path).Mid(quor::fileStemAll(path).length());
    const std::filesystem::path kept =
        written.path().parent_path() /
        quor::toSystemPath("setup-" + quor::Uuid::create().toString() + endings);
    written.moveTo(kept);
    return quor::fromSystemPath(kept);
}

void writeContents(std::span<const char> contents, platform::File target, quor::WorkProgress* progress) {
    // The piece of 1 MiB sets how often a cancellation is noticed. For 2.5 MiB, the loop writes at
    // 0, 1 and 2 MiB, the last time half a piece, and reports 0, 0.4 and 0.8. Empty contents write
    // nothing and report nothing.
    constexpr size_t piece = 1 << 20;
    for (size_t done = 0; done < contents.size(); done += piece) {
        if (progress) {
            progress->throwIfCancelled();
            progress->setFraction(double(done) / double(contents.size()));
        }
        target.write(contents.data() + done, std::min(piece, contents.size() - done), int64_t(done));
    }
}

void replaceSetupFile(std::span<const char> contents, const quor::String& path,
                      const std::filesystem::path& target, quor::WorkProgress* progress) {
    requirePlace(path, target);
    const std::filesystem::path folder = target.parent_path();
    platform::removeAbandonedFiles(folder, savedFilePurpose);
    const bool isNew = !std::filesystem::exists(target);
    // The temporary file lies in the target's folder, so the move at the end stays on one volume
    // and needn't copy the contents.
    platform::TemporaryFile written(folder, savedFilePurpose, !isNew);
    writeContents(contents, written.file(), progress);
    // A fresh store reads the written file back in full. If that fails, the target hasn't been
    // touched yet, and the bad file is kept under another name.
    if (Velmora5::Session().openFile(quor::fromSystemPath(written.path()), Velmora5::FileReading::Whole) !=
        VM5_ERROR_NONE)
        throw quor::Exception(
            translate("An error occurred saving the file (verification failed)\nExisting file not "
                      "overwritten, a copy of the corrupt file is at:\n%0")
                .arg(keepBeside(written, path)));
    // The callback can still stop the move. Its file_exists error is caught here like a refused
    // move, so in both cases the new contents stay available beside the target. If the target
    // existed from the start, replacing it is intended, and the test is skipped.
    try {
        written.moveTo(target, [&] {
            if (progress) progress->throwIfCancelled();
            // Another program may have created a file of this name meanwhile.
            if (isNew && std::filesystem::exists(target))
                throw std::system_error(std::make_error_code(std::errc::file_exists));
        });
    } catch (const std::system_error&) {
        throw quor::Exception(translate("Overwrite failure - is the file read-only or open in another "
                                        "program?\n\nA copy of the saved file is at:\n%0")
                                  .arg(keepBeside(written, path)));
    }
}

} // namespace

void writeSetupFile(const Velmora5::Session& store, const quor::String& path, platform::Links links) {
    writeSetupFile(store.toBytes(), path, nullptr, links);
}

void writeSetupFile(std::span<const char> contents, const quor::String& path, quor::WorkProgress* progress,
                    platform::Links links) {
    try {
        const std::filesystem::path given = quor::toSystemPath(path);
        // With `Follow`, the file behind a link is replaced and the link stays. Otherwise the
        // given path itself is replaced.
        const bool isChosen = links == platform::Links::Follow;
        replaceSetupFile(contents, path, isChosen ? platform::behindLinks(given) : given, progress);
    } catch (const std::system_error& refusal) {
        if (refusal.code() == std::errc::filename_too_long)
            throw quor::Exception(translate("The file's name is too long."));
        throw quor::Exception(
            translate("%0: Error accessing file (%1)").arg(path).arg(refusal.code().message()));
    }
}

void writeScratchCopy(const Setup& setup, const quor::String& path) {
    using platform::FileMode;
    // The bytes go straight into the target, without a temporary file or a check, so a failure may
    // leave a partial file. The vector of contents lives until the call returns, which keeps the
    // span valid.
    writeContents(
        contentsOfCopy(setup),
        platform::File(quor::toSystemPath(path), FileMode::Read | FileMode::Write | FileMode::ShareAll),
        nullptr);
}

SetupFileStamp readFileStamp(const quor::String& path) {
    const std::optional<quor::FileInfo> file = quor::getFileInfo(path);
    return file ? SetupFileStamp{file->modified, file->size} : SetupFileStamp();
}

std::string readFileDigest(const quor::String& path) {
    try {
        return quor::toHex(quor::FileHash::md5(path));
    } catch (const std::exception&) {
        return {};
    }
}

void PreparedSetupFile::write(quor::WorkProgress* progress) {
    writeSetupFile(contents, path, progress);
    stamp = readFileStamp(path);
}

quor::String backupPath(const Setup& setup) {
    const quor::String& path = setup.getFilePath();
    // A network or removable volume may be gone when the program has to stop, so the backup lies
    // beside the file only on a fixed volume, and otherwise in the documents folder. An empty path
    // skips the volume query.
    const bool isOnFixedVolume =
        !path.empty() && platform::volumeKindAt(quor::toSystemPath(path)) == platform::VolumeKind::Fixed;
    const quor::String folder =
        isOnFixedVolume ? quor::parentPath(path) : quor::getAppDataFolder(quor::ProgramFolder::Documents);
    // A setup saved as `race` plus its extension gets `race.backup` plus the extension. One
    // without a path gets `backup` plus the extension.
    const quor::String stem = path.empty() ? quor::String() : quor::fileStem(path) + ".";
    return quor::appendPath(folder, stem + "backup" + endingOf(setup));
}
