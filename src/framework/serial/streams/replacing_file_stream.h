#pragma once

#include "framework/serial/streams/file_stream.h"

namespace quor {

/// Saves a file: the new content is written beside the target, and replaces the target at `commit`. After a
/// failure, the target stays as it was.
class ReplacingFileStream : public FileStream {
  public:
    /// Throws an Exception if the target can't be written, for example because it is read-only.
    explicit ReplacingFileStream(const String& target, platform::Links links = platform::Links::Follow);

    using FileStream::write;
    void write(const void* bytes, std::int64_t count) override;
    /// Replaces the target, and closes the stream. Throws EWriteError if this fails, or after a failed write.
    void commit();
    /// Discards the new content.
    void close() override;
    std::unique_ptr<Stream> clone() const override { return Stream::clone(); }

  private:
    explicit ReplacingFileStream(std::unique_ptr<platform::FileReplacement> replacement);

    /// Null once the stream is committed or closed, or after a failed write.
    std::unique_ptr<platform::FileReplacement> replacement;
};

} // namespace quor
