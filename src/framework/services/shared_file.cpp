/*
 * Saves by compare and replace: the file is written only if it still holds the content last seen
 * in `known`. Otherwise the owner merges what was found, and the next attempt expects that. `save`
 * loops until this succeeds, while `saveSoon` starts a worker whose result `adopt` takes up on the
 * main thread, where it may start the next attempt.
 */
#include "framework/services/shared_file.h"

#include <utility>

#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/disk_work.h"
#include "framework/services/files.h"
#include "platform/writer_lock.h"

namespace quor {

void SharedFile::saveSoon(const String& newPath) {
    if (path != newPath) known.reset();
    path = newPath;
    if (running.valid())
        isWantedAgain = true;
    else
        start();
}

void SharedFile::save(const String& newPath) {
    if (const auto earlier = std::exchange(running, {}); earlier.valid())
        DiskWork::run([&] { earlier.wait(); });
    if (path != newPath) known.reset();
    path = newPath;
    isWantedAgain = false;
    Outcome outcome;
    // Without known content the first pass can only read, because an empty optional equals no
    // text. `known` stays empty if the loop throws, so a later save begins by reading, too.
    for (auto expected = std::exchange(known, {}); !outcome.isDone; expected = outcome.stored) {
        const std::string content = expected ? mergedWith(*expected) : std::string();
        DiskWork::run([&] { outcome = replace(newPath, content, expected); });
        if (outcome.failure) std::rethrow_exception(outcome.failure);
    }
    known = outcome.stored;
}

std::string SharedFile::toText() const {
    ArchiveXml archive(ArchiveMode::Store);
    archive.setPretty(true);
    owner.store(archive);
    StdStringStream text(INT64_MAX);
    archive.writeTo(text);
    return text.data();
}

std::string SharedFile::mergedWith(const std::string& stored) const {
    if (!stored.empty()) try {
            ArchiveXml archive(ArchiveMode::Load);
            archive.parseBytes(stored);
            owner.takeOverStored(archive);
        } catch (const std::exception&) {
            readOptionalFile(path, [] { throw; }); // renames the damaged file
        }
    return toText();
}

std::string SharedFile::read(const String& path) {
    return isRegularFile(path) ? readFileBytes(path) : std::string();
}

/// Replaces the file if it has the expected content. Otherwise, only reads it.
SharedFile::Outcome SharedFile::replace(const String& path, const std::string& content,
                                        const std::optional<std::string>& expected) {
    Outcome outcome;
    try {
        // Held from reading to writing, so that no other holder of this lock can change the file
        // after the comparison.
        const platform::WriterLock turn(toSystemPath(path));
        outcome.stored = read(path);
        if (expected != outcome.stored) return outcome;
        if (content != outcome.stored) writeFileBytes(path, content);
        outcome.stored = content;
        outcome.isDone = true;
    } catch (...) {
        // Kept as a value, since the callers treat it differently: `save` throws it again, `adopt`
        // hands it to the owner.
        outcome.failure = std::current_exception();
    }
    return outcome;
}

void SharedFile::start() {
    isWantedAgain = false;
    // The owner is asked here, on the main thread. The worker gets only copies and a guarded
    // pointer, which it passes on without using it.
    const std::string content = known ? mergedWith(*known) : std::string();
    running = std::async(std::launch::async, [path = path, content, expected = known, number = ++lastNumber,
                                              self = GuardedPtr<SharedFile>(this)] {
        Outcome outcome = replace(path, content, expected);
        MessageDelegateServer::instance().post([self, number] {
            if (self) self->adopt(number);
        });
        return outcome;
    });
}

void SharedFile::adopt(unsigned number) {
    if (number != lastNumber || !running.valid()) return; // `save` has waited for this run
    const Outcome outcome = running.get();
    known = outcome.stored;
    // Another instance has written. If "A" was expected but the file holds "B", `known` is now
    // "B", and the new run merges "B" and expects it.
    if (!outcome.isDone && !outcome.failure) return start();
    if (outcome.failure) known.reset();
    // The owner's handler may destroy this object or start another save, so both are checked
    // before going on.
    const Guard self(this);
    owner.onSaveEnded(outcome.failure);
    if (self.isAlive() && isWantedAgain && !running.valid()) start();
}

} // namespace quor
