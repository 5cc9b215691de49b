#include "can/ports/can_asc_file_reader.h"

#include "framework/base/translate.h"

namespace {

constexpr size_t longestAscLine = 4096;
constexpr int64_t ascBufferSize = 0x10000;

quor::FileStream openTrace(const quor::String& path) {
    using quor::FileMode;
    try {
        return {path, FileMode::Read | FileMode::ShareAll | FileMode::Sequential};
    } catch (const quor::Exception&) {
        throw quor::Exception(quor::translate("Failed to open file: ") + path);
    }
}

} // namespace

CanAscFileReader::CanAscFileReader(const quor::String& path) : filePath(path), file(openTrace(path)) {}

void CanAscFileReader::rewind() {
    file.seek(0);
    buffer.clear();
    taken = 0;
    nextLine = 1;
    notation = {};
    lastTime = 0;
}

std::optional<CanAscRecord> CanAscFileReader::readLine() {
    if (!fillBuffer()) return std::nullopt;
    std::string text;
    for (bool isWhole = false; !isWhole && fillBuffer();) {
        const size_t end = std::min(buffer.find('\n', taken), buffer.size());
        text.append(buffer, taken, std::min(end - taken, longestAscLine - text.size()));
        isWhole = end < buffer.size();
        taken = end + (isWhole ? 1 : 0);
    }
    if (text.ends_with('\r')) text.pop_back();
    notation = parseAscNotation(text).value_or(notation);
    auto frame = parseAscFrame(text, notation.base);
    if (notation.hasRelativeTimes) {
        lastTime += parseAscTime(text).value_or(0);
        if (frame) frame->time = lastTime;
    }
    return CanAscRecord{nextLine++, std::move(text), frame};
}

std::optional<CanAscRecord> CanAscFileReader::nextFrame() {
    auto record = readLine();
    while (record && !record->frame) record = readLine();
    return record;
}

std::set<uint8_t> CanAscFileReader::findChannels(quor::WorkProgress& progress) {
    rewind();
    std::set<uint8_t> channels;
    const auto size = double(std::max<int64_t>(file.size(), 1));
    while (const auto record = nextFrame()) {
        channels.insert(record->frame->channel);
        if (record->lineNumber % 1024 != 0) continue;
        progress.throwIfCancelled();
        progress.setFraction(double(file.tell()) / size);
    }
    rewind();
    return channels;
}

/// Reads the next part of the file once the buffer is used up. Returns false at the end of the file.
bool CanAscFileReader::fillBuffer() {
    if (taken < buffer.size()) return true;
    buffer = file.readSizedString(uint32_t(std::clamp<int64_t>(file.size() - file.tell(), 0, ascBufferSize)));
    taken = 0;
    return !buffer.empty();
}
