/*
 * Cuts the bytes of a running command into lines and gives each line a kind. `add()` holds an
 * unfinished line back until its line feed arrives, and `finish()` hands over the rest at the end.
 * `reset()` has to come before another run, or the old worst kind would persist.
 */
#include "sim/project/tool_output.h"

#include <algorithm>
#include <utility>

#include "framework/base/string.h"
#include "framework/base/translate.h"

ToolOutput::ToolOutput()
    : errorPattern(
          LR"((^|[\s:])(?:fatal )?error(?:\s+[a-z]+[0-9]+)?\s*:|^CMake Error(\s|$)|^JWX:)"
          LR"(|^JWX operation cancelled\.|^FAILED:|^ninja: build stopped:|^Error (using|in) )",
          wxRE_ICASE | wxRE_NOSUB),
      warningPattern(LR"((^|[\s:])warning(?:\s+[a-z]+[0-9]+)?\s*:|^CMake (Deprecation )?Warning(\s|$))",
                     wxRE_ICASE | wxRE_NOSUB) {}

std::vector<ToolOutput::Line> ToolOutput::add(std::string_view bytes) {
    // Only whole lines are decoded, since a read may end within a character.
    std::string whole;
    if (bytes.size() > mostBytesAtOnce) {
        pending.clear();
        bytes.remove_prefix(bytes.size() - mostBytesAtOnce);
        // The cut may fall within a line, so the rest of that line goes too. Without any line
        // feed, nothing remains.
        bytes.remove_prefix(std::min(bytes.find('\n'), bytes.size() - 1) + 1);
        whole = quor::translate("Warning: JWX printed too fast, and a part of its output was omitted.\n")
                    .toUtf8();
    }
    const size_t lastFeed = bytes.rfind('\n');
    if (lastFeed != bytes.npos) {
        // With "ab" pending, "c\nd" completes "abc\n" and leaves "d".
        whole.append(std::exchange(pending, {})).append(bytes.substr(0, lastFeed + 1));
        bytes.remove_prefix(lastFeed + 1);
    }
    pending += bytes;
    if (pending.size() > mostPendingBytes) {
        pending.clear();
        whole += quor::translate("\n[JWX output line exceeded 1 MiB and was omitted.]\n").toUtf8();
    }
    return toLines(whole);
}

std::vector<ToolOutput::Line> ToolOutput::finish() {
    return toLines(std::exchange(pending, {}));
}

void ToolOutput::reset() {
    pending.clear();
    worstKind = Kind::Plain;
}

std::vector<ToolOutput::Line> ToolOutput::toLines(std::string_view bytes) {
    std::vector<Line> lines;
    while (!bytes.empty()) {
        const size_t length = std::min(bytes.find('\n'), bytes.size() - 1) + 1;
        const quor::String text(bytes.substr(0, length));
        bytes.remove_prefix(length);
        // Errors are tested first, so a line that matches both patterns counts as an error.
        const Kind kind = errorPattern.Matches(text)     ? Kind::Error
                          : warningPattern.Matches(text) ? Kind::Warning
                                                         : Kind::Plain;
        // Relies on the order of `Kind`, from `Plain` up to `Error`.
        worstKind = std::max(worstKind, kind);
        lines.push_back({text.toUtf8(), kind});
    }
    return lines;
}
