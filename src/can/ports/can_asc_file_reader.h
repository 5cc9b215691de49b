#pragma once

#include <set>

#include "can/ports/asc_text.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/work_progress.h"

/// One line of a trace.
struct CanAscRecord {
    uint64_t lineNumber; ///< from 1
    std::string text;    ///< the line, cut if it is longer than any frame needs
    /// Empty if the line has no frame. The frame's time is always absolute.
    std::optional<AscFrame> frame;
};

/// Reads an ASC trace of any size, line by line. Only one thread may use it at a time. Throws a
/// quor::Exception when the file can't be opened or read.
class CanAscFileReader {
  public:
    explicit CanAscFileReader(const quor::String& path);

    const quor::String& path() const { return filePath; }
    void rewind();
    /// Returns the next line; empty at the end of the trace.
    std::optional<CanAscRecord> readLine();
    /// Returns the next line that has a frame; empty at the end of the trace.
    std::optional<CanAscRecord> nextFrame();
    /// Returns the channels used in the whole trace, then rewinds to its start.
    std::set<uint8_t> findChannels(quor::WorkProgress& progress);

  private:
    bool fillBuffer();

    const quor::String filePath;
    quor::FileStream file;
    std::string buffer;
    size_t taken = 0;
    uint64_t nextLine = 1;
    AscNotation notation;
    uint64_t lastTime = 0; // the sum of all times so far, in a trace with relative times
};
