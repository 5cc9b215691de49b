#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/serial/parsers/source_files.h"

namespace quor::parsers {

/// The place at which a lexer reads: in a text, or in an included text.
class SourceStack {
  public:
    /// Reads the first of these texts, which others may share.
    explicit SourceStack(std::shared_ptr<SourceFiles> sharedFiles);
    /// Reads a copy of the text.
    explicit SourceStack(std::string_view text, std::string name = {});

    /// Continues in this text, and comes back after it.
    void addText(std::string text, std::string name = {});
    /// Continues in a file, and comes back after it. The path is relative to the file that is being read. If
    /// the file can't be read, the returned code tells why.
    Code include(const std::string& path);
    /// True if this file has been read already.
    bool isIncluded(const std::string& path) const;

    /// Returns the part of the innermost text that hasn't been read.
    std::string_view rest() const { return cursors.empty() ? std::string_view() : cursors.back().rest; }
    const char* position() const { return rest().data(); }
    void skip(size_t bytes) { cursors.back().rest.remove_prefix(bytes); }
    /// Goes back from an included text to the text that includes it. Returns false in the outermost text.
    bool leave();
    /// Sets the position in one of the open texts. Returns false if it lies in none of them.
    bool seek(const char* position);
    /// Skips everything that is left to read.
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
