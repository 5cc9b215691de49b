/*
 * Stores a capture in a file that is used as a ring of blocks, and reads records back by their
 * index. New records pass through the BlockWriter, which calls storeBlock for each full block,
 * while writeBegunBlock brings the unfinished one to the disk from time to time. `blocks` lists
 * the blocks from oldest to newest with the index of their first record. Reading searches this
 * list, and takes the newest block of a growing capture from memory. For a saved file, loadIndex
 * rebuilds the list from the blocks themselves. The outer methods take the lock, and helpers such
 * as view and copyRecord rely on it being held.
 */
#include "can/ports/capture_file.h"

#include <algorithm>
#include <thread>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"

using namespace std::chrono_literals;

namespace quor::qcap {

namespace {

constexpr size_t largestSpan = 16 * blockSize;

platform::File openCaptureFile(const FileOptions& options) {
    using platform::FileMode;
    const FileMode mode = options.mode == FileOptions::Mode::Write
                              ? FileMode::Read | FileMode::Write | FileMode::Create
                              : FileMode::Read | FileMode::ShareRead;
    // Tries for about a second while the file is busy. Other errors are reported at once.
    const auto end = std::chrono::steady_clock::now() + 1s;
    for (;; std::this_thread::sleep_for(10ms)) {
        try {
            return {toSystemPath(options.path), mode};
        } catch (const std::system_error& error) {
            if (error.code() != std::errc::device_or_resource_busy || std::chrono::steady_clock::now() >= end)
                throw SystemException(translate("Failed to open file '%0'").arg(options.path),
                                      error.code().value());
        }
    }
}

uint64_t ringBlockCount(const FileOptions& options) {
    constexpr uint64_t usualLimit = 256 << 20;
    uint64_t size = options.maximumSize;
    if (size == 0) {
        std::error_code unknown;
        // If the free space can't be determined, `available` is the largest number, and the limit
        // of 256 MiB applies.
        size = std::min<uint64_t>(std::filesystem::space(toSystemPath(options.path), unknown).available / 16,
                                  usualLimit);
    }
    // Rounds up without the overflow that adding blockSize first could cause. 300000 bytes give 1
    // + 1 = 2 blocks.
    return std::max<uint64_t>(size / blockSize + (size % blockSize != 0), 1);
}

/// A block of a file that is read. The index in its head may be wrong.
struct SavedBlock {
    std::optional<BlockHead> head;
    uint64_t count = 0;
    bool isSound = true;
    bool agrees = false; ///< true if the index fits a neighbour's

