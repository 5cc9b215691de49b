#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/serial/parsers/message.h"

namespace quor::parsers {

/// A part of a source's text. Its bytes lie in the source, which tells its place by them.
using SourceView = std::string_view;

/// A text in UTF-8 that is being parsed. It never moves.
class SourceFile {
  public:
    SourceFile(std::string name, std::string text) : title(std::move(name)), content(std::move(text)) {}
    SourceFile(const SourceFile&) = delete;
    SourceFile& operator=(const SourceFile&) = delete;

    const std::string& name() const { return title; }
    std::string_view text() const { return content; }
    /// Whether the byte lies in this text, or is its end.
    bool contains(const char* position) const;
    Location location(SourceView view) const;

  private:
    const std::string title;
    const std::string content;
    mutable std::vector<size_t> lineStarts; ///< known from the first question on
};

/// All texts that belong to one parser run. Messages refer to them, so none goes before the last message.
class SourceFiles {
  public:
    /// Without a name, the text gets one such as "source0".
    const SourceFile& addText(std::string text, std::string name = {});

    struct Opened {
        const SourceFile* file;
        Code error;
    };
    /// Reads a file in any marked encoding, but each only once. What has no mark is UTF-8, or else
    /// Windows-1252. Without a file, the code tells why.
    Opened open(const std::string& path);

    /// Null while there is none.
    const SourceFile* first() const { return files.empty() ? nullptr : files.front().get(); }
    const SourceFile* findByName(std::string_view name) const;
    /// Empty when the view lies in none of the texts.
    Location location(SourceView view) const;

  private:
    std::vector<std::unique_ptr<SourceFile>> files;
};

} // namespace quor::parsers
