#pragma once

#include "framework/serial/streams/file_stream.h"

namespace quor {

/// How every file is saved: the new content is written beside the target and takes its place in one step.
/// Until `commit`, and when a write or the commit fails, the target stays as it was.
class ReplacingFileStream : public FileStream {
  public:
    /// Throws an Exception when the target can't be written, as when it is read-only.
    explicit ReplacingFileStream(const String& target, platform::Links links = platform::Links::Follow);

    using FileStream::write;
    void write(const void* bytes, std::int64_t count) override;
    /// Puts the content in place and closes the stream. Throws EWriteError when that fails or a write has.
    void commit();
    /// Gives the new content up.
    void close() override;
    std::unique_ptr<Stream> clone() const override { return Stream::clone(); }

  private:
    explicit ReplacingFileStream(std::unique_ptr<platform::FileReplacement> replacement);

    /// None once the stream is committed, closed or damaged.
    std::unique_ptr<platform::FileReplacement> replacement;
};

} // namespace quor
