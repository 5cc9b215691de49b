#include "app/shell/unsaved_setup.h"

#include <exception>

#include "exchange/setup_saver.h"
#include "framework/base/guarded_object.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/uuid.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "platform/instance_lock.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"

using quor::String;
using quor::logging::Log;

namespace {

// Beside each copy stand a note of its setup's path, and the lock of the program that has restored it.

String notePath(const String& copy) {
    return copy + ".txt";
}
std::filesystem::path lockPath(const String& copy) {
    return quor::toSystemPath(copy + ".lock");
}

void deleteCopy(const String& copy) {
    quor::deleteFile(notePath(copy));
    quor::deleteFile(copy);
}

/// Nobody else may look into the folder: the setup may have been kept from others where it was.
String newCopyPath(const Setup& setup) {
    const String folder = quor::getAppDataPath("Unsaved");
    std::filesystem::permissions(quor::toSystemPath(folder), std::filesystem::perms::owner_all);
    return quor::appendPath(folder, quor::Uuid::create().toString() + withFileExtension(setup, {}));
}

/// Only now the copy counts. Answers the setup's path.
String writeNote(const Setup& setup, const String& copy) {
    const auto former = setup.findPart<ProposedSetupPath>(); // it was restored before, and not saved since
    const bool isRestored = setup.getFilePath().empty() && former;
    const String path = isRestored ? former->path : setup.getFilePath();
    quor::writeFileBytes(notePath(copy), path.toUtf8());
    return path;
}

/// Goes with the restored setup, and takes the copy along: the user has saved the setup, or given it up.
class RestoredCopy final : public quor::GuardedObject {
  public:
    RestoredCopy(const Setup& setup, const String& copy) : path(copy), lock(lockPath(copy)) {
        SetupSaver::instance().saved.connect(this, [this, &setup](const Setup& saved) {
            if (&saved == &setup) deleteCopy(path);
        });
    }
    ~RestoredCopy() override {
        if (lock) deleteCopy(path);
    }
    /// The next start offers it again.
    void leave() { lock.reset(); }

    const String path;

  private:
    std::optional<platform::InstanceLock> lock;
};

} // namespace

// The desktop may end the program at any moment: what saving would prepare can wait until the user saves.
UnsavedSetup UnsavedSetup::keep(const Setup& setup) {
    // A setup that was restored before replaces its copy. With two, the next start might offer the older one.
    const auto restored = setup.findPart<RestoredCopy>();
    const String copy = restored ? restored->path : newCopyPath(setup);
    writeSetupFile(setup.getSession(), copy);
    UnsavedSetup kept;
    kept.copy = copy;
    kept.original = writeNote(setup, copy);
    using std::filesystem::perms;
    for (const String& file : {copy, notePath(copy)}) {
        std::error_code isNoMatter; // the folder keeps them, too
        std::filesystem::permissions(quor::toSystemPath(file), perms::owner_read | perms::owner_write,
                                     isNoMatter);
    }
    if (restored) restored->leave();
    return kept;
}

std::vector<UnsavedSetup> UnsavedSetup::findAll() {
    std::vector<UnsavedSetup> found;
    const auto notes = quor::findFiles(quor::getAppDataPath("Unsaved", false), {"*.txt"});
    for (const String& note : notes.value_or(quor::StringList())) {
        UnsavedSetup setup;
        setup.copy = quor::removeExtension(note);
        try {
            if (!quor::pathExists(setup.copy) || platform::InstanceLock::isHeld(lockPath(setup.copy)))
                continue;
            setup.original = String(quor::readFileBytes(note));
        } catch (const std::exception& error) {
            // Another program may have just taken it, or another user owns it. The others are still offered.
            Log::writeError("Unsaved setup ", setup.copy, " can't be offered: ", error.what());
            continue;
        }
        found.push_back(std::move(setup));
    }
    std::ranges::sort(found, std::greater(),
                      [](const UnsavedSetup& setup) { return quor::getFileModifiedTime(setup.copy); });
    return found;
}

std::shared_ptr<Setup> UnsavedSetup::restore() const {
    std::shared_ptr<Setup> setup = Setup::openShared(copy);
    setup->clearFilePath();
    setup->attach(std::make_shared<ProposedSetupPath>(original));
    setup->attach(std::make_shared<RestoredCopy>(*setup, copy));
    return setup;
}

void UnsavedSetup::discard() const {
    deleteCopy(copy);
}
