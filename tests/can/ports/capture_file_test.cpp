/*
 * Tests how capture files are written, read back and recovered, using a temporary folder. Records
 * are built from an index, so one that is read back can be compared with one built again from the
 * same index. They reach the disk in two ways: through a `File` in write mode, whose scratch file
 * has a limited size, or through a `BlockWriter`, whose blocks are gathered in a string that a
 * test can cut, damage or reorder before another `File` opens it for reading. The tests then check
 * which records between `firstRecord()` and `recordCount()` are still held.
 */
#include "can/ports/capture_file.h"

#include <sys/resource.h>

#include <csignal>
#include <fstream>
#include <thread>

#include <gmock/gmock.h>

#include "can/ports/port_fixtures.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace quor::qcap;
using namespace std::chrono_literals;

namespace {

/// Makes a record whose time and bytes are its index.
ByteList numberedRecord(uint64_t index, size_t dataLength) {
    ByteList record;
    // The bytes wrap at 256 but the time doesn't: record 787 has time 787 and bytes of value 19.
    const ByteList data(dataLength, uint8_t(index));
    const Bytes piece = data;
    appendCaptureRecord(record, {int64_t(index), RecordKind::Note, textTag}, {&piece, 1});
    return record;
}

// A saved capture lies at `path` and the scratch file of a writing `File` beside it with `.tmp`
// added, so a test can have both at once.
class CaptureFiles : public testing::Test {
  protected:
    FileOptions scratch(uint64_t blocks) const {
        return {FileOptions::Mode::Write, path + ".tmp", blocks * blockSize};
    }

    /// Returns a saved capture whose records have data of these lengths.
    static std::string fileOf(const std::vector<size_t>& lengths) {
        std::string bytes;
        // The writer hands over the blocks it has finished, so the one still being filled has to
        // be fetched with `block()` at the end. The callback refers to `bytes`, which must
        // therefore outlive the writer.
        BlockWriter writer([&](Bytes block, const BlockHead&) { bytes.append(block.begin(), block.end()); });
        for (size_t index = 0; index < lengths.size(); ++index)
            writer.append(numberedRecord(index, lengths[index]));
        return bytes.append(writer.block().begin(), writer.block().end());
    }
    std::unique_ptr<File> opened(const std::string& bytes) const {
        // The stream is a temporary that is destroyed at the end of this statement, which closes
        // the file before `File` opens it.
        std::ofstream(path, std::ios::binary) << bytes;
        return std::make_unique<File>(FileOptions{FileOptions::Mode::Read, path});
    }

    // Records before `firstHeld` still count in `recordCount()` and may be asked for, but must
    // come back as lost. A failing ASSERT leaves this helper but not the test that called it.
    static void expectRecords(const File& file, const std::vector<size_t>& lengths, uint64_t firstHeld = 0) {
        ASSERT_EQ(file.recordCount(), lengths.size());
        EXPECT_EQ(file.firstRecord(), firstHeld);
        for (uint64_t first = 0; first < lengths.size();) {
            // The range may reach past the last record, so the loop advances by what came back. An
            // empty span would keep it from ending.
            const Span span = file.read(first, first + 256);
            for (size_t place = 0; place < span.size(); ++place, ++first) {
                ASSERT_EQ(span[place].isLost(), first < firstHeld) << first;
                ASSERT_TRUE(first < firstHeld ||
                            std::ranges::equal(span[place].bytes, numberedRecord(first, lengths[first])))
                    << first;
            }
        }
    }

    // Must be declared before `path`, because members are initialized in their order of
    // declaration.
    const TemporaryFolder folder;
    const std::string path = folder.path / "bus.qcap";
};

} // namespace

