#pragma once

#include <set>

#include "can/ports/asc_text.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/work_progress.h"

/// One line of a trace.
struct CanAscRecord {
    uint64_t lineNumber;           ///< from 1
    std::string text;              ///< its beginning, when it is longer than any frame's
    std::optional<AscFrame> frame; ///< whose time counts from the same moment for all
};

/// Reads an ASC trace of any size, line by line. One thread uses it at a time. It throws a quor::Exception
/// when the file can't be opened or read.
class CanAscFileReader {
  public:
    explicit CanAscFileReader(const quor::String& path);

    const quor::String& path() const { return filePath; }
    void rewind();
    /// Nothing at the end.
    std::optional<CanAscRecord> readLine();
    /// The next line that has a frame.
    std::optional<CanAscRecord> nextFrame();
    /// Of all frames. Reads the whole trace, and begins anew.
    std::set<uint8_t> findChannels(quor::WorkProgress& progress);

  private:
    bool fillBuffer();

    const quor::String filePath;
    quor::FileStream file;
    std::string buffer;
    size_t taken = 0;
    uint64_t nextLine = 1;
    AscNotation notation;
    uint64_t lastTime = 0; // of the lines before, where each counts from the other
};
