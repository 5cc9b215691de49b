#include "app/shell/unsaved_setup.h"

#include <atomic>
#include <chrono>
#include <exception>
#include <future>
#include <sstream>

#include "exchange/setup_saver.h"
#include "framework/base/exception.h"
#include "framework/base/guarded_object.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/uuid.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "framework/services/quick_look.h"
#include "platform/instance_lock.h"
#include "platform/loose_thread.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"

using quor::String;
using quor::logging::Log;
using namespace std::chrono_literals;

namespace {

// Each copy has two files beside it: a note about its setup's file, and the lock of the program in which the
// setup is open.

String notePath(const String& copy) {
    return copy + ".txt";
}
std::filesystem::path lockPath(const String& copy) {
    return quor::toSystemPath(copy + ".lock");
}

/// Denies other users access to the file. If that fails, the folder still denies it.
void restrictToUser(const String& file) {
    using std::filesystem::perms;
    std::error_code failed;
    std::filesystem::permissions(quor::toSystemPath(file), perms::owner_read | perms::owner_write, failed);
}

void deleteCopy(const String& copy) {
    quor::deleteFile(notePath(copy));
    quor::deleteFile(copy);
}

/// Returns a path for a new copy, in a folder that only this user can read.
String newCopyPath(const Setup& setup) {
    const String folder = quor::getAppDataPath("Unsaved");
    std::filesystem::permissions(quor::toSystemPath(folder), std::filesystem::perms::owner_all);
    return quor::appendPath(folder, quor::Uuid::create().toString() + withFileExtension(setup, {}));
}

/// The file to which a setup's changes belong. The stamp is missing if the setup can't be saved to that path.
struct ChangedFile {
    String path;
    std::optional<SetupFileStamp> stamp;
};

ChangedFile changedFileOf(const Setup& setup) {
    return {proposedSetupPath(setup),
            setup.canSaveInPlace() ? std::optional(setup.getFileStamp()) : std::nullopt};
}

/// Writes the note about the setup's file. A copy without a note isn't offered.
void writeNote(const String& copy, const ChangedFile& file) {
    std::ostringstream text;
    text << file.path.toUtf8();
    if (file.stamp) text << '\0' << file.stamp->modified << ' ' << file.stamp->size;
    const String note = notePath(copy);
    quor::writeFileBytes(note, text.str());
    restrictToUser(note);
}

/// Writes a copy in the background. Owns all that it uses.
struct Writing {
    Writing(const Setup& setup, String copy)
        : contents(setup.getSession().toBytes()),
          copy(std::move(copy)),
          file(changedFileOf(setup)),
          changeCount(setup.getChangeCount()) {}

    void run() {
        try {
            writeSetupFile(contents, copy);
            restrictToUser(copy);
            writeNote(copy, file);
            isWritten = true;
        } catch (const std::exception& error) {
            problem = error.what();
            for (const String& file : {notePath(copy), copy}) // these file names mean nothing to users
                problem.Replace(file, quor::parentPath(copy));
        }
        if (!isWanted) deleteCopy(copy);
    }

    const std::vector<char> contents;
    const String copy;
    const ChangedFile file;
    const uint64_t changeCount;
    std::atomic<bool> isWanted = true; ///< false once the copy is to be deleted
    std::atomic<bool> isWritten = false;
    String problem; ///< valid once the writing has ended
};

/// The copy of an open setup. It is deleted when the setup is saved or closed.
class KeptCopy final : public quor::GuardedObject {
  public:
    KeptCopy(const Setup& setup, const String& copy) : path(copy), lock(lockPath(copy)) {
        SetupSaver::instance().saved.connect(this, [this, &setup](const Setup& saved) {
            if (&saved == &setup && !(setup.isModified() && isUpToDate(setup))) remove();
        });
    }
    ~KeptCopy() override {
        if (lock) remove();
    }
    bool isUpToDate(const Setup& setup) const { return contents == setup.getChangeCount(); }
    /// Starts to write a new copy, unless the last copy is up to date or still being written. Throws if
    /// writing the last copy has failed.
    void writeInBackground(const Setup& setup) {
        const std::shared_ptr<const Writing> last = writing;
        if (!finishWriting(0s) || isUpToDate(setup)) return;
        writing = std::make_shared<Writing>(setup, path);
        std::packaged_task<void()> work([writing = writing] { writing->run(); });
        end = work.get_future();
        platform::LooseThread::start(std::move(work));
        if (last && !last->problem.empty()) throw quor::Exception(last->problem);
    }
    void forget() {
        if (writing || contents) remove();
    }
    /// Waits for the writing to end. Returns false if that takes longer than `patience`.
    bool finishWriting(std::chrono::seconds patience) {
        if (!writing) return true;
        if (end.wait_for(patience) != std::future_status::ready) return false;
        if (writing->isWritten && writing->isWanted) contents = writing->changeCount;
        writing.reset();
        return true;
    }
    void noteContents(const Setup& setup) { contents = setup.getChangeCount(); }
    /// Keeps the copy after the setup is closed, so that the next start offers it.
    void leave() { lock.reset(); }

