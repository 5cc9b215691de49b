#include "store/file_writer.h"

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <filesystem>
#include <limits>
#include <mutex>
#include <utility>
#include <vector>

#include "store/file_reader.h"
#include "store/file_type.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

std::mutex temporaryFolderLock;
std::string temporaryFolder;

std::filesystem::path currentTemporaryFolder() {
    const std::lock_guard lock(temporaryFolderLock);
    if (!temporaryFolder.empty()) return temporaryFolder;
    std::error_code ignored;
    return std::filesystem::temp_directory_path(ignored);
}

/// A file or a block of memory that is written from front to back, in large pieces.
class Output {
  public:
    explicit Output(platform::File file) : file(std::move(file)) {}
    explicit Output(void* memory) : memory(static_cast<uint8_t*>(memory)) {}

    uint64_t position() const { return start + filled; }

    void write(const void* bytes, uint64_t count) {
        const auto* next = static_cast<const uint8_t*>(bytes);
        while (count > 0) {
            const uint64_t part = std::min<uint64_t>(count, sizeof piece - filled);
            std::copy_n(next, part, piece + filled);
            filled += part;
            next += part;
            count -= part;
            if (filled == sizeof piece) flush();
        }
    }

    void writeNumber(uint64_t number, size_t length) {
        uint8_t bytes[8];
        boost::endian::store_little_u64(bytes, number);
        write(bytes, length);
    }

    /// Enciphers all bytes that are written from now on.
    void encipher(const FileCipher& with) {
        flush();
        cipher = with;
    }

    /// Appends the checksum over all bytes that were written before.
    void writeChecksum() {
        flush();
        writeNumber(checksum.value(), 4);
    }

    void flush() {
        if (cipher) cipher->apply(start, piece, filled);
        checksum.add(piece, filled);
        if (memory)
            std::copy_n(piece, filled, memory + start);
        else
            file.write(piece, filled, static_cast<int64_t>(start));
        start += filled;
        filled = 0;
    }

  private:
    platform::File file;
    uint8_t* memory = nullptr; ///< null if a file is written
    std::optional<FileCipher> cipher;
    FileChecksum checksum;
    uint64_t start = 0; ///< the position of `piece` in the output
    size_t filled = 0;
    uint8_t piece[64 * 1024];
};

/// A value that was copied from the session's file, and its offset in the new file.
struct MovedValue {
    Value* value;
    uint64_t offset;
};

class TreeWriter {
  public:
    explicit TreeWriter(Output& output) : output(output) {}

    void writeItem(const Item& item) {
        output.writeNumber(item.bodyLength(), 4);
        for (const Group* group : item.groups()) {
            output.writeNumber(group->tid(), 2);
            output.writeNumber(group->items().size(), 2);
        }
        writeValues(item);
        output.writeNumber(0, 2);
        for (const Group* group : item.groups())
            for (const Item* child : group->items()) writeItem(*child);
    }

    std::vector<MovedValue> moved;

  private:
    /// Writes an item's values. VID_DATA_SIZE must come before VID_DATA, and must be right: readers need it.
    void writeValues(const Item& item) {
        const Value* data = item.findValue(VID_DATA);
        bool isSizeWritten = !data || !item.hasDataSizeInFile();
        for (Value* value : item.values()) {
            if (data && (value == data || value->vid() == VID_DATA_SIZE)) {
                if (!isSizeWritten) writeDataSize(data->storedLength());
                isSizeWritten = true;
                if (value != data) continue;
            }
            writeValue(*value);
        }
    }

    void writeDataSize(uint64_t size) {
        output.writeNumber(VID_DATA_SIZE, 2);
        output.writeNumber(size, 4);
    }

    void writeValue(Value& value) {
        output.writeNumber(value.vid(), 2);
        if (value.isInFile()) moved.push_back({&value, output.position()});
        if (value.bytes()) {
            output.write(value.bytes(), value.storedLength());
            return;
        }
        const ValueReader reader(value);
        for (uint64_t at = 0; at < value.storedLength(); at += sizeof piece) {
            const uint64_t count = std::min<uint64_t>(sizeof piece, value.storedLength() - at);
            reader.read(at, piece, count);
            output.write(piece, count);
        }
    }

    Output& output;
    uint8_t piece[4096];
};

bool isDeeperThan(const Item& item, int levels) {
    if (levels == 0) return true;
    for (const Group* group : item.groups())
        for (const Item* child : group->items())
            if (isDeeperThan(*child, levels - 1)) return true;
    return false;
}

/// The item to save, and the form in which it is saved.
struct Save {
    TreeSession& session;
    const Item& item;
    std::string start; ///< the bytes before the tree
    std::optional<Encipherment> encipherment;

    uint64_t size() const { return start.size() + 4 + item.bodyLength() + (encipherment ? 4 : 0); }

    std::vector<MovedValue> write(Output& output) const {
        output.write(start.data(), start.size());
        if (encipherment) output.encipher(encipherment->cipher);
        TreeWriter writer(output);
        writer.writeItem(item);
        if (encipherment) output.writeChecksum();
        output.flush();
        return std::move(writer.moved);
    }
};

