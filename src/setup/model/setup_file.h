#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "platform/file.h"
#include "setup/model/setup.h"
#include "setup/store/session.h"

class SetupCheckModel;

namespace quor {
class WorkProgress;
}

// What becomes of a setup's store between its file and its nodes. Setup::openShared and Setup::save call most
// of this. Nothing here can be undone, and nobody is told of it.

/// Reads a whole file, which is free afterwards. Throws InvalidSetupFileException.
void openSetupFile(Velmora5::Session& store, const quor::String& path);
/// The TID of the root's child that holds the contents of a setup; 0 when the store holds none.
uint16_t findInfoItemTid(Velmora5::ItemHandle root);
/// Throws a quor::Exception for types of displays whose setups can't be opened.
void requireEditable(uint16_t displayType);
/// Finds out for what type of display a setup is, and stores it. A file's name counts only where nothing was
/// stored. Throws UnknownSetupFileTypeException, and quor::Exception for types that can't be edited.
uint16_t settleDisplayType(Velmora5::ItemHandle infoItem, const quor::String& path, SetupCheckModel& checks);
/// What to tell the user of a file that is named like the setups of another type; empty for other files.
quor::String describeMisleadingName(const quor::String& path, uint16_t displayType);

/// What a program must know to read a setup: 1 to 4, or 0 for one from before there were such versions.
uint32_t getCompatibilityVersion(Velmora5::ItemHandle infoItem);
constexpr uint32_t latestCompatibilityVersion = 4;
/// Brings an old setup up to date, and answers whether there was anything to do. Throws quor::Exception for a
/// setup of a later program.
bool upgradeSetup(Velmora5::ItemHandle infoItem, SetupCheckModel& checks);
/// Rewrites all texts that are in an older encoding, and answers whether there were any.
bool convertTextsToUtf8(Velmora5::ItemHandle root);
/// Gauges once kept the reference to their group among their ordinary ones.
void upgradeGroupReferences(const Setup& setup);

/// Whether a path lacks what the names of the setup's files end in.
bool needsFileExtension(const Setup& setup, const quor::String& path);
/// The path with that ending, in place of another one.
quor::String withFileExtension(const Setup& setup, const quor::String& path);

/// Replaces a file once the new one is complete and can be read. Throws a quor::Exception when that fails,
/// and the old file stays. What was written whole stays too then, and the message names it.
void writeSetupFile(const Velmora5::Session& store, const quor::String& path,
                    platform::Links links = platform::Links::Follow);
/// The same with the bytes of a store.
void writeSetupFile(std::span<const char> contents, const quor::String& path,
                    quor::WorkProgress* progress = nullptr, platform::Links links = platform::Links::Follow);

/// What `Setup::saveCopy` writes.
std::vector<char> contentsOfCopy(const Setup& setup);
/// The same for a file that only this run of the program needs: nobody waits until the disk has it.
void writeScratchCopy(const Setup& setup, const quor::String& path);

/// Zeros for a missing file.
SetupFileStamp readFileStamp(const quor::String& path);
/// Tells apart files with other bytes; empty for one that can't be read.
std::string readFileDigest(const quor::String& path);

/// Attached to a setup: the digest of its file when it was opened or saved. The time of a file changes also
/// when it is copied back as it was.
struct SetupFileDigest {
    std::string value;
};

/// `Setup::openShared` in two steps, of which any thread may do the first one.
struct ReadSetupFile {
    /// Throws InvalidSetupFileException.
    explicit ReadSetupFile(const quor::String& path);
    static std::shared_ptr<Setup> open(ReadSetupFile file);
    /// Of those items on which it depends how long that takes: the channels, and all that stands on screens.
    size_t itemCount() const;
    /// For `Setup` itself: what `open` was given, else the file as it is now.
    static ReadSetupFile forOpening(const quor::String& path);

    quor::String path;
    SetupFileStamp stamp;
    std::string digest;
    Velmora5::Session store;
};

/// `Setup::saveAs` in three steps, of which `Setup::noteSaved` is the last. Any thread may do the second one,
/// and the setup may change meanwhile.
struct PreparedSetupFile {
    /// Throws a quor::Exception for a name that the setup can't have.
    PreparedSetupFile(Setup& setup, const quor::String& path);
    void write(quor::WorkProgress* progress = nullptr);

    const quor::String path;
    std::vector<char> contents;
    uint64_t changeCount;
    SetupFileStamp stamp;
    std::string digest;
};

/// Where a setup is kept when the program has to stop: beside its file, or among the user's documents.
quor::String backupPath(const Setup& setup);