// The total length stands at both ends of a record and numbers are little-endian. Here 20 bytes up
// to and including the data size, 3 of data, 4 of identifier word (0x80000123) and 1 of padding,
// then 4 for the closing length, make 32.
TEST_F(CaptureFiles, RecordsHaveTheirLayout) {
    EXPECT_EQ(frameRecord(frameOf(0x20000123, {0xA, 0xB, 0xC}), 0x0102),
              (ByteList{32, 0, 0, 0, 2,   1,   7,   0,    2, 1, 0,    0, 0,  0, 0, 0,
                        3,  0, 0, 0, 0xA, 0xB, 0xC, 0x23, 1, 0, 0x80, 0, 32, 0, 0, 0}));
    ByteList buffer;
    EXPECT_EQ(appendCaptureRecord(buffer, {}, {}), 24u);
    const ByteList half = {1, 2, 3, 4};
    const Bytes pieces[] = {half, {}, half};
    const RecordHead::Header header = std::array<uint8_t, 16>{9, 8};
    // The result is the length of the new record, not of the buffer: 24 as for an empty record,
    // plus 8 of data and 16 of header. The empty piece in the middle adds nothing.
    EXPECT_EQ(appendCaptureRecord(buffer, {.header = header}, pieces), 48u);
    const Record record = Record::read(Bytes(buffer).subspan(24)).value();
    EXPECT_THAT(record.data, testing::ElementsAre(1, 2, 3, 4, 1, 2, 3, 4));
    EXPECT_EQ(record.head.header, header);
    // A standard CAN identifier has 11 bits and so ends at 0x7FF. The record can still be read,
    // but yields no identifier.
    EXPECT_FALSE(Record::read(frameRecord({.identifier = 0x800}))->canId());
}

TEST_F(CaptureFiles, RecordsRunAcrossBlocks) {
    // The data length with which one record fills a block exactly, behind the block's head.
    const size_t room = blockSize - BlockHead::size - shortestRecord;
    // The first record leaves 100 bytes free in block 0. The second takes 276 + 24 = 300 bytes, so
    // 200 of them run into block 1, and the next record would start at 16 + 200 = 216, or 0xD8.
    // The 2 after it is the index of that next record.
    EXPECT_EQ(fileOf({room - 100, 276}).substr(blockSize, 16),
              std::string("QCP2\xD8\0\0\0\2\0\0\0\0\0\0\0", 16));

    // The cases end a record exactly at a block's end, leave 4 or 16 bytes there so that the next
    // record is split near its start, and let one record cover whole blocks in which no other
    // begins.
    const std::vector<size_t> cases[] = {
        {}, {room}, {room, 1}, {room - 4, 5, 6}, {room - 16, 5}, {room - 100, 276, 3}, {7, 3 * blockSize, 8},
    };
    for (const auto& lengths : cases) {
        File written(scratch(8));
        for (size_t index = 0; index < lengths.size(); ++index)
            written.append(numberedRecord(index, lengths[index]));
        expectRecords(written, lengths);
        expectRecords(*opened(fileOf(lengths)), lengths);
    }
}

// A block has space for 262 records of 1000 bytes and part of another, so 1500 records take six
// blocks and a ring of three overwrites the first three. Record 786 begins in the last overwritten
// block, which makes 787 the first one that is still whole.
TEST_F(CaptureFiles, TheRingLosesOnlyItsOldestBlock) {
    const std::vector<size_t> lengths(1500, 976); // 1000 bytes each
    {
        File ring(scratch(3));
        for (size_t index = 0; index < lengths.size(); ++index) {
            ring.append(numberedRecord(index, 976));
            if (index % 100 == 0)
                ring.read(ring.firstRecord(), ring.firstRecord() + 1); // keeps a block in memory
        }
        expectRecords(ring, lengths, 787);
        EXPECT_EQ(std::filesystem::file_size(path + ".tmp"), 3 * blockSize);
        // A range may not start beyond the 1500 records, nor end before it starts.
        EXPECT_THROW(ring.read(1501, 1502), quor::InternalException);
        EXPECT_THROW(ring.read(2, 1), quor::InternalException);

        ring.reset();
        ByteList cut = numberedRecord(0, 4);
        // These five bytes announce a record of 100 bytes that never comes. The whole record in
        // front of them must be kept and the rest ignored.
        cut.insert(cut.end(), {100, 0, 0, 0, 1});
        ring.append(cut);
        expectRecords(ring, {4});
        EXPECT_EQ(ring.generation(), 1u);
    }
    EXPECT_FALSE(std::filesystem::exists(path + ".tmp"));

    const std::string line = fileOf(lengths);
    // Puts block 5 in front of blocks 3 and 4, as a ring of three leaves them. The reader has to
    // restore the order from the block heads, since the position in the file no longer gives it.
    const auto wrapped = opened(line.substr(5 * blockSize) + line.substr(3 * blockSize, 2 * blockSize));
    expectRecords(*wrapped, lengths, 787);
    EXPECT_EQ(messageThrownBy([&] { wrapped->append({}); }), "qcap file not opened for writing");
}

