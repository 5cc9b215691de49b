#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>

#include "framework/base/exception.h"

namespace quor {

/// Thrown when a stream fails. The code is the system's error number.
class EStreamError : public Exception {
  public:
    EStreamError(const String& message, int code) : Exception(message), errorCode(code) {}

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// Thrown when fewer bytes can be read than requested.
class EReadError : public EStreamError {
    using EStreamError::EStreamError;
};

/// Thrown when not all bytes can be written.
class EWriteError : public EStreamError {
    using EStreamError::EStreamError;
};

/// Bytes with a position, in a file or in memory. Use a stream on one thread at a time.
class Stream {
  public:
    enum class Origin { Start, Current, End };

    virtual ~Stream() = default;

    /// Moves to a position. Returns false, and doesn't move, if there is no such position.
    virtual bool seek(std::int64_t offset, Origin origin = Origin::Start) = 0;
    /// Reads exactly this many bytes, or throws EReadError.
    virtual void read(void* bytes, std::int64_t count) = 0;
    /// Writes exactly this many bytes, or throws EWriteError.
    virtual void write(const void* bytes, std::int64_t count) = 0;
    virtual std::int64_t size() const = 0;
    virtual std::int64_t tell() const = 0;
    /// Waits until the medium has everything that was written.
    virtual void flush() {}
    virtual bool isOpen() const { return true; }
    virtual void close() {}
    /// Returns another stream with the same data, and a position of its own.
    virtual std::unique_ptr<Stream> clone() const;

    /// Reads or writes a little-endian number.
    template <std::integral T>
    T readValue() {
        std::uint64_t value = 0;
        readNumber(value, sizeof(T));
        return T(value);
    }
    template <std::integral T>
    void writeValue(T value) {
        writeNumber(std::uint64_t(value), sizeof(T));
    }
    void writeU16BigEndian(std::uint16_t value);

    /// Reads this many bytes. If the stream has fewer, throws EReadError before allocating memory.
    std::string readSizedString(std::uint32_t length);
    /// Returns everything from here to the end.
    std::string readRest();
    void write(const std::string& bytes) { write(bytes.data(), std::int64_t(bytes.size())); }
    void writeZeros(std::uint64_t count);
    /// Copies bytes from the source's position to this stream's position.
    void copyFrom(Stream& source, std::uint64_t count);

  protected:
    Stream() = default;
    Stream(const Stream&) = default;
    Stream& operator=(const Stream&) = default;

    /// Returns the position to which a seek leads; -1 if it lies before the start.
    std::int64_t target(std::int64_t offset, Origin origin) const;

  private:
    void readNumber(std::uint64_t& value, int bytes);
    void writeNumber(std::uint64_t value, int bytes);
};

} // namespace quor
