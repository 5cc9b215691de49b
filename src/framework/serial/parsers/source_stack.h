#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/serial/parsers/source_files.h"

namespace quor::parsers {

/// Where a lexer reads: in a text, or in one that it includes.
class SourceStack {
  public:
    /// Reads from texts that others may share, beginning with the first that there is.
    explicit SourceStack(std::shared_ptr<SourceFiles> sharedFiles);
    /// Reads a copy of the text.
    explicit SourceStack(std::string_view text, std::string name = {});

    /// Goes on in this text, and comes back after it.
    void addText(std::string text, std::string name = {});
    /// The same with a file, whose path is relative to the one that is being read. The answer tells why that
    /// failed.
    Code include(const std::string& path);
    /// Whether this file has been read already.
    bool isIncluded(const std::string& path) const;

    /// What the innermost text still holds, and the way through it.
    std::string_view rest() const { return cursors.empty() ? std::string_view() : cursors.back().rest; }
    const char* position() const { return rest().data(); }
    void skip(size_t bytes) { cursors.back().rest.remove_prefix(bytes); }
    /// Goes back from an included text to the one around it; false when there is none.
    bool leave();
    /// Goes to a place in one of the texts that are open; false when it lies in none.
    bool seek(const char* position);
    /// There is nothing more to read.
    void abandon();

    Location location(SourceView view) const { return files->location(view); }

  private:
    struct Cursor {
        const SourceFile* file;
        std::string_view rest;
    };

    void enter(const SourceFile& file) { cursors.push_back({&file, file.text()}); }
    std::string resolved(const std::string& path) const;

    std::shared_ptr<SourceFiles> files;
    std::vector<Cursor> cursors;
};

} // namespace quor::parsers