TEST_F(CaptureFiles, ACrashLeavesNothingThatIsSaved) {
    File ring(scratch(3));
    const auto isOffered = [this] { return std::filesystem::exists(path + ".tmp"); };
    // In the first round the count passed covers the one record there is, so the scratch file
    // disappears. In the second it is 1 of 2 records, so the file has to stay.
    for (const uint64_t saved : {1, 0}) {
        ring.append(numberedRecord(0, 976));
        EXPECT_TRUE(isOffered());
        ring.noteSaved(0, ring.recordCount() - 1 + saved);
        EXPECT_EQ(isOffered(), saved == 0);
    }
    // A reset starts a new generation. The late report of 2 records would cover the single new one
    // if it were taken for the current generation.
    const uint64_t exported = ring.generation();
    ring.reset(); // happens just before the export reports that it has saved the records
    ring.append(numberedRecord(0, 976));
    ring.noteSaved(exported, 2);
    EXPECT_TRUE(ring.hasUnsavedRecords());
    EXPECT_TRUE(isOffered());
}

TEST_F(CaptureFiles, ACrashCostsNoRecordButTheLastMoments) {
    for (const auto [count, firstHeld] : {std::pair<size_t, uint64_t>{5, 0}, {1500, 787}}) {
        File ring(scratch(3));
        for (size_t index = 0; index < count; ++index) ring.append(numberedRecord(index, 976));
        if (count > 5) std::this_thread::sleep_for(250ms);
        ring.flush(count == 5);
        // The copy is made while the ring is still open, so it holds what a crash at this moment
        // would leave. The original couldn't be opened for reading, as `ring` holds it.
        std::filesystem::copy_file(path + ".tmp", path, std::filesystem::copy_options::overwrite_existing);
        expectRecords(File({FileOptions::Mode::Read, path}), std::vector<size_t>(count, 976), firstHeld);
    }
}

// A block head takes 16 bytes, so 5016 bytes hold five records and 5500 hold no more. The record
// after the 262nd runs into the second block and is whole in the last case alone, where four
// others follow it: 262 + 5 = 267.
TEST_F(CaptureFiles, OneThatIsCutKeepsItsWholeRecords) {
    const std::string whole = fileOf(std::vector<size_t>(300, 976));
    for (const auto [size, count] : {std::pair<size_t, size_t>{16, 0},
                                     {5016, 5},
                                     {5500, 5},
                                     {blockSize, 262},
                                     {blockSize + 7, 262},
                                     {blockSize + 100, 262},
                                     {blockSize + 5000, 267}})
        expectRecords(*opened(whole.substr(0, size)), std::vector<size_t>(count, 976));
}

TEST_F(CaptureFiles, DamageHidesNoSoundRecord) {
    constexpr size_t count = 30'000; // they take four blocks
    const std::string whole = fileOf(std::vector<size_t>(count, 8));
    const size_t recordsOfABlock = (blockSize - BlockHead::size) / 32;
    // Finds where the first record that begins in a block lies in the file. It reads the head, so
    // it must be called before that head is damaged.
    const auto firstRecordOf = [&](const std::string& bytes, size_t block) {
        return block * blockSize +
               BlockHead::read(
                   Bytes(reinterpret_cast<const uint8_t*>(&bytes[block * blockSize]), BlockHead::size))
                   ->firstOffset;
    };
    struct Case {
        const char* what;
        std::function<void(std::string& bytes, size_t block)> damage;
        size_t lost;
    };
    // Damage to a head may cost no record, as the records themselves are intact. The length cases
    // hit the record ten places after the block's first, 10 * 32 = 320 bytes on, and turn its
    // length of 32 into 40, 0 or 65568. Losing a block may also cost the records that are cut at
    // its two edges, hence the 2.
    const Case cases[] = {
        {"nothing", [](std::string&, size_t) {}, 0},
        {"magic", [](std::string& bytes, size_t block) { bytes[block * blockSize + 3] ^= 1; }, 0},
        {"first offset", [](std::string& bytes, size_t block) { bytes[block * blockSize + 5] ^= 1; }, 0},
        {"alignment", [](std::string& bytes, size_t block) { bytes[block * blockSize + 4] ^= 1; }, 0},
        {"index", [](std::string& bytes, size_t block) { bytes[block * blockSize + 8] ^= 4; }, 0},
        {"high index", [](std::string& bytes, size_t block) { bytes[block * blockSize + 12] ^= 1; }, 0},
        {"length", [&](std::string& bytes, size_t block) { bytes[firstRecordOf(bytes, block) + 320] ^= 8; },
         1},
        {"no length", [&](std::string& bytes, size_t block) { bytes[firstRecordOf(bytes, block) + 320] = 0; },
         1},
        {"huge length",
         [&](std::string& bytes, size_t block) { bytes[firstRecordOf(bytes, block) + 322] = 1; }, 1},
        {"a block",
         [](std::string& bytes, size_t block) {
             std::fill_n(bytes.begin() + ptrdiff_t(block * blockSize), blockSize, 'x');
         },
         recordsOfABlock + 2},
        {"a block of zeros",
         [](std::string& bytes, size_t block) {
             std::fill_n(bytes.begin() + ptrdiff_t(block * blockSize), blockSize, '\0');
         },
         recordsOfABlock + 2},
    };
    for (const auto& [what, damage, mostLost] : cases) {
        for (size_t block = 0; block < 4; ++block) {
            std::string bytes = whole;
            damage(bytes, block);
            const auto file = opened(bytes);
            EXPECT_EQ(file->damagedBlockCount() > 0, bytes != whole) << what << block;
            if (mostLost == 1) EXPECT_EQ(file->damagedBlockCount(), 1u) << what << block;
            EXPECT_LE(file->recordCount(), count + 2) << what << block;
            size_t found = 0;
            int64_t last = -1;
            for (uint64_t first = file->firstRecord(); first < file->recordCount();) {
                const Span span = file->read(first, first + 4096);
                first += span.size();
                for (size_t place = 0; place < span.size(); ++place) {
                    if (span[place].isLost()) continue;
                    // Times equal the original indexes, so a strictly rising time shows that
                    // recovery neither repeats nor reorders records. Starting from -1 lets record
                    // 0 pass.
                    ASSERT_GT(span[place].head.time, std::exchange(last, span[place].head.time))
                        << what << block;
                    ++found;
                }
            }
            EXPECT_GE(found, count - mostLost) << what << block;
        }
    }
}