/// Returns the encipherment that VM5_OPTION_ENCIPHER asks for. Without this option, returns the session's.
std::optional<Encipherment> chooseEncipherment(const TreeSession& session, const VM5_FileOptions* options) {
    const VM5_FileOption* encipher = findOption(options, VM5_OPTION_ENCIPHER);
    if (!encipher) return session.encipherment;
    const std::string_view name = optionText(options, VM5_OPTION_NAME);
    const std::string_view password = optionText(options, VM5_OPTION_PASSWORD);
    if (password.empty() || name.size() > std::numeric_limits<uint16_t>::max())
        throw FileError(VM5_ERROR_INVALID_PARAMETER);
    if (encipher->length == 0) return std::nullopt;
    return makeEncipherment(name, password);
}

/// Returns the save that the parameters describe. Throws FileError for wrong parameters.
Save plan(TreeSession& session, const VM5_FileParams& target) {
    const Item& item = target.item ? static_cast<const Item&>(*target.item) : session.root();
    Save save{session, item, {}, chooseEncipherment(session, target.options)};
    const bool isBodyOnly = target.flags & VM5_FILE_BODY_ONLY;
    // The body of an item alone can't be enciphered: it has no place for the salt.
    if (hasUnknownFlags(target) || (isBodyOnly && save.encipherment))
        throw FileError(VM5_ERROR_INVALID_PARAMETER);
    if (!isBodyOnly) save.start = save.encipherment ? encipheredStart(*save.encipherment) : storeMagic;
    return save;
}

/// Locks the old file against other writers. Throws when another program has locked it.
platform::File lockTarget(const std::string& name) {
    using platform::FileMode;
    if (!std::filesystem::exists(name)) return {};
    return {name, FileMode::Read | FileMode::Write | FileMode::ShareRead};
}

/// Makes the session read its values from the new file.
void follow(TreeSession& session, std::unique_ptr<FileLink> link, std::optional<Encipherment> encipherment,
            const std::vector<MovedValue>& moved) noexcept {
    session.fileType = encipherment ? VM5_FILE_TYPE_ENCIPHERED : VM5_FILE_TYPE_STORE;
    session.file = std::move(link);
    session.encipherment = std::move(encipherment);
    for (const auto& [value, offset] : moved)
        if (&value->item().session() == &session) value->leaveInFile(offset, value->storedLength());
}

/// Loads the values that the session won't find in the new file.
void loadUnwritten(const Save& save) {
    Item& root = save.session.root();
    if (&save.item == &root)
        root.loadDetachedValues();
    else
        root.loadValues();
}

void replaceFile(Save save, const std::string& name) {
    platform::FileReplacement replacement(name, platform::Links::Follow, currentTemporaryFolder());
    const platform::File target = lockTarget(name);
    TreeSession& session = save.session;
    const bool isOwn = session.file && target.isOpen() && session.file->reads(target);
    if (isOwn) loadUnwritten(save);

    auto link = std::make_unique<FileLink>(replacement.file());
    if (save.encipherment) link->cipher = save.encipherment->cipher;
    const auto output = std::make_unique<Output>(replacement.file());
    const std::vector<MovedValue> moved = save.write(*output);
    replacement.commit();
    if (isOwn) follow(session, std::move(link), std::move(save.encipherment), moved);
}

/// Loads all values and closes the session's file or block of memory, which is about to be overwritten.
void leaveSource(TreeSession& session) {
    session.root().loadValues();
    session.file.reset();
}

void writeDescriptor(const Save& save, int descriptor) {
    platform::File file = platform::File::borrow(descriptor);
    if (save.session.file && save.session.file->reads(file)) leaveSource(save.session);
    save.write(*std::make_unique<Output>(file));
    file.resize(static_cast<int64_t>(save.size()));
}

void writeMemory(const Save& save, void* memory, uint64_t size) {
    if (size < save.size()) throw FileError();
    if (save.session.file && save.session.file->reads(memory, size)) leaveSource(save.session);
    save.write(*std::make_unique<Output>(memory));
}

} // namespace

uint32_t saveFile(TreeSession& session, const VM5_FileParams& target) {
    Save save = plan(session, target);
    const std::optional<std::string> name = fileName(target);
    if (!name && !(target.flags & (VM5_FILE_DESCRIPTOR | VM5_FILE_MEMORY)))
        return VM5_ERROR_INVALID_PARAMETER;
    if (session.fileType != VM5_FILE_TYPE_ENCIPHERED) session.fileType = VM5_FILE_TYPE_STORE;
    // Refuses a tree that is too large or too deep to be read again.
    if (save.item.bodyLength() > std::numeric_limits<uint32_t>::max() || isDeeperThan(save.item, mostLevels))
        return VM5_ERROR_FILE_ACCESS;
    return withFileErrors([&] {
        if (name)
            replaceFile(std::move(save), *name);
        else if (target.flags & VM5_FILE_DESCRIPTOR)
            writeDescriptor(save, fileDescriptor(target));
        else
            writeMemory(save, const_cast<void*>(target.source), target.size);
        return VM5_ERROR_NONE;
    });
}

uint64_t savedSize(TreeSession& session, const VM5_FileParams& target) {
    return plan(session, target).size();
}

void setTemporaryFolder(std::string utf8Folder) {
    const std::lock_guard lock(temporaryFolderLock);
    temporaryFolder = std::move(utf8Folder);
}

} // namespace Velmora5
