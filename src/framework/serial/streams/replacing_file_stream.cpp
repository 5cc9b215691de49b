/*
 * Writes new content to the file of a platform::FileReplacement, which takes the target's place
 * only at commit. The replacement pointer also records the state of the stream: a failed write, a
 * close or a commit clears it, and a commit that finds it null throws. Errors on opening become
 * messages that name the file.
 */
#include "framework/serial/streams/replacing_file_stream.h"

#include <cerrno>
#include <system_error>
#include <utility>

#include "framework/base/paths.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

std::unique_ptr<platform::FileReplacement> replace(const String& target, platform::Links links) {
    try {
        return std::make_unique<platform::FileReplacement>(toSystemPath(target), links);
    } catch (const std::system_error& error) {
        const auto present = platform::fileStatus(toSystemPath(target));
        // The error code alone doesn't prove that the target is read-only, so the status of the
        // file must agree.
        if (error.code() == std::errc::permission_denied && present && !present->isWritable)
            throw Exception(translate("\"%0\" is read-only.").arg(fileName(target)));
        throw SystemException(translate("Failed to open file '%0'").arg(target), error.code().value());
    }
}

} // namespace

ReplacingFileStream::ReplacingFileStream(const String& target, platform::Links links)
    : ReplacingFileStream(replace(target, links)) {}

// The base is built first, so it gets the file before the pointer is moved into the member.
ReplacingFileStream::ReplacingFileStream(std::unique_ptr<platform::FileReplacement> replacement)
    : FileStream(replacement->file()), replacement(std::move(replacement)) {}

void ReplacingFileStream::write(const void* bytes, std::int64_t count) {
    try {
        FileStream::write(bytes, count);
    } catch (...) {
        replacement.reset();
        throw;
    }
}

void ReplacingFileStream::commit() {
    // Emptied before anything can throw, so a second commit fails with EIO.
    const auto finished = std::exchange(replacement, nullptr);
    FileStream::close();
    try {
        if (!finished) throw std::system_error(EIO, std::generic_category());
        finished->commit();
    } catch (const std::system_error& error) {
        const int code = error.code().value();
        throw EWriteError(translate("Failed to write to stream: ") + systemErrorText(code), code);
    }
}

void ReplacingFileStream::close() {
    replacement.reset();
    FileStream::close();
}

} // namespace quor
