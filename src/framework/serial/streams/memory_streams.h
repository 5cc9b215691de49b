#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/serial/streams/stream.h"

namespace quor {

/// The common part of streams in memory. Their position never leaves the bytes.
class MemoryStream : public Stream {
  public:
    bool seek(std::int64_t offset, Origin origin = Origin::Start) override;
    void read(void* bytes, std::int64_t count) override;
    std::int64_t tell() const override { return position; }

  protected:
    virtual const char* bytes() const = 0;

    std::int64_t position = 0;
};

/// Reads and overwrites memory that it doesn't own. A clone uses the same memory.
class MemRefStream : public MemoryStream {
  public:
    MemRefStream(void* memory, std::int64_t length) : memory(static_cast<char*>(memory)), length(length) {}

    using Stream::write;
    void write(const void* bytes, std::int64_t count) override;
    std::int64_t size() const override { return length; }
    std::unique_ptr<Stream> clone() const override { return std::make_unique<MemRefStream>(*this); }

  private:
    const char* bytes() const override { return memory; }

    char* memory;
    std::int64_t length;
};

/// Reads memory that it doesn't own. Every write fails.
class ConstMemRefStream : public MemoryStream {
  public:
    ConstMemRefStream(const void* memory, std::int64_t length)
        : memory(static_cast<const char*>(memory)), length(length) {}

    using Stream::write;
    void write(const void* bytes, std::int64_t count) override;
    std::int64_t size() const override { return length; }
    std::unique_ptr<Stream> clone() const override { return std::make_unique<ConstMemRefStream>(*this); }

  private:
    const char* bytes() const override { return memory; }

    const char* memory;
    std::int64_t length;
};

/// Has memory of its own, which grows up to a limit. A write beyond the limit throws `std::domain_error`.
template <class Bytes>
class GrowingMemStream : public MemoryStream {
  public:
    static constexpr std::int64_t usualLimit = 0xFFFFFF;

    explicit GrowingMemStream(std::int64_t limit = usualLimit) : limit(limit) {}
    /// Begins at the start of this content, which may be longer than the limit.
    explicit GrowingMemStream(Bytes content, std::int64_t limit = usualLimit)
        : content(std::move(content)), limit(limit) {}

    using Stream::write;
    void write(const void* bytes, std::int64_t count) override;
    std::int64_t size() const override { return std::int64_t(content.size()); }
    std::unique_ptr<Stream> clone() const override { return std::make_unique<GrowingMemStream>(*this); }

    const Bytes& data() const { return content; }
    /// Returns the content, and leaves the stream empty.
    Bytes take();

  private:
    const char* bytes() const override { return reinterpret_cast<const char*>(content.data()); }

    Bytes content;
    std::int64_t limit;
};

using DynamicMemStream = GrowingMemStream<std::vector<std::uint8_t>>;
using StdStringStream = GrowingMemStream<std::string>;

extern template class GrowingMemStream<std::vector<std::uint8_t>>;
extern template class GrowingMemStream<std::string>;

} // namespace quor
