#pragma once

#include <chrono>
#include <deque>
#include <mutex>

#include "can/ports/capture_blocks.h"
#include "framework/base/string.h"
#include "platform/file.h"

namespace quor::qcap {

/// A copy of successive records of a capture.
class Span {
  public:
    /// Returns the first record's index in the capture.
    uint64_t first() const { return firstIndex; }
    size_t size() const { return offsets.size(); }
    /// Returns a record that is valid only as long as the span exists.
    Record operator[](size_t position) const;

  private:
    friend class File;

    uint64_t firstIndex = 0;
    std::vector<uint8_t> bytes;
    std::vector<size_t> offsets;
};

struct FileOptions {
    enum class Mode {
        Write, ///< a new scratch file, which is deleted with its `File` unless `leave` was called
        Read,
    };

    Mode mode;
    String path;
    /// In bytes, for a file that is written. With 0, the free disk space decides.
    uint64_t maximumSize = 0;
};

/// A capture file, whose records are read by their index. A file that is written is a ring: at its maximum
/// size, each new block replaces the oldest one. New records are soon written to the disk, so that a crash
/// loses only the last moment. Any thread may use it.
class File {
  public:
    /// Opens the file, and reads all of it once if the mode is `Read`. Throws an Exception if the file can't
    /// be opened or isn't a capture.
    explicit File(const FileOptions& options);

    /// Appends records that follow one another without gaps. Throws an Exception when the disk refuses to
    /// take more. Later records are ignored then, until `reset`.
    void append(Bytes records);
    /// Removes all records of a file that is written. In the mode `Read`, reads the file again.
    void reset();

    /// Returns the number of records since the last `reset`, including overwritten ones.
    uint64_t recordCount() const;
    /// Returns the index of the oldest record that hasn't been overwritten.
    uint64_t firstRecord() const;
    /// Returns how many blocks are damaged. Their sound records can still be read.
    uint64_t damagedBlockCount() const;
    /// Returns a number that changes with each `reset`. Afterwards, the same index stands for another record.
    uint64_t generation() const;

    /// Writes the last records to the disk, either at once or only if a write is due. Needed when no more
    /// records are appended.
    void flush(bool atOnce);
    /// True if a file that is written has records that haven't been saved elsewhere.
    bool hasUnsavedRecords() const;
    /// Notes that all records before `end` have been saved elsewhere. Does nothing if the capture has been
    /// reset since that generation.
    void noteSaved(uint64_t ofGeneration, uint64_t end);
    /// Keeps a written file on the disk, where the program finds it at its next start.
    void leave();

    /// Returns the records from `first` to before `end`, or fewer if they are very large. Overwritten and
    /// damaged records are replaced by records whose `isLost` is true. `first` must not be greater than
    /// `recordCount`. Throws an Exception if the file can't be read.
    Span read(uint64_t first, uint64_t end) const;

  private:
    /// The destructor deletes the file, unless the path is empty.
    struct Scratch {
        ~Scratch();
        String path;
    };
    struct Block {
        uint64_t place; ///< the block's number in the file
        uint64_t firstIndex;
    };
    struct BlockView {
        Bytes bytes;
        const std::vector<uint32_t>& offsets;
    };
    struct LoadedBlock {
        std::optional<uint64_t> place;
        std::vector<uint8_t> bytes;
        BlockContent content;
    };

    void beginWriting();
    void storeBlock(Bytes block, const BlockHead& next);
    void writeAt(uint64_t place, Bytes block);
    void writeBegunBlock();
    void writeWhenDue();
    /// Renames the file once all its records are saved, and back when new ones arrive. After a crash, the
    /// user is only asked about files with their original name.
    void setSaved(bool isWhole);
    void loadIndex();
    void readAt(uint64_t place, std::span<uint8_t> buffer) const;
    LoadedBlock loadBlock(uint64_t place) const;
    BlockView view(size_t block) const;
    bool copyRecord(uint64_t index, std::vector<uint8_t>& target) const;

    const FileOptions options;
    mutable std::mutex lock;
    Scratch scratch;
    platform::File file;
    uint64_t maximumBlocks = 0;
    std::deque<Block> blocks;          // from the oldest to the newest
    std::optional<BlockWriter> writer; // holds the newest block; empty in the mode `Read`
    size_t writtenOfBlock = 0;         // how many bytes of the newest block are in the file
    std::chrono::steady_clock::time_point nextWrite;
    mutable LoadedBlock loaded;
    uint64_t count = 0;
    uint64_t savedCount = 0;
    bool isSaved = false; // true if all records are saved
    uint64_t damagedBlocks = 0;
    uint64_t resets = 0;
    bool hasWriteFailed = false;
};

} // namespace quor::qcap
