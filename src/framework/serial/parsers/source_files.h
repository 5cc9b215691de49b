#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/serial/parsers/message.h"

namespace quor::parsers {

/// A part of a source's text. It points into that text, so that its place can be found.
using SourceView = std::string_view;

/// A text in UTF-8 that is being parsed. It never moves in memory.
class SourceFile {
  public:
    SourceFile(std::string name, std::string text) : title(std::move(name)), content(std::move(text)) {}
    SourceFile(const SourceFile&) = delete;
    SourceFile& operator=(const SourceFile&) = delete;

    const std::string& name() const { return title; }
    std::string_view text() const { return content; }
    /// True if the position lies in this text, or at its end.
    bool contains(const char* position) const;
    Location location(SourceView view) const;

  private:
    const std::string title;
    const std::string content;
    mutable std::vector<size_t> lineStarts; ///< filled by the first call of `location`
};

/// All texts of one parser run. They stay until the run ends, since the places of messages are looked up in
/// them.
class SourceFiles {
  public:
    /// Adds a text. A text without a name gets a name such as "source0".
    const SourceFile& addText(std::string text, std::string name = {});

    struct Opened {
        const SourceFile* file;
        Code error;
    };
    /// Reads a file, unless it was read before. If the file can't be read, `error` tells why.
    Opened open(const std::string& path);

    /// Returns null if there are no texts.
    const SourceFile* first() const { return files.empty() ? nullptr : files.front().get(); }
    const SourceFile* findByName(std::string_view name) const;
    /// Returns an empty location if the view lies in none of the texts.
    Location location(SourceView view) const;

  private:
    std::vector<std::unique_ptr<SourceFile>> files;
};

} // namespace quor::parsers