    bool isFollowedBy(const SavedBlock& next) const {
        return head && next.head && head->firstIndex + count == next.head->firstIndex;
    }
};

struct SavedOrder {
    uint64_t oldest = 0; ///< the number of the oldest block
    uint64_t firstIndex = 0;
};

/// Finds the oldest block and the index of its first record. Only heads that agree with a neighbour are
/// trusted.
SavedOrder orderOf(std::vector<SavedBlock>& saved) {
    SavedOrder order;
    uint64_t former = 0;
    for (size_t place = 0; place < saved.size(); ++place) {
        SavedBlock& block = saved[place];
        // The neighbours wrap around, as the ring's newest blocks may lie before its oldest.
        block.agrees = block.isFollowedBy(saved[(place + 1) % saved.size()]) ||
                       saved[(place + saved.size() - 1) % saved.size()].isFollowedBy(block);
        if (!block.agrees) continue;
        const uint64_t first = block.head->firstIndex;
        // The first block counts even without a drop in the indices, as a ring may have its oldest
        // block at place 0. With 1000 records each and first indices 3000, 1000 and 2000, the drop
        // at place 1 makes that block the oldest, and the capture starts at record 1000.
        if (place == 0 || first < former) order.firstIndex = first;
        if (first < former) order.oldest = place;
        former = first;
    }
    return order;
}

} // namespace

Record Span::operator[](size_t position) const {
    // A wrong position throws std::out_of_range.
    return Record::read(Bytes(bytes).subspan(offsets.at(position))).value();
}

File::Scratch::~Scratch() {
    // The path is empty for a file opened for reading and after leave(), so those files stay on
    // the disk.
    if (!path.empty()) deleteFile(path);
}

File::File(const FileOptions& options) : options(options), file(openCaptureFile(options)) {
    if (options.mode == FileOptions::Mode::Read) {
        loadIndex();
        return;
    }
    scratch.path = options.path;
    maximumBlocks = ringBlockCount(options);
    beginWriting();
}

void File::append(Bytes records) {
    const std::scoped_lock locked(lock);
    if (!writer) throw Exception("qcap file not opened for writing");
    // After a failed write the writer must not be used again, so records are dropped until reset()
    // creates a new one.
    while (!hasWriteFailed) {
        const auto length = Record::lengthOf(records);
        // An unreadable or incomplete record ends the loop, and the bytes from there on are
        // ignored.
        if (!length || *length > records.size()) break;
        writer->append(records.first(*length));
        ++count;
        records = records.subspan(*length);
    }
    // The file loses its ".saved" name as soon as it holds a record that hasn't been exported.
    if (isSaved && count > savedCount) setSaved(false);
    writeWhenDue();
}

void File::flush(bool atOnce) {
    const std::scoped_lock locked(lock);
    if (!writer) return;
    // A time in the distant past makes the write due now.
    if (atOnce) nextWrite = {};
    writeWhenDue();
}

/// Writes new records to the disk at most every 200 milliseconds, as the disk may be slow.
void File::writeWhenDue() {
    const auto now = std::chrono::steady_clock::now();
    if (now < nextWrite) return;
    writeBegunBlock();
    nextWrite = now + 200ms;
}

void File::reset() {
    const std::scoped_lock locked(lock);
    // Exports compare this number to notice that their records are gone.
    ++resets;
    savedCount = 0;
    // The loaded block would otherwise be taken for the new content at the same place.
    loaded.place.reset();
    if (writer)
        beginWriting();
    else
        loadIndex();
}

uint64_t File::recordCount() const {
    const std::scoped_lock locked(lock);
    return count;
}

uint64_t File::firstRecord() const {
    const std::scoped_lock locked(lock);
    // The minimum keeps the range from the first record to the count from being negative.
    return std::min(blocks.front().firstIndex, count);
}

uint64_t File::damagedBlockCount() const {
    const std::scoped_lock locked(lock);
    return damagedBlocks;
}

uint64_t File::generation() const {
    const std::scoped_lock locked(lock);
    return resets;
}

bool File::hasUnsavedRecords() const {
    const std::scoped_lock locked(lock);
    return writer && count > savedCount;
}

void File::noteSaved(uint64_t ofGeneration, uint64_t end) {
    const std::scoped_lock locked(lock);
    // The export belongs to records that have been cleared since.
    if (ofGeneration != resets) return;
    // Records may have arrived during the export. With `end` 500 and a count of 520, 20 records
    // remain unsaved, and the file keeps its name.
    savedCount = std::min(end, count);
    setSaved(savedCount == count);
}

void File::setSaved(bool isWhole) {
    if (isWhole == isSaved || scratch.path.empty()) return;
    const String path = options.path + (isWhole ? ".saved" : "");
    // If the renaming fails, `isSaved` keeps its value, so a later call can try again.
    if (!moveFile(scratch.path, path)) return;
    scratch.path = path;
    isSaved = isWhole;
}

void File::leave() {
    const std::scoped_lock locked(lock);
    // Written without regard to the 200 milliseconds, as the file is kept from here on.
    if (writer) writeBegunBlock();
    scratch.path.clear();
}

Span File::read(uint64_t first, uint64_t end) const {
    if (first > end) throw InternalException("Invalid Span (a_ > b_)");
    const std::scoped_lock locked(lock);
    if (first > count) throw InternalException("Span::setEnd: Invalid value for end");
    Span span;
    span.firstIndex = first;
    // The size is checked before each record, so a span may exceed the limit by its last record,
    // but holds at least one if `first` exists. Callers must expect fewer records than they asked
    // for.
    for (uint64_t index = first; index < std::min(end, count) && span.bytes.size() < largestSpan; ++index) {
        span.offsets.push_back(span.bytes.size());
        if (copyRecord(index, span.bytes)) continue;
        // Removes the part that copyRecord may have left. An empty record takes the place of the
        // lost one, so that position i in the span still means record first + i.
        span.bytes.resize(span.offsets.back());
        appendCaptureRecord(span.bytes, {}, {});
    }
    return span;
}

void File::beginWriting() {
    count = 0;
    hasWriteFailed = false;
    blocks = {Block{0, 0}};
    writer.emplace([this](Bytes block, const BlockHead& next) { storeBlock(block, next); });
    try {
        file.resize(0);
    } catch (const std::system_error&) {
        // The file keeps its size, and the old blocks are overwritten later.
    }
    // Writing the whole block also clears old records at place 0 if the file couldn't be
    // shortened.
    writeAt(0, writer->block());
    writtenOfBlock = writer->filledSize();
}

void File::storeBlock(Bytes block, const BlockHead& next) {
    const uint64_t place = blocks.back().place;
    // The loaded copy shows the old block that is overwritten here.
    if (loaded.place == place) loaded.place.reset();
    writeAt(place, block);
    // Tells writeBegunBlock that the next place still holds old data.
    writtenOfBlock = 0;
    // With three blocks, the places run 0, 1, 2, 0. The oldest block leaves the list as soon as
    // its place is assigned again, before its bytes are replaced.
    blocks.push_back({(place + 1) % maximumBlocks, next.firstIndex});
    if (blocks.size() > maximumBlocks) blocks.pop_front();
}

/// Writes the new bytes of the newest block. The first time, writes all of it, to replace an old block.
void File::writeBegunBlock() {
    const size_t filled = writer->filledSize();
    if (filled == writtenOfBlock || hasWriteFailed) return;
    // The first write includes the zeros at the end. Otherwise, records of the old block would
    // follow the new ones on the disk. Later writes add only the news: with 16 bytes written and
    // 64 filled, 48 bytes go to offset 16.
    const size_t end = writtenOfBlock == 0 ? blockSize : filled;
    const Bytes news = writer->block().first(end).subspan(writtenOfBlock);
    try {
        file.write(news.data(), news.size(), int64_t(blocks.back().place * blockSize + writtenOfBlock));
        writtenOfBlock = filled;
    } catch (const std::system_error&) {
        // If the disk is full, writing the whole block fails later, and the user is told then.
    }
}

void File::writeAt(uint64_t place, Bytes block) {
    try {
        file.write(block.data(), block.size(), int64_t(place * blockSize));
    } catch (const std::system_error& error) {
        hasWriteFailed = true;
        throw SystemException(translate("Failed to write file '%0'").arg(options.path), error.code().value());
    }
}

void File::loadIndex() {
    // A last block that ends within its head is ignored.
    const auto size = uint64_t(file.size());
    // Rounds up, but counts a last block only if its 16 bytes of head are there. An empty file
    // counts as one block.
    const uint64_t places = std::max<uint64_t>((size + blockSize - BlockHead::size) / blockSize, 1);
    std::vector<SavedBlock> saved(places);
    for (uint64_t place = 0; place < places; ++place) {
        std::array<uint8_t, BlockHead::size> bytes;
        readAt(place, bytes);
        saved[place].head = BlockHead::read(bytes);
    }
    // Without any valid head, the first block must show two records. A single one proves nothing,
    // as a block full of foreign bytes counts as one damaged record.
    if (std::ranges::none_of(saved, [](const SavedBlock& block) { return block.head.has_value(); }) &&
        loadBlock(0).content.offsets.size() < 2)
        throw Exception("qcap file version not supported");
    for (uint64_t place = 0; place < places; ++place) {
        // Only the count and the soundness are kept, so a large file needs the memory of one block
        // at a time.
        const BlockContent content = loadBlock(place).content;
        saved[place].isSound = content.isSound;
        saved[place].count = content.offsets.size();
    }

    const SavedOrder order = orderOf(saved);
    damagedBlocks = 0;
    blocks.clear();
    count = order.firstIndex;
    for (uint64_t step = 0; step < places; ++step) {
        const uint64_t place = (order.oldest + step) % places;
        const SavedBlock& block = saved[place];
        // A block without an agreeing neighbour is still in order if its head continues the count
        // so far, as in a file with a single block that starts at record 0.
        const bool isInOrder = block.agrees || (block.head && block.head->firstIndex == count);
        if (!block.isSound || !isInOrder) ++damagedBlocks;
        // The running count is used rather than the head's index, so the indices in the list don't
        // decrease even if a head is wrong.
        blocks.push_back({place, count});
        count += block.count;
    }
    std::vector<uint8_t> last;
    // This must follow the loop, as copyRecord searches the finished list.
    if (count > 0 && !copyRecord(count - 1, last)) --count; // the file ends within the last record
}

void File::readAt(uint64_t place, std::span<uint8_t> buffer) const {
    try {
        const size_t there = file.read(buffer.data(), buffer.size(), int64_t(place * blockSize));
        // Bytes beyond the end of the file read as zeros, which findRecords takes for the end of
        // the records.
        std::ranges::fill(buffer.subspan(there), 0);
    } catch (const std::system_error& error) {
        throw SystemException(translate("Failed to read file '%0'").arg(options.path), error.code().value());
    }
}

File::BlockView File::view(size_t block) const {
    // The disk may lag behind the newest block, so its bytes come from the writer.
    if (writer && block + 1 == blocks.size()) return {writer->block(), writer->offsets()};
    const uint64_t place = blocks[block].place;
    // Only one block is kept loaded. Loading another one invalidates the bytes of an earlier view.
    if (loaded.place != place) loaded = loadBlock(place);
    return {loaded.bytes, loaded.content.offsets};
}

File::LoadedBlock File::loadBlock(uint64_t place) const {
    std::vector<uint8_t> bytes(blockSize);
    readAt(place, bytes);
    BlockContent content = findRecords(bytes);
    return {place, std::move(bytes), std::move(content)};
}

/// Appends a record to the target. Returns false for a lost record, but may append a part of it.
bool File::copyRecord(uint64_t index, std::vector<uint8_t>& target) const {
    // The newest block is tried before the search, as windows read the newest records all the time.
    const auto later = index >= blocks.back().firstIndex
                           ? blocks.end()
                           : std::ranges::upper_bound(blocks, index, {}, &Block::firstIndex);
    // The record is older than the oldest block, so it has been overwritten.
    if (later == blocks.begin()) return false;
    // The search finds the first block that starts after the index, and the one before it holds
    // the record. With blocks starting at 0, 1000 and 2000, record 1500 is at position 500 of the
    // second.
    size_t block = size_t(later - blocks.begin()) - 1;
    const BlockView home = view(block);
    const uint64_t position = index - blocks[block].firstIndex;
    if (position >= home.offsets.size()) return false;

    Bytes piece = home.bytes.subspan(home.offsets[position]);
    const size_t start = target.size();
    for (size_t missing = Record::lengthOf(piece).value_or(0);;) {
        // Takes what this block has of the record. If 8 of 24 bytes lie here, the next round takes
        // the other 16 after the next block's head.
        piece = piece.first(std::min(missing, piece.size()));
        target.insert(target.end(), piece.begin(), piece.end());
        missing -= piece.size();
        if (missing == 0) return Record::read(Bytes(target).subspan(start)).has_value();
        ++block;
        // A block that continues this record names the following record as its first. Any other
        // index means that the continuation is lost.
        if (block == blocks.size() || blocks[block].firstIndex != index + 1) return false;
        piece = view(block).bytes.subspan(BlockHead::size);
    }
}

} // namespace quor::qcap
