#pragma once

#include "framework/serial/streams/stream.h"
#include "platform/file.h"

namespace quor {

using platform::FileMode;

/// A file as a stream. Nothing is buffered, so read and write large pieces.
class FileStream : public Stream {
  public:
    /// Creates a closed stream.
    FileStream() = default;
    /// Throws SystemException if the file can't be opened in this mode.
    FileStream(const String& path, FileMode mode);
    /// The copy is another stream of the same open file, and begins at its start.
    FileStream(const FileStream& other) : Stream(other), file(other.file) {}
    FileStream(FileStream&&) = default;
    FileStream& operator=(FileStream&&) = default;

    /// Can also move behind the end of the file. Writing there fills the gap with zeros.
    bool seek(std::int64_t offset, Origin origin = Origin::Start) override;
    void read(void* bytes, std::int64_t count) override;
    using Stream::write;
    void write(const void* bytes, std::int64_t count) override;
    std::int64_t size() const override;
    std::int64_t tell() const override { return position; }
    void flush() override;
    bool isOpen() const override { return file.isOpen(); }
    void close() override;
    std::unique_ptr<Stream> clone() const override;

    /// Shortens or lengthens the file, and moves to its new end. Returns false if that fails.
    bool resize(std::int64_t length);

  protected:
    explicit FileStream(platform::File file) : file(std::move(file)) {}

  private:
    platform::File file;
    std::int64_t position = 0;
};

/// A file that is deleted with this stream. An existing file is emptied. The stream can't be cloned.
class TempFileStream : public FileStream {
  public:
    explicit TempFileStream(const String& path);

    std::unique_ptr<Stream> clone() const override;
};

} // namespace quor