TEST_F(CaptureFiles, OtherFilesAreRefused) {
    EXPECT_EQ(messageThrownBy([&] { opened(""); }), "qcap file version not supported");
    EXPECT_EQ(messageThrownBy([&] { opened(std::string(3 * blockSize, 'x')); }),
              "qcap file version not supported");
    // The five records take 28 + 44 + 28 + 24 + 36 = 160 bytes and the head 16, so the first 200
    // bytes contain them whole.
    EXPECT_TRUE(survivesDamage(
        fileOf({1, 20, 3, 0, 9}).substr(0, 200),
        [&](const std::string& bytes) {
            const auto file = opened(bytes);
            const Span span = file->read(file->firstRecord(), file->firstRecord() + 256);
            for (size_t place = 0; place < span.size(); ++place) span[place].canId();
        },
        200));

    // A scratch file belongs to the `File` that writes it. While `held` exists, a second opening
    // fails with the system's text for a busy file.
    const File held(scratch(1));
    EXPECT_THAT(messageThrownBy([&] { File({FileOptions::Mode::Read, path + ".tmp"}); }),
                testing::HasSubstr(quor::systemErrorText(EBUSY).toUtf8()));
}

TEST_F(CaptureFiles, AFullDiskIsToldOnceAndCostsNothingThatWasWritten) {
    File file(scratch(8));
    rlimit before = {};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers just the soft limit, because a process without privileges couldn't raise the hard one
    // again.
    const rlimit small = {blockSize, before.rlim_max};
    // By default this signal ends the process. When it is ignored, a write beyond the limit fails
    // with an error that `append` can report.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    int failures = 0;
    for (size_t index = 0; index < 900; ++index)
        failures += !messageThrownBy([&] { file.append(numberedRecord(index, 976)); }).empty();
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(failures, 1);
    // The limit lets one block reach the disk, yet two blocks' worth of records, 2 * 262, must be
    // readable. Later appends are dropped without another exception until `reset()`.
    expectRecords(file, std::vector<size_t>(524, 976));
    file.reset();
    file.append(numberedRecord(0, 1));
    expectRecords(file, {1});
}

TEST_F(CaptureFiles, ALoggerKeepsAllThatManyThreadsReport) {
    const auto file = std::make_shared<File>(scratch(0));
    Logger logger(file);
    {
        // The threads join when the vector is destroyed at the end of this scope, so no `write`
        // can still be running when `stop()` is called.
        std::vector<std::jthread> ports;
        for (int port = 0; port < 4; ++port)
            ports.emplace_back([&] {
                for (int count = 0; count < 1000; ++count)
                    logger.write({count, RecordKind::Note, textTag}, {});
            });
    }
    logger.stop();
    EXPECT_FALSE(logger.isRunning());
    EXPECT_EQ(file->recordCount(), 4000u);
}
