#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>

#include "framework/base/exception.h"

namespace quor {

/// A stream failed. The code is the system's error number.
class EStreamError : public Exception {
  public:
    EStreamError(const String& message, int code) : Exception(message), errorCode(code) {}

    int code() const { return errorCode; }

  private:
    int errorCode;
};

/// Fewer bytes could be read than were asked for.
class EReadError : public EStreamError {
    using EStreamError::EStreamError;
};

/// Not all bytes could be written.
class EWriteError : public EStreamError {
    using EStreamError::EStreamError;
};

/// Bytes with a position, in a file or in memory. One thread uses a stream at a time.
class Stream {
  public:
    enum class Origin { Start, Current, End };

    virtual ~Stream() = default;

    /// False, and nothing moves, when there is no such position.
    virtual bool seek(std::int64_t offset, Origin origin = Origin::Start) = 0;
    /// Reads exactly this many bytes, or throws EReadError.
    virtual void read(void* bytes, std::int64_t count) = 0;
    /// Writes exactly this many bytes, or throws EWriteError.
    virtual void write(const void* bytes, std::int64_t count) = 0;
    virtual std::int64_t size() const = 0;
    virtual std::int64_t tell() const = 0;
    /// Returns once the medium holds all that was written.
    virtual void flush() {}
    virtual bool isOpen() const { return true; }
    virtual void close() {}
    /// A stream of its own over the same data.
    virtual std::unique_ptr<Stream> clone() const;

    /// Numbers are little-endian.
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

    /// The length is checked against what is left before any memory is taken for it.
    std::string readSizedString(std::uint32_t length);
    /// Everything from here to the end.
    std::string readRest();
    void write(const std::string& bytes) { write(bytes.data(), std::int64_t(bytes.size())); }
    void writeZeros(std::uint64_t count);
    /// Moves bytes from the source's position to this one's.
    void copyFrom(Stream& source, std::uint64_t count);

  protected:
    Stream() = default;
    Stream(const Stream&) = default;
    Stream& operator=(const Stream&) = default;

    /// Where a seek leads; -1 when that lies before the start.
    std::int64_t target(std::int64_t offset, Origin origin) const;

  private:
    void readNumber(std::uint64_t& value, int bytes);
    void writeNumber(std::uint64_t value, int bytes);
};

} // namespace quor
