#include "store/file_reader.h"

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <utility>
#include <vector>

#include "store/file_type.h"
#include "store/legacy_import.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

/// Values up to this length are always read together with the tree.
constexpr uint64_t longestInside = 8;
/// If the file doesn't stay open, values up to this length are read together with the tree, and longer values
/// afterwards.
constexpr uint64_t longestBuffered = 1 << 20;
/// How much is read at once. Most of a file that stays open is skipped, so small pieces are best.
constexpr uint64_t smallPiece = 1 << 14, largePiece = 4 * longestBuffered;
/// The fewest bytes that an item takes: its length field and its end mark.
constexpr uint64_t shortestItem = 6;

/// Reads a file from front to back, in pieces.
class Input {
  public:
    Input(const FileLink& link, uint64_t start, uint64_t pieceLength)
        : link(link), end(link.size()), pieceLength(pieceLength), next(start) {}

    uint64_t position() const { return next; }
    uint64_t left() const { return end > next ? end - next : 0; }

    /// Returns the next bytes. They are valid until the next call. `count` must not exceed a piece.
    const uint8_t* take(uint64_t count) {
        if (next < start || next + count > start + piece.size()) fill(count);
        const uint8_t* taken = piece.data() + (next - start);
        next += count;
        return taken;
    }

    void skip(uint64_t count) {
        if (count > left()) throw FileError();
        next += count;
    }

    uint32_t takeNumber(size_t length) {
        const uint8_t* bytes = take(length);
        uint32_t number = 0;
        for (size_t at = length; at-- > 0;) number = number << 8 | bytes[at];
        return number;
    }

  private:
    void fill(uint64_t count) {
        if (count > left()) throw FileError();
        piece.resize(std::min(pieceLength, left()));
        link.read(next, piece.data(), piece.size());
        start = next;
    }

    const FileLink& link;
    const uint64_t end;
    const uint64_t pieceLength;
    uint64_t next;
    uint64_t start = 0;
    std::vector<uint8_t> piece;
};

class TreeReader {
  public:
    TreeReader(const FileLink& link, uint64_t start, bool staysOpen)
        : input(link, start, staysOpen ? smallPiece : largePiece),
          longestLoaded(staysOpen ? longestInside : longestBuffered) {}

    uint32_t readLength() { return input.takeNumber(4); }

    /// Reads an item after its length field.
    void readItem(Item& item, int level) {
        if (level > mostLevels) throw FileError();
        std::vector<std::pair<uint16_t, uint32_t>> groups;
        dataSize = 0;
        for (uint16_t tag = readTag(); tag != 0; tag = readTag()) {
            if (isVid(tag))
                readValue(item, tag);
            else
                groups.emplace_back(tag, readGroup(item, tag));
        }
        for (const auto& [tid, count] : groups)
            for (uint32_t read = 0; read < count; ++read) readChild(item, tid, level + 1);
    }

  private:
    uint16_t readTag() { return static_cast<uint16_t>(input.takeNumber(2)); }

    uint32_t readGroup(Item& item, uint16_t tid) {
        const uint32_t count = input.takeNumber(2);
        if (count * shortestItem > input.left()) throw FileError();
        item.appendItems(tid, 0);
        return count;
    }

    void readValue(Item& item, uint16_t vid) {
        const uint64_t start = input.position();
        const size_t prefix = prefixLength(vid);
        const uint32_t announced = vid == VID_DATA ? dataSize : input.takeNumber(prefix);
        const uint64_t length = storedLength(vid, announced);
        const uint64_t contentLength = length - prefix;
        // Only a damaged file has two values of one VID. The first one counts.
        const bool isNew = !item.findValue(vid);
        if (length > longestLoaded) {
            input.skip(contentLength);
            if (isNew) item.changeValue(vid, [&](Value& value) { value.leaveInFile(start, length); });
            return;
        }
        const uint8_t* content = input.take(contentLength);
        if (vid == VID_DATA_SIZE) dataSize = boost::endian::load_little_u32(content);
        if (isNew) item.changeValue(vid, [&](Value& value) { value.store(content, contentLength); });
    }

    void readChild(Item& parent, uint16_t tid, int level) {
        const uint32_t length = readLength();
        if (parent.appendItems(tid, 1)) throw FileError();
        Item& child = *parent.findGroup(tid)->items().back();
        child.storedBlockLength = length;
        child.fileOffset = input.position();
        readItem(child, level);
    }

    Input input;
    const uint64_t longestLoaded;
    uint32_t dataSize = 0; ///< the number in the last VID_DATA_SIZE; 0 if the item has none
};

uint32_t readTree(TreeSession& session, std::unique_ptr<FileLink> link, uint64_t start, bool staysOpen,
                  std::optional<Encipherment> encipherment = {}) {
    TreeReader reader(*link, start, staysOpen);
    reader.readLength();
    reader.readItem(session.replaceRoot(std::move(link), std::move(encipherment)), 1);
    if (!staysOpen) session.moveToMemory();
    return VM5_ERROR_NONE;
}

} // namespace

uint32_t openFile(TreeSession& session, const VM5_FileParams& source) {
    if (hasUnknownFlags(source) || source.item) return VM5_ERROR_INVALID_PARAMETER;
    std::unique_ptr<FileLink> link = FileLink::open(source);
    const bool staysOpen = source.flags & VM5_FILE_KEEP_OPEN;
    if (source.flags & VM5_FILE_BODY_ONLY) {
        session.fileType = VM5_FILE_TYPE_STORE;
        return readTree(session, std::move(link), 0, staysOpen);
    }
    session.fileType = detectFileType(*link);
    if (session.fileType == VM5_FILE_TYPE_STORE)
        return readTree(session, std::move(link), storeMagic.size(), staysOpen);
    if (isLegacyLoggerFile(session.fileType)) {
        importLegacyLoggerFile(session, *link);
        link->close();
        return VM5_ERROR_NONE;
    }
    if (session.fileType != VM5_FILE_TYPE_ENCIPHERED) return VM5_ERROR_UNKNOWN_FILE_TYPE;

    Encipherment encipherment = readEncipherment(*link, optionText(source.options, VM5_OPTION_PASSWORD));
    link->cipher = encipherment.cipher;
    const uint64_t start = encipheredStart(encipherment).size();
    return readTree(session, std::move(link), start, staysOpen, std::move(encipherment));
}

} // namespace Velmora5
