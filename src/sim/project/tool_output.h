#pragma once

#include <string>
#include <vector>

#include <wx/regex.h>

/// Splits the output of a build into lines, and recognises errors and warnings of compilers and similar
/// tools.
class ToolOutput {
  public:
    enum class Kind { Plain, Warning, Error };
    struct Line {
        std::string text; ///< valid UTF-8, with its line feed
        Kind kind = Kind::Plain;
    };

    static constexpr size_t mostPendingBytes = 1 << 20;
    /// If more bytes come at once, only the last bytes are used.
    static constexpr size_t mostBytesAtOnce = 3 << 19;

    ToolOutput();

    /// Returns the lines that these bytes complete. A notice replaces output that is too long.
    std::vector<Line> add(std::string_view bytes);
    /// Returns the last line if it has no line feed.
    std::vector<Line> finish();
    /// Prepares for another run.
    void reset();

    /// Returns the worst kind of all lines so far.
    Kind worst() const { return worstKind; }

  private:
    std::vector<Line> toLines(std::string_view bytes);

    const wxRegEx errorPattern, warningPattern;
    std::string pending;
    Kind worstKind = Kind::Plain;
};
