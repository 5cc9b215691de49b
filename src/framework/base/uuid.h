#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// An identifier of 16 bytes, all zeros by default. The bytes have another order in its text than in memory.
class Uuid {
  public:
    using Bytes = std::array<uint8_t, 16>;

    Uuid() = default;
    explicit Uuid(const Bytes& bytes) : content(bytes) {}
    /// Creates a new and unique identifier.
    static Uuid create();

    /// Reads a text such as "00112233-4455-6677-8899-aabbccddeeff", in either case.
    static std::optional<Uuid> tryFromString(std::string_view text);
    /// Like `tryFromString`, but throws an Exception for any other text.
    static Uuid fromString(std::string_view text);
    /// Reads 32 hexadecimal digits in the order of memory. Throws an Exception for any other length.
    static Uuid fromPacked(std::string_view digits);

    String toString() const { return String(toStdString()); }
    std::string toStdString() const;
    String toBracedString() const { return "{" + toString() + "}"; }
    /// Returns 32 upper-case digits in the order of memory.
    std::string toPacked() const;

    const Bytes& bytes() const { return content; }
    bool isNil() const { return *this == Uuid(); }

    bool operator==(const Uuid&) const = default;
    /// Orders identifiers like their texts.
    std::strong_ordering operator<=>(const Uuid& other) const {
        return inTextOrder() <=> other.inTextOrder();
    }

  private:
    Bytes inTextOrder() const;

    Bytes content{};
};

} // namespace quor
