/*
 * Holds the texts of sources and finds the file, line and column for a view into them. The link is
 * the view's pointer, so a view must point into a stored text, not into a copy of it. Each file
 * has its own allocation, which keeps its address when the list grows.
 */
#include "framework/serial/parsers/source_files.h"

#include <algorithm>
#include <functional>

#include "framework/base/exception.h"
#include "framework/base/text_encoding.h"
#include "framework/serial/archive/byte_order_mark.h"
#include "framework/serial/streams/file_stream.h"

namespace quor::parsers {

bool SourceFile::contains(const char* position) const {
    const std::less_equal<> isBefore; // the usual operators don't order pointers into different texts
    // The end counts as inside, so that an empty view there still has a place.
    return isBefore(content.data(), position) && isBefore(position, content.data() + content.size());
}

Location SourceFile::location(SourceView view) const {
    if (lineStarts.empty()) {
        lineStarts.push_back(0);
        for (size_t end = content.find('\n'); end != std::string::npos; end = content.find('\n', end + 1))
            lineStarts.push_back(end + 1);
    }
    const auto offset = size_t(view.data() - content.data());
    const auto next = std::ranges::upper_bound(lineStarts, offset);
    return {title, int(next - lineStarts.begin()), int(offset - *std::prev(next)) + 1, std::int64_t(offset),
            std::int64_t(view.size())};
}

const SourceFile& SourceFiles::addText(std::string text, std::string name) {
    if (name.empty()) name = "source" + std::to_string(files.size());
    return *files.emplace_back(std::make_unique<SourceFile>(std::move(name), std::move(text)));
}

SourceFiles::Opened SourceFiles::open(const std::string& path) {
    // A name that is already known, even from `addText`, is answered from memory without touching
    // the disk.
    if (const SourceFile* const known = findByName(path)) return {known, Code::None};
    FileStream stream;
    try {
        stream = FileStream(path, FileMode::Read | FileMode::ShareAll);
    } catch (const Exception&) {
        return {nullptr, Code::OpenFailed};
    }
    try {
        const unsigned marked = readByteOrderMark(stream);
        // If the mark reader returns Latin-1, the text is decoded as UTF-8.
        const unsigned codePage = marked == codepage::latin1 ? codepage::utf8 : marked;
        return {&addText(toUtf8(codePage, stream.readRest()), path), Code::None};
    } catch (const Exception&) {
        return {nullptr, Code::ReadFailed};
    }
}

const SourceFile* SourceFiles::findByName(std::string_view name) const {
    const auto found = std::ranges::find(files, name, [](const auto& file) { return file->name(); });
    return found == files.end() ? nullptr : found->get();
}

Location SourceFiles::location(SourceView view) const {
    const auto found =
        std::ranges::find_if(files, [&](const auto& file) { return file->contains(view.data()); });
    return found == files.end() ? Location() : (*found)->location(view);
}

} // namespace quor::parsers
