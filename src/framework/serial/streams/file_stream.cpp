/*
 * Reads and writes a file at a position that the stream keeps itself and passes along with each
 * read and write. Seeking thus only changes a number, and copies of a stream can share one open
 * file without moving each other. System errors in reading and writing become stream exceptions
 * that carry the error code, while resize only returns false.
 */
#include "framework/serial/streams/file_stream.h"

#include <cerrno>
#include <system_error>

#include "framework/base/paths.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

platform::File openFile(const String& path, FileMode mode) {
    try {
        return platform::File(toSystemPath(path), mode);
    } catch (const std::system_error& error) {
        throw SystemException(translate("Failed to open file '%0'").arg(path), error.code().value());
    }
}

/// Calls the system. If that fails, throws a `Failure` with this message.
template <class Failure, class Call>
auto orThrow(const char* message, Call call) {
    try {
        return call();
    } catch (const std::system_error& error) {
        const int code = error.code().value();
        throw Failure(translate(message) + systemErrorText(code), code);
    }
}

} // namespace

FileStream::FileStream(const String& path, FileMode mode) : file(openFile(path, mode)) {}

bool FileStream::seek(std::int64_t offset, Origin origin) {
    if (!isOpen()) return false;
    const std::int64_t wanted = target(offset, origin);
    if (wanted < 0) return false;
    position = wanted;
    return true;
}

void FileStream::read(void* bytes, std::int64_t count) {
    // A negative count would become a huge one in the cast to size_t.
    if (count < 0) throw EReadError(translate("Failed to read from stream"), EINVAL);
    const auto done = orThrow<EReadError>("Failed to read from stream: ",
                                          [&] { return file.read(bytes, std::size_t(count), position); });
    // Moves even if too little came: reading 4 bytes at 8 in a file of 10 gets 2, moves to 10 and
    // then throws.
    position += std::int64_t(done);
    if (std::int64_t(done) != count)
        throw EReadError(translate("Failed to read from stream: End of stream"), ENODATA);
}

void FileStream::write(const void* bytes, std::int64_t count) {
    if (count < 0) throw EWriteError(translate("Failed to write to stream"), EINVAL);
    orThrow<EWriteError>("Failed to write to stream: ",
                         [&] { file.write(bytes, std::size_t(count), position); });
    // Reached only if the write succeeded; after a failure the position is unchanged.
    position += count;
}

std::int64_t FileStream::size() const {
    return orThrow<EReadError>("Failed to get file size: ", [&] { return file.size(); });
}

void FileStream::flush() {
    orThrow<EWriteError>("Failed to write to stream: ", [&] { file.flush(); });
}

void FileStream::close() {
    file.close();
    position = 0;
}

std::unique_ptr<Stream> FileStream::clone() const {
    return std::make_unique<FileStream>(*this);
}

bool FileStream::resize(std::int64_t length) {
    try {
        file.resize(length);
        // This comes before the flush, so if only that fails, the result is false although length
        // and position are new.
        position = length;
        file.flush();
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

TempFileStream::TempFileStream(const String& path)
    : FileStream(path, FileMode::Read | FileMode::Create | FileMode::ShareAll | FileMode::DeleteOnClose) {}

// Overridden because the inherited one would make a plain FileStream of the same file.
std::unique_ptr<Stream> TempFileStream::clone() const {
    throw Exception(translate("Can't clone a temporary file stream"));
}

} // namespace quor
