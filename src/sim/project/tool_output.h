#pragma once

#include <string>
#include <vector>

#include <wx/regex.h>

/// Makes lines of what a build prints, and knows the errors and warnings of compilers and their kin.
class ToolOutput {
  public:
    enum class Kind { Plain, Warning, Error };
    struct Line {
        std::string text; ///< sound UTF-8, with its line feed
        Kind kind = Kind::Plain;
    };

    static constexpr size_t mostPendingBytes = 1 << 20;
    /// The view keeps less.
    static constexpr size_t mostBytesAtOnce = 3 << 19;

    ToolOutput();

    /// The lines that these bytes complete. What grows too long without ending is replaced by a notice, and
    /// so is what a tool has printed faster than it can be read.
    std::vector<Line> add(std::string_view bytes);
    /// The last line, if it had no end.
    std::vector<Line> finish();
    /// Before another run.
    void reset();

    /// Of all lines so far.
    Kind worst() const { return worstKind; }

  private:
    std::vector<Line> toLines(std::string_view bytes);

    const wxRegEx errorPattern, warningPattern;
    std::string pending;
    Kind worstKind = Kind::Plain;
};