    const String path;

  private:
    void remove() {
        if (writing) writing->isWanted = false;
        deleteCopy(path);
        contents.reset();
    }

    std::optional<platform::InstanceLock> lock;
    std::optional<uint64_t> contents;
    std::shared_ptr<Writing> writing;
    std::future<void> end;
};

KeptCopy& keptCopyOf(Setup& setup) {
    // Each setup has only one copy. With two, the next start might offer the older one.
    if (const auto earlier = setup.findPart<KeptCopy>()) return *earlier;
    return setup.attach(std::make_shared<KeptCopy>(setup, newCopyPath(setup)));
}

} // namespace

// Writes the setup without the preparations for saving, as the desktop may end the program at any moment.
void UnsavedSetup::keepForNow(Setup& setup) {
    KeptCopy& kept = keptCopyOf(setup);
    if (!kept.finishWriting(5s)) throw quor::Exception(quor::translate("The disk doesn't answer."));
    if (!kept.isUpToDate(setup)) {
        writeSetupFile(setup.getSession(), kept.path);
        restrictToUser(kept.path);
    }
    // The file may have been saved or renamed since these changes were kept.
    writeNote(kept.path, changedFileOf(setup));
    kept.noteContents(setup);
}

void UnsavedSetup::keepInBackground(Setup& setup) {
    if (setup.isModified()) return keptCopyOf(setup).writeInBackground(setup);
    if (const auto kept = setup.findPart<KeptCopy>()) kept->forget();
}

void UnsavedSetup::keep(Setup& setup) {
    keepForNow(setup);
    setup.part<KeptCopy>().leave();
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
            std::istringstream text(quor::readFileBytes(note));
            std::string path;
            std::getline(text, path, '\0');
            setup.original = String(path);
            if (SetupFileStamp file; text >> file.modified >> file.size) setup.changedFile = file;
        } catch (const std::exception& error) {
            // Another program may have just restored this copy.
            Log::writeError("Unsaved setup ", setup.copy, " can't be offered: ", error.what());
            continue;
        }
        found.push_back(std::move(setup));
    }
    std::ranges::sort(found, std::greater(),
                      [](const UnsavedSetup& setup) { return quor::getFileModifiedTime(setup.copy); });
    return found;
}

uint64_t UnsavedSetup::time() const {
    return quor::getFileModifiedTime(copy);
}

uint64_t UnsavedSetup::timeOfNewerFile() const {
    if (!changedFile || !quor::lookQuickly(original).finds) return 0;
    const SetupFileStamp present = readFileStamp(original);
    return present == *changedFile ? 0 : present.modified;
}

std::shared_ptr<Setup> UnsavedSetup::restore() const {
    if (platform::InstanceLock::isHeld(lockPath(copy)))
        throw quor::Exception(quor::translate("The changes have been restored in another window meanwhile."));
    std::shared_ptr<Setup> setup = Setup::openShared(copy);
    const bool hasFile = changedFile && setup->canSaveInPlace() && !needsFileExtension(*setup, original);
    setup->clearFilePath();
    if (hasFile) {
        // Sets the old path, and marks the setup as modified.
        PreparedSetupFile file(*setup, original);
        file.changeCount = 0;
        file.stamp = *changedFile;
        setup->noteSaved(file);
    } else {
        setup->attach(std::make_shared<ProposedSetupPath>(original));
    }
    setup->attach(std::make_shared<KeptCopy>(*setup, copy)).noteContents(*setup);
    return setup;
}

void UnsavedSetup::discard() const {
    if (platform::InstanceLock::isHeld(lockPath(copy))) return;
    deleteCopy(copy);
    quor::deleteFile(quor::fromSystemPath(lockPath(copy))); // left by a program that was killed
}
