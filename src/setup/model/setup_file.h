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

// Functions that open, upgrade and save setups. What they change can't be undone.

/// Reads a whole file into a store. Throws InvalidSetupFileException if that fails.
void openSetupFile(Velmora5::Session& store, const quor::String& path);
/// Returns the TID of the root's child that holds the contents of a setup, or 0 if the store has none.
uint16_t findInfoItemTid(Velmora5::ItemHandle root);
/// Throws a quor::Exception if setups for this type of display can't be opened.
void requireEditable(uint16_t displayType);
/// Determines the type of display that a setup is for, and stores it. Uses the file's name only if no type is
/// stored. Throws a quor::Exception if the type is unknown or can't be edited.
uint16_t settleDisplayType(Velmora5::ItemHandle infoItem, const quor::String& path, SetupCheckModel& checks);
/// Returns a warning if the file is named like setups for another type of display. Otherwise empty.
quor::String describeMisleadingName(const quor::String& path, uint16_t displayType);

/// Returns the version of the setup's format, or 0 for old setups that don't store one.
uint32_t getCompatibilityVersion(Velmora5::ItemHandle infoItem);
constexpr uint32_t latestCompatibilityVersion = 4;
/// Upgrades an old setup. True if there was anything to upgrade. Throws quor::Exception if the setup's format
/// is later than `latestCompatibilityVersion`.
bool upgradeSetup(Velmora5::ItemHandle infoItem, SetupCheckModel& checks);
/// Turns the references from gauges to their groups into cross references, if the setup is old.
void upgradeGroupReferences(const Setup& setup);

/// True if the setup's files must have an extension that the path lacks.
bool needsFileExtension(const Setup& setup, const quor::String& path);
/// Returns the path with the extension of the setup's files.
quor::String withFileExtension(const Setup& setup, const quor::String& path);

/// Replaces a file once the new file is complete. On failure, throws a quor::Exception, and the old file
/// stays.
void writeSetupFile(const Velmora5::Session& store, const quor::String& path,
                    platform::Links links = platform::Links::Follow);
/// Replaces a file in the same way, with the bytes of a store.
void writeSetupFile(std::span<const char> contents, const quor::String& path,
                    quor::WorkProgress* progress = nullptr, platform::Links links = platform::Links::Follow);

/// Returns the bytes that `Setup::saveCopy` writes.
std::vector<char> contentsOfCopy(const Setup& setup);
/// Writes a copy that only the running program needs. Doesn't wait until the data are safe on the disk.
void writeScratchCopy(const Setup& setup, const quor::String& path);

/// Returns a file's modification time and size, or zeros if the file is missing.
SetupFileStamp readFileStamp(const quor::String& path);
/// Returns a digest of the file's bytes. Empty if the file can't be read.
std::string readFileDigest(const quor::String& path);

/// The digest of the setup's file when the setup was opened or saved. Unlike the file's time, the digest
/// stays when the same bytes are written again.
struct SetupFileDigest {
    std::string value;
};

/// Splits `Setup::openShared` into two steps: reading the file, which any thread may do, and `open`.
struct ReadSetupFile {
    /// Reads the file. Throws InvalidSetupFileException if that fails.
    explicit ReadSetupFile(const quor::String& path);
    static std::shared_ptr<Setup> open(ReadSetupFile file);
    /// Returns the number of channels and gauges. The time to open the setup depends on them.
    size_t itemCount() const;
    /// Reads the file, or returns the one that `open` was called with.
    static ReadSetupFile forOpening(const quor::String& path);

    quor::String path;
    SetupFileStamp stamp;
    std::string digest;
    Velmora5::Session store;
};

/// Splits `Setup::saveAs` into three steps: the constructor, `write`, and `Setup::noteSaved`. Any thread may
/// call `write`, and the setup may change meanwhile.
struct PreparedSetupFile {
    /// Throws a quor::Exception if the name doesn't fit the setup.
    PreparedSetupFile(Setup& setup, const quor::String& path);
    void write(quor::WorkProgress* progress = nullptr);

    const quor::String path;
    std::vector<char> contents;
    uint64_t changeCount;
    SetupFileStamp stamp;
    std::string digest;
};

/// Returns the path for a backup when the program has to stop.
quor::String backupPath(const Setup& setup);
